import { withoutBends } from '../model/bends.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shift } from '../pages/line-points.ts';
import { isConnector } from '../routing/glued-lines.ts';
import { routeCost } from '../routing/ortho.ts';
import { PRICES } from '../routing/prices.ts';
import { routingBatch } from '../routing/route.ts';
import type { Shape } from '../types/index.ts';
import { isLaid } from './akin.ts';
import { calm } from './calm.ts';
import { bentRoute, carriedLines } from './carried.ts';
import { hangingWay } from './hung-lines.ts';
import { partJoints } from './joints.ts';
import { leadElsewhere } from './lead-elsewhere.ts';
import { LineRouter, runsBeside } from './line-router.ts';
import { crossingLines, linesBeside, releasedLines, returningLines, yieldingLines } from './lines-near.ts';
import { takeOwnSides } from './own-sides.ts';
import { partAnswers } from './part-answers.ts';
import { partBridges } from './part-bridges.ts';
import { partShared } from './part-shared.ts';
import { linesPutBack } from './put-back.ts';
import { isOnlyRedrawn } from './redrawn.ts';
import { noteRoutesLeft, routeLeft } from './routes-left.ts';
import { ShownLines } from './shown-lines.ts';
import { swapTracks } from './swap-tracks.ts';
import { Tracks } from './tracks.ts';
import { uncross } from './uncross.ts';
import type { WorkPage } from './work-page.ts';

/** With more connectors than this that ran beside others, each stays where it is. */
const MAX_NEXT = 12;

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
  const still = shown.still && !isSpoilt(work, shown.still) ? shown.still : undefined;
  const asBefore = still ?? linesPutBack(work);
  if (asBefore) {
    for (const { id, begin, end, route, former, x, y, w, h, conn } of asBefore)
      work.put(id, { begin, end, route, former, x, y, w, h, conn });
    if (still) for (const [id, by] of shown.carried) work.carried.set(id, by);
    else shown.keep([]);
    return;
  }
  const moved = [...changed].filter(id => !isOnlyRedrawn(work, id));
  const { affected, crossing, released, returning } = concernedLines(work, moved);
  const lingering = shown.lingering(affected);
  if (affected.size + released.length + returning.length + lingering.length === 0) {
    shown.keep([]);
    return;
  }

  // Only lines are replaced from here on, and none is in another's way.
  const edit = work.isSteady && before ? { page, before, changed } : undefined;
  routingBatch(() => {
    const carried = carriedLines(work, affected);
    const router = new LineRouter(work, shown, [...affected, ...returning]);
    for (const [id, { by, route }] of carried) {
      const { begin, former } = work.get(id)!;
      router.put(work.get(id)!, route);
      work.carried.set(id, by);
      const step = { x: route.begin.x - begin!.x, y: route.begin.y - begin!.y };
      if (former && (step.x || step.y))
        work.put(id, { former: { ...former, route: former.route.map(shift(step.x, step.y)) } });
    }
    const others = released.length + returning.length + lingering.length;
    if (carried.size === affected.size && others === 0) {
      shown.keep(affected);
      return;
    }
    for (const id of carried.keys()) router.tracks.take(work.get(id)!, pageRoutePoints(work.page, work.get(id)!));
    const led = new Set([...affected].filter(id => !carried.has(id)));
    const returned = letReturn(router, returning);
    const followed = letFollow(router, shown, led, crossing);
    const done = new Set([...returned, ...followed]);
    const shortened = shorten(
      router,
      released.filter(id => !done.has(id)),
    );
    const freed = [...returned, ...shortened];
    partJoints(router, endsOf(work, [...affected, ...followed, ...freed]));
    // Those that run as before count too: the same edit ends alike wherever its lines were.
    const laid = () => {
      const lines = [...new Set([...led, ...work.replaced])].filter(id => !work.carried.has(id));
      return lines.sort((a, b) => index.order.get(a)! - index.order.get(b)!);
    };
    partShared(router, laid());
    partBridges(router, laid());
    swapTracks(router, laid());
    const meant = new Set([...returned, ...lingering]);
    calm(
      router,
      [...work.replaced].filter(id => !meant.has(id) && !shown.hasLeft(id)),
      led,
    );
    noteRoutesLeft(work, new Set([...affected, ...work.replaced]), new Set(moved), line =>
      router.tracks.keepsClear(line, pageRoutePoints(page, line)),
    );
    shown.keep([...affected, ...released, ...returning]);
  }, edit);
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

