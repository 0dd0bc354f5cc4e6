import { isEqual } from '../equal.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Point, Shape } from '../types/index.ts';
import { routeCost } from './route/ortho.ts';

/** The route that a connector had before it made way for a shape. */
export const routeLeft = ({ former }: Shape): Point[] | undefined => former?.route;

/** Whether a connector joins other shapes than before an edit, or in another manner. */
const leadsElsewhere = (was: Shape, line: Shape): boolean =>
  (['begin', 'end', 'route', 'dynamic', 'manual'] as const).some(key => !isEqual(was.conn?.[key], line.conn![key]));

/** Whether a way ends where those ends of a connector are that hang free. */
const hasEndsOf = ({ conn, begin, end }: Shape, route: readonly Point[]): boolean =>
  (conn!.begin !== undefined || isEqual(route[0], begin, 1e-9)) &&
  (conn!.end !== undefined || isEqual(route.at(-1), end, 1e-9));

/**
 * Keeps with those of some connectors that made way in an edit how they ran, unless they did so only for each other. Those of `moved` shapes have no way to go back to, but for those that were carried along with theirs.
 */
export function noteRoutesLeft(
  work: WorkPage,
  lines: Iterable<string>,
  moved: ReadonlySet<string>,
  runsFree: (line: Shape) => boolean,
): void {
  const aside: { id: string; was: Shape; route: Point[] }[] = [];
  for (const id of lines) {
    const line = work.get(id)!;
    if (!line.conn || work.carried.has(id)) continue;
    const was = work.before?.shapes[id];
    const isLed = [line.conn.begin, line.conn.end].some(end => end && moved.has(end.shape));
    const route = was && (routeLeft(was) ?? was.route);
    const isOwn = isLed || !route || !line.route || leadsElsewhere(was, line) || !hasEndsOf(line, route);
    if (!isOwn && isEqual(was.route, line.route, 1e-9)) continue;
    // One that has a shorter way now made way for nobody, unless a shape stands on the old one.
    const isShorter = !isOwn && routeCost(line.route!) < routeCost(route) - 1e-6;
    if (!isOwn && !isEqual(route, line.route, 1e-9) && !(isShorter && runsFree({ ...was, route })))
      aside.push({ id, was, route });
    else if (line.former) work.put(id, { former: undefined });
  }
  const isForLines = aside.every(({ was }) => runsFree(was));
  for (const { id, route } of aside) {
    const former = isForLines ? undefined : { route };
    if (!isEqual(work.get(id)!.former, former)) work.put(id, { former });
  }
}
