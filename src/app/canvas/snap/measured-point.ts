import { cubicAt } from '../../core/geometry/curves.ts';
import { projectOnSegment, segmentIntersection } from '../../core/geometry/polyline.ts';
import { centerOf, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import type { SnapKind } from './candidates.ts';
import { type Edge, shapeSegments } from './edges.ts';
import { isMeasurable, roundedCorners, type Stretch, spotsOf, stretchesOf } from './measurable.ts';
import { snapTargets, type Target } from './targets.ts';

export interface Measuring {
  /** The other end. */
  from?: Point | undefined;
  /** The axis of the page along which is measured, when it isn't from point to point. */
  axis?: 'x' | 'y' | undefined;
}

/** As parts of the reach: how near a corner is that is meant, and how much nearer than a wall what stands before it. */
const CORNER = 0.5;
const BEFORE_WALL = 0.3;

interface Found {
  p: Point;
  d: number;
  kind: SnapKind;
  score: number;
}

/** A line near the pointer that ends a measure, and its nearest place. */
interface Near extends Found {
  stretch?: Stretch;
}

const least = <T extends { score: number }>(all: readonly T[]): T | undefined =>
  all.reduce<T | undefined>((best, one) => (best && best.score <= one.score ? best : one), undefined);

/** Whether something can be measured to a line along an axis: it doesn't run that way itself. */
function isAcross({ a, b }: Stretch, axis: Measuring['axis']): boolean {
  const { x, y } = unitVector({ x: b.x - a.x, y: b.y - a.y });
  return axis === undefined || Math.abs(axis === 'x' ? y : x) > 0.1;
}

/**
 * Where the end of a dimension goes that is at a point: to what is there, never in line with something elsewhere. Walls
 * come before what stands at them.
 */
export function measuredPoint(
  page: Page,
  t: Point,
  reach: number,
  exclude: ReadonlySet<string>,
  { from, axis }: Measuring,
): { p: Point; kind: SnapKind } | undefined {
  const { doc } = store;
  // Walls are thicker than their bounds.
  const wide = { x: t.x - 1, y: t.y - 1, w: 2, h: 2 };
  const targets = snapTargets(page, wide, exclude).filter(({ shape }) => isMeasurable(doc, shape));
  const hasWalls = targets.some(({ shape }) => isWall(shape));
  const things = targets.filter(({ shape }) => !(hasWalls && isSpace(shape)));

  const near = things.flatMap(target => nearOn(doc, page, target, t, reach, hasWalls));
  const lines = near.filter(({ stretch }) => stretch?.role !== 'middle');
  const across = lines.filter(({ stretch }) => !stretch || isAcross(stretch, axis));
  const centers = things.flatMap(target => centerNear(target, t, reach, hasWalls));
  const best = least([...centers, ...across]) ?? least(lines) ?? least(near);
  if (!best || best.kind === 'center') return best;
  return cornerOn(doc, page, things, lines, best, t, CORNER * reach) ?? opposite(best, from, t, CORNER * reach) ?? best;
}

const isEnd = ({ role }: Stretch) => role === 'start' || role === 'finish';

/** The lines and curves of a shape within reach. */
function nearOn(doc: Doc, page: Page, { shape, bounds }: Target, t: Point, reach: number, hasWalls: boolean): Near[] {
  const late = hasWalls && !isWall(shape) ? BEFORE_WALL * reach : 0;
  const all: Near[] = stretchesOf(doc, page, shape).flatMap(stretch => {
    const { p, d } = projectOnSegment(t, stretch.a, stretch.b);
    // What closes a free end is hidden where walls meet.
    const hidden = isEnd(stretch) ? 0.1 * reach : 0;
    return d < reach ? [{ p, d, kind: 'geometry', score: d + late + hidden, stretch }] : [];
  });
  if (isWall(shape) || shape.sol?.inWall) return all;
  const circle = circleOf(doc, shape, bounds);
  if (circle) {
    const { x, y } = unitVector({ x: t.x - circle.at.x, y: t.y - circle.at.y });
    const d = Math.abs(pointDistance(t, circle.at) - circle.r);
    const p = { x: circle.at.x + circle.r * x, y: circle.at.y + circle.r * y };
    return d < reach ? [{ p, d, kind: 'geometry', score: d + late }] : [];
  }
  const edges = shapeSegments(doc, page, shape);
  for (const p of roundedCorners(edges)) {
    const d = pointDistance(p, t);
    if (d < reach) all.push({ p, d, kind: 'endpoint', score: d + late });
  }
  for (const edge of edges) {
    if (!edge.c1 || !edge.c2) continue;
    const p = nearestOnCurve(edge, t);
    const d = pointDistance(p, t);
    if (d < reach) all.push({ p, d, kind: 'geometry', score: d + late });
  }
  return all;
}

/** The middle of something, which is aimed at where no edge is nearer. */
function centerNear({ shape, bounds }: Target, t: Point, reach: number, hasWalls: boolean): Near[] {
  if (shape.kind === 'line' || isWall(shape) || isSpace(shape) || shape.sol?.inWall) return [];
  const p = centerOf(bounds);
  const d = pointDistance(p, t);
  return d < reach ? [{ p, d, kind: 'center', score: d + (hasWalls ? BEFORE_WALL * reach : 0) }] : [];
}

/** The corner, or the middle of an edge, that is meant on a line. */
function cornerOn(
  doc: Doc,
  page: Page,
  things: readonly Target[],
  lines: readonly Near[],
  { p: on, stretch }: Near,
  t: Point,
  reach: number,
): Found | undefined {
  const found: Found[] = [];
  const add = (p: Point, kind: SnapKind) => {
    const d = pointDistance(p, t);
    if (d < reach) found.push({ p, d, kind, score: d });
  };
  if (stretch) {
    for (const other of lines) {
      if (!other.stretch || other.stretch === stretch) continue;
      const met = segmentIntersection(stretch.a, stretch.b, other.stretch.a, other.stretch.b)?.p;
      if (met) add(met, 'endpoint');
    }
  }
  const isOn = (p: Point) =>
    stretch ? projectOnSegment(p, stretch.a, stretch.b).d < 1e-4 : pointDistance(p, on) < reach;
  for (const { shape } of things) {
    if (isWall(shape)) continue;
    for (const p of spotsOf(doc, page, shape)) if (pointDistance(p, t) < reach && isOn(p)) add(p, 'endpoint');
  }
  return least(found);
}

/** The place on a line from which the other end is measured squarely. */
function opposite({ stretch }: Near, from: Point | undefined, t: Point, reach: number): Found | undefined {
  if (!stretch || !from) return undefined;
  const { p, t: along } = projectOnSegment(from, stretch.a, stretch.b);
  const d = pointDistance(p, t);
  return d < reach && along > 0 && along < 1 ? { p, d, kind: 'perpendicular', score: d } : undefined;
}

/** Curves come only near to a circle, and the second decimal would tell. */
function circleOf(doc: Doc, shape: Shape, bounds: Rect): { at: Point; r: number } | undefined {
  const geom = geomOf(doc, shape);
  const isRound = geom.t === 'preset' && (geom.p === 'ellipse' || geom.p === 'circle');
  const isCircle = isRound && !shape.parent && Math.abs(shape.w - shape.h) < 1e-6;
  return isCircle ? { at: centerOf(bounds), r: shape.w / 2 } : undefined;
}

const STEPS = 16;

function nearestOnCurve({ a, b, c1, c2 }: Edge, t: Point): Point {
  const at = (k: number): Point => ({ x: cubicAt(a.x, c1!.x, c2!.x, b.x, k), y: cubicAt(a.y, c1!.y, c2!.y, b.y, k) });
  const distance = (k: number) => pointDistance(at(k), t);
  let best = 0;
  for (let i = 1; i <= STEPS; i++) if (distance(i / STEPS) < distance(best)) best = i / STEPS;
  let [from, to] = [Math.max(0, best - 1 / STEPS), Math.min(1, best + 1 / STEPS)];
  for (let i = 0; i < 40; i++) {
    const [one, two] = [from + (to - from) / 3, to - (to - from) / 3];
    if (distance(one) < distance(two)) to = two;
    else from = one;
  }
  return at((from + to) / 2);
}
