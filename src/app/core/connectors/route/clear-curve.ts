import { flattenPath } from '../../geometry/path.ts';
import { runsThrough, smoothPolylineSegs } from '../../geometry/polyline.ts';
import { inflateRect, lerpPoint, pointDistance } from '../../geometry/rect.ts';
import type { Point, Rect, Segment } from '../../types/index.ts';

/** Inches from a corner at which a curve leaves its way there: as far as it can, and then less and less. */
const TURNS = [0.8, 0.4, 0.2, 0.1];
/** Inches by which the chords of a curve may miss it, and by which it may graze a shape. */
const [CHORD, GRAZE] = [0.02, 0.03];

/** A point of a way, and the corner that it belongs to. */
interface Pull {
  p: Point;
  corner: number;
}

/** A way with two more points at each corner that pull a curve towards it from so far. */
function pullsOf(way: readonly Point[], turns: ReadonlyMap<number, number>): Pull[] {
  const towards = (corner: number, other: number): Pull[] => {
    const [from, to] = [way[corner]!, way[other]!];
    const part = (turns.get(corner) ?? Infinity) / (pointDistance(from, to) || 1);
    return part < 0.5 ? [{ p: lerpPoint(from, to, part), corner }] : [];
  };
  return way.flatMap((p, i) => {
    const isEnd = i === 0 || i === way.length - 1;
    return isEnd ? { p, corner: i } : [...towards(i, i - 1), { p, corner: i }, ...towards(i, i + 1)];
  });
}

/** The corners near which the curve over some points runs through boxes. */
function cornersMet(pulls: readonly Pull[], boxes: readonly Rect[]): Set<number> {
  const met = new Set<number>();
  const segs = smoothPolylineSegs(pulls.map(({ p }) => p));
  for (const [i, seg] of segs.slice(1).entries()) {
    const [x, y] = segs[i]!.slice(-2) as [number, number];
    const { pts } = flattenPath([[0, x, y] satisfies Segment, seg], CHORD)[0]!;
    if (!pts.some((p, k) => k > 0 && boxes.some(box => runsThrough(pts[k - 1]!, p, box)))) continue;
    // A curve over a step is one swing.
    const corners = segs.length < pulls.length - 1 ? pulls.slice(1, -1) : [pulls[i + 1]!];
    for (const { corner } of corners) met.add(corner);
  }
  return met;
}

/** The way for a curve that keeps clear of what the way itself keeps clear of: it turns closer to the corners where it must. */
export function clearCurve(way: readonly Point[], obstacles: readonly Rect[]): Point[] {
  const boxes = obstacles.map(box => inflateRect(box, -GRAZE));
  const turns = new Map<number, number>();
  let pulls = pullsOf(way, turns);
  for (const turn of TURNS) {
    const met = cornersMet(pulls, boxes);
    if (met.size === 0) break;
    for (const corner of met) turns.set(corner, turn);
    pulls = pullsOf(way, turns);
  }
  return pulls.map(({ p }) => p);
}
