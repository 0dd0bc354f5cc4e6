import { isEqual } from '../equal.ts';
import type { Page, Point, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

interface Left {
  route: Point[];
  /** All that the route led to. */
  ends: unknown;
}

/** How connectors ran before they made way for a shape, by the routes that they took instead. */
const left = new WeakMap<readonly Point[], Left>();

const endsOf = ({ shapes }: Page, { conn }: Shape) =>
  [conn?.begin, conn?.end].map(end => [end, end && shapes[end.shape], conn!.route]);

/** The route that a connector had before it made way, if that still leads from shape to shape. */
export function routeLeft(page: Page, line: Shape): Point[] | undefined {
  const known = line.route && left.get(line.route);
  return known && isEqual(known.ends, endsOf(page, line)) ? known.route : undefined;
}

/**
 * Notes the routes of the connectors that made way in a pass, also for each other, if the first did so for a shape that came
 * to lie on it. Those of moved shapes have no route to go back to.
 */
export function noteRoutesLeft(
  { before, page, replaced }: WorkPage,
  moved: ReadonlySet<string>,
  runsFree: (line: Shape) => boolean,
): void {
  if (!before) return;
  const aside: [now: Shape, was: Shape][] = [];
  for (const id of replaced) {
    const [was, now] = [before.shapes[id], page.shapes[id]!];
    const isOwn = moved.has(id) || [now.conn?.begin, now.conn?.end].some(end => end && moved.has(end.shape));
    if (now.conn && now.route && was?.route && !isOwn) aside.push([now, was]);
  }
  if (aside.every(([, was]) => runsFree(was))) return;
  for (const [now, was] of aside) {
    left.set(now.route!, { route: routeLeft(before, was) ?? was.route!, ends: endsOf(page, now) });
  }
}
