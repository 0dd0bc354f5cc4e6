import { polylineLength } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { intoFrame, routePoints } from '../../core/model/frame.ts';
import { pageRoutePoints } from '../../core/pages/bounds.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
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
export const lineAngle = ({ begin, end }: { begin: Point; end: Point }): number =>
  (-Math.atan2(end.y - begin.y, end.x - begin.x) * 180) / Math.PI + 0;

type Ends = ReturnType<typeof lineEnds>;

/** Moves one end of a line, which comes free there; the line is then routed anew. Other shapes stay as they are. */
const editLine =
  (moved: 'begin' | 'end', change: (ends: Ends) => Point): ShapeEdit =>
  (page, line) => {
    if (line.kind !== 'line') return;
    const ends = lineEnds(page, plain(line));
    const next = { ...ends, [moved]: change(ends) };
    setEndGlue(line, moved);
    line.begin = intoFrame(page, line, next.begin);
    line.end = intoFrame(page, line, next.end);
    if (line.route) delete line.route;
  };

export const moveEnd = (end: 'begin' | 'end', to: Partial<Point>): ShapeEdit =>
  editLine(end, ends => ({ ...ends[end], ...to }));

/** Gives the straight way from begin to end another length. */
export const setLength = (length: number): ShapeEdit =>
  editLine('end', ({ begin, end }) => lerpPoint(begin, end, length / (pointDistance(begin, end) || 1)));

export const setLineAngle = (degrees: number): ShapeEdit =>
  editLine('end', ({ begin, end }) => {
    const reach = pointDistance(begin, end);
    const a = (-degrees * Math.PI) / 180;
    return { x: begin.x + reach * Math.cos(a), y: begin.y + reach * Math.sin(a) };
  });
