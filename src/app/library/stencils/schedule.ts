import type { StencilMasters } from './order.ts';

/** Timeline, Calendar and Gantt Chart. */
export const scheduleStencils: StencilMasters = {};
