import { multiplyMatrix, rotateMatrix, scaleMatrix, translateMatrix } from '../core/geometry/matrix.ts';
import { frameStance, normalAngle, type Stance, stanceOutOf } from '../core/pages/stance.ts';
import type { FullStyle, Matrix, Page, Shape, TextRect } from '../core/types/index.ts';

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

/** Whether a text's rectangle lies beside the box of its shape. */
const isBeside = ({ w, h }: Shape, { l, t, r, b }: TextRect) =>
  (l + r) / 2 <= 0 || (l + r) / 2 >= w || (t + b) / 2 <= 0 || (t + b) / 2 >= h;

/** Whether a text would stand on its head; one within its shape does as the shape does. */
function isOverturned(shape: Shape, rect: TextRect, { angle = 0 }: Stance): boolean {
  const turn = normalAngle(angle + (shape.textBlock?.angle ?? 0));
  return shape.kind !== 'line' && !shape.beh?.upright && turn > 90.5 && turn < 269.5 && isBeside(shape, rect);
}

/**
 * How a shape's text is turned in its rectangle: mirroring undone, upright when the shape says so, then its own angle.
 * Nothing where it stands as it is.
 */
export function textTurn(page: Page, shape: Shape, rect: TextRect): Matrix | undefined {
  const { parent, flipX, flipY, beh, textBlock, angle } = shape;
  const own = textBlock?.angle ?? 0;
  if (!parent && !flipX && !flipY && !beh?.upright && !own && !angle) return undefined;
  const stance = stanceOf(page, shape);
  const mirror = mirrorOf(stance);
  const degrees = own + uprightTurn(page, shape) + (isOverturned(shape, rect, stance) ? 180 : 0);
  if (!mirror && !degrees) return undefined;
  const turn = multiplyMatrix(mirror ? scaleMatrix(mirror.x, mirror.y) : scaleMatrix(1), rotateMatrix(degrees));
  const [x, y] = [(rect.l + rect.r) / 2, (rect.t + rect.b) / 2];
  return multiplyMatrix(translateMatrix(x, y), multiplyMatrix(turn, translateMatrix(-x, -y)));
}

const OTHER_EDGE = { top: 'bottom', bottom: 'top', middle: 'middle' } as const;
const OTHER_ALIGN = { left: 'right', right: 'left', center: 'center', justify: 'justify' } as const;

/** A shape's style for its text: one beside the shape keeps to it on whatever side it comes to stand. */
export function styleBeside(page: Page, shape: Shape, style: FullStyle, rect: TextRect): FullStyle {
  const { kind, parent, flipX, flipY, angle } = shape;
  if ((!parent && !flipX && !flipY && !angle) || kind === 'line' || !isBeside(shape, rect)) return style;
  const { para, block } = style;
  const stance = stanceOf(page, shape);
  const isOver = isOverturned(shape, rect, stance);
  const [isAcross, isDown] = [Boolean(stance.flipX) !== isOver, Boolean(stance.flipY) !== isOver];
  if (block.direction === 'vertical' || !(isAcross || isDown)) return style;
  const { align = 'center' } = para;
  const { vAlign = 'middle' } = block;
  return {
    ...style,
    para: isAcross ? { ...para, align: OTHER_ALIGN[align] } : para,
    block: isDown ? { ...block, vAlign: OTHER_EDGE[vAlign] } : block,
  };
}
