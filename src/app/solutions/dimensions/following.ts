import { thingsAlong } from '../../canvas/snap/corner-across.ts';
import { lineIntersection } from '../../canvas/snap/line.ts';
import { type Stretch, spotsOf, stretchesOf } from '../../canvas/snap/measurable.ts';
import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { distanceToSegment, projectOnSegment } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, pointsBounds, unitVector } from '../../core/geometry/rect.ts';
import { intoFrame, parentMatrix, routePoints } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { type DimensionLine, isDimension, MARK_DECIMALS, measuredAxis } from '../../render/dimension/dimension.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { carriedAlong, directionOf, type Hold, holdsOf, isParallel, lineNow, placeNow } from './holds.ts';

type Ends = [begin: Point, end: Point];

const endsOf = (page: Page, line: Shape): Ends => {
  const M = parentMatrix(page, line);
  const points = routePoints(line);
  return [apply(M, points[0]!), apply(M, points.at(-1)!)];
};

/** Where an end has gone with what it stands on: to one place, or to any along a line. */
interface Gone {
  to: Point;
  along?: { was: Stretch; is: Stretch };
}

/** An edit, as an end sees it. */
interface Edited {
  doc: Doc;
  before: Page;
  now: Page;
}

function gone({ doc, before, now }: Edited, hold: Hold | undefined, p: Point, near?: Point): Gone {
  const stays = { to: p };
  if (!hold) return stays;
  if (!('line' in hold)) return { to: placeNow(doc, before, now, hold) ?? p };
  const { line, cross } = hold;
  const is = lineNow(doc, before, now, line, near);
  if (!is) return stays;
  const other = cross && lineNow(doc, before, now, cross, near);
  const corner = other && lineIntersection({ a: is.a, d: directionOf(is) }, { a: other.a, d: directionOf(other) });
  return corner ? { to: corner } : { to: carriedAlong(line.was, is, p), along: { was: line.was, is } };
}

const isSame = (p: Point, q: Point) => pointDistance(p, q) < 1e-6;

/** The nearest place on a line; nothing beyond its ends, or when it was turned. */
function footOn({ was, is }: Required<Gone>['along'], p: Point): Point | undefined {
  const { p: foot, t } = projectOnSegment(p, is.a, is.b);
  return t > 0 && t < 1 && isParallel(directionOf(was), directionOf(is)) ? foot : undefined;
}

/**
 * Both ends after an edit. One that may stand anywhere along a face or an edge stays beside the other as it was, and goes
 * no farther along than it must.
 */
function endsAfter([p, q]: Ends, [one, two]: readonly [Gone, Gone]): Ends {
  const isCarried = isSame({ x: one.to.x - p.x + q.x, y: one.to.y - p.y + q.y }, two.to);
  if (isCarried) return [one.to, two.to];
  const way = unitVector({ x: q.x - p.x, y: q.y - p.y });
  const place = ({ to, along }: Gone, old: Point, other?: Point): Point => {
    if (!along) return to;
    const u = directionOf(along.was);
    const isSquare = Math.abs(u.x * way.x + u.y * way.y) < 1e-3;
    return (other && isSquare ? footOn(along, other) : undefined) ?? footOn(along, old) ?? to;
  };
  const begin = place(one, p, two.along ? undefined : two.to);
  return [begin, place(two, q, begin)];
}

/** Where something on the way of a baseline dimension ends a measure along its axis. */
type Stop = (now: Page, level: number) => number | undefined;

const other = { x: 'y', y: 'x' } as const;

/** Where a line meets a level; it may lean. */
function crossing({ a, b }: Stretch, axis: 'x' | 'y', level: number): number {
  const across = other[axis];
  const lean = (b[axis] - a[axis]) / (b[across] - a[across]);
  return a[axis] + (Math.abs(lean) < 1e-6 ? 0 : lean * (level - a[across]));
}

/** The wall that a point of a dimension measures along an axis: the nearest one that stands across there, or ends there leaning. */
function wallStop(doc: Doc, before: Page, p: Point, axis: 'x' | 'y'): Stop | undefined {
  const across = other[axis];
  let best: { shape: string; was: Stretch } | undefined;
  let nearest = Infinity;
  for (const wall of Object.values(before.shapes)) {
    if (!isWall(wall) || !takesPart(before, wall)) continue;
    for (const was of stretchesOf(doc, before, wall)) {
      const lean = Math.abs(was.a[axis] - was.b[axis]);
      if (was.role === 'start' || was.role === 'finish' || lean > Math.abs(was.a[across] - was.b[across])) continue;
      const d = distanceToSegment(p, was.a, was.b);
      if (d >= nearest || (lean > 1e-4 && d > 3 * wallWidthOf(wall))) continue;
      if (Math.abs(crossing(was, axis, p[across]) - p[axis]) < 1e-3) [best, nearest] = [{ shape: wall.id, was }, d];
    }
  }
  return (
    best &&
    ((now, level) => {
      const is = lineNow(doc, before, now, best!);
      return is && crossing(is, axis, level);
    })
  );
}

