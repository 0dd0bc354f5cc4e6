import { withoutBends } from '../model/bends.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { isConnector } from '../model/glued-lines.ts';
import { shift } from '../model/line-points.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Shape } from '../types/index.ts';
import { calm } from './calm.ts';
import { bentRoute, carriedLines } from './carried.ts';
import { LineRouter } from './line-router.ts';
import { crossingLines, releasedLines, returningLines } from './lines-near.ts';
import { followMeant } from './proposals/follow-meant.ts';
import { hangingWay } from './proposals/hung-lines.ts';
import { partJoints } from './proposals/joints.ts';
import { leadElsewhere } from './proposals/lead-elsewhere.ts';
import { partBridges } from './proposals/part-bridges.ts';
import { partShared } from './proposals/part-shared.ts';
import { swapTracks } from './proposals/swap-tracks.ts';
import { linesPutBack } from './put-back.ts';
import { keepBest } from './reading/judge.ts';
import { Tracks } from './reading/tracks.ts';
import { isOnlyRedrawn } from './redrawn.ts';
import { routeCost } from './route/ortho.ts';
import { PRICES } from './route/prices.ts';
import { routingBatch } from './route/route.ts';
import { noteRoutesLeft, routeLeft } from './routes-left.ts';
import { ShownLines } from './shown-lines.ts';

/*
 * How lines find their ways after an edit. `route/` finds the way of one line round shapes, whatever the others do; `LineRouter`
 * fits it among those that run already. `reading/` tells how ways would be read, and `judge.ts` there what they cost a reader, by
 * the list in `prices.ts`. `proposals/` only lets lines try other ways: `keepBest` lets them run where that costs least.
 *
 * 1. All run as a moment ago, where nothing has moved since or everything was put back: `runAsBefore`.
 * 2. What moves as a whole takes its lines along: `takeAlong`.
 * 3. Lines go back to ways that they had left for a shape: `letReturn`.
 * 4. The others follow their shapes one by one, and others make way: `letFollow`. Then all of these look for better ways, in turns,
 *    until none finds one: the first were laid when there was nothing in their way yet.
 * 5. Lines get shorter where something has gone: `shorten`.
 * 6. What arrives at one place of a shape does so evenly: `partJoints`.
 * 7. Lines that nobody touched go back, unless they run clearly better now: `calm`.
 * 8. Now that all run, each pass of `AT_LAST` parts those that would still be mistaken for each other.
 *
 * Texts find their places when all lines run: `labels/free-labels.ts`.
 */

const AT_LAST = [partShared, partBridges, swapTracks];

/** With more lines than this none is led better, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
/** So often all lines are gone through for a better way, while something is dragged and else. */
const [DRAGGED_TURNS, TURNS] = [1, 4];

/**
 * Routes the connectors anew that changed, that are glued to changed shapes, or that these lie on; a new text or look is no
 * such change. Others may run straight again where a shape has left its place. What lies on a locked layer only follows its
 * shapes.
 */
export function rerouteConnectors(work: WorkPage): void {
  const { page, before, changed, index } = work;
  // Without connectors there is no need to look at each shape.
  if (index.order.size === 0) return;
  const shown = new ShownLines(work);
  if (runAsBefore(work, shown)) return;
  const moved = [...changed].filter(id => !isOnlyRedrawn(work, id));
  const concerned = concernedLines(work, shown, moved);
  if (concerned.affected.size + concerned.others === 0) {
    shown.keep([]);
    return;
  }
  // Only lines are replaced from here on, and none is in another's way.
  const edit = work.isSteady && before ? { page, before, changed } : undefined;
  routingBatch(() => leadLines(work, shown, moved, concerned), edit);
}

/** Whether the connectors run as they did a moment ago or a few edits ago, with all shapes where they were then. */
function runAsBefore(work: WorkPage, shown: ShownLines): boolean {
  const still = shown.still && !isSpoilt(work, shown.still) ? shown.still : undefined;
  const asBefore = still ?? linesPutBack(work);
  if (!asBefore) return false;
  for (const { id, begin, end, route, former, x, y, w, h, conn } of asBefore)
    work.put(id, { begin, end, route, former, x, y, w, h, conn });
  if (still) for (const [id, by] of shown.carried) work.carried.set(id, by);
  else shown.keep([]);
  return true;
}

function leadLines(
  work: WorkPage,
  shown: ShownLines,
  moved: readonly string[],
  { affected, crossing, released, returning, lingering, others }: ReturnType<typeof concernedLines>,
): void {
  const { page, index } = work;
  const router = new LineRouter(work, shown, [...affected, ...returning]);
  const carried = takeAlong(router, affected);
  if (carried.size === affected.size && others === 0) {
    shown.keep(affected);
    return;
  }
  for (const id of carried) router.tracks.take(work.get(id)!, pageRoutePoints(work.page, work.get(id)!));
  const led = new Set([...affected].filter(id => !carried.has(id)));
  const returned = letReturn(router, returning);
  const followed = letFollow(router, shown, led, crossing);
  const done = new Set([...returned, ...followed]);
  const shortened = shorten(
    router,
    released.filter(id => !done.has(id)),
  );
  partJoints(router, endsOf(work, [...affected, ...followed, ...returned, ...shortened]));
  const meant = new Set([...returned, ...lingering]);
  calm(
    router,
    [...work.replaced].filter(id => !meant.has(id) && !shown.hasLeft(id)),
    led,
  );
  for (const pass of AT_LAST) {
    // Those that run as before count too: the same edit ends alike wherever its lines were.
    const laid = [...new Set([...led, ...work.replaced])].filter(id => !work.carried.has(id));
    pass(
      router,
      laid.sort((a, b) => index.order.get(a)! - index.order.get(b)!),
    );
  }
  noteRoutesLeft(work, new Set([...affected, ...work.replaced]), new Set(moved), line =>
    router.tracks.keepsClear(line, pageRoutePoints(page, line)),
  );
  shown.keep([...affected, ...released, ...returning]);
}

