import { isEqual } from '../equal.ts';
import type { Page, Point, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

interface Left {
  route: Point[];
  /** All that the route led to. */
  ends: unknown;
  /** It made way for a shape, not only for other connectors. */
  isForShape: boolean;
}

/** How connectors ran before they made way for a shape, by the routes that they took instead. */
const left = new WeakMap<readonly Point[], Left>();

const endsOf = ({ shapes }: Page, { conn }: Shape) =>
  [conn?.begin, conn?.end].map(end => [end, end && shapes[end.shape], conn!.route]);

function leftBy(page: Page, line: Shape): Left | undefined {
  const known = line.route && left.get(line.route);
  return known && isEqual(known.ends, endsOf(page, line)) ? known : undefined;
}

/** The route that a connector had before it made way for a shape, if that still leads from shape to shape. */
export function routeLeft(page: Page, line: Shape): Point[] | undefined {
  const known = leftBy(page, line);
  return known?.isForShape ? known.route : undefined;
}

/** Whether a connector runs as it does because it made way for a shape or for others. */
export const hasMadeWay = (page: Page, line: Shape): boolean => leftBy(page, line) !== undefined;

/**
 * Notes the routes of the connectors that made way in a pass, for a shape that came to lie on the first or only for each
 * other. Those of moved shapes have no route to go back to.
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
  const isForShape = aside.some(([, was]) => !runsFree(was));
  for (const [now, was] of aside) {
    left.set(now.route!, { route: routeLeft(before, was) ?? was.route!, ends: endsOf(page, now), isForShape });
  }
}
