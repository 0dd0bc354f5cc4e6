import type { StencilMasters } from './order.ts';

/** Crow's Foot, Chen's and IDEF1X Database Notation. */
export const databaseStencils: StencilMasters = {};
