/*
 * After a step, compares the current page with the document on top of the undo stack and shows one
 * message naming the devices that lost their units. `isDisplaced` picks them from the changed
 * shapes, and `placeOf` says where each one stands now.
 */
import { changedBetween } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { rackUnits } from '../../generators/network/rack.ts';
import { listed } from '../../lib/listed.ts';

const rackOf = (page: Page, device: Shape | undefined): Shape | undefined => {
  const rack = page.shapes[device?.glue2d?.shape ?? ''];
  return rack?.sol?.rack ? rack : undefined;
};

/** Whether a device found no room where it stood, since it or its rack has another number of units. */
function isDisplaced(before: Page, page: Page, id: string): boolean {
  const [was, is] = [before.shapes[id], page.shapes[id]];
  const rack = rackOf(before, was);
  const now = page.shapes[rack?.id ?? ''];
  if (!was || !is?.sol?.rackU || !rack || !now) return false;
  // With both numbers unchanged the user moved the device, which needs no message.
  if (was.sol?.rackU === is.sol.rackU && rackUnits(rack.sol) === rackUnits(now.sol)) return false;
  const { y, h } = shapeBounds(page, is);
  // y in a shape is its middle. While the old middle lies within the new box, the device counts as
  // still in place.
  return rackOf(page, is) !== now || was.y < y || was.y > y + h;
}

function placeOf(page: Page, device: Shape): string {
  const rack = rackOf(page, device);
  if (!rack) return 'beside its rack';
  // Slot 23 of 24 with one unit gives 24 - 23 - 1 + 1 = 1, the lowest unit.
  return `to unit ${rackUnits(rack.sol) - device.glue2d!.point - device.sol!.rackU! + 1}`;
}

/** Devices that had to leave their units are told, or nobody would look for them elsewhere. */
store.afterStep.push(() => {
  const { docPage: page } = store;
  const before = store.undoStack.at(-1)?.doc.pages.find(({ id }) => id === page.id);
  if (!before) return;
  const moved = [...(changedBetween(before, page) ?? [])].filter(id => isDisplaced(before, page, id));
  if (moved.length === 0) return;
  const devices = moved.map(id => page.shapes[id]!);
  const names = devices.map(device => `“${plainTextOf(device).trim() || device.name}” ${placeOf(page, device)}`);
  store.showToast(`Moved for want of room: ${listed(names)}.`);
});
