import { centerOf, pointDistance, pointsBounds } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import type { Doc, Page, Point, Shape } from '../../types/index.ts';
import { outlineExit } from './flow-route.ts';

/** Straight lines between the same two shapes lie so far apart, and no further than this part of the smaller one. */
const [GAP, MOST] = [0.2, 1 / 5];
/** Where a line that runs all the way aside would pass a corner of its shape, it ends closer to the others. */
const ASIDE = [1, 1 / 2, 1 / 4];

/**
 * A straight line between two shapes that older ones join already, so many: it runs beside them, in turn on either side.
 * On top of them it would read as one line with two heads.
 */
export function besideTwins(
  doc: Doc,
  page: Page,
  [begin, end]: readonly [Shape, Shape],
  [p, q]: readonly [Point, Point],
  older: number,
): Point[] {
  const length = pointDistance(p, q);
  if (older === 0 || length < 1e-6) return [p, q];
  const least = Math.min(...[begin, end].map(shape => shapeBounds(page, shape)).flatMap(({ w, h }) => [w, h]));
  // The same side for lines in both directions.
  const side = (older % 2 === 1 ? 1 : -1) * (begin.id < end.id ? 1 : -1);
  const step = (side * Math.ceil(older / 2) * Math.min(GAP, MOST * least)) / length;
  const aside = ({ x, y }: Point, part = 1) => ({
    x: x - (q.y - p.y) * step * part,
    y: y + (q.x - p.x) * step * part,
  });
  const middle = centerOf(pointsBounds([aside(p), aside(q)]));
  return [begin, end].map((shape, i) => {
    const own = i === 0 ? p : q;
    for (const part of ASIDE) {
      const at = aside(own, part);
      const into = least / pointDistance(middle, at);
      const within = { x: at.x + (at.x - middle.x) * into, y: at.y + (at.y - middle.y) * into };
      const exit = outlineExit(doc, page, shape, middle, within);
      if (exit !== middle) return exit;
    }
    return aside(own);
  });
}
