import { pointDistance } from '../geometry/rect.ts';
import type { ConnPoint, Point } from '../types/index.ts';

/** Whether the connection points of two outlines are the same pins one by one, such as the ports of two valves. */
const haveSamePins = (a: readonly ConnPoint[], b: readonly ConnPoint[]): boolean =>
  a.length === b.length && a.every(({ dir }, i) => isSameWay(dir, b[i]!.dir));

const isSameWay = (a: Point | null | undefined, b: Point | null | undefined): boolean =>
  Boolean(a && b && pointDistance(a, b) < 0.1);

/** The index of the pin that has the name of another one; -1 without one. */
export const namedAlike = (points: readonly ConnPoint[], pin: ConnPoint | undefined): number =>
  pin?.name ? points.findIndex(({ name }) => name === pin.name) : -1;

/** What a pin is for: T and T2 are the exhausts of a valve. A mere number tells nothing. */
const kindOf = ({ name = '' }: ConnPoint): string => name.replace(/\d+$/, '');

/**
 * Finds for the used connection points of a shape those of its new outline: the pin of that name, else one of its kind, else
 * the nearest that is free, on the same side if need be. `far` says how far an old point is from a new one. What finds none
 * shares the nearest one, but the wires of a symbol never meet in one pin: there it is left out.
 */
export function matchingPoints(
  old: readonly ConnPoint[],
  now: readonly ConnPoint[],
  used: readonly number[],
  { isSymbol, passes }: { isSymbol: boolean; passes: boolean },
  far: (old: number, now: number) => number,
): Map<number, number> {
  const found = new Map<number, number>();
  for (const point of used) {
    const same = namedAlike(now, old[point]);
    if (same >= 0) found.set(point, same);
  }
  const left = () => used.filter(point => !found.has(point));
  if (left().length === 0) return found;
  const hasNames = [old, now].every(points => points.some(({ name }) => name));
  if (!hasNames && haveSamePins(old, now)) return new Map(used.map(point => [point, point]));
  for (const point of left()) {
    const kind = kindOf(old[point]!);
    const alike = kind === '' ? -1 : now.findIndex(other => kindOf(other) === kind);
    if (alike >= 0) found.set(point, alike);
  }

  const order = (point: number) => [...now.keys()].sort((a, b) => far(point, a) - far(point, b));
  // What has its own pin on the new symbol may come there yet.
  const isFree = (other: number) => ![...found.values()].includes(other) && namedAlike(old, now[other]) < 0;
  const looksAlike = (point: number) => (other: number) => isFree(other) && isSameWay(old[point]!.dir, now[other]!.dir);
  if (isSymbol) {
    const nearestFirst = (points: readonly number[], fits: (point: number) => (other: number) => boolean) => {
      const pairs = points.flatMap(point => [...now.keys()].filter(fits(point)).map(other => [point, other] as const));
      pairs.sort((a, b) => far(...a) - far(...b));
      for (const [point, other] of pairs) if (!found.has(point) && isFree(other)) found.set(point, other);
    };
    nearestFirst(left(), looksAlike);
    // With a pin for each wire the symbol only lies another way.
    if (!hasNames && now.length >= used.length) nearestFirst(left(), () => isFree);
    // What was one wire through the part may end at one pin.
    if (passes) for (const point of left()) found.set(point, order(point)[0] ?? point);
    return found;
  }
  for (const point of left()) {
    const [first] = order(point);
    if (first === undefined) continue;
    found.set(point, isFree(first) ? first : (order(point).find(looksAlike(point)) ?? first));
  }
  return found;
}
