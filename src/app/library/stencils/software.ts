import type { StencilMasters } from './order.ts';

/** Enterprise Application, Program Structure and the web site stencils. */
export const softwareStencils: StencilMasters = {};
