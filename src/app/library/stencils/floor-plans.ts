import type { StencilMasters } from './order.ts';
import { wallsDoorsAndWindows } from './plans/walls.ts';

/** Walls, office furniture, site plans and all other plans of floors, sites and sport fields; landmarks and transit maps. */
export const floorPlanStencils: StencilMasters = {
  walls: wallsDoorsAndWindows,
};
