import type { StencilMasters } from './order.ts';

/** The eight UML stencils. */
export const umlStencils: StencilMasters = {};
