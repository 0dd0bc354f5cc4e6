/*
 * Passes the rack-mounted masters through standingAlone and returns shallow copies of the result
 * with passes set to false.
 */
import { rackMountedEquipment } from './network/rack-mounted.ts';
import type { StencilMasters } from './order.ts';
import { standingAlone } from './standing-alone.ts';

/** Rack-mounted Equipment. */
export const rackStencils: StencilMasters = {
  rack: () => standingAlone(rackMountedEquipment()).map(master => ({ ...master, passes: false })),
};
