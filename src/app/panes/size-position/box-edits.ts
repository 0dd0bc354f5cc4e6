import { applyChange } from '../../core/cells/cell.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { localMatrix, parentMatrix } from '../../core/model/frame.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { resizeFreely, withProportions } from '../../core/pages/size.ts';
import { frameStance, isFrameMirrored } from '../../core/pages/stance.ts';
import { rotateShapes } from '../../core/pages/turn.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';

/** Changes one shape of a draft page; lengths and places are in page inches. */
export type ShapeEdit = (page: Page, shape: Shape, doc: Doc) => void;

const SMALLEST = 0.001;

/** The place of the pin on the page. */
export const pinOnPage = (page: Page, shape: Shape): Point => apply(parentMatrix(page, shape), shape);

/** Moves the pin to a line of the page; the other coordinate stays. */
export const movePin =
  (to: Partial<Point>): ShapeEdit =>
  (page, shape) => {
    const pin = pinOnPage(page, shape);
    moveFreely(page, [shape.id], (to.x ?? pin.x) - pin.x, (to.y ?? pin.y) - pin.y);
  };

export const resizeTo =
  ({ w, h }: { w?: number; h?: number }): ShapeEdit =>
  (page, shape) => {
    const length = (wanted: number | undefined) => (wanted === undefined ? undefined : Math.max(SMALLEST, wanted));
    resizeFreely(page, shape, { w: length(w), h: length(h) });
  };

export const keepProportions =
  (keeps: boolean): ShapeEdit =>
  (_page, shape) => {
    if (shape.kind !== 'line') applyChange(shape, { beh: withProportions(shape, keeps) });
  };

/** Turns a shape about its pin until its own angle is the given one. */
export const turnTo =
  (degrees: number): ShapeEdit =>
  (page, shape) => {
    if (shape.kind === 'line') return;
    const turn = degrees - (shape.angle ?? 0);
    rotateShapes(page, [shape.id], isFrameMirrored(frameStance(page, shape)) ? -turn : turn, pinOnPage(page, shape));
  };

/** Puts the pin at a place of the shape's box, in fractions of it; the shape stays where it is. */
export const setPinPlace =
  (locX: number, locY: number): ShapeEdit =>
  (_page, shape) => {
    if (shape.kind === 'line' || (locX === (shape.locX ?? 0.5) && locY === (shape.locY ?? 0.5))) return;
    const pin = apply(localMatrix(shape), { x: locX * shape.w, y: locY * shape.h });
    Object.assign(shape, pin, { locX, locY });
  };
