import { apply, rotateAbout } from '../../core/geometry/matrix.ts';
import { distanceToSegment, projectOnSegment } from '../../core/geometry/polyline.ts';
import { unitVector } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import type { PagePoint } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';

/** A straight part of a connector, in its direction. */
export type Leg = readonly [from: Point, to: Point];

/** How a shape lies that is put into a connector. */
export interface Insertion {
  /** The place of its pin. */
  at: Point;
  /** Degrees by which it is turned, counter-clockwise. */
  turn: number;
  /** The connection points where the line comes in and goes on, of a part with two ends of its own. */
  ends?: readonly [into: number, outOf: number];
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-6;
const isWay = (a: Point | null, b: Point) => a !== null && isSame(a.x, b.x) && isSame(a.y, b.y);

/** With a point on each of its sides, a shape is connected anywhere. */
const SIDES = 4;

type Ends = readonly [PagePoint, PagePoint];

/** The pairs of connection points that look away from each other on one line. */
export const throughs = (points: readonly PagePoint[]): Ends[] =>
  points.flatMap(p =>
    points.flatMap(q => {
      const isThrough = p.dir && q.dir && isWay(p.dir, { x: -q.dir.x, y: -q.dir.y });
      return isThrough && isWay(q.dir, unitVector({ x: q.p.x - p.p.x, y: q.p.y - p.p.y })) ? [[p, q] as const] : [];
    }),
  );

/** Whether lines meet in a shape and go on from there in any direction, as in a junction of wires. */
export const isJunction = ([only, ...more]: readonly PagePoint[]): boolean =>
  only !== undefined && only.dir === null && more.length === 0;

/** Whether a part has two ends of its own between which a line goes through it, or is a junction. */
export const liesInLines = (points: readonly PagePoint[]): boolean =>
  isJunction(points) || (points.length < SIDES && throughs(points).length > 0);

/** The straight part of a connector that passes nearest to a place. */
export function legAt(page: Page, connector: Shape, at: Point): Leg {
  const route = pageRoutePoints(page, connector);
  const legs = route.slice(1).map((b, i): Leg => [route[i]!, b]);
  const far = ([a, b]: Leg) => distanceToSegment(at, a, b);
  return legs.reduce((one, other) => (far(other) < far(one) ? other : one));
}

/**
 * Puts a shape with its pin and connection points at a place into a connector that passes there. A valve lies on the pipe
 * with its ends, although its drive stands above them, and turns with it; steps stay upright where they are. A junction is on the
 * line itself.
 */
export function ontoConnector(
  page: Page,
  connector: Shape,
  at: Point,
  points: readonly PagePoint[],
  mayTurn = true,
): Insertion {
  const [a, b] = legAt(page, connector, at);
  if (isJunction(points)) {
    const { p, idx } = points[0]!;
    const on = projectOnSegment(p, a, b).p;
    return { at: { x: at.x + on.x - p.x, y: at.y + on.y - p.y }, turn: 0, ends: [idx, idx] };
  }
  const way = unitVector({ x: b.x - a.x, y: b.y - a.y });
  if (isSame(way.x, 0) === isSame(way.y, 0)) return { at, turn: 0 };

  const pairs = throughs(points);
  const hasEnds = points.length < SIDES;
  const straight = pairs.find(([, { dir }]) => isWay(dir, way));
  const ends = straight ?? (hasEnds && mayTurn ? pairs[0] : undefined);
  if (!ends) return { at, turn: 0 };
  const [into, outOf] = ends;
  const turn = straight ? 0 : quarter(outOf.dir!, way);
  const across = isSame(way.y, 0) ? 'y' : 'x';
  const by = a[across] - apply(rotateAbout(turn, at), into.p)[across];
  const isInMiddle = isSame(into.p[across], at[across]);
  if (!hasEnds) return { at: isInMiddle ? at : { ...at, [across]: at[across] + by }, turn };
  return { at: { ...at, [across]: at[across] + by }, turn, ends: [into.idx, outOf.idx] };
}

/** The degrees from one way to another that is at right angles with it. */
const quarter = (from: Point, to: Point): number => (from.x * to.y - from.y * to.x > 0 ? -90 : 90);
