import { apply } from '../geometry/matrix.ts';
import { centerOf, pointDistance } from '../geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { liesInOneOf } from '../pages/move.ts';
import { normalAngle } from '../pages/stance.ts';
import { connPoints } from '../style/geometry.ts';
import type { ConnEnd, Point, Shape } from '../types/index.ts';

/** Stretches shapes between the places that their two ends are glued to. One that the user moved away lets go. */
export function fitOneDShapes(work: WorkPage, shapes: readonly string[]): void {
  for (const id of shapes) {
    const shape = work.get(id)!;
    const { b, e, begin, end } = shape.oneD!;
    if (shape.parent || !(begin || end)) continue;
    if ([begin, end].some(glue => glue && work.changed.has(glue.shape))) {
      const way = wayOfWhole(work, shape);
      if (way) {
        if (way.x || way.y) work.change(id, { x: shape.x + way.x, y: shape.y + way.y });
        continue;
      }
      const fitted = fitOneD(work, shape);
      if (fitted) work.change(id, fitted);
      continue;
    }
    const old = work.before?.shapes[id];
    if (!old || !work.changed.has(id)) continue;
    const isMoved = old.x !== shape.x || old.y !== shape.y || (old.angle ?? 0) !== (shape.angle ?? 0);
    if (isMoved) work.put(id, { oneD: { b, e } });
  }
}

/** The way by which a shape was moved since an edit, as it is; nothing when it was also changed, or is new. */
function wayOf({ before, page }: WorkPage, id: string): Point | undefined {
  const [was, now] = [before?.shapes[id], page.shapes[id]];
  if (!was || !now || was.w !== now.w || was.h !== now.h) return undefined;
  const [from, to] = [worldMatrix(before!, was), worldMatrix(page, now)];
  const isTurned = from.slice(0, 4).some((value, i) => Math.abs(value - to[i]!) > 1e-9);
  return isTurned ? undefined : { x: to[4] - from[4], y: to[5] - from[5] };
}

/**
 * The way that a shape still has to go where it and all that it joins are moved or copied as a whole: it stays as it was, also
 * where its ends lie at no connection point. Nothing when it has to be fitted.
 */
function wayOfWhole(work: WorkPage, shape: Shape): Point | undefined {
  const { begin, end } = shape.oneD!;
  const joined = [begin, end].flatMap(glue => (glue && work.get(glue.shape) ? glue.shape : []));
  const isNew = (id: string) => work.before?.shapes[id] === undefined;
  if ([shape.id, ...joined].every(isNew)) return { x: 0, y: 0 };
  const own = wayOf(work, shape.id);
  const [way, ...others] = joined.map(id => wayOf(work, id));
  if (!own || !way || others.some(other => !other || pointDistance(way, other) > 1e-9)) return undefined;
  const left = { x: way.x - own.x, y: way.y - own.y };
  const isAlong = Math.hypot(left.x, left.y) < 1e-9;
  // A free end stays where it is.
  return isAlong ? { x: 0, y: 0 } : joined.length === 2 ? left : undefined;
}

const direction = (p: Point, q: Point) => Math.atan2(q.y - p.y, q.x - p.x);
/** An angle in radians as its distance from none. */
const deviation = (angle: number) => Math.abs(Math.atan2(Math.sin(angle), Math.cos(angle)));

/** What changes in a shape so that its begin and end reach their glue; null when they do. Its members are stretched. */
function fitOneD(work: WorkPage, shape: Shape): Partial<Shape> | null {
  const { b, e, begin, end, ...rest } = shape.oneD!;
  const M = worldMatrix(work.page, shape);
  const b0 = apply(M, b);
  const e0 = apply(M, e);
  const b1 = gluedPoint(work, shape, begin, e0) ?? b0;
  const e1 = gluedPoint(work, shape, end, b1) ?? e0;
  const from = pointDistance(b0, e0);
  const to = pointDistance(b1, e1);
  if (from < 1e-9 || to < 1e-9 || pointDistance(b0, b1) + pointDistance(e0, e1) < 1e-9) return null;

  const ratio = to / from;
  const dx = Math.abs(e.x - b.x);
  const dy = Math.abs(e.y - b.y);
  const isHorizontal = dy < 1e-6 * Math.max(1, dx);
  const isVertical = !isHorizontal && dx < 1e-6 * Math.max(1, dy);
  const fx = isVertical ? 1 : ratio;
  const fy = isHorizontal ? 1 : ratio;
  work.stretchMembers(shape, fx, fy);
  const stretch = (p: Point): Point => ({ x: p.x * fx, y: p.y * fy });
  const sized: Shape = {
    ...shape,
    w: Math.max(0.001, shape.w * fx),
    h: Math.max(0.001, shape.h * fy),
    oneD: { ...rest, b: stretch(b), e: stretch(e), ...(begin && { begin }), ...(end && { end }) },
  };

  const wanted = direction(b1, e1);
  const turn = ((wanted - direction(b0, e0)) * 180) / Math.PI;
  const candidates = [turn, -turn].map(by => {
    const angle = normalAngle((shape.angle ?? 0) + by);
    const turned = worldMatrix(work.page, { ...sized, angle });
    const at = apply(turned, sized.oneD!.b);
    return { angle, at, off: deviation(direction(at, apply(turned, sized.oneD!.e)) - wanted) };
  });
  const { angle, at } = candidates[1]!.off < candidates[0]!.off - 1e-9 ? candidates[1]! : candidates[0]!;
  const { w, h, oneD } = sized;
  return { w, h, oneD, angle: angle || undefined, x: shape.x + b1.x - at.x, y: shape.y + b1.y - at.y };
}

/** The glued connection point, else the one nearest to a point, else the middle of the target. */
function gluedPoint({ doc, page }: WorkPage, shape: Shape, glue: ConnEnd | undefined, near: Point): Point | null {
  const target = glue && page.shapes[glue.shape];
  // A group can't reach for its own members: they would move on with it.
  if (!target || liesInOneOf(page, target, new Set([shape.id]))) return null;
  const points = connPoints(doc, page, target).map(({ p }) => p);
  const glued = glue.point === undefined ? undefined : points[glue.point];
  if (glued) return glued;
  if (points.length) return points.reduce((a, b) => (pointDistance(b, near) < pointDistance(a, near) ? b : a));
  return centerOf(shapeBounds(page, target));
}
