import { centerOf, pointDistance, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';

/** The devices of a plain page that stand in a rack. */
export const devicesIn = (page: Page, rack: string): Shape[] =>
  page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape?.sol?.rackU && shape.glue2d?.shape === rack ? shape : [];
  });

/** Inches between a full rack and what found no room in it. */
const ASIDE = 0.25;

/** Where a device stands beside a full rack, clear of other devices and racks. */
function besideRack(page: Page, rack: Shape, device: Shape): Pick<Shape, 'x' | 'y'> {
  const { x, w } = shapeBounds(page, rack);
  const place = { ...shapeBounds(page, device), x: x + w + ASIDE };
  const others = page.root.flatMap(id => {
    const { sol } = page.shapes[id]!;
    return id !== device.id && (sol?.rackU || sol?.rack) ? shapeBounds(page, page.shapes[id]!) : [];
  });
  others.sort((a, b) => a.y - b.y);
  for (const other of others) if (rectsIntersect(other, place, -1e-6)) place.y = other.y + other.h;
  return centerOf(place);
}

/**
 * Where a device goes that was put on a rack: to the slot nearest to its top left corner from which it neither reaches
 * below the rack nor covers another device; with a height on the page to the first such slot from there down, or else up.
 * When there is none it stands beside the rack. Nothing when it lies on no rack.
 */
export function placeInRack(
  doc: Doc,
  page: Page,
  device: Shape,
  from?: number,
): Pick<Shape, 'x' | 'y' | 'glue2d'> | undefined {
  const box = shapeBounds(page, device);
  const rack = page.root
    .map(id => page.shapes[id]!)
    .findLast(
      shape => shape.sol?.rack && takesPart(page, shape) && pointInRect(shapeBounds(page, shape), centerOf(box)),
    );
  const slots = rack ? connPoints(doc, page, rack).filter(({ kind }) => kind === 'in') : [];
  if (!rack || slots.length === 0) return undefined;
  const others = devicesIn(page, rack.id).filter(other => other.id !== device.id && takesPart(page, other));
  const taken = others.map(other => shapeBounds(page, other));
  const bottom = slots.at(-1)!.p.y + 1e-6;
  const fits = ({ p: { y } }: (typeof slots)[number]) => y + device.h <= bottom;
  const isFree = ({ p: { y } }: (typeof slots)[number]) =>
    taken.every(other => y + device.h <= other.y + 1e-6 || y >= other.y + other.h - 1e-6);
  const inside = slots.filter(fits);
  const free = inside.filter(isFree);
  if (inside.length > 0 && free.length === 0) return besideRack(page, rack, device);
  // One that is higher than the whole rack begins where it was put.
  const open = free.length > 0 ? free : slots;
  // The unit that the height is in is the first one.
  const first = slots.findLast(({ p }) => from !== undefined && p.y <= from)?.p.y ?? slots[0]!.p.y;
  const far = ({ p }: (typeof slots)[number]) => {
    if (from === undefined) return pointDistance(p, box);
    return p.y >= first - 1e-6 ? p.y - first : bottom + first - p.y;
  };
  const { p, idx } = open.reduce((best, slot) => (far(slot) < far(best) - 1e-9 ? slot : best));
  return { x: p.x + device.w / 2, y: p.y + device.h / 2, glue2d: { shape: rack.id, point: idx, from: 0 } };
}
