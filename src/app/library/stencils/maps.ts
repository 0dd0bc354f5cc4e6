import type { StencilMasters } from './order.ts';

/** Road Shapes and 3-D Directional Map Shapes. */
export const mapStencils: StencilMasters = {};
