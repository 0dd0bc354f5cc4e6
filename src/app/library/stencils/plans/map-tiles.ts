/*
 * Builds the isometric tiles and objects of a directional map. A master here holds no paths: it
 * stores a generator name and a `kind`, and the box is computed from the width and from what
 * `tileHeight` gives for that kind. The same `kind` therefore serves as ID, drawing and height,
 * and has to be one the generator knows.
 */
import { genGeom, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { tileHeight } from '../../../generators/plans/tile-space.ts';
import { rounded } from '../../../lib/round.ts';
import { keywords } from '../master-parts.ts';

/**
 * The default fill, used by the roads, water and parks. Colour comes before width in the
 * parameters, so an entry with its own width has to name a colour too.
 */
const GROUND = '#d8cbb3';

/** The ground of a tile is twice as wide as high, so that tiles of one width lie edge to edge. */
const map3dMaster = (kind: string, name: string, words: string, color = GROUND, w = 1.2): Master =>
  makeMaster(`map3d.${kind}`, name, genGeom('map3d', { kind }), w, rounded((w / 2) * (1 + tileHeight(kind)), 4), {
    kw: keywords('3-d 3d directional map isometric', name, words),
    style: {
      fill: { type: 'solid', color },
      line: { color: '#404040', weight: 0.5 },
      char: { size: 8, color: '@dk1' },
      block: { vAlign: 'top', marginT: 2 },
    },
  });

/**
 * Entries without a width are 1.2 wide, with a ground 0.6 high, and so can be laid side by side.
 * Objects to be put on them are narrower: a car is 0.8, a street light 0.6. If `tileHeight` gave
 * 0.5 for a kind, the box at the default width would be 0.6 * 1.5 = 0.9 high.
 */
export const mapTiles = (): Master[] => [
  map3dMaster('road', 'Road', 'straight road street'),
  map3dMaster('road2', 'Road 2', 'straight road street'),
  map3dMaster('curve1', 'Curve 1', 'road bend turn'),
  map3dMaster('curve2', 'Curve 2', 'road bend turn'),
  map3dMaster('curve3', 'Curve 3', 'road bend turn'),
  map3dMaster('cross', 'Intersection', 'crossroads junction four way'),
  map3dMaster('tee', 'T-Intersection', 'junction three way'),
  map3dMaster('end', 'Cul-de-sac', 'dead end turning circle'),
  map3dMaster('roundabout', 'Roundabout', 'traffic circle rotary'),
  map3dMaster('crossing', 'Pedestrian Crossing', 'crosswalk zebra'),
  map3dMaster('rail', 'Railway', 'railroad train track'),
  map3dMaster('river', 'River', 'water stream'),
  map3dMaster('bridge', 'Bridge', 'overpass arch'),
  map3dMaster('lake', 'Lake', 'water pond'),
  map3dMaster('park', 'Park', 'grass green trees'),
  map3dMaster('parking', 'Parking Lot', 'car park'),
  map3dMaster('building', 'Building', 'office block', '#e3d6bf'),
  map3dMaster('tower', 'Tall Building', 'skyscraper tower office', '#a9c0d6', 0.9),
  map3dMaster('house', 'House', 'home residence', '#f2e6cf'),
  map3dMaster('store', 'Store', 'shop retail', '#e9d6b5'),
  map3dMaster('gas', 'Gas Station', 'petrol fuel', '#d63b2f'),
  map3dMaster('factory', 'Factory', 'plant industry', '#cbb9a0'),
  map3dMaster('hospital', 'Hospital', 'medical clinic', '#f4f4f4'),
  map3dMaster('tree', 'Tree', 'park nature', '#5aa847', 0.8),
  map3dMaster('pine', 'Pine Tree', 'evergreen fir nature', '#3d8c46', 0.8),
  map3dMaster('car', 'Car', 'vehicle auto', '#d63b2f', 0.8),
  map3dMaster('truck', 'Truck', 'vehicle lorry delivery', '#2f6fd6', 1),
  map3dMaster('signal', 'Traffic Light', 'stoplight signal', '#4a4d52', 0.6),
  map3dMaster('light', 'Street Light', 'lamp post', '#9aa0a8', 0.6),
];
