import { apply } from '../geometry/matrix.ts';
import { localMatrix } from '../model/frame.ts';
import type { ImageSpec, Page, Shape } from '../types/index.ts';
import { resizeShape } from './size.ts';

export type Crop = NonNullable<ImageSpec['crop']>;

export const UNCROPPED: Crop = { l: 0, t: 0, r: 0, b: 0 };

/** The length of the whole picture along an axis of its shape, of which parts are cut away before and after. */
export const wholeLength = (shown: number, before: number, after: number): number => shown / (1 - before - after || 1);

/** Cuts the picture of a shape on a draft page anew. What is shown of it stays where it is. */
export function cropPicture(page: Page, shape: Shape, crop: Crop): void {
  const { image, locX = 0.5, locY = 0.5 } = shape;
  if (!image) return;
  const { l, t, r, b } = image.crop ?? UNCROPPED;
  const wholeW = wholeLength(shape.w, l, r);
  const wholeH = wholeLength(shape.h, t, b);
  const w = wholeW * (1 - crop.l - crop.r);
  const h = wholeH * (1 - crop.t - crop.b);
  const pin = { x: (crop.l - l) * wholeW + locX * w, y: (crop.t - t) * wholeH + locY * h };
  resizeShape(page, shape, w, h, apply(localMatrix(shape), pin));
  image.crop = crop;
}
