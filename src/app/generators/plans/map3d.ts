import { GENERATORS } from '../../core/registries/generators.ts';
import { captioned } from '../drawing.ts';
import { BUILDING_TILES } from './map-buildings.ts';
import { GROUND_TILES } from './map-grounds.ts';
import { OBJECT_TILES } from './map-objects.ts';
import { ROAD_TILES } from './map-roads.ts';
import { tileSpace } from './tile-space.ts';

const TILES = new Map([...ROAD_TILES, ...GROUND_TILES, ...BUILDING_TILES, ...OBJECT_TILES]);

/** A tile of a map that is seen from above at an angle; tiles laid edge to edge go on into each other. */
GENERATORS.map3d = (_shape, w, h, { kind = 'road' }) => {
  const { paths = [], cxn = [] } = TILES.get(kind)?.(tileSpace(kind, w, h)) ?? {};
  return captioned(paths, w, h, cxn);
};
