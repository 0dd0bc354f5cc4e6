import { isGuardFormula } from '../formula/parse.ts';
import { sideFactors, stretched } from '../model/stretched.ts';
import type { Behavior, Page, Point, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { fitFrame, fitsAskew } from './group-frame.ts';

/** Stretches a shape of a draft page with the frame that it lies in, and the members of a group with it. */
export function scaleShape(page: Page, shape: Shape | undefined, fx: number, fy: number): void {
  if (!shape) return;
  Object.assign(shape, stretched(plain(shape), fx, fy));
  const by = sideFactors(shape, fx, fy);
  for (const child of shape.children ?? []) scaleShape(page, page.shapes[child], by.w, by.h);
}

/**
 * Gives a shape of a draft page another size, and its pin another place; the members of a group stretch with it. A frame
 * that fitted members which stand askew fits them again, so it may become a little larger or smaller.
 */
export function resizeShape(page: Page, shape: Shape, w: number, h: number, pin?: Point): void {
  const fx = w / (shape.w || 1);
  const fy = h / (shape.h || 1);
  const fits = fx !== fy && fitsAskew(page, shape);
  if (fx !== 1 || fy !== 1) for (const child of shape.children ?? []) scaleShape(page, page.shapes[child], fx, fy);
  shape.w = Math.max(0.001, w);
  shape.h = Math.max(0.001, h);
  if (pin) {
    shape.x = pin.x;
    shape.y = pin.y;
  }
  if (fits) fitFrame(page, shape);
}

/** Whether a shape is a picture as a whole, not one with a picture in it. */
const isPicture = ({ kind, image }: Shape): boolean => kind === 'image' || (image !== undefined && !image.box);

/** Whether a shape keeps its proportions in another size; a picture does unless the user has switched that off. */
export const keepsProportions = (shape: Shape): boolean =>
  Boolean(shape.prot?.aspect || (shape.beh?.keepAspect ?? isPicture(shape)));

/** The behavior of a shape for which the user has chosen whether it keeps its proportions. */
export function withProportions(shape: Shape, keeps: boolean): Behavior | undefined {
  const { keepAspect: _, ...beh } = plain(shape).beh ?? {};
  if (keeps !== isPicture(shape)) return { ...beh, keepAspect: keeps };
  return Object.keys(beh).length > 0 ? beh : undefined;
}

/** Whether a guarded formula alone says how wide or high a shape is. */
export function hasOwnLength({ fx }: Shape, side: 'w' | 'h'): boolean {
  const formula = fx?.[side === 'w' ? 'Width' : 'Height'];
  return formula !== undefined && isGuardFormula(formula);
}

/** Whether the user may change the width or the height of a shape. */
export function maySize(shape: Shape, side: 'w' | 'h'): boolean {
  const { kind, prot, beh } = shape;
  if (kind === 'line' || beh?.noResize || hasOwnLength(shape, side)) return false;
  const isLocked = { w: Boolean(prot?.width), h: Boolean(prot?.height) };
  return keepsProportions(shape) ? !isLocked.w && !isLocked.h : !isLocked[side];
}

/** Gives a shape of a draft page the size that the user has typed, as far as it may have another one; lines have none. */
export function resizeFreely(page: Page, shape: Shape, { w, h }: { w?: number; h?: number }): void {
  const now = { w: shape.w, h: shape.h };
  const width = w !== undefined && maySize(shape, 'w') ? w : now.w;
  const height = h !== undefined && maySize(shape, 'h') ? h : now.h;
  if (width === now.w && height === now.h) return;
  if (!keepsProportions(shape) || !(now.w > 0 && now.h > 0)) {
    resizeShape(page, shape, width, height);
    return;
  }
  const by = width === now.w ? height / now.h : width / now.w;
  resizeShape(page, shape, width === now.w ? now.w * by : width, width === now.w ? height : now.h * by);
}
