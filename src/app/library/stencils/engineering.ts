import type { StencilMasters } from './order.ts';

/** Basic Electrical and all Engineering stencils from Analog and Digital Logic to Pipelines. */
export const engineeringStencils: StencilMasters = {};
