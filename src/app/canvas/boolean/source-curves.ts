import { type Cubic, cubicAt, cubicPart } from '../../core/geometry/curves.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { polylineToSegs, projectOnSegment } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import type { Outline } from './outline.ts';

interface Curve {
  points: Cubic;
  /** At equal steps of the parameter. */
  samples: readonly Point[];
}

/** A sample of a curve, by its number. */
interface Place {
  curve: Curve;
  at: number;
}

/** A way along a curve from one parameter to another, or a straight one. */
interface Way {
  curve?: Curve;
  from: number;
  to: number;
}

const STRAIGHT: Way = { from: 0, to: 1 };

/** Points nearer than this are the same, in inches; polygon operations move points a little. */
const NEAR = 1e-6;

const keyOf = ({ x, y }: Point): string => `${Math.round(x / NEAR / 10)},${Math.round(y / NEAR / 10)}`;

/**
 * The curves of outlines that were flattened to be cut. What is left of the chords in polygons and lines becomes curves
 * again, which meet where the outlines themselves do and not where the chords did.
 */
export class SourceCurves {
  private readonly curves: Curve[] = [];
  private readonly samples = new Map<string, Place[]>();
  private chords?: Map<string, Place[]>;
  private longest = 0;

  /** The outlines in page inches, and the tolerance with which they were flattened. */
  constructor(
    outlines: readonly Outline[],
    private readonly tolerance: number,
  ) {
    for (const { segs } of outlines) this.add(segs);
  }

  private add(segs: Segments): void {
    let at: Point = { x: 0, y: 0 };
    let start = at;
    for (const seg of segs) {
      if (seg[0] === 3) {
        at = start;
        continue;
      }
      const end = seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] };
      if (seg[0] === 2) {
        const samples = flattenPath([[0, at.x, at.y], seg], this.tolerance)[0]!.pts;
        const curve: Curve = { points: [at, { x: seg[1], y: seg[2] }, { x: seg[3], y: seg[4] }, end], samples };
        this.curves.push(curve);
        for (const [i, sample] of samples.entries()) {
          const known = this.samples.get(keyOf(sample));
          if (known) known.push({ curve, at: i });
          else this.samples.set(keyOf(sample), [{ curve, at: i }]);
          if (i) this.longest = Math.max(this.longest, pointDistance(sample, samples[i - 1]!));
        }
      }
      at = end;
      if (seg[0] === 0) start = at;
    }
  }

  /** The path through the points, with curves where these were points of one. */
  restore(points: readonly Point[], closed: boolean): Segments {
    if (this.curves.length === 0) return polylineToSegs(points, closed);
    const count = closed ? points.length : points.length - 1;
    const legs = Array.from({ length: count }, (_, i) => this.wayOf(points[i]!, points[(i + 1) % points.length]!));
    const first = closed
      ? Math.max(
          0,
          legs.findIndex((leg, i) => !goesOn(legs.at(i - 1)!, leg)),
        )
      : 0;
    /** Ways with the places among the points where they begin. */
    const ways: { way: Way; at: number }[] = [];
    for (let i = 0; i < count; i++) {
      const at = (first + i) % count;
      const last = ways.at(-1);
      if (last && goesOn(last.way, legs[at]!)) last.way = { ...last.way, to: legs[at]!.to };
      else ways.push({ way: { ...legs[at]! }, at });
    }
    const corners = ways.map(({ at }) => points[at]!);
    if (!closed) corners.push(points.at(-1)!);
    const cornerAt = (i: number) => corners[i % corners.length]!;
    for (let i = closed ? 0 : 1; i < ways.length; i++) {
      const [before, after] = [ways.at(i - 1)!.way, ways[i]!.way];
      const lines = [cornerAt(i + corners.length - 1), cornerAt(i), cornerAt(i + 1)] as const;
      corners[i] = this.meet(before, after, lines);
    }
    const segs: Segments = [[0, corners[0]!.x, corners[0]!.y]];
    for (const [i, { way }] of ways.entries()) {
      const end = cornerAt(i + 1);
      const isClosing = closed && i === ways.length - 1;
      if (way.curve) {
        const [, c1, c2] = cubicPart(way.curve.points, way.from, way.to);
        segs.push([2, c1.x, c1.y, c2.x, c2.y, end.x, end.y]);
      } else if (!isClosing) segs.push([1, end.x, end.y]);
    }
    if (closed) segs.push([3]);
    return segs;
  }

  /** The curve that a leg is a chord of, or a part of one. */
  private wayOf(a: Point, b: Point): Way {
    const length = pointDistance(a, b);
    if (length > this.longest + NEAR) return STRAIGHT;
    for (const { curve, at } of this.samples.get(keyOf(a)) ?? []) {
      for (const step of [1, -1]) {
        const along = isOn(b, curve.samples[at], curve.samples[at + step]);
        if (along !== undefined) return wayAlong(curve, at, at + step * along);
      }
    }
    for (const { curve, at } of this.samples.get(keyOf(b)) ?? []) {
      for (const step of [1, -1]) {
        const along = isOn(a, curve.samples[at], curve.samples[at + step]);
        if (along !== undefined) return wayAlong(curve, at + step * along, at);
      }
    }
    // Cut at both ends.
    this.chords ??= this.chordsByCell();
    for (const { curve, at } of this.chords.get(this.cellOf(a)) ?? []) {
      const from = isOn(a, curve.samples[at], curve.samples[at + 1]);
      const to = from === undefined ? undefined : isOn(b, curve.samples[at], curve.samples[at + 1]);
      if (from !== undefined && to !== undefined) return wayAlong(curve, at + from, at + to);
    }
    return STRAIGHT;
  }

  private cellOf({ x, y }: Point): string {
    return `${Math.floor(x / this.longest)},${Math.floor(y / this.longest)}`;
  }

  /** Each chord in all cells that it may lie in; none is longer than a cell. */
  private chordsByCell(): Map<string, Place[]> {
    const cells = new Map<string, Place[]>();
    for (const curve of this.curves) {
      for (const [at, a] of curve.samples.slice(0, -1).entries()) {
        const b = curve.samples[at + 1]!;
        const corners = [a, b, { x: a.x, y: b.y }, { x: b.x, y: a.y }];
        for (const cell of new Set(corners.map(p => this.cellOf(p)))) {
          const known = cells.get(cell);
          if (known) known.push({ curve, at });
          else cells.set(cell, [{ curve, at }]);
        }
      }
    }
    return cells;
  }

  /**
   * Where two ways meet that were cut at the middle one of three points. Their ends are moved there; straight ways run
   * between the points.
   */
  private meet(before: Way, after: Way, [a, corner, b]: readonly [Point, Point, Point]): Point {
    if (isWhole(before.curve, before.to) && isWhole(after.curve, after.from)) return corner;
    const ends = [
      { at: before.curve ? before.to : 1, p: wayPoint(before, a, corner) },
      { at: after.curve ? after.from : 0, p: wayPoint(after, corner, b) },
    ] as const;
    let [t, u] = [ends[0].at, ends[1].at];
    for (let round = 0; round < 8; round++) {
      const [p, q] = [ends[0].p(t), ends[1].p(u)];
      const det = q.dx * p.dy - p.dx * q.dy;
      if (Math.abs(det) < 1e-12) return corner;
      const [gapX, gapY] = [q.x - p.x, q.y - p.y];
      t += (q.dx * gapY - q.dy * gapX) / det;
      u += (p.dx * gapY - p.dy * gapX) / det;
    }
    const p = ends[0].p(t);
    const isMet = pointDistance(p, ends[1].p(u)) < NEAR && pointDistance(p, corner) < FARTHEST * this.tolerance;
    if (!isMet) return corner;
    if (before.curve) before.to = t;
    if (after.curve) after.from = u;
    return { x: p.x, y: p.y };
  }
}

