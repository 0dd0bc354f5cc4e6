import { apply } from '../geometry/matrix.ts';
import { clamp } from '../geometry/rect.ts';
import { localMatrix } from '../model/frame.ts';
import type { ImageSpec, Page, Shape } from '../types/index.ts';
import { resizeShape } from './size.ts';

export type Crop = NonNullable<ImageSpec['crop']>;

export const UNCROPPED: Crop = { l: 0, t: 0, r: 0, b: 0 };

/** The length of the whole picture along an axis of its shape, of which parts are cut away before and after. */
export const wholeLength = (shown: number, before: number, after: number): number => shown / (1 - before - after || 1);

interface Size {
  w: number;
  h: number;
}

/** Parts of a picture's length that are as good as the same. */
const ALIKE = 0.01;

/**
 * What to cut from a picture that takes another one's place: it fills the same frame in its own proportions, and shows as
 * large a part of itself, around the same place.
 */
export function cropToFill(frame: Size, picture: Size, before: Crop = UNCROPPED): Crop {
  const shown = { w: 1 - before.l - before.r, h: 1 - before.t - before.b };
  const part = Math.max(shown.w, shown.h);
  const ratio = (frame.w * picture.h) / (frame.h * picture.w);
  if (!(part > 0 && ratio > 0 && Number.isFinite(ratio))) return before;
  const w = part * Math.min(1, ratio);
  const h = part * Math.min(1, 1 / ratio);
  if (Math.abs(w - shown.w) < ALIKE && Math.abs(h - shown.h) < ALIKE) return before;
  const l = clamp(before.l + (shown.w - w) / 2, 0, 1 - w);
  const t = clamp(before.t + (shown.h - h) / 2, 0, 1 - h);
  return { l, t, r: 1 - w - l, b: 1 - h - t };
}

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
