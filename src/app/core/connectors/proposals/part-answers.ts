import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isFree, isLaid } from '../reading/akin.ts';
import { otherAnswers } from '../reading/answers.ts';
import { pricesOf } from '../reading/judge.ts';
import { areCrossing, type Leg, legsOf, sharedBy, type Way } from '../reading/legs.ts';
import { TOUCH } from '../reading/lines-around.ts';

/** With more lines that lead to a decision than this none of them makes way. */
const MAX_ARRIVING = 3;
/** What it costs, in inches, when two answers meet. */
const MET = 0.5;

/**
 * Where two answers of a decision cross each other, one was laid when the other had its side already: they change sides, or
 * a line that arrives at the decision makes way for one of them. Gives the lines that run elsewhere now.
 */
export function partAnswers(router: LineRouter, ids: readonly string[]): string[] {
  const { work } = router;
  const moved = new Set<string>();
  for (const id of ids) {
    for (const other of otherAnswers(work, work.get(id)!)) {
      if (!areApart(router, id, other)) for (const line of partPair(router, id, other)) moved.add(line);
    }
  }
  return [...moved];
}

/** Whether two lines neither cross nor touch; those that lead to one shape may join. */
function areApart({ work, tracks }: LineRouter, id: string, other: string): boolean {
  const [a, b] = [work.get(id)!, work.get(other)!];
  const mayJoin = a.conn!.end?.shape === b.conn!.end?.shape;
  const legs = legsOf(b, tracks.wayOf(b));
  const isMet = (leg: Leg) => legs.some(other => areCrossing(leg, other) || (!mayJoin && areTouching(leg, other)));
  return !legsOf(a, tracks.wayOf(a)).some(isMet);
}

function areTouching(a: Leg, b: Leg): boolean {
  if (a.isLevel === b.isLevel) return Math.abs(a.at - b.at) < TOUCH && sharedBy(a, b) > -TOUCH;
  const isOn = (at: number, { from, to }: Leg) => at > from - TOUCH && at < to + TOUCH;
  return isOn(a.at, b) && isOn(b.at, a);
}

/** Lays two answers that meet, or one of them and a line that arrives where they leave, one after the other: the best way wins. */
function partPair(router: LineRouter, a: string, b: string): string[] {
  const { work, tracks } = router;
  const mayMove = (id: string) => {
    const line = work.get(id)!;
    return isLaid(line) && isFree(line.conn!.begin) && isFree(line.conn!.end) && !work.staysPut(line);
  };
  const beginOf = (id: string) => tracks.wayOf(work.get(id)!).slice(0, 1);
  const decision = work.get(a)!.conn!.begin!.shape;
  // What runs straight stays.
  const isArriving = (line: Shape) =>
    line.conn!.end?.shape === decision && line.conn!.begin?.shape !== decision && tracks.wayOf(line).length > 2;
  const arriving = (work.index.glued.get(decision) ?? []).filter(id => isArriving(work.get(id)!) && mayMove(id));
  const answers = [a, b].filter(mayMove);
  const yielding = arriving.length > MAX_ARRIVING ? [] : arriving;
  const pairs = answers.flatMap(id =>
    [...answers.filter(other => other !== id), ...yielding].map(other => [id, other] as const),
  );

  const all = [...new Set([a, b, ...yielding])];
  const waysNow = (ids: readonly string[]) =>
    ids.map(id => ({ line: work.get(id)!, way: tracks.wayOf(work.get(id)!) }));
  const cost = () =>
    waysNow(all).reduce((sum, { line, way }) => sum + pricesOf(router, line)(way), areApart(router, a, b) ? 0 : MET);
  const first = waysNow(all);
  const untouched = all.filter(id => !work.replaced.has(id));
  const lay = (ways: readonly { line: Shape; way: Way }[]) => {
    for (const { line, way } of ways) {
      if (work.get(line.id) !== line) work.put(line.id, line);
      tracks.take(line, way);
    }
  };
  let [best, least] = [first, cost()];
  for (const [id, other] of pairs) {
    const [line, next] = [work.get(id)!, work.get(other)!];
    const begin = beginOf(id);
    for (const one of [line, next]) tracks.release(one);
    router.put(line, router.route(line, { begin, end: [] }));
    // What arrives keeps away from the answers, also where one of them leads to its begin.
    const taken = { begin: tracks.wayOf(line).slice(-1), end: answers.flatMap(beginOf) };
    router.put(next, router.route(next, yielding.includes(other) ? taken : undefined));
    const now = cost();
    if (now < least - 1e-6) [best, least] = [waysNow(all), now];
    lay(first);
  }
  if (best !== first) lay(best);
  const moved = best.filter(({ way }, i) => way !== first[i]!.way).map(({ line }) => line.id);
  for (const id of untouched) if (!moved.includes(id)) work.leave(id);
  return moved;
}
