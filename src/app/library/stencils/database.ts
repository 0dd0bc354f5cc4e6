import { chenShapes, idef1xShapes } from './business/database-notations.ts';
import type { StencilMasters } from './order.ts';
import { crowsFootShapes } from './software/crows-foot.ts';

/** Crow's Foot, Chen's and IDEF1X Database Notation. */
export const databaseStencils: StencilMasters = {
  database: crowsFootShapes,
  chen: chenShapes,
  idef1x: idef1xShapes,
};
