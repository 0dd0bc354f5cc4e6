import type { Shape } from '../../core/types/index.ts';
import type { PlacedItem } from './placed-item.ts';

/** The part of a device's front that its data may take; the rest has its name. */
const PART = 0.66;
/** Inches from the right end of a device, and above and below what it shows. */
const EAR = 0.1;
const EDGE = 0.01;
/** Inches between items in their usual size. */
const GAP = 0.04;

/** Whether a device shows its data on its front, since there is no room beside its rack. */
export const showsOnFront = ({ sol }: Shape): boolean => sol?.rackU !== undefined && sol.dataAt !== undefined;

/** Items side by side on the front of a device, as large as they have room there. */
export function itemsOnFront({ w, h }: Shape, items: readonly PlacedItem[]): PlacedItem[] {
  const width = items.reduce((sum, item) => sum + item.w + GAP, 0);
  const height = Math.max(...items.map(item => item.h));
  const scale = Math.min(1, (h - 2 * EDGE) / height, (PART * w) / width);
  let right = w - EAR + GAP * scale;
  const placed = items.toReversed().map((item): PlacedItem => {
    const size = { w: item.w * scale, h: item.h * scale };
    right -= size.w + GAP * scale;
    return { ...item, ...size, x: right, y: (h - size.h) / 2, beyond: undefined, scale };
  });
  return placed.toReversed();
}
