import { isEqual } from '../../core/equal.ts';
import { companionRules } from '../../core/pages/move.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { plain } from '../../core/update.ts';
import { pageNow } from '../page-now.ts';
import { devicesIn, placeInRack } from './mount.ts';

// Moved, copied or cut, a rack takes along what stands in it.
companionRules.push((page, shape) => (shape.sol?.rack ? devicesIn(plain(page), shape.id).map(({ id }) => id) : []));

/** A device that is glued to a slot by hand stands in free ones. */
recalcHooks.add((doc, before, page, changed, base) => {
  if (!before) return;
  for (const id of changed) {
    const device = base.shapes[id];
    const glue = device?.glue2d;
    if (!glue || !device.sol?.rackU || !base.shapes[glue.shape]?.sol?.rack || changed.has(glue.shape)) continue;
    if (device.parent !== undefined || isEqual(glue, before.shapes[id]?.glue2d)) continue;
    const place = placeInRack(doc, pageNow(base, page, changed), device);
    if (place?.glue2d?.shape === glue.shape) Object.assign(page.shapes[id]!, place);
  }
});
