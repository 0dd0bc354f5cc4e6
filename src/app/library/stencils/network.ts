import type { StencilMasters } from './order.ts';

/** Network and Peripherals, Servers, devices, computers, locations, symbols, free-standing racks and directory objects. */
export const networkStencils: StencilMasters = {};
