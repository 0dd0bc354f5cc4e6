import { shapeBounds } from '../model/frame.ts';
import type { Page, Rect } from '../types/index.ts';

/** Less than this is no difference, in inches. */
const TOLERANCE = 1e-6;

/** Makes an upright shape of a draft page fill a page rectangle; what it holds stays where it is. */
export function setBox(page: Page, id: string, box: Rect, changed?: Set<string>): void {
  const shape = page.shapes[id]!;
  const now = shapeBounds(page, shape);
  if ((['x', 'y', 'w', 'h'] as const).every(side => Math.abs(now[side] - box[side]) < TOLERANCE)) return;
  const { locX = 0.5, locY = 0.5, flipX, flipY } = shape;
  if (Math.abs(shape.w - box.w) >= TOLERANCE) shape.w = box.w;
  if (Math.abs(shape.h - box.h) >= TOLERANCE) shape.h = box.h;
  shape.x = box.x + (flipX ? 1 - locX : locX) * shape.w;
  shape.y = box.y + (flipY ? 1 - locY : locY) * shape.h;
  changed?.add(id);
}
