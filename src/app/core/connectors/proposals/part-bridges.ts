import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isLaid } from '../reading/akin.ts';
import { keepBest } from '../reading/judge.ts';
import { axisAcross, type Way } from '../reading/legs.ts';
import { TRACK } from '../route/grid.ts';
import { waysApart } from './part-shared.ts';

/** So many lines are looked at, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
const MAX_ASIDE = 10;
/** One line that makes way may meet the next one. */
const TURNS = 3;

/**
 * Lines that rightly share parts of their ways may also seem to join shapes that nobody joined: one of them turns elsewhere,
 * or takes another way altogether.
 */
export function partBridges(router: LineRouter, ids: readonly string[]): void {
  const { work } = router;
  if (ids.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return;
  for (const id of ids) for (let turn = 0; turn < TURNS && partBridge(router, work.get(id)!); turn++);
}

/** Leads one of the lines elsewhere with which a line seems to join shapes. Gives whether there is a better way for one. */
function partBridge(router: LineRouter, line: Shape): boolean {
  const { work, tracks } = router;
  const joins = tracks.falseJoins(line, tracks.wayOf(line));
  const lines = [...new Set(joins.flatMap(join => join.lines.map(course => work.get(course.line.id)!)))];
  // A line that only turns at an unlucky place turns elsewhere.
  const proposals = joins.every(join => join.isVague) ? [waysAside] : [waysAside, waysApart];
  return proposals.some(propose =>
    lines.some(one => {
      if (!isLaid(one) || work.staysPut(one)) return false;
      const joined = tracks.falseJoins(one, tracks.wayOf(one)).length;
      const others = new Set(lines.flatMap(({ id }) => (id === one.id ? [] : id)));
      const tries = propose(router, one, others).map(way => () => {
        tracks.take(one, way);
        return tracks.falseJoins(one, way).length < joined;
      });
      return keepBest(router, [one], tries);
    }),
  );
}

function waysAside({ tracks }: LineRouter, line: Shape): Way[] {
  const way = tracks.wayOf(line);
  const ways: Way[] = [];
  for (let i = 0; i < way.length - 1; i++) {
    const offs: number[] = [];
    if (i > 0 && i < way.length - 2) {
      const key = axisAcross(way, i);
      offs.push((way[i - 1]![key] + way[i + 2]![key]) / 2 - way[i]![key], ...tracks.gapsFor(line, way, i));
    }
    for (let by = 1; by <= MAX_ASIDE; by++) offs.push(-by * TRACK, by * TRACK);
    for (const by of offs) {
      const moved = tracks.freely(line, way, i, by);
      if (moved && moved !== way) ways.push(moved);
    }
  }
  return ways;
}
