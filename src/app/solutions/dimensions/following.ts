import { lineIntersection } from '../../canvas/snap/line.ts';
import type { Stretch } from '../../canvas/snap/measurable.ts';
import { isEqual } from '../../core/equal.ts';
import { apply, rotateMatrix } from '../../core/geometry/matrix.ts';
import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds, unitVector } from '../../core/geometry/rect.ts';
import { intoFrame, parentMatrix, routePoints } from '../../core/model/frame.ts';
import { withMembers } from '../../core/model/tree.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { type DimensionLine, isDimension, measuredAxis } from '../../render/dimension/dimension.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { angleAfter } from './arms.ts';
import {
  carriedAlong,
  directionOf,
  type Ends,
  type Hold,
  holdsOf,
  holdsOfOne,
  isOnMirrored,
  isParallel,
  lineNow,
  placeNow,
  shapesOf,
  turnOf,
} from './holds.ts';
import { movedMarks } from './marks.ts';
import { turnedDimension } from './turned.ts';

/** The ends of a line on the page. */
export const endsOf = (page: Page, line: Shape): Ends => {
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
export interface Edited {
  doc: Doc;
  before: Page;
  now: Page;
  /** The shapes that have changed, and all in their groups. */
  touched: ReadonlySet<string>;
}

export function gone(
  { doc, before, now }: Edited,
  hold: Hold | undefined,
  p: Point,
  how: { near?: Point | undefined; isMirrored?: boolean } = {},
): Gone {
  const stays = { to: p };
  if (!hold) return stays;
  if (!('line' in hold)) return { to: placeNow(doc, before, now, hold) ?? p };
  const { line, cross } = hold;
  const is = lineNow(doc, before, now, line, how);
  if (!is) return stays;
  const other = cross && lineNow(doc, before, now, cross, how);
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
    const { kind } = line.sol.dim;
    const isOfOne = kind === 'radius' || kind === 'diameter';
    holds = (isOfOne && holdsOfOne(doc, before, ends)) || holdsOf(doc, before, ends, way);
    all.set(line.id, holds);
  }
  return holds;
}

/** Whether a line isn't mirrored with the group that it is in: then angles on the page are its own. */
const arePagewise = (before: Page, now: Page, { id }: Shape): boolean =>
  [before, now].every(page => {
    const [a, b, c, d] = parentMatrix(page, page.shapes[id]!);
    return a * d > b * c;
  });

/** A dimension after an edit: what it was as that left it, and what it is when it goes on measuring the same. */
function followed(edited: Edited, line: DimensionLine): { left: Ends; ends: Ends; dim: DimensionData } | undefined {
  const { doc, before, now, touched } = edited;
  const was = endsOf(before, line);
  const current = now.shapes[line.id] as DimensionLine;
  const left = endsOf(now, current);
  const holds = holdsBefore(doc, before, line, was);
  const isOwn = touched.has(line.id);
  // One that somebody put elsewhere is where it belongs, unless all went along that it measures.
  if (isOwn && !holds.every(hold => hold && shapesOf(hold).every(shape => touched.has(shape)))) return undefined;
  const isHeld = holds.some(hold => hold && shapesOf(hold).some(shape => touched.has(shape)));
  const isMirrored = !isOwn && isHeld && holds.some(hold => isOnMirrored(doc, before, now, hold));
  const goneWith = (i: 0 | 1) => gone(edited, holds[i], was[i], { near: isOwn ? left[i] : undefined, isMirrored });
  const ends = isHeld ? endsAfter(was, [goneWith(0), goneWith(1)]) : left;
  const { kind, sweep = 45 } = line.sol.dim;
  const angle = kind === 'angle' && arePagewise(before, now, line) ? angleAfter(edited, was, sweep, ends) : undefined;
  if (angle) {
    const isSame = Math.abs(angle.sweep - (current.sol.dim.sweep ?? 45)) < 1e-3;
    return { left, ends: angle.ends, dim: isSame ? current.sol.dim : { ...current.sol.dim, sweep: angle.sweep } };
  }
  const dim = isOwn || !isHeld ? current.sol.dim : turnedWith(edited, holds, line, was);
  const is = { ...current, sol: { ...current.sol, dim } };
  const [axis, axisNow] = [measuredAxis(before, line), measuredAxis(now, is)];
  if (!line.sol.dim.marks?.length || !axis || !axisNow) return { left, ends, dim };
  const marks = movedMarks(edited, { line, axis, ends: was }, { line: is, axis: axisNow, ends }, isOwn);
  return { left, ends, dim: isEqual(marks, dim.marks) ? dim : { ...dim, marks } };
}

/** What a dimension is when all that it measures was turned: it measures that along the same side. */
function turnedWith(
  { before, now }: Edited,
  holds: readonly (Hold | undefined)[],
  { sol: { dim } }: DimensionLine,
  [p, q]: Ends,
): DimensionData {
  const [turn = 0, other = 0] = holds.map(hold => turnOf(before, now, hold));
  const isTurned = turn !== 0 && Math.abs(turn - other) < 0.01;
  return isTurned ? turnedDimension(dim, { x: q.x - p.x, y: q.y - p.y }, rotateMatrix(-turn)) : dim;
}

const dimensions = shapesOfKind(isDimension);

/** Dimensions go on measuring what they measured, whatever becomes of it. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = dimensions(before, base, changed).filter(({ id }) => isDimension(before.shapes[id]));
  // Nothing but dimensions was changed, or there is none.
  if ([...changed].every(id => isDimension(base.shapes[id])) || all.length === 0) return;
  const now = edit.now();
  const edited: Edited = { doc, before, now, touched: withMembers(base, changed) };
  for (const { id } of all) {
    const found = followed(edited, before.shapes[id] as DimensionLine);
    if (!found) continue;
    const { left, ends, dim } = found;
    const line = page.shapes[id]!;
    if (!isEqual(dim, now.shapes[id]!.sol!.dim)) {
      line.sol!.dim = dim;
      changed.add(id);
    }
    if (ends.every((end, i) => isSame(end, left[i]!))) continue;
    const [begin, end] = ends.map(p => intoFrame(now, now.shapes[id]!, p)) as Ends;
    Object.assign(line, pointsBounds([begin, end]), { begin, end, route: [{ ...begin }, { ...end }] });
    changed.add(id);
  }
}, 'last');
