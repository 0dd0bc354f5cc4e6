import { inflateRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { toScreen, visibleRect } from '../../core/view/viewport.ts';
import { dragKind } from '../gesture/drag.ts';
import { useHover } from '../gesture/hover.ts';
import { OUTLYING } from '../snap/glue-target.ts';
import { hasLeft } from '../view/hover-over.ts';

/** The tools with which a drag from a connection point, or onto one, is glued there. */
const CONNECTING = new Set(['connector', 'line', 'arc', 'connPoint']);

/** Whether the pointer connects what it drags: elsewhere the marks would promise what a drag doesn't do. */
const connects = (): boolean => CONNECTING.has(store.tool) || dragKind() === 'end' || dragKind() === 'connect';

/** The connection points of the shape under the pointer; with their tool, those of the selected shapes too. */
export function ConnectionPoints({ page }: { page: Page }) {
  const { shape: hovered } = useHover();
  if (!store.view.connPoints || !connects()) return null;
  const selected = new Set(store.tool === 'connPoint' ? store.sel : []);
  const under = page.shapes[hovered ?? ''];
  const ids = under && !hasLeft(under) ? new Set([...selected, under.id]) : selected;
  const seen = inflateRect(visibleRect(), OUTLYING);
  const shapes = [...ids]
    .flatMap(id => page.shapes[id] ?? [])
    .filter(shape => shape.kind !== 'line' && rectsIntersect(keptBounds(page, shape), seen));
  return (
    <>
      {shapes.map(shape => (
        <g key={shape.id} class="connpts">
          {connPoints(store.renderDoc, page, shape).map(point => (
            <PointMark key={point.idx} shape={shape} point={point} hasHandle={selected.has(shape.id)} />
          ))}
        </g>
      ))}
    </>
  );
}

function PointMark({ shape, point, hasHandle }: { shape: Shape; point: PagePoint; hasHandle: boolean }) {
  const { x, y } = toScreen(point.p);
  const { kind, idx } = point;
  const { cpSel } = store;
  const isOn = cpSel?.id === shape.id && cpSel.idx === idx;
  const way = kind === 'out' || kind === 'inout' ? ` ${kind}` : '';
  return (
    <>
      <g class={`connpt${isOn ? ' on' : ''}${way}`}>
        {kind !== 'out' && <path d={`M${x - 3} ${y - 3}l6 6M${x + 3} ${y - 3}l-6 6`} />}
        {way && <circle cx={x} cy={y} r={kind === 'out' ? 3.5 : 4.5} />}
      </g>
      {hasHandle && (
        <rect
          class="connpt-hit"
          data-handle={`cpt${shape.id}`}
          data-index={idx}
          x={x - 5}
          y={y - 5}
          width={10}
          height={10}
        />
      )}
    </>
  );
}
