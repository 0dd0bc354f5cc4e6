/*
 * Draws a flat road map and a town of tiles seen at an angle. Roads are lines through listed
 * points, glued to nothing, with signs and landmarks added over them. The town turns columns and
 * rows into page points and adds its tiles from back to front, so in both maps the order of adding
 * decides what covers what.
 */
import type { Point } from '../../../core/types/index.ts';
import { tileHeight } from '../../../generators/plans/tile-space.ts';
import { rounded } from '../../../lib/round.ts';
import type { StarterBuild } from '../template.ts';
import { freeLine } from './joining.ts';

/** Master, name and the points that it runs through. */
const ROADS: readonly (readonly [string, string | undefined, readonly (readonly [number, number])[]])[] = [
  [
    'river',
    'Clear River',
    [
      [0.6, 1.75],
      [3.5, 1.65],
      [7, 1.15],
      [10.4, 1.45],
    ],
  ],
  [
    'highway',
    'Highway 9',
    [
      [0.6, 6],
      [10.4, 6],
    ],
  ],
  [
    'bridge',
    undefined,
    [
      [3.5, 0.6],
      [3.5, 2.6],
    ],
  ],
  [
    'road',
    'Main Street',
    [
      [3.5, 2.6],
      [3.5, 6],
    ],
  ],
  [
    'street',
    'Oak Avenue',
    [
      [3.5, 3.5],
      [7.75, 3.5],
    ],
  ],
  [
    'road',
    'Elm Road',
    [
      [8.25, 4],
      [8.25, 6],
    ],
  ],
  [
    'rail',
    'Rail Line',
    [
      [0.6, 7.5],
      [10.4, 7.5],
    ],
  ],
];

export const directionalMap: StarterBuild = b => {
  // The bridge comes after the river that it crosses at x 3.5, and so lies over it.
  for (const [kind, name, points] of ROADS) {
    // More than two points make a curve in `freeLine`, as for the river; the other roads have two
    // and stay straight.
    const through = points.map(([x, y]): Point => ({ x, y }));
    freeLine(b, `road.${kind}`, through, name);
  }
  // Covers the junction: Oak Avenue stops at x 7.75 and Elm Road starts at y 4, both 0.5 from this
  // centre.
  b.add('road.roundabout', 8.25, 3.5);
  b.add('site.pin', 6.5, 2.85, 'Office');
  b.add('landmark.trainfront', 8.2, 6.75, 'Station');
  b.add('site.north', 10.2, 2.7);
};

/** Column, row and kind. */
const TILES: readonly (readonly [column: number, row: number, kind: string])[] = [
  [0, -1, 'park'],
  [1, -1, 'building'],
  [2, -1, 'road2'],
  [3, -1, 'tower'],
  [4, -1, 'tree'],
  [0, 0, 'road'],
  [1, 0, 'road'],
  [2, 0, 'cross'],
  [3, 0, 'road'],
  [4, 0, 'road'],
  [5, 0, 'road'],
  [0, 1, 'tree'],
  [1, 1, 'house'],
  [2, 1, 'road2'],
  [3, 1, 'store'],
  [5, 1, 'gas'],
  [2, 2, 'road2'],
];

const TILE_W = 1.8;

export const townMap: StarterBuild = b => {
  /** A tile whose ground is in the middle of a column and row. */
  const place = (kind: string, column: number, row: number, w: number) => {
    // Height above the ground as a share of half the width. With 1 and a width of 1.8, the shape
    // is 1.8 high instead of 0.9 and its centre moves up by 0.45, so its lower edge stays where
    // the ground ends.
    const height = tileHeight(kind);
    const x = 3.7 + ((column - row) * TILE_W) / 2;
    const y = 3.4 + ((column + row) * TILE_W) / 4;
    b.add(`map3d.${kind}`, x, y - (w * height) / 4, undefined, { w, h: rounded((w / 2) * (1 + height), 4) });
  };
  // What is nearer comes later, in front.
  for (const [column, row, kind] of [...TILES].sort((a, z) => a[0] + a[1] - z[0] - z[1])) {
    place(kind, column, row, TILE_W);
    // Added right after the road tile of the same place, or the road would cover it.
    if (column === 3 && row === 0) place('car', column, row, TILE_W / 2);
  }
  b.text(5.5, 0.6, 'Directions to Our Office', 20, 6, true);
};
