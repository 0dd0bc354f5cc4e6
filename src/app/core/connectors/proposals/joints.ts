import { pointDistance } from '../../geometry/rect.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isFree, isLaid } from '../reading/akin.ts';
import type { Way } from '../reading/legs.ts';
import { axisDir, endPorts } from '../route/port.ts';

/** Inches from the place where lines would meet to one that arrives beside it. */
const BESIDE = 0.1;

/** A line on its last leg. */
interface Arrival {
  line: Shape;
  way: Way;
  /** From where it turned towards the shape: -1 from the left or from above, 1 from the other side, 0 for a straight line. */
  from: number;
  /** Inches from the place. */
  off: number;
}

/**
 * Lines that come from opposite sides to one place of a shape would read as one line with a branch: they arrive beside
 * each other, evenly about the place.
 */
export function partJoints(router: LineRouter, shapes: Iterable<string>): void {
  const { work, tracks } = router;
  for (const id of shapes) {
    for (const arrivals of arrivalsAt(router, id)) {
      const isJoint = arrivals.some(({ from }) => from < 0) && arrivals.some(({ from }) => from > 0);
      for (const { line, way, from, off } of arrivals) {
        if (from === 0 || work.staysPut(line)) continue;
        const moved = tracks.freely(line, way, way.length - 2, (isJoint ? from * BESIDE : 0) - off);
        if (moved && moved !== way) router.lay(line, moved);
      }
    }
  }
}

/** The lines that the program lays to a shape, by the place that they are led to. */
function arrivalsAt({ work, tracks }: LineRouter, id: string): Arrival[][] {
  const lines = (work.index.glued.get(id) ?? []).map(line => work.get(line)!);
  const arriving = lines.filter(line => line.conn!.end?.shape === id && isFree(line.conn!.end) && isLaid(line));
  if (arriving.length === 0) return [];
  const { ports } = endPorts(work.doc, work.page, { shape: id }, { x: 0, y: 0 });
  const places = new Map<Point, Arrival[]>();
  for (const line of arriving) {
    const way = tracks.wayOf(line);
    const [turn, end] = way.slice(-2);
    if (!turn || !end || pointDistance(turn, end) < 1e-6) continue;
    const back = axisDir({ x: turn.x - end.x, y: turn.y - end.y });
    const across = back.x === 0 ? 'x' : 'y';
    const facing = ports.filter(({ dir }) => dir && axisDir(dir).x === back.x && axisDir(dir).y === back.y);
    const off = (p: Point) => end[across] - p[across];
    const [place] = facing.map(({ p }) => p).sort((p, q) => Math.abs(off(p)) - Math.abs(off(q)));
    if (!place) continue;
    const from = Math.sign((way.at(-3) ?? turn)[across] - turn[across]);
    const arrival = { line, way, from, off: off(place) };
    const others = places.get(place);
    if (others) others.push(arrival);
    else places.set(place, [arrival]);
  }
  return [...places.values()];
}
