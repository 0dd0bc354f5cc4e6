import type { StencilMasters } from './order.ts';
import { mapTiles } from './plans/map-tiles.ts';
import { roadShapes } from './plans/road-lines.ts';
import { standingAlone } from './standing-alone.ts';

/** Road Shapes and 3-D Directional Map Shapes. */
export const mapStencils: StencilMasters = { roads: roadShapes, map3d: () => standingAlone(mapTiles()) };
