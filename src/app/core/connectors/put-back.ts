import { isEqual } from '../equal.ts';
import { pointDistance } from '../geometry/rect.ts';
import { changedSince, shapesBefore } from '../model/found-on-page.ts';
import { isConnector } from '../model/glued-lines.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Page, Shape } from '../types/index.ts';
import { joinsAlike } from './redrawn.ts';
import { standsAs } from './shown-lines.ts';

/** So many edits are looked back. */
const MAX_EDITS = 8;

/** Where an edit puts everything back to where it stood a few edits ago: the connectors that ran elsewhere then, as they did. */
export function linesPutBack({ before, page, changed, others }: WorkPage): Shape[] | undefined {
  if (!before || [...changed, ...others].some(id => (page.shapes[id] ?? before.shapes[id])?.conn)) return undefined;
  const edits: Iterable<string>[] = [changed, others];
  let state: Pick<Page, 'shapes'> = before;
  for (let edit = 0; edit < MAX_EDITS; edit++) {
    const shapes = shapesBefore(state);
    if (!shapes) return undefined;
    edits.push(changedSince({ shapes }, state)!);
    state = { shapes };
    const isAsThen = (id: string) => {
      const [was, now] = [shapes[id], page.shapes[id]];
      return was !== undefined && now !== undefined && (leadsAs(was, now) || standsAs(was, now));
    };
    if (![...changed].every(isAsThen)) continue;
    const ids = [...new Set(edits.flatMap(ids => [...ids]))];
    if (!ids.every(isAsThen)) continue;
    return ids.flatMap(id => {
      const [was, now] = [shapes[id]!, page.shapes[id]!];
      return isConnector(now) && !isEqual(now.route, was.route) ? { ...was, conn: now.conn! } : [];
    });
  }
  return undefined;
}

/** Whether an end of a connector that joins nothing is where it was: somebody may have taken it elsewhere since. */
const hangsAs = (a: Shape, b: Shape, side: 'begin' | 'end'): boolean =>
  b.conn?.[side] !== undefined || (a[side] && b[side] ? pointDistance(a[side], b[side]) < 1e-9 : a[side] === b[side]);

/** Whether two records of a connector join the same places in the same manner, wherever it runs and its text stands. */
const leadsAs = (a: Shape, b: Shape): boolean =>
  a.conn !== undefined &&
  a.parent === b.parent &&
  joinsAlike(a.conn, b.conn) &&
  hangsAs(a, b, 'begin') &&
  hangsAs(a, b, 'end');
