import { dropRedundantPoints } from '../../geometry/polyline.ts';
import { pointDistance } from '../../geometry/rect.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import type { PageWay } from '../meant-ways.ts';
import { keepBest, pricesOf } from '../reading/judge.ts';
import type { Way } from '../reading/legs.ts';
import { axisDir, endPorts, type RoutePort } from '../route/port.ts';
import { newlyMeant } from './hung-lines.ts';

/** So often all lines are gone through at most, and so many ways are laid out for one each time. */
const [TURNS, MOST_LAID] = [4, 2];
/** Inches that a line runs straight at its ends, at least: there is an arrowhead. */
const LEAST_END = 0.15;

/**
 * Lets those of some connectors that cross others run as the layout meant them to that has just placed their shapes. They
 * run as before when that isn't better for all of them together. Gives those that run elsewhere now.
 */
export function followMeant(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks } = router;
  const lines = ids.flatMap(id => {
    const line = work.get(id)!;
    const meant = newlyMeant(work, line);
    return meant && !meant.hangs ? { line, meant, first: tracks.wayOf(line) } : [];
  });
  const asMeant = () => {
    for (let turn = 0, isBetter = true; isBetter && turn < TURNS; turn++) {
      isBetter = false;
      for (const { line, meant, first } of lines) {
        const now = tracks.wayOf(line);
        if (tracks.crossed(line, now) + tracks.faults(line, now) === 0) continue;
        const price = pricesOf(router, line);
        const ways: Way[] = cheapest(waysAsMeant(router, line, meant), price)
          .slice(0, MOST_LAID)
          .map(way => dropRedundantPoints(tracks.beside(line, way)))
          .filter(way => pointDistance(way.at(-2)!, way.at(-1)!) >= LEAST_END);
        // At first all do so: one alone would only cross those that still run elsewhere.
        const [best] = cheapest(turn > 0 ? [now, first, ...ways] : ways, price);
        if (!best || best === now) continue;
        tracks.take(line, best);
        isBetter = true;
      }
    }
    return true;
  };
  const isBetter =
    lines.length > 0 &&
    keepBest(
      router,
      lines.map(({ line }) => line),
      [asMeant],
    );
  return isBetter ? lines.flatMap(({ line, first }) => (tracks.wayOf(line) === first ? [] : line.id)) : [];
}

function cheapest(ways: readonly Way[], price: (way: Way) => number): Way[] {
  const priced = ways.map(way => ({ way, price: price(way) }));
  return priced.sort((a, b) => a.price - b.price).map(({ way }) => way);
}

/** The ways of a connector from any place of the one shape to any of the other, round all shapes. */
function waysAsMeant({ work, tracks }: LineRouter, line: Shape, meant: PageWay): Way[] {
  const { begin, end } = line.conn!;
  const [from, to] = [begin, end].map(
    (glue, i) => endPorts(work.doc, work.page, glue, tracks.wayOf(line).at(-i)!, line).ports,
  );
  const ways = from!.flatMap(a => to!.map(b => wayBetween(a, b, meant)));
  return ways.filter(way => way !== undefined && tracks.keepsClear(line, way)) as Way[];
}

/** The way between two places; undefined when it would run into one of the shapes. */
function wayBetween(a: RoutePort, b: RoutePort, { flow, lanes, turns }: PageWay): Way | undefined {
  const side = flow === 'x' ? 'y' : 'x';
  const at = (along: number, across: number): Point =>
    flow === 'x' ? { x: along, y: across } : { x: across, y: along };
  const [out, into] = [a, b].map(({ dir }) => axisDir(dir ?? { x: 0, y: 0 })) as [Point, Point];
  const places = [a.p[side], ...lanes, b.p[side]];
  const corners = turns.map((turn, i) => [at(turn, places[i]!), at(turn, places[i + 1]!)]);
  // At the sides of a shape the way is level already.
  if (out[side] !== 0) corners[0] = [at(a.p[flow], places[1]!)];
  if (into[side] !== 0) {
    if (corners.at(-1)!.length < 2) return undefined;
    corners[corners.length - 1] = [at(b.p[flow], places.at(-2)!)];
  }
  const way = dropRedundantPoints([a.p, ...corners.flat(), b.p], 1e-6);
  const leaves = (p: Point, q: Point, dir: Point) => (q.x - p.x) * dir.x + (q.y - p.y) * dir.y >= LEAST_END;
  return leaves(way[0]!, way[1]!, out) && leaves(way.at(-1)!, way.at(-2)!, into) ? way : undefined;
}
