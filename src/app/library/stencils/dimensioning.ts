import type { StencilMasters } from './order.ts';

export const dimensioningStencils: StencilMasters = {};
