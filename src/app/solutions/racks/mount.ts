import { centerOf, pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/pages/layers.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';

/**
 * Where a device goes that was put on a rack: to the slot nearest to its top left corner from which it doesn't reach
 * below the rack. Nothing when it lies on no rack.
 */
export function placeInRack(doc: Doc, page: Page, device: Shape): Pick<Shape, 'x' | 'y' | 'glue2d'> | undefined {
  const box = shapeBounds(page, device);
  const rack = page.root
    .map(id => page.shapes[id]!)
    .find(shape => shape.sol?.rack && takesPart(page, shape) && pointInRect(shapeBounds(page, shape), centerOf(box)));
  const slots = rack ? connPoints(doc, page, rack).filter(({ kind }) => kind === 'in') : [];
  if (!rack || slots.length === 0) return undefined;
  const far = (slot: (typeof slots)[number]) => pointDistance(slot.p, box);
  const nearest = slots.reduce((best, slot) => (far(slot) < far(best) - 1e-9 ? slot : best));
  const bottom = slots.at(-1)!.p.y + 1e-6;
  const fits = (slot: (typeof slots)[number]) => slot.p.y + device.h <= bottom;
  const { p, idx } = fits(nearest) ? nearest : (slots.findLast(fits) ?? nearest);
  return { x: p.x + device.w / 2, y: p.y + device.h / 2, glue2d: { shape: rack.id, point: idx, from: 0 } };
}
