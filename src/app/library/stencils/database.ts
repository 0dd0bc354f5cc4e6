import { chenShapes, idef1xShapes } from './business/database-notations.ts';
import type { StencilMasters } from './order.ts';

/** Crow's Foot, Chen's and IDEF1X Database Notation. */
export const databaseStencils: StencilMasters = { chen: chenShapes, idef1x: idef1xShapes };
