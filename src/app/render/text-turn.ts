import {
  apply,
  invertMatrix,
  multiplyMatrix,
  rotateMatrix,
  scaleMatrix,
  translateMatrix,
} from '../core/geometry/matrix.ts';
import { frameStance, normalAngle, type Stance, stanceOutOf } from '../core/pages/stance.ts';
import type { FullStyle, Matrix, Page, Point, Shape, TextItem, TextRect } from '../core/types/index.ts';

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

/** By how many degrees a shape is turned on the page; nothing for one that stands askew. */
export function squareTurn(page: Page, shape: Shape): number | undefined {
  const { angle = 0 } = stanceOf(page, shape);
  return Math.abs(angle - 90 * Math.round(angle / 90)) < 1e-6 ? angle : undefined;
}

/** Degrees by which the text of a shape that keeps it upright is turned in its box; else 0. */
export const uprightTurn = (page: Page, shape: Shape): number =>
  shape.beh?.upright ? -(stanceOf(page, shape).angle ?? 0) : 0;

/** Degrees by which a text is turned about its middle that a shape's drawing places. */
export function itemAngle(page: Page, shape: Shape, { angle = 0, isUpright }: TextItem): number {
  if (!isUpright) return angle;
  const { angle: turn = 0, flipX, flipY } = stanceOf(page, shape);
  return angle + (Boolean(flipX) === Boolean(flipY) ? -turn : turn);
}

/** Whether a text's rectangle lies beside the box of its shape. */
const isBeside = ({ w, h }: Shape, { l, t, r, b }: TextRect) =>
  (l + r) / 2 <= 0 || (l + r) / 2 >= w || (t + b) / 2 <= 0 || (t + b) / 2 >= h;

/** Whether a text would stand on its head; one within its shape does as the shape does. */
function isOverturned(shape: Shape, rect: TextRect, { angle = 0 }: Stance): boolean {
  const turn = normalAngle(angle + (shape.textBlock?.angle ?? 0));
  return shape.kind !== 'line' && !shape.beh?.upright && turn > 90.5 && turn < 269.5 && isBeside(shape, rect);
}

/** A direction counts as one to a side from so much of it on; there are eight that a text can lie in. */
const SIDEWAYS = Math.sin(Math.PI / 8);

const sideOf = (part: number): -1 | 0 | 1 => (part > SIDEWAYS ? 1 : part < -SIDEWAYS ? -1 : 0);

/** Where an upright text beside a shape that is turned lies on the page, and its way there from the middle of its rectangle. */
interface BesideTurned {
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
  /** In the shape's box. */
  way: Point;
}

/** An upright text keeps its distance from a shape on whatever side the turn brings it; nothing where it needs no change. */
function besideTurned(shape: Shape, rect: TextRect, { angle, flipX, flipY }: Stance): BesideTurned | undefined {
  if (!shape.beh?.upright || !angle || shape.kind === 'line' || !isBeside(shape, rect)) return undefined;
  const [w, h] = [(rect.r - rect.l) / 2, (rect.b - rect.t) / 2];
  const [x, y] = [(rect.l + rect.r) / 2, (rect.t + rect.b) / 2];
  const out = { x: x >= shape.w ? 1 : x <= 0 ? -1 : 0, y: y >= shape.h ? 1 : y <= 0 ? -1 : 0 };
  const toPage = multiplyMatrix(rotateMatrix(angle), scaleMatrix(flipX ? -1 : 1, flipY ? -1 : 1));
  const direction = apply(toPage, out);
  const length = Math.hypot(direction.x, direction.y);
  const side = { x: sideOf(direction.x / length), y: sideOf(direction.y / length) };
  // What is nearest to the shape stays where it is.
  const near = apply(toPage, { x: -out.x * w, y: -out.y * h });
  return { ...side, way: apply(invertMatrix(toPage), { x: near.x + side.x * w, y: near.y + side.y * h }) };
}

/** The rectangle of a shape's text, moved to where an upright text beside a turned shape has its middle. */
export function uprightArea(page: Page, shape: Shape, rect: TextRect): TextRect {
  const beside = besideTurned(shape, rect, stanceOf(page, shape));
  if (!beside) return rect;
  const { x, y } = beside.way;
  return { l: rect.l + x, t: rect.t + y, r: rect.r + x, b: rect.b + y };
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
  const { way } = besideTurned(shape, rect, stance) ?? { way: { x: 0, y: 0 } };
  return multiplyMatrix(translateMatrix(x + way.x, y + way.y), multiplyMatrix(turn, translateMatrix(-x, -y)));
}

const OTHER_EDGE = { top: 'bottom', bottom: 'top', middle: 'middle' } as const;
const OTHER_ALIGN = { left: 'right', right: 'left', center: 'center', justify: 'justify' } as const;

/** A shape's style for its text: one beside the shape keeps to it on whatever side it comes to stand. */
export function styleBeside(page: Page, shape: Shape, style: FullStyle, rect: TextRect): FullStyle {
  const { kind, parent, flipX, flipY, angle } = shape;
  if ((!parent && !flipX && !flipY && !angle) || kind === 'line' || !isBeside(shape, rect)) return style;
  const { para, block } = style;
  const stance = stanceOf(page, shape);
  const beside = block.direction === 'vertical' ? undefined : besideTurned(shape, rect, stance);
  if (beside) {
    const align = beside.x > 0 ? 'left' : beside.x < 0 ? 'right' : 'center';
    const vAlign = beside.y > 0 ? 'top' : beside.y < 0 ? 'bottom' : 'middle';
    return { ...style, para: { ...para, align }, block: { ...block, vAlign } };
  }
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