/** The connectors that have to follow, those of them that do so only since others do, and those that may run as before. */
function concernedLines(work: WorkPage, moved: readonly string[]) {
  const affected = new Set<string>();
  for (const id of moved) {
    for (const line of work.index.glued.get(id) ?? []) affected.add(line);
    const shape = work.get(id);
    if (shape && isConnector(shape)) affected.add(id);
  }
  const crossing = crossingLines(work, moved, affected);
  for (const id of crossing) affected.add(id);
  // After a move of the whole page thousands of searches would find none that isn't among them.
  if (affected.size === work.index.order.size) return { affected, crossing, released: [], returning: [] };
  for (const id of yieldingLines(work, affected)) affected.add(id);
  return {
    affected,
    crossing,
    released: releasedLines(work, affected),
    returning: returningLines(work, affected),
  };
}

/** Lets connectors run as they did before they made way, where nothing stands there any more. Gives those that do. */
function letReturn(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks } = router;
  const { page } = work;
  return ids.filter(id => {
    const line = work.get(id)!;
    const now = pageRoutePoints(page, line);
    const way = pageRoutePoints(page, { ...line, route: routeLeft(line)! });
    const isFree = tracks.keepsClear(line, way) && tracks.faults(line, way) <= tracks.faults(line, now);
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
  const routed = new Set<string>();
  const follow = (id: string) => {
    const line = work.get(id)!;
    routed.add(id);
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
  meetings.inOrder(affected).forEach(follow);
  const met = meetings.met(affected);
  const others = [...met, ...shown.lingering(new Set([...affected, ...met]))].filter(
    id => !work.staysPut(work.get(id)!),
  );
  others.forEach(follow);
  // Those that ran beside these may take their place.
  const beside = linesBeside(work, new Set(others), line => !others.includes(line.id) && runsBeside(line));
  const next = beside.length > MAX_NEXT ? [] : beside;
  next.forEach(follow);
  uncross(router, [...routed]);
  // A line that found no way of its own is given one.
  const done = router.isThorough ? [...routed] : [];
  const mistaken = done
    .map(id => work.get(id)!)
    .flatMap(line => [...tracks.mistakenFor(line), ...tracks.runningOver(line)]);
  const giving = [...new Set(mistaken)].filter(
    id => !routed.has(id) && isLaid(work.get(id)!) && !work.staysPut(work.get(id)!),
  );
  uncross(router, giving);
  const aside = takeOwnSides(router, [...routed]);
  const parted = partAnswers(router, [...routed]);
  leadElsewhere(router, [...routed]);
  return [...others, ...next, ...giving, ...aside, ...parted];
}

/**
 * Routes connectors that take a detour again. Gives those that have a shorter way now. One that keeps away from a line which
 * runs the other way takes no detour.
 */
function shorten(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks, meetings } = router;
  return ids.filter(id => {
    const line = work.get(id)!;
    const was = tracks.wayOf(line);
    const result = router.route(line);
    const isShorter =
      result !== null &&
      routeCost(result.route) < routeCost(line.route!) - 1e-6 &&
      meetings.besides(id, tracks.wayOf(line)).length <= meetings.besides(id, was).length;
    if (isShorter) router.put(line, result);
    else tracks.take(line, was);
    return isShorter;
  });
}

/** The shapes that some lines lead to now or led to before, those that were deleted included. */
function endsOf({ page, before, others }: WorkPage, lines: Iterable<string>): Set<string> {
  const all = [...lines, ...others].flatMap(id => [page.shapes[id], before?.shapes[id]]);
  return new Set(all.flatMap(line => line?.conn?.end?.shape ?? []).filter(id => page.shapes[id]));
}
