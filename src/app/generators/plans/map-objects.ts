/*
 * Draws single things that stand on the map, without connection points. Solid parts are extruded
 * in tile space, while crowns, wheels and lamps are shaped directly in the box around a point from
 * tile.at, so they are not slanted with the ground. Each list runs from what lies behind to what
 * lies in front.
 */
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { fillPath } from '../colored-paths.ts';
import {
  block,
  DARK_METAL,
  extrudePolygon,
  type Faces,
  painted,
  STEEL,
  THEMED,
  TIMBER,
  WHITE_FACES,
} from './extrude.ts';
import { GLASS_DARK, GLASS_LIGHT } from './map-buildings.ts';
import { blob } from './map-grounds.ts';
import {
  circlePts,
  faceAtX,
  faceAtY,
  flatPatch,
  quadPts,
  type Tile,
  type TileDrawing,
  tilePoly,
} from './tile-space.ts';

const trunk = (tile: Tile, height: number) =>
  painted(extrudePolygon(tile, circlePts(0.5, 0.5, 0.045, 10), 0, height, TIMBER, false));

function tree(tile: Tile): TileDrawing {
  const base = tile.at(0.5, 0.5);
  const size = 0.27 * tile.w;
  const crown = [
    [-0.45, 0.12, 0.7, '#3f8331'],
    [0.42, 0.15, 0.7, '#3f8331'],
    [0, -0.25, 0.8, '#4f9a3f'],
    [0, 0.18, 0.8, '#5aa847'],
  ] as const;
  return {
    paths: [
      ...trunk(tile, 0.4),
      ...crown.map(([dx, dy, r, color]) => {
        // Offsets are in units of size and y grows downwards, so a negative dy moves a blob up.
        // The dark blobs come first and the lighter ones overlap them.
        const centre = { x: base.x + dx * size, y: base.y - 0.78 * tile.unit + dy * size };
        return blob(centre, r * size, 0.92 * r * size, color, 24);
      }),
    ],
  };
}

function pine(tile: Tile): TileDrawing {
  const { x, y } = tile.at(0.5, 0.5);
  const tiers = ['#3d8c46', '#2f7a3a', '#3d8c46'].map((color, t) => {
    // Each tier is 0.55 units high but the next starts only 0.32 higher, so tiers overlap: the
    // first spans 0.25 to 0.8 and the second begins at 0.57.
    const foot = y - tile.unit * (0.25 + 0.32 * t);
    const half = 0.27 * tile.w * (1 - 0.22 * t);
    const points = [
      { x: x - half, y: foot },
      { x: x + half, y: foot },
      { x, y: foot - 0.55 * tile.unit },
    ];
    return fillPath(polylineToSegs(points, true), color, true, true);
  });
  return { paths: [...trunk(tile, 0.3), ...tiers] };
}

/** Wheels on one side of a vehicle. */
const wheels = (tile: Tile, v: number, radius: number, at: readonly number[]) =>
  at.map(u => {
    const { x, y } = tile.at(u, v, 0.06);
    const points = circlePts(x, y, (radius * tile.w) / 2, 16);
    return tilePoly(points, '#2a2c2f', false);
  });

/**
 * Only the roof takes the shape's own fill; both visible sides are glass.
 */
const CABIN: Faces = ['light', GLASS_LIGHT, GLASS_DARK];

/**
 * The far wheels come before the body, which covers their upper parts, and the near wheels come
 * last. The cabin starts at 0.19, exactly where the body ends.
 */
function car(tile: Tile): TileDrawing {
  const cabin = [
    { x: 0.36, y: 0.38 },
    { x: 0.66, y: 0.38 },
    { x: 0.62, y: 0.62 },
    { x: 0.4, y: 0.62 },
  ];
  return {
    paths: [
      ...wheels(tile, 0.36, 0.06, [0.32, 0.68]),
      ...painted(block(tile, [0.2, 0.36, 0.8, 0.64], 0.05, 0.19, THEMED)),
      ...painted(extrudePolygon(tile, cabin, 0.19, 0.31, CABIN)),
      ...wheels(tile, 0.64, 0.06, [0.32, 0.68]),
    ],
  };
}

function truck(tile: Tile): TileDrawing {
  // Shared by both sides, so that the near and far wheels stay in line.
  const axles = [0.25, 0.5, 0.75];
  return {
    paths: [
      ...wheels(tile, 0.36, 0.065, axles),
      ...painted(
        block(tile, [0.12, 0.35, 0.62, 0.65], 0.07, 0.45, WHITE_FACES),
        block(tile, [0.64, 0.36, 0.88, 0.64], 0.07, 0.3, THEMED),
      ),
      faceAtX(tile, 0.88, 0.39, 0.61, 0.18, 0.27, GLASS_DARK),
      faceAtY(tile, 0.64, 0.68, 0.84, 0.17, 0.27, GLASS_LIGHT),
      ...wheels(tile, 0.64, 0.065, axles),
    ],
  };
}

function signal(tile: Tile): TileDrawing {
  // Heights of the lamp centres, all within the head, which spans 1.05 to 1.4.
  const lamps = [
    [1.33, '#e0453a'],
    [1.225, '#f2c230'],
    [1.12, '#3fae5a'],
  ] as const;
  return {
    paths: [
      ...painted(block(tile, [0.48, 0.48, 0.52, 0.52], 0, 1.05, DARK_METAL, false)),
      ...painted(block(tile, [0.44, 0.47, 0.56, 0.53], 1.05, 1.4, DARK_METAL)),
      ...lamps.map(([z, color]) => {
        const { x, y } = tile.at(0.5, 0.53, z);
        return tilePoly(circlePts(x, y, 0.028 * tile.w, 14), color, false);
      }),
    ],
  };
}

/**
 * The arm is a single upright face rather than a solid, starting at the top of the pole; the lamp
 * hangs 0.01 below it.
 */
function light(tile: Tile): TileDrawing {
  return {
    paths: [
      ...painted(block(tile, [0.48, 0.48, 0.52, 0.52], 0, 1.3, STEEL, false)),
      faceAtX(tile, 0.5, 0.48, 0.82, 1.3, 1.34, STEEL[1]),
      flatPatch(tile, quadPts(0.46, 0.76, 0.54, 0.86), 1.29, '#fff3b0'),
    ],
  };
}

export const OBJECT_TILES: [kind: string, draw: (tile: Tile) => TileDrawing][] = [
  ['tree', tree],
  ['pine', pine],
  ['car', car],
  ['truck', truck],
  ['signal', signal],
  ['light', light],
];
