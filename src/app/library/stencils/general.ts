import type { StencilMasters } from './order.ts';

export const generalStencils: StencilMasters = {};
