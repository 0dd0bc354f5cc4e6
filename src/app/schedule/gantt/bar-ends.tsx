import { useHover } from '../../canvas/gesture/hover.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { overlayParts } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { lastViewport, ppi, toScreen } from '../../core/view/viewport.ts';
import { readPartKey } from './parts.ts';
import { ganttDef } from './sound-definition.ts';
import './bar-ends.css';

/** Pixels at the ends of a bar that pull them; a quarter of it at most. */
const REACH = 5;

export const endReach = ({ w }: Shape): number => Math.min(REACH / ppi(), w / 4);

/** Whether the ends of a shape can be pulled: it is the bar of a task, not of a summary, and no milestone. */
export const hasEnds = ({ sol, prot }: Shape): boolean => !prot?.width && readPartKey(sol?.gk)?.is === 'bar';

const barsWithEnds = idsOfKind(hasEnds);

/** Shows by the pointer, over the chart that it rests on, that the ends of bars can be pulled. */
function BarEnds({ page }: { page: Page }) {
  const chart = page.shapes[useHover().shape ?? ''];
  if (store.tool !== 'pointer' || !chart || !ganttDef(chart)) return null;
  const toPage = worldMatrix(page, chart);
  return (
    <>
      {barsWithEnds(page).flatMap(id => {
        const bar = page.shapes[id]!;
        if (bar.parent !== chart.id) return [];
        const { x, y } = toScreen(apply(toPage, { x: bar.x - bar.w / 2, y: bar.y - bar.h / 2 }));
        const [w, h, end] = [bar.w, bar.h, endReach(bar)].map(inches => inches * ppi()) as [number, number, number];
        if (x > lastViewport.w || x + w < 0 || y > lastViewport.h || y + h < 0) return [];
        return [x, x + w - end].map(left => (
          <rect key={`${id} ${left === x}`} class="gantt-bar-end" data-sid={id} x={left} y={y} width={end} height={h} />
        ));
      })}
    </>
  );
}

overlayParts.push(BarEnds);
