import { pointInRect, rectInside } from '../../core/geometry/rect.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { allTargets, type Target } from './targets.ts';
import { type Touch, touchOf } from './touch.ts';
import { isSpace } from './wall-faces.ts';

/** How far beside its box a shape may be touched, in inches: names stand there, and arcs bow out of it. */
const BESIDE = 1;

interface Search {
  /** The shape that the window shows there, on whatever part of it. */
  shown?: string;
  /** Whether a shape is looked for at all. */
  takes?: (shape: Shape) => boolean;
}

/**
 * The innermost shape that is meant at a page point: a click selects it, and a connector is glued to it. It is the
 * frontmost one; but where one looks through that, what is seen there is meant.
 */
export function shapeAt(doc: Doc, page: Page, p: Point, { shown, takes }: Search = {}): Shape | undefined {
  const targets = allTargets(page);
  let open: Target | undefined;
  for (let i = targets.length - 1; i >= 0; i--) {
    const target = targets[i]!;
    const { shape, bounds } = target;
    const isShown = shape.id === shown;
    if (!isShown && !pointInRect(bounds, p, BESIDE + 2 * Math.abs(shape.arc ?? 0))) continue;
    if (takes && !takes(shape)) continue;
    const touch = touchOf(doc, page, shape, p) ?? (isShown ? 'drawn' : undefined);
    if (!touch || (open && !leavesTo(open, target, touch))) continue;
    if (touch === 'drawn') return shape;
    open = target;
  }
  return open?.shape;
}

/**
 * Whether a point where one looks through a shape is meant for another one behind it: not for the paper that both lie on, nor
 * for the room into which a door opens.
 */
const leavesTo = ({ shape, bounds }: Target, behind: Target, touch: Touch): boolean => {
  if (touch !== 'drawn') return rectInside(behind.bounds, bounds);
  return !rectInside(bounds, behind.bounds) && !(shape.sol?.opening && isSpace(behind.shape));
};
