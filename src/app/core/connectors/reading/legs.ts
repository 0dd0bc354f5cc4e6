import { pointDistance } from '../../geometry/rect.ts';
import type { Point, Rect, Shape } from '../../types/index.ts';

/** Side of the cells by which legs are found, in inches. */
const CELL = 2;
const MAX_CELLS = 4000;

/** How a line runs on the page. */
export type Way = readonly Point[];

/** A part of a way along an axis. */
export interface Leg {
  line: Shape;
  isLevel: boolean;
  /** Its place across, and its ends along itself. */
  at: number;
  from: number;
  to: number;
}

const isWithin = (at: number, { from, to }: Leg): boolean => at > from + 1e-6 && at < to - 1e-6;

export const areCrossing = (a: Leg, b: Leg): boolean =>
  a.isLevel !== b.isLevel && isWithin(a.at, b) && isWithin(b.at, a);

/** Inches from a line to what lies on it to the eye: ends snap to the grid, lines don't run on it. */
export const ON_LINE = 0.03;

/** The directions along the axes. */
export const SIDES: readonly Point[] = [
  { x: 0, y: -1 },
  { x: 1, y: 0 },
  { x: 0, y: 1 },
  { x: -1, y: 0 },
];

/** The directions in which a branch can leave a line at a point of the page; nothing when that isn't on it. */
export function branchesFrom(line: Shape, way: Way, p: Point): Point[] {
  const taken = new Set<number>();
  for (const { isLevel, at, from, to } of legsOf(line, way)) {
    const [along, across] = isLevel ? [p.x, p.y] : [p.y, p.x];
    if (Math.abs(across - at) > ON_LINE || along < from - ON_LINE || along > to + ON_LINE) continue;
    if (along > from + ON_LINE) taken.add(isLevel ? 3 : 0);
    if (along < to - ON_LINE) taken.add(isLevel ? 1 : 2);
  }
  return taken.size > 0 ? SIDES.filter((_, side) => !taken.has(side)) : [];
}

/** How long two legs run together; below 0 the gap between them. */
export const sharedBy = (a: Leg, b: Leg): number => Math.min(a.to, b.to) - Math.max(a.from, b.from);

export const boxOf = ({ isLevel, at, from, to }: Leg): Rect =>
  isLevel ? { x: from, y: at, w: to - from, h: 0 } : { x: at, y: from, w: 0, h: to - from };

export const cellsOf = (leg: Leg): number[] => cellsIn(boxOf(leg));

/** The cells of the page that a rectangle meets. Those that share a number cost time, nothing else. */
export function cellsIn({ x, y, w, h }: Rect): number[] {
  const [left, top, right, bottom] = [x, y, x + w, y + h].map(place => Math.floor(place / CELL)) as [
    number,
    number,
    number,
    number,
  ];
  // What a broken drawing leads to nowhere lies in no cell.
  if (!((right - left + 1) * (bottom - top + 1) < MAX_CELLS)) return [];
  const cells: number[] = [];
  for (let column = left; column <= right; column++) {
    for (let row = top; row <= bottom; row++) cells.push(column * 0x8000 + row);
  }
  return cells;
}

export const wayLength = (way: Way): number =>
  way.slice(1).reduce((sum, p, i) => sum + Math.abs(p.x - way[i]!.x) + Math.abs(p.y - way[i]!.y), 0);

/** How far two ways run on each other from their begin; below 0 when they begin at different places. */
export function sharedFromBegin(a: Way, b: Way): number {
  if (pointDistance(a[0]!, b[0]!) > ON_LINE) return -1;
  let shared = 0;
  for (let i = 1; i < Math.min(a.length, b.length); i++) {
    const [from, p, q] = [a[i - 1]!, a[i]!, b[i]!];
    if (pointDistance(p, q) < ON_LINE) shared += pointDistance(from, p);
    else {
      const [to, other] = [p, q].map(({ x, y }) => ({ x: x - from.x, y: y - from.y })) as [Point, Point];
      const isOneWay = to.x * other.x + to.y * other.y > 0 && Math.abs(to.x * other.y - to.y * other.x) < 1e-6;
      return shared + (isOneWay ? Math.min(pointDistance(from, p), pointDistance(from, q)) : 0);
    }
  }
  return shared;
}

/** The place of a leg across. */
export const placeOf = (way: Way, i: number): number => way[i]![axisAcross(way, i)];

export const axisAcross = (way: Way, i: number): 'x' | 'y' => (Math.abs(way[i]!.y - way[i + 1]!.y) < 1e-6 ? 'y' : 'x');

export function legsOf(line: Shape, way: Way): Leg[] {
  const legs: Leg[] = [];
  for (let i = 0; i < way.length - 1; i++) {
    const leg = legAt(line, way, i);
    if (leg) legs.push(leg);
  }
  return legs;
}

/** A leg of a way, if there is one that runs along an axis. */
export function legAt(line: Shape, way: Way, i: number): Leg | undefined {
  const [a, b] = [way[i], way[i + 1]];
  if (!a || !b) return undefined;
  const isLevel = Math.abs(a.y - b.y) < 1e-6;
  if (!isLevel && Math.abs(a.x - b.x) > 1e-6) return undefined;
  const [p, q] = isLevel ? [a.x, b.x] : [a.y, b.y];
  return { line, isLevel, at: isLevel ? a.y : a.x, from: Math.min(p, q), to: Math.max(p, q) };
}
