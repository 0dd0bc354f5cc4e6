import { rackMountedEquipment } from './network/rack-mounted.ts';
import type { StencilMasters } from './order.ts';

/** Rack-mounted Equipment. */
export const rackStencils: StencilMasters = { rack: rackMountedEquipment };
