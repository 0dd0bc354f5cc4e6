import { pointsToPath } from '../../core/geometry/path.ts';
import { projectOnSegment, segmentIntersection } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance, pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { type Road, roadCenterLines, roadOf } from './road.ts';

/** A road with its centre line, as its marking needs it. */
export interface RoadGeometry {
  shape: Shape;
  road: Road;
  pts: Point[];
  /** The length of the centre line up to each point. */
  cum: number[];
  /** What the road covers. */
  bounds: Rect;
}

/** Null for a shape without a usable centre line. */
export function roadGeometry(page: Page, shape: Shape): RoadGeometry | null {
  const road = roadOf(shape);
  const pts = road && roadCenterLines(page, shape)[0];
  if (!pts || pts.length < 2) return null;
  const cum = [0];
  for (let i = 1; i < pts.length; i++) cum.push(cum[i - 1]! + pointDistance(pts[i - 1]!, pts[i]!));
  const { x, y, w, h } = pointsBounds(pts);
  const margin = road.t / 2 + 0.02;
  return { shape, road, pts, cum, bounds: { x: x - margin, y: y - margin, w: w + 2 * margin, h: h + 2 * margin } };
}

/** Where two roads cross, and how far along the first. */
function roadCrossings(a: RoadGeometry, b: RoadGeometry): { pt: Point; at: number }[] {
  const crossings: { pt: Point; at: number }[] = [];
  for (let i = 1; i < a.pts.length; i++) {
    for (let j = 1; j < b.pts.length; j++) {
      const hit = segmentIntersection(a.pts[i - 1]!, a.pts[i]!, b.pts[j - 1]!, b.pts[j]!);
      if (hit) crossings.push({ pt: hit.p, at: a.cum[i - 1]! + hit.t * (a.cum[i]! - a.cum[i - 1]!) });
    }
  }
  return crossings;
}

/** The nearest point of several lines and its distance; null when there is no line. */
export function nearestOnPolylines(lines: readonly (readonly Point[])[], p: Point): { pt: Point; d: number } | null {
  let nearest: { pt: Point; d: number } | null = null;
  for (const line of lines) {
    for (let i = 1; i < line.length; i++) {
      const found = projectOnSegment(p, line[i - 1]!, line[i]!);
      if (!nearest || found.d < nearest.d) nearest = { pt: found.p, d: found.d };
    }
  }
  return nearest;
}

type Stretch = [from: number, to: number];

/** The stretches of a road's marking that make room for another road. */
function cutsFor(a: RoadGeometry, b: RoadGeometry): Stretch[] {
  const length = a.cum.at(-1)!;
  const half = b.road.t / 2;
  const room = half + 0.03;
  const cuts: Stretch[] = [];
  const fromStart = nearestOnPolylines([b.pts], a.pts[0]!)!.d;
  const fromEnd = nearestOnPolylines([b.pts], a.pts.at(-1)!)!.d;
  if (fromStart <= half + 0.01) cuts.push([0, room + fromStart]);
  if (fromEnd <= half + 0.01) cuts.push([length - room - fromEnd, length]);
  if (a.road.kind === 'roundabout') return cuts;
  const reach = a.road.t / 2 + 0.02;
  const ends = b.road.kind === 'roundabout' ? [] : [b.pts[0]!, b.pts.at(-1)!];
  for (const { pt, at } of roadCrossings(a, b)) {
    const endsHere = ends.some(end => pointDistance(end, pt) <= reach);
    if (!endsHere && at > room && at < length - room) cuts.push([at - room, at + room]);
  }
  return cuts;
}

/** The centre marking of a road with gaps where others meet it, as path data; it may be empty. */
export function roadMarkPath(a: RoadGeometry, others: readonly RoadGeometry[]): string {
  const length = a.cum.at(-1)!;
  const cuts = others
    .filter(b => b !== a && rectsIntersect(a.bounds, b.bounds))
    .flatMap(b => cutsFor(a, b))
    .sort((one, two) => one[0] - two[0]);
  const kept: Stretch[] = [];
  let covered = 0;
  for (const [from, to] of [...cuts, [length, length] as Stretch]) {
    if (from > covered + 1e-6) kept.push([covered, Math.min(from, length)]);
    covered = Math.max(covered, to);
  }
  return kept
    .filter(([from, to]) => to - from > 0.02)
    .map(stretch => stretchPath(a, stretch))
    .join('');
}

function stretchPath({ pts, cum }: RoadGeometry, [from, to]: Stretch): string {
  const pointAt = (length: number): Point => {
    const i = Math.max(
      1,
      cum.findIndex((end, k) => k > 0 && end >= length),
    );
    const span = cum[i]! - cum[i - 1]! || 1;
    return lerpPoint(pts[i - 1]!, pts[i]!, clamp((length - cum[i - 1]!) / span, 0, 1));
  };
  const inner = pts.filter((_, i) => cum[i]! > from && cum[i]! < to);
  return pointsToPath([pointAt(from), ...inner, pointAt(to)]);
}
