import type { MultiPolygon } from 'polygon-clipping';
import { pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Point } from '../../core/types/index.ts';
import { toRing } from './outline.ts';

/** Corners that are sharper end bluntly; the length of the corner in thicknesses. */
const LONGEST_CORNER = 8;

/** An open line that is longer at both ends. */
export function withSquareEnds(pts: readonly Point[], by: number): Point[] {
  const beyond = (end: Point, inner: Point): Point => {
    const { x, y } = unitVector({ x: end.x - inner.x, y: end.y - inner.y });
    return { x: end.x + x * by, y: end.y + y * by };
  };
  return [beyond(pts[0]!, pts[1]!), ...pts.slice(1, -1), beyond(pts.at(-1)!, pts.at(-2)!)];
}

/** What a stroke covers that reaches so far to both sides: a box for each part of the line, and corners between them. */
export function lineBand(line: readonly Point[], closed: boolean, half: number): MultiPolygon {
  const pts = line.filter((p, i) => i === 0 || pointDistance(p, line[i - 1]!) > 1e-9);
  const parts = (closed ? pts : pts.slice(0, -1)).map((from, i) => {
    const to = pts[(i + 1) % pts.length]!;
    const { x, y } = unitVector({ x: to.x - from.x, y: to.y - from.y });
    return { from, to, n: { x: -y * half, y: x * half } };
  });
  const moved = ({ x, y }: Point, n: Point, sign: number): Point => ({ x: x + sign * n.x, y: y + sign * n.y });
  return parts.flatMap(({ from, to, n }, i): MultiPolygon => {
    const box = [moved(from, n, 1), moved(to, n, 1), moved(to, n, -1), moved(from, n, -1)];
    const next = parts[i + 1] ?? (closed ? parts[0] : undefined);
    const turn = next ? n.x * next.n.y - n.y * next.n.x : 0;
    if (!next || Math.abs(turn) < 1e-12) return [[toRing(box)]];
    const side = turn > 0 ? -1 : 1;
    const [a, b] = [moved(to, n, side), moved(to, next.n, side)];
    const sum = { x: n.x + next.n.x, y: n.y + next.n.y };
    /** 2 where the line goes on straight, 0 where it turns back. */
    const straightness = (sum.x * sum.x + sum.y * sum.y) / (2 * half * half);
    const tip = { x: sum.x / straightness, y: sum.y / straightness };
    const isSharp = Math.hypot(tip.x, tip.y) > LONGEST_CORNER * half;
    // It begins on the inner side, where the boxes lie over each other: areas that only touch may keep a gap between them.
    const inside = moved(to, sum, -side / 4);
    return [[toRing(box)], [toRing([inside, a, ...(isSharp ? [] : [moved(to, tip, side)]), b])]];
  });
}
