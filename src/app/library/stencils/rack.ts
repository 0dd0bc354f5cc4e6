import type { StencilMasters } from './order.ts';

/** Rack-mounted Equipment. */
export const rackStencils: StencilMasters = {};
