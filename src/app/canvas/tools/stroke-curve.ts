import type { Point, Segment, Segments } from '../../core/types/index.ts';

/**
 * A smooth curve along a stroke, through the points that `simplifyPolyline` kept of it. Where it left others out the
 * stroke runs straight, and the curve stays about as near to it. `place` says where each point goes in the end.
 */
export function strokeCurve(
  kept: readonly Point[],
  drawn: readonly Point[],
  tolerance: number,
  place: (p: Point) => Point,
): Segments {
  let last = 0;
  return kept.map((p, i): Segment => {
    const end = place(p);
    if (i === 0) return [0, end.x, end.y];
    const at = i === kept.length - 1 ? drawn.length - 1 : drawn.indexOf(p, last);
    const reach = at > last + 1 ? 2 * tolerance : Infinity;
    last = at;
    const from = kept[i - 1]!;
    const leg = vector(from, p);
    const a = arm(vector(kept[i - 2] ?? from, p), leg, reach);
    const b = arm(vector(from, kept[i + 1] ?? p), leg, reach);
    const c1 = place({ x: from.x + a.x, y: from.y + a.y });
    const c2 = place({ x: p.x - b.x, y: p.y - b.y });
    return [2, c1.x, c1.y, c2.x, c2.y, end.x, end.y];
  });
}

const vector = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

/** From an end of a leg to its control point: as the neighbours lie, but no third of the leg long nor far beside it. */
function arm(across: Point, leg: Point, reach: number): Point {
  const length = Math.hypot(leg.x, leg.y);
  const beside = Math.abs(across.x * leg.y - across.y * leg.x) / (length || 1);
  const most = Math.min(1 / 6, length / 3 / (Math.hypot(across.x, across.y) || 1), reach / (beside || 1));
  return { x: across.x * most, y: across.y * most };
}
