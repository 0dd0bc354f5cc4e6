import { pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { sendBehind } from '../../core/pages/containers.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { companionRules } from '../../core/registries/rules.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { RACK_UNIT } from '../../generators/network/rack.ts';
import { devicesIn, placeInRack } from './mount.ts';

// Moved, copied or cut, a rack takes along what stands in it.
companionRules.push((page, shape) => (shape.sol?.rack ? devicesIn(plain(page), shape.id).map(({ id }) => id) : []));

/** Whether an edit put a device somewhere; less than half a unit is a correction by hand. */
function isPlaced(was: Shape | undefined, is: Shape): boolean {
  if (!is.sol?.rackU || is.parent !== undefined || is.angle) return false;
  return (
    !was || (was.parent === undefined && was.w === is.w && was.h === is.h && pointDistance(was, is) > RACK_UNIT / 2)
  );
}

/**
 * Gives a device of a draft page its place in the rack that it lies on, or beside it; `now` is the plain page. With a height
 * on the page it takes the first free units from there down.
 */
export function standInRack(doc: Doc, page: Page, now: Page, device: Shape, from?: number): void {
  const place = placeInRack(doc, now, device, from);
  if (!place) return;
  const shape = page.shapes[device.id]!;
  if (place.glue2d) sendBehind(page, place.glue2d.shape, device.id);
  else delete shape.glue2d;
  Object.assign(shape, place);
}

/** The devices without a rack over which one was put: it would hide them. */
function devicesUnder(before: Page, page: Page, changed: ReadonlySet<string>): string[] {
  const racks = [...changed].flatMap(id => {
    const [was, is] = [before.shapes[id], page.shapes[id]];
    const isThere = is?.sol?.rack && is.parent === undefined && takesPart(page, is);
    return isThere && (!was || pointDistance(was, is) > RACK_UNIT / 2) ? shapeBounds(page, is) : [];
  });
  if (racks.length === 0) return [];
  return page.root.filter(id => {
    const { sol, glue2d, angle, x, y } = page.shapes[id]!;
    return sol?.rackU && !glue2d && !angle && !changed.has(id) && racks.some(rack => pointInRect(rack, { x, y }));
  });
}

/** A device that was put on a rack, or under a new one, stands in free units of it, or beside it. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (!before || isGoingOn) return;
  const placed = [...changed].filter(id => {
    const shape = base.shapes[id];
    // With its rack a device stands where it stood.
    return shape && isPlaced(before.shapes[id], shape) && !changed.has(shape.glue2d?.shape ?? '');
  });
  for (const id of devicesUnder(before, base, changed)) {
    changed.add(id);
    placed.push(id);
  }
  placed.sort((a, b) => base.shapes[a]!.y - base.shapes[b]!.y);
  if (placed.length === 0) return;
  let now = edit.now();
  for (const id of placed) {
    standInRack(doc, page, now, base.shapes[id]!);
    now = { ...now, shapes: { ...now.shapes, [id]: plain(page.shapes[id]!) } };
  }
});