/** The corner or middle of a thing on the way of a dimension that a point of it measures. */
function thingStop(doc: Doc, before: Page, line: Shape, p: Point, axis: 'x' | 'y'): Stop | undefined {
  const found = thingsAlong(doc, before, line, 0.1)
    .flatMap(({ id: shape }) => spotsOf(doc, before, before.shapes[shape]!).map((at, spot) => ({ shape, spot, at })))
    .filter(({ at }) => Math.abs(at[axis] - p[axis]) < 1e-3);
  if (found.length === 0) return undefined;
  const best = found.reduce((a, b) => (pointDistance(b.at, p) < pointDistance(a.at, p) ? b : a));
  return now => placeNow(doc, before, now, best)?.[axis];
}

/**
 * The points between the ends of a baseline dimension, which stay at what they measure; `was` and `is` are its ends. Where
 * they measure nothing they go with one that was changed itself.
 */
function movedMarks(
  { doc, before, now }: Edited,
  line: Shape,
  axis: 'x' | 'y',
  was: Ends,
  is: Ends,
  isOwn: boolean,
): number[] {
  const [from, to] = [is[0][axis], is[1][axis]];
  const by = from - was[0][axis];
  const own = now.shapes[line.id]?.sol?.dim?.marks;
  const isMoved = Math.abs(to - was[1][axis] - by) < 1e-6;
  return (line.sol!.dim!.marks ?? []).map((mark, i) => {
    const p = lerpPoint(was[0], was[1], mark);
    const stop = wallStop(doc, before, p, axis) ?? thingStop(doc, before, line, p, axis);
    const at = stop?.(now, is[0][other[axis]]);
    if (at === undefined && isOwn) return own?.[i] ?? mark;
    const place = at ?? p[axis] + (isMoved ? by : 0);
    const moved = (place - from) / (to - from);
    return Math.abs(moved - mark) < 1e-9 || !(moved > 0 && moved < 1) ? mark : rounded(moved, MARK_DECIMALS);
  });
}

/** The shapes that have changed, and all in their groups. */
function touched(page: Page, changed: ReadonlySet<string>): Set<string> {
  const all = new Set<string>();
  const visit = (id: string) => {
    all.add(id);
    for (const child of page.shapes[id]?.children ?? []) visit(child);
  };
  for (const id of changed) visit(id);
  return all;
}

const shapeOf = (hold: Hold): string[] =>
  'line' in hold ? [hold.line.shape, ...(hold.cross ? [hold.cross.shape] : [])] : [hold.shape];

const known = new WeakMap<Page, Map<string, (Hold | undefined)[]>>();

/** What the ends of a dimension stand on, kept for as long as an edit goes on. */
function holdsBefore(doc: Doc, before: Page, line: DimensionLine, ends: Ends): (Hold | undefined)[] {
  const all = known.get(before) ?? new Map<string, (Hold | undefined)[]>();
  known.set(before, all);
  let holds = all.get(line.id);
  if (!holds) {
    const axis = measuredAxis(before, line);
    const way = axis
      ? { x: Number(axis === 'x'), y: Number(axis === 'y') }
      : unitVector({ x: ends[1].x - ends[0].x, y: ends[1].y - ends[0].y });
    holds = holdsOf(doc, before, ends, way);
    all.set(line.id, holds);
  }
  return holds;
}

const dimensions = shapesOfKind(isDimension);

/** Dimensions go on measuring what they measured, whatever becomes of it. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = dimensions(before, base, changed).filter(({ id }) => isDimension(before.shapes[id]));
  if (all.length === 0) return;
  const edited = touched(base, changed);
  if (all.length === edited.size && all.every(({ id }) => edited.has(id))) return;
  const now = edit.now();
  const state: Edited = { doc, before, now };
  for (const { id } of all) {
    const line = before.shapes[id] as DimensionLine;
    const was = endsOf(before, line);
    const left = endsOf(now, now.shapes[id]!);
    const holds = holdsBefore(doc, before, line, was);
    const isOwn = edited.has(id);
    // One that somebody put elsewhere is where it belongs, unless all went along that it measures.
    const isAlong = holds.every(hold => hold && shapeOf(hold).every(shape => edited.has(shape)));
    if (isOwn && !isAlong) continue;
    const isHeld = holds.some(hold => hold && shapeOf(hold).some(shape => edited.has(shape)));
    const goneWith = (i: 0 | 1) => gone(state, holds[i], was[i], isOwn ? left[i] : undefined);
    const ends = isHeld ? endsAfter(was, [goneWith(0), goneWith(1)]) : left;
    const { dim } = line.sol;
    const axis = dim.kind === 'baseline' && dim.marks?.length ? measuredAxis(before, line) : undefined;
    const isReadAlike = axis && axis === measuredAxis(now, now.shapes[id] as DimensionLine);
    const marks = isReadAlike && movedMarks(state, line, axis, was, ends, isOwn);
    if (marks && !isEqual(marks, dim.marks)) {
      page.shapes[id]!.sol!.dim!.marks = marks;
      changed.add(id);
    }
    if (ends.every((end, i) => isSame(end, left[i]!))) continue;
    const [begin, end] = ends.map(p => intoFrame(now, now.shapes[id]!, p)) as Ends;
    Object.assign(page.shapes[id]!, pointsBounds([begin, end]), { begin, end, route: [{ ...begin }, { ...end }] });
    changed.add(id);
  }
}, 'last');