/** Lets those of some connectors go along as they are that move with all that they join. Gives them. */
function takeAlong(router: LineRouter, affected: ReadonlySet<string>): Set<string> {
  const { work } = router;
  const carried = carriedLines(work, affected);
  for (const [id, { by, route }] of carried) {
    const { begin, former } = work.get(id)!;
    router.put(work.get(id)!, route);
    work.carried.set(id, by);
    const step = { x: route.begin.x - begin!.x, y: route.begin.y - begin!.y };
    if (former && (step.x || step.y))
      work.put(id, { former: { ...former, route: former.route.map(shift(step.x, step.y)) } });
  }
  return new Set(carried.keys());
}

/**
 * Whether some lines, as a drag has shown them, lie on others or on texts in the end: there was no time then for the ways
 * that are looked for now.
 */
function isSpoilt(work: WorkPage, lines: readonly Shape[]): boolean {
  if (work.isGoingOn) return false;
  const tracks = new Tracks(work, []);
  for (const line of lines) tracks.take(line, pageRoutePoints(work.page, line));
  return lines.some(line => tracks.isSpoilt(line, tracks.wayOf(line)));
}

/**
 * The connectors that have to follow, those of them that do so only since shapes lie on them, and `others` that may: those near
 * places that were left, those that may run as before they made way, and those that did so a moment ago in a drag.
 */
function concernedLines(work: WorkPage, shown: ShownLines, moved: readonly string[]) {
  const affected = new Set<string>();
  for (const id of moved) {
    for (const line of work.index.glued.get(id) ?? []) affected.add(line);
    const shape = work.get(id);
    if (shape && isConnector(shape)) affected.add(id);
  }
  const crossing = crossingLines(work, moved, affected);
  for (const id of crossing) affected.add(id);
  // After a move of the whole page thousands of searches would find none that isn't among them.
  const isAll = affected.size === work.index.order.size;
  const released = isAll ? [] : releasedLines(work, affected);
  const returning = isAll ? [] : returningLines(work, affected);
  const lingering = shown.lingering(affected);
  const others = released.length + returning.length + lingering.length;
  return { affected, crossing, released, returning, lingering, others };
}

/** Lets connectors run as they did before they made way, where nothing stands there any more. Gives those that do. */
function letReturn(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks } = router;
  const { page } = work;
  return ids.filter(id => {
    const line = work.get(id)!;
    const now = pageRoutePoints(page, line);
    const way = pageRoutePoints(page, { ...line, route: routeLeft(line)! });
    const isFree =
      tracks.keepsClear(line, way) &&
      tracks.faults(line, way) <= tracks.faults(line, now) &&
      (routeCost(way) < routeCost(now) + 1e-6 || tracks.crossed(line, way) <= tracks.crossed(line, now));
    if (isFree) router.lay(line, way);
    else tracks.take(line, now);
    return isFree;
  });
}

/** Lets connectors follow their shapes, and others make way for them. Gives these others. */
function letFollow(
  router: LineRouter,
  shown: ShownLines,
  affected: ReadonlySet<string>,
  crossing: readonly string[],
): string[] {
  const { work, tracks, meetings } = router;
  const follow = (id: string) => {
    const line = work.get(id)!;
    const hanging = hangingWay(router, line);
    if (hanging) return router.lay(line, hanging);
    // Bends that the user made, or a layout, make no sense where they lead through a shape.
    const isBlocked = line.conn!.manual && crossing.includes(id);
    const result = router.route(isBlocked ? { ...line, conn: withoutBends(line.conn!) } : line);
    const bent = isBlocked ? undefined : bentRoute(work, line);
    const isKept = bent && (!result || routeCost(bent.route) < routeCost(result.route) + PRICES.elsewhere);
    if (isKept) tracks.take(line, pageRoutePoints(work.page, { ...line, ...bent }));
    router.put(line, isKept ? bent : result);
  };
  const led = meetings.inOrder(affected);
  led.forEach(follow);
  const met = meetings.met(affected);
  const others = [...met, ...shown.lingering(new Set([...affected, ...met]))].filter(
    id => !work.staysPut(work.get(id)!),
  );
  others.forEach(follow);
  const routed = [...led, ...others];
  if (routed.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return others;
  const better = new Set<string>();
  let moved = others;
  for (let turn = 0; turn < (work.isGoingOn ? DRAGGED_TURNS : TURNS); turn++) {
    moved = [...leadElsewhere(router, routed, moved), ...followMeant(router, routed)];
    if (moved.length === 0) break;
    for (const id of moved) better.add(id);
  }
  return [...others, ...better];
}

/** Routes connectors again that take a detour. Gives those that have a better way now. */
const shorten = (router: LineRouter, ids: readonly string[]): string[] =>
  ids.filter(id => {
    const line = router.work.get(id)!;
    return keepBest(router, [line], [() => router.route(line) !== null]);
  });

/** The shapes that some lines lead to now or led to before, those that were deleted included. */
function endsOf({ page, before, others }: WorkPage, lines: Iterable<string>): Set<string> {
  const all = [...lines, ...others].flatMap(id => [page.shapes[id], before?.shapes[id]]);
  return new Set(all.flatMap(line => line?.conn?.end?.shape ?? []).filter(id => page.shapes[id]));
}
