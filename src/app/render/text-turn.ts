import { multiplyMatrix, rotateMatrix, scaleMatrix, translateMatrix } from '../core/geometry/matrix.ts';
import { frameStance, type Stance, stanceOutOf } from '../core/pages/stance.ts';
import type { Matrix, Page, Shape, TextRect } from '../core/types/index.ts';

/** How the box of a shape, or the frame that a line lies in, stands on the page. */
function stanceOf(page: Page, shape: Shape): Stance {
  const frame = frameStance(page, shape);
  return shape.kind === 'line' ? frame : stanceOutOf(frame, shape);
}

/** The directions in which writing must be mirrored back to be readable: -1, or 1 where it need not. */
export interface Mirror {
  x: 1 | -1;
  y: 1 | -1;
}

const mirrorOf = ({ flipX, flipY }: Stance): Mirror | undefined =>
  flipX || flipY ? { x: flipX ? -1 : 1, y: flipY ? -1 : 1 } : undefined;

/**
 * What the flips of a shape and of the groups around it ask of writing that its drawing places itself; nothing where it
 * reads normally as it is.
 */
export const writingMirror = (page: Page, shape: Shape): Mirror | undefined =>
  shape.parent || shape.flipX || shape.flipY ? mirrorOf(stanceOf(page, shape)) : undefined;

/** Mirrors back what is written around a point. */
export const mirrorAbout = ({ x, y }: Mirror, cx: number, cy: number): Matrix => [x, 0, 0, y, cx - x * cx, cy - y * cy];

const OTHER_SIDE = { start: 'end', end: 'start', middle: 'middle' } as const;

/** The anchor of a line of text that is mirrored back about the point where it is anchored. */
export const anchorIn = (mirror: Mirror | undefined, anchor: keyof typeof OTHER_SIDE): keyof typeof OTHER_SIDE =>
  mirror?.x === -1 ? OTHER_SIDE[anchor] : anchor;

/** Degrees by which the text of a shape that keeps it upright is turned in its box; else 0. */
export const uprightTurn = (page: Page, shape: Shape): number =>
  shape.beh?.upright ? -(stanceOf(page, shape).angle ?? 0) : 0;

/**
 * How a shape's text is turned in its rectangle: mirroring undone, upright when the shape says so, then its own angle.
 * Nothing where it stands as it is.
 */
export function textTurn(page: Page, shape: Shape, { l, t, r, b }: TextRect): Matrix | undefined {
  const { parent, flipX, flipY, beh, textBlock } = shape;
  const own = textBlock?.angle ?? 0;
  if (!parent && !flipX && !flipY && !beh?.upright && !own) return undefined;
  const stance = stanceOf(page, shape);
  const mirror = mirrorOf(stance);
  const degrees = own + uprightTurn(page, shape);
  if (!mirror && !degrees) return undefined;
  const turn = multiplyMatrix(mirror ? scaleMatrix(mirror.x, mirror.y) : scaleMatrix(1), rotateMatrix(degrees));
  const [x, y] = [(l + r) / 2, (t + b) / 2];
  return multiplyMatrix(translateMatrix(x, y), multiplyMatrix(turn, translateMatrix(-x, -y)));
}
