/*
 * Draws the guides of a page and the breaks between its printed sheets, each only when its view
 * setting is on. Positions are kept on the page and turned into canvas pixels here. Straight
 * guides span the whole canvas, turned ones a fixed length about their pin, and breaks end at the
 * edges of the page.
 */
import { isOnShownLayer } from '../../core/model/layers.ts';
import { pageBreakSteps } from '../../core/model/paper.ts';
import { store } from '../../core/store/store.ts';
import type { Guide, Page } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { guideLine } from '../snap/guides.ts';
import { pointAlong } from '../snap/line.ts';
import type { Size } from '../view/near.ts';

/** Inches that a turned guide reaches to both sides of its pin. */
const REACH = 400;

export function Guides({ page, size }: { page: Page; size: Size }) {
  if (!store.view.guides) return null;
  return (
    <>
      {page.guides
        .filter(guide => isOnShownLayer(page, guide))
        .map(guide => (
          <GuideMark key={guide.id} page={page} guide={guide} size={size} />
        ))}
    </>
  );
}

function GuideMark({ page, guide, size }: { page: Page; guide: Guide; size: Size }) {
  const { id, point, angle, vertical, pos, py = 0 } = guide;
  const chosen = store.guideSel === id ? ' guide-sel' : '';
  // Sits on the group, so each mark inside it, the `reach` one included, belongs to the same
  // handle.
  const handle = { 'data-handle': `guide${id}` };
  if (point) {
    const { x, y } = toScreen({ x: pos, y: py });
    return (
      <g class={`guide guide-point${chosen}`} {...handle}>
        <circle cx={x} cy={y} r={10} class="reach" />
        <path d={`M${x - 9} ${y}h18M${x} ${y - 9}v18`} />
        <circle cx={x} cy={y} r={5} />
      </g>
    );
  }
  // An angle of 0 or none counts as straight, and `vertical` then decides the direction.
  const line = angle ? guideLine(page, guide) : null;
  // `pos` goes in for both axes because a straight guide has just one coordinate; the branches
  // below use either x or y of the result.
  const at = toScreen({ x: pos, y: pos });
  const [a, b] = line
    ? [toScreen(pointAlong(line, -REACH)), toScreen(pointAlong(line, REACH))]
    : vertical
      ? [
          { x: at.x, y: 0 },
          { x: at.x, y: size.h },
        ]
      : [
          { x: 0, y: at.y },
          { x: size.w, y: at.y },
        ];
  const ends = { x1: a.x, y1: a.y, x2: b.x, y2: b.y };
  return (
    <g class={`guide${chosen}`} {...handle}>
      <line {...ends} class={vertical ? 'reach upright' : 'reach level'} />
      <line {...ends} />
    </g>
  );
}

/** Where one sheet of paper ends and the next begins when a page is printed. */
export function PageBreaks({ page }: { page: Page }) {
  const { w, h } = page;
  const { w: across, h: down } = pageBreakSteps(page) ?? { w: 0, h: 0 };
  if (!store.view.pageBreaks) return null;
  // A step of 0 would keep the loops below from ending. This also covers a page for which no steps
  // are given, and NaN.
  if (!(across > 0 && down > 0)) return null;
  const start = toScreen({ x: 0, y: 0 });
  const end = toScreen({ x: w, y: h });
  let d = '';
  // Starts one step in and stops short of the far edge, where no sheet follows: a width of 17 with
  // steps of 8.5 gives one break, at 8.5. The small margin absorbs rounding from the repeated
  // addition.
  for (let x = across; x < w - 1e-6; x += across) d += `M${toScreen({ x, y: 0 }).x} ${start.y}V${end.y}`;
  for (let y = down; y < h - 1e-6; y += down) d += `M${start.x} ${toScreen({ x: 0, y }).y}H${end.x}`;
  // A page that fits on one sheet leaves the path empty, and then no element is made.
  return d ? <path class="pagebreak" d={d} /> : null;
}
