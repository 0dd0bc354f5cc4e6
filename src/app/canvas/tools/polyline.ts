import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { endGlue, SHORTEST } from './new-line.ts';
import { pathBox } from './new-path.ts';

/** Canvas pixels within which two ends count as one. */
export const JOIN_REACH = 8;

/** The selected line when new lines can be joined to it. */
function openPolyline(): Shape | undefined {
  const line = store.sel.length === 1 ? store.primary : undefined;
  if (line?.kind !== 'line' || line.conn?.dynamic || line.parent || line.arc) return undefined;
  return (line.route?.length ?? 0) >= 2 ? line : undefined;
}

/**
 * Joins a new line to the selected one where they meet, and closes the outline that comes full circle. An end that is
 * glued to a shape stays there: what is drawn from it is another line of that shape.
 */
export function extendPolyline(start: Point, end: Point, isEndFree: boolean): boolean {
  const line = openPolyline();
  if (!line || pointDistance(start, end) < SHORTEST) return false;
  const reach = JOIN_REACH / ppi();
  const route = line.route!;
  const isAtEnd = pointDistance(start, route.at(-1)!) <= reach;
  if (!isAtEnd && pointDistance(start, route[0]!) > reach) return false;
  const side = isAtEnd ? 'end' : 'begin';
  if (line.conn?.[side]) return false;
  const points = isAtEnd ? [...route, end] : [end, ...route];
  if (points.length >= 4 && pointDistance(points[0]!, points.at(-1)!) <= reach) {
    store.exec('Close Shape', (_doc, page) => closeShape(page, line, points.slice(0, -1)));
    return true;
  }
  const glue = endGlue(end, isEndFree);
  store.exec('Line', (_doc, page) => {
    const target = page.shapes[line.id]!;
    target.route = points.map(p => ({ ...p }));
    target.begin = { ...points[0]! };
    target.end = { ...points.at(-1)! };
    target.conn = { ...(line.conn ?? { route: 'straight', dynamic: false }), poly: true };
    if (glue) target.conn[side] = glue;
    Object.assign(target, pointsBounds(points));
    return [line.id];
  });
  return true;
}

function closeShape(page: Page, line: Shape, points: readonly Point[]): string[] {
  const target = page.shapes[line.id]!;
  const { box, inBox } = pathBox(points);
  const segs = polylineToSegs(points.map(inBox), true);
  for (const key of ['begin', 'end', 'route', 'conn', 'arc', 'gg'] as const) if (target[key]) delete target[key];
  Object.assign(target, { kind: 'shape', ...box, geom: { t: 'path', paths: [{ segs, fill: true, stroke: true }] } });
  if (target.style?.fill?.type === 'none') delete target.style.fill;
  return [line.id];
}