/** Outlines meet at most so many tolerances from where their chords did. */
const FARTHEST = 10;

/** Whether a way ends where its curve does, or is none. */
const isWhole = (curve: Curve | undefined, at: number): boolean => !curve || at === 0 || at === 1;

const goesOn = (way: Way, next: Way): boolean =>
  way.curve !== undefined &&
  way.curve === next.curve &&
  Math.abs(way.to - next.from) < NEAR &&
  way.to > way.from === next.to > next.from;

/** How far along a chord a point lies on it. */
function isOn(p: Point, a: Point | undefined, b: Point | undefined): number | undefined {
  if (!a || !b) return undefined;
  if (pointDistance(p, a) < NEAR) return 0;
  if (pointDistance(p, b) < NEAR) return 1;
  const { t, d } = projectOnSegment(p, a, b);
  return d < NEAR ? t : undefined;
}

/** A way between places among the samples of a curve. */
function wayAlong(curve: Curve, from: number, to: number): Way {
  const steps = curve.samples.length - 1;
  return { curve, from: from / steps, to: to / steps };
}

/** A point and the direction of a way by its parameter; a straight one runs from `a` at 0 to `b` at 1. */
function wayPoint({ curve }: Way, a: Point, b: Point): (t: number) => Point & { dx: number; dy: number } {
  if (!curve) {
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    return t => ({ x: a.x + dx * t, y: a.y + dy * t, dx, dy });
  }
  const [p0, c1, c2, p3] = curve.points;
  const slope = (axis: 'x' | 'y', t: number) => {
    const u = 1 - t;
    return 3 * (u * u * (c1[axis] - p0[axis]) + 2 * u * t * (c2[axis] - c1[axis]) + t * t * (p3[axis] - c2[axis]));
  };
  return t => ({
    x: cubicAt(p0.x, c1.x, c2.x, p3.x, t),
    y: cubicAt(p0.y, c1.y, c2.y, p3.y, t),
    dx: slope('x', t),
    dy: slope('y', t),
  });
}
