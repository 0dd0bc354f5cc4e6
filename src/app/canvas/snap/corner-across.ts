import { inflateRect, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { isMeasurable, spotsOf } from './measurable.ts';
import { snapTargets, type Target } from './targets.ts';

/** What a dimension line is on, but for walls, with all that lies on that: the holes of a plate along whose edge it runs. */
export function thingsAlong(doc: Doc, page: Page, line: Shape, reach: number): Shape[] {
  const own = new Set([line.id]);
  const isThing = ({ shape }: Target) => isMeasurable(doc, shape) && !isWall(shape) && !isSpace(shape);
  const area = inflateRect(shapeBounds(page, line), reach);
  const on = snapTargets(page, area, own).filter(isThing);
  const all = on.reduce((sum, { bounds }) => unionRect(sum, bounds), area);
  return (on.length > 0 ? snapTargets(page, all, own).filter(isThing) : []).map(({ shape }) => shape);
}

/**
 * The nearest corner or middle, along an axis, of what a dimension line is on; it may be far from the pointer on the other
 * one.
 */
export function cornerAcross(
  doc: Doc,
  page: Page,
  line: Shape,
  axis: 'x' | 'y',
  place: number,
  reach: number,
): number | undefined {
  const distance = (at: number) => Math.abs(at - place);
  return thingsAlong(doc, page, line, reach)
    .flatMap(shape => spotsOf(doc, page, shape).map(p => p[axis]))
    .filter(at => distance(at) < reach)
    .sort((a, b) => distance(a) - distance(b))[0];
}
