import type { StencilMasters } from './order.ts';

export const flowchartStencils: StencilMasters = {};
