import { inflateRect, pointsBounds } from '../../geometry/rect.ts';
import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isFree, isLaid } from '../reading/akin.ts';
import type { Leg, Way } from '../reading/legs.ts';
import { LEAST_TRACK } from '../reading/lines-around.ts';
import { TRACK } from '../route/grid.ts';
import { leastCost, OBSTACLE_MARGIN, routeCost, searchRoute } from '../route/ortho.ts';
import { axisDir, endPorts } from '../route/port.ts';
import { PRICES } from '../route/prices.ts';
import { maySlide, slideEnd } from '../route/slide-end.ts';
import { type Place, waysOf } from '../route/ways.ts';

/** So many lines are parted from others at most, while something is dragged and else. */
const [MAX_DRAGGED, MAX_PARTED] = [3, 60];
/** So many ways are searched for one that lies on no other line, and so many more for a better one. */
const [MAX_SEARCHED, MAX_BETTER] = [24, 4];
/** What a way may cost more: nearly all is better than to be taken for another line. */
const MAX_MORE = 12;
/** Added to a way that runs closer beside others than usual. */
const NARROW_COST = 1;
/** Inches around the shapes of a line in which others are in its way. */
const AROUND = 2;
/** A place is taken when another line runs so close before it. */
const AHEAD = 1;

/**
 * Where there are more lines than tracks, some lie on unrelated ones in the end. These take any other way: from another side
 * or another place of it, across other lines, round the far side, or closer to the next line than usual.
 */
export function partShared(router: LineRouter, ids: Iterable<string>): void {
  const { work, tracks, shown } = router;
  const tried = new Set<string>();
  const isShared = (id: string) => {
    const line = work.get(id)!;
    return isLaid(line) && tracks.shared(line, tracks.wayOf(line)) > 0;
  };
  const part = (id: string) => {
    if (tried.has(id) || tried.size >= (work.isGoingOn ? MAX_DRAGGED : MAX_PARTED)) return;
    const line = work.get(id)!;
    if (!isShared(id) || work.staysPut(line) || shown.isResting(id, 'apart')) return;
    tried.add(id);
    const way = wayApart(router, line);
    if (way) router.lay(line, way);
    else shown.rest(id, 'apart');
  };
  for (const id of ids) {
    if (!isShared(id)) continue;
    part(id);
    if (isShared(id)) tracks.mistakenFor(work.get(id)!).forEach(part);
  }
}

/** The pairs of places between which a line could run, the nearest first, and what is in its way there. */
function placesOf({ work, tracks }: LineRouter, line: Shape, strangers?: ReadonlySet<string>) {
  const { doc, page } = work;
  const was = tracks.wayOf(line);
  const [begin, end] = [line.conn!.begin, line.conn!.end].map((glue, i) =>
    endPorts(doc, page, glue, was.at(-i)!, line),
  );
  const { all, obstacles, own } = waysOf(doc, page, line, begin!, end!, false);
  const ports = [...begin!.ports, ...end!.ports];
  const taken = tracks.unrelated(line, inflateRect(pointsBounds(ports.map(({ p }) => p)), AROUND), strangers);
  const from = [...new Set(all.map(way => way.from))].flatMap(place => besides(work, line, 'begin', place, taken));
  const to = [...new Set(all.map(way => way.to))].flatMap(place => besides(work, line, 'end', place, taken));
  const pairs = from.flatMap(a => to.map(b => ({ a, b, least: leastCost(a.port, b.port) + a.cost + b.cost })));
  pairs.sort((p, q) => p.least - q.least);
  return { was, pairs, taken, obstacles, own: own.flatMap(r => r ?? []) };
}

/** Ways of a line that lie on no unrelated line, nor on those of some others. */
export function waysApart(router: LineRouter, line: Shape, strangers: ReadonlySet<string>): Way[] {
  const { tracks } = router;
  const { was, pairs, taken, obstacles, own } = placesOf(router, line, strangers);
  const limit = routeCost(was) + MAX_MORE;
  return pairs.slice(0, MAX_SEARCHED).flatMap(({ a, b }) => {
    const found = searchRoute(a.port, b.port, [...obstacles, ...own], { taken, limit });
    return found ? [found, tracks.beside(line, found)].filter(way => tracks.keepsClear(line, way)) : [];
  });
}

/** The way of a line that lies least on others, if that is less than now. */
function wayApart(router: LineRouter, line: Shape): Way | undefined {
  const { tracks } = router;
  const { was, pairs, taken, obstacles, own } = placesOf(router, line);
  const close = obstacles.map(r => inflateRect(r, LEAST_TRACK - OBSTACLE_MARGIN));
  const least = tracks.shared(line, was);
  let best: { way: Way; shared: number; cost: number } = { way: was, shared: least, cost: routeCost(was) + MAX_MORE };
  const tries = [
    { track: TRACK, around: [...obstacles, ...own], narrow: 0 },
    { track: LEAST_TRACK, around: [...close, ...own], narrow: NARROW_COST },
  ];
  for (const { track, around, narrow } of tries) {
    for (const [i, { a, b }] of pairs.entries()) {
      if (i >= (best.shared > 0 ? MAX_SEARCHED : MAX_BETTER)) break;
      const more = narrow + a.cost + b.cost;
      const found = searchRoute(a.port, b.port, around, { taken, track, limit: best.cost - more });
      for (const way of found ? new Set([found, tracks.beside(line, found)]) : []) {
        if (!tracks.keepsClear(line, way)) continue;
        const shared = tracks.shared(line, way);
        const cost = routeCost(way) + more + PRICES.crossing * tracks.crossed(line, way);
        if (shared > best.shared || (shared === best.shared && cost >= best.cost)) continue;
        best = { way, shared, cost: shared > 0 ? best.cost : cost };
      }
    }
  }
  return best.shared < least ? best.way : undefined;
}

/** A place at the side of a shape; where another line runs right before it, also those beside it. */
function besides(
  { doc, page }: LineRouter['work'],
  line: Shape,
  end: 'begin' | 'end',
  place: Place,
  taken: readonly Leg[],
): Place[] {
  const { p, dir } = place.port;
  const glue = line.conn![end];
  const shape = isFree(glue) && page.shapes[glue.shape];
  if (!shape || !dir) return [place];
  const out = axisDir(dir);
  const isUpright = out.x === 0;
  const [across, along] = isUpright ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const ahead = { ...p, [along]: p[along] + out[along] * AHEAD };
  const [near, far] = [p[along], ahead[along]].sort((a, b) => a - b) as [number, number];
  const isTaken = ({ isLevel, at, from, to }: Leg) =>
    isLevel !== isUpright && Math.abs(at - p[across]) < TRACK && from < far && to > near;
  if (!taken.some(isTaken)) return [place];
  const beside = [-1, 1, -2, 2].flatMap((track): Place[] => {
    const by = track * TRACK;
    const to = { ...ahead, [across]: p[across] + by };
    const at = maySlide(doc, page, line, shape, p, to, isUpright) && slideEnd(doc, page, shape, p, to, isUpright);
    return at ? [{ port: { ...place.port, p: at }, cost: place.cost + Math.abs(by) }] : [];
  });
  return [place, ...beside];
}
