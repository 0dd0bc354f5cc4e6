import { apply, invertMatrix, multiplyMatrix } from '../core/geometry/matrix.ts';
import { localMatrix, parentMatrix, worldMatrix } from '../core/model/frame.ts';
import { frameStance, normalAngle, type Stance, setStance, stanceInto, stanceOutOf } from '../core/pages/stance.ts';
import type { Matrix, Page, Rect, Shape } from '../core/types/index.ts';

/** Places closer together than this, in inches, are the same. */
export const TOLERANCE = 1e-6;

export const isSame = (a: number, b: number): boolean => Math.abs(a - b) <= TOLERANCE;

/** From the coordinates that a shape lies in to the box of another one. */
const wayInto = (page: Page, host: Shape, shape: Shape): Matrix =>
  host.parent === shape.parent
    ? invertMatrix(localMatrix(host))
    : multiplyMatrix(invertMatrix(worldMatrix(page, host)), parentMatrix(page, shape));

/** The rectangle that a shape takes up in the box of another one, as if it stood in it upright. */
export function boxWithin(page: Page, host: Shape, shape: Shape): Rect {
  const { w, h } = shape;
  const middle = apply(localMatrix(shape), { x: w / 2, y: h / 2 });
  const { x, y } = apply(wayInto(page, host, shape), middle);
  return { x: x - w / 2, y: y - h / 2, w, h };
}

const stanceOnPage = (page: Page, shape: Shape): Stance => stanceOutOf(frameStance(page, shape), shape);

/** Whether a shape stands head down in the box of another one. */
export function isUpsideDown(page: Page, host: Shape, shape: Shape): boolean {
  const { angle = 0, flipY } = stanceInto(stanceOnPage(page, host), stanceOnPage(page, shape));
  return Boolean(flipY) !== (angle > 90 && angle < 270);
}

/**
 * Gives a shape a place in the box of another one, turned and mirrored with it, wherever the two are grouped. `draft` gives
 * the record to change, which is asked for only when something changes; says whether it did.
 */
export function placeIn(
  page: Page,
  host: Shape,
  shape: Shape,
  { x, y, w, h }: Rect,
  draft: () => Shape,
  headDown = false,
): boolean {
  const { locX = 0.5, locY = 0.5 } = shape;
  const inHost = { x: x + locX * w, y: y + (headDown ? 1 - locY : locY) * h };
  const pin = apply(invertMatrix(wayInto(page, host, shape)), inHost);
  const way = host.parent === shape.parent ? host : stanceInto(frameStance(page, shape), stanceOnPage(page, host));
  const stance = { angle: way.angle ?? 0, flipX: way.flipX, flipY: Boolean(way.flipY) !== headDown };

  const isPlaced = isSame(shape.x, pin.x) && isSame(shape.y, pin.y) && isSame(shape.w, w) && isSame(shape.h, h);
  const turn = normalAngle(stance.angle - (shape.angle ?? 0));
  const isTurned = turn > TOLERANCE && turn < 360 - TOLERANCE;
  const isFlipped = Boolean(shape.flipX) !== Boolean(stance.flipX) || Boolean(shape.flipY) !== stance.flipY;
  if (!isPlaced) Object.assign(draft(), { ...pin, w, h });
  if (isTurned || isFlipped) setStance(draft(), stance);
  return !isPlaced || isTurned || isFlipped;
}

/** Whether a shape stands where it stood on its page, with the same size. */
export function isAtRest(before: Page, page: Page, id: string): boolean {
  const [was, now] = [before.shapes[id], page.shapes[id]];
  if (!was || !now || !isSame(was.w, now.w) || !isSame(was.h, now.h)) return false;
  const old = worldMatrix(before, was);
  return worldMatrix(page, now).every((value, i) => isSame(value, old[i]!));
}
