/*
 * Contributes an empty record, so merging it adds no stencils.
 */
import type { StencilMasters } from './order.ts';

export const iconStencils: StencilMasters = {};
