import { pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { directionOf, type Ends, lineAlong, lineNow } from './holds.ts';

/** Degrees from one direction to another, anticlockwise on the screen, from -180 to 180. */
const degreesBetween = (u: Point, v: Point): number =>
  (-Math.atan2(u.x * v.y - u.y * v.x, u.x * v.x + u.y * v.y) * 180) / Math.PI;

const turned = ({ x, y }: Point, degrees: number): Point => {
  const angle = (-degrees * Math.PI) / 180;
  return { x: x * Math.cos(angle) - y * Math.sin(angle), y: x * Math.sin(angle) + y * Math.cos(angle) };
};

/** An angle between two lines of shapes after an edit. */
interface Angle {
  ends: Ends;
  /** Degrees, anticlockwise on the screen of the line's parent where that isn't mirrored. */
  sweep: number;
}

/**
 * What an angle measures after an edit whose arms lay along lines: these lines, from where its vertex has gone to. Nothing
 * when one of them lay along none.
 */
export function angleAfter(
  { doc, before, now }: { doc: Doc; before: Page; now: Page },
  [vertex, tip]: Ends,
  sweep: number,
  [to, tipTo]: Ends,
): Angle | undefined {
  const first = unitVector({ x: tip.x - vertex.x, y: tip.y - vertex.y });
  const [one, two] = [first, turned(first, sweep)].map(way => {
    const line = lineAlong(doc, before, vertex, way);
    const is = line && lineNow(doc, before, now, line);
    return is && turned(way, degreesBetween(directionOf(line.was), directionOf(is)));
  });
  if (!one || !two) return undefined;
  const inner = degreesBetween(one, two);
  const size = Math.abs(sweep) > 180 ? inner - 360 * Math.sign(inner) : inner;
  const isAlong = Math.abs(degreesBetween(one, { x: tipTo.x - to.x, y: tipTo.y - to.y })) < 0.05;
  const radius = pointDistance(vertex, tip);
  const end = isAlong ? tipTo : { x: to.x + radius * one.x, y: to.y + radius * one.y };
  return { ends: [to, end], sweep: rounded(size, 4) };
}
