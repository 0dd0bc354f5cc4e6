import { routeConnector } from '../../core/connectors/route/route.ts';
import { polylineLength } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { intoFrame, routePoints } from '../../core/model/frame.ts';
import { mapLinePoints, refitLine } from '../../core/model/line-points.ts';
import { wayAngle } from '../../core/model/shown-angle.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { ShapeEdit } from './box-edits.ts';

/** The ends of a line on the page. */
export function lineEnds(page: Page, line: Shape): { begin: Point; end: Point } {
  const points = pageRoutePoints(page, line);
  return { begin: points[0]!, end: points.at(-1)! };
}

/** The way along a line from one end to the other, in inches. */
export const routeLength = (line: Shape): number => polylineLength(routePoints(line));

/** Counter-clockwise degrees of the straight way from begin to end. */
export const lineAngle = ({ begin, end }: { begin: Point; end: Point }): number => wayAngle(begin, end);

type Ends = ReturnType<typeof lineEnds>;

/**
 * Moves one end of a line, which comes free there; the line is then routed anew. Protected ends and other shapes stay as
 * they are.
 */
const editLine =
  (moved: 'begin' | 'end', change: (ends: Ends, page: Page, line: Shape, doc: Doc) => Point): ShapeEdit =>
  (page, line, doc) => {
    if (line.kind !== 'line' || line.prot?.[moved]) return;
    const ends = lineEnds(page, plain(line));
    setEndGlue(line, moved);
    const next = { ...ends, [moved]: change(ends, page, line, doc) };
    line.begin = intoFrame(page, line, next.begin);
    line.end = intoFrame(page, line, next.end);
    if (line.route) delete line.route;
  };

export const moveEnd = (end: 'begin' | 'end', to: Partial<Point>): ShapeEdit =>
  editLine(end, ends => ({ ...ends[end], ...to }));

/** Steps in which the end of a routed line finds its place. */
const MAX_STEPS = 24;

/** Gives the way from begin to end another length: drawn bends stretch, a connector finds a new way. */
export const setLength =
  (length: number): ShapeEdit =>
  (page, line, doc) => {
    const { conn, prot, route = [] } = plain(line);
    if (prot?.end) return;
    const factor = length / (routeLength(plain(line)) || 1);
    if (conn?.dynamic) editLine('end', (...about) => endAt(length, ...about))(page, line, doc);
    else if (route.length < 3) editLine('end', ({ begin, end }) => lerpPoint(begin, end, factor))(page, line, doc);
    else {
      setEndGlue(line, 'end');
      const [{ x, y }] = route as [Point];
      mapLinePoints(line, p => ({ x: x + (p.x - x) * factor, y: y + (p.y - y) * factor }));
      refitLine(line);
    }
  };

/** Where on the straight way to its end a connector must end to be so long, or as nearly as its bends allow. */
function endAt(length: number, { begin, end }: Ends, page: Page, line: Shape, doc: Doc): Point {
  const whole = pointDistance(begin, end) || 1;
  const { route: _, ...free } = plain(line);
  let best = { at: end, miss: Infinity };
  let reach = whole;
  // Where the way jumps to another side of a shape, its length does so, too.
  let [short, long] = [0, Infinity];
  for (let step = 0; step < MAX_STEPS && best.miss > 1e-6; step++) {
    const at = lerpPoint(begin, end, reach / whole);
    const result = routeConnector(plain(doc), plain(page), { ...free, end: intoFrame(page, line, at) });
    const found = result ? polylineLength(result.route) : reach;
    const miss = Math.abs(found - length);
    if (miss < best.miss) best = { at, miss };
    if (found > length) long = reach;
    else short = reach;
    const next = reach * (length / (found || 1));
    reach = next > short && next < long ? next : (short + Math.min(long, 2 * reach)) / 2;
  }
  return best.at;
}

/** Whether a connector begins at whatever side of its shape suits its way, so that it would not keep an angle. */
export const choosesBegin = ({ conn }: Shape): boolean =>
  Boolean(conn?.dynamic && conn.begin && conn.begin.point === undefined && !conn.begin.rel);

export const setLineAngle = (degrees: number): ShapeEdit =>
  editLine('end', ({ begin, end }) => {
    const reach = pointDistance(begin, end);
    const a = (-degrees * Math.PI) / 180;
    return { x: begin.x + reach * Math.cos(a), y: begin.y + reach * Math.sin(a) };
  });
