/*
 * Draws tiles that are mostly flat ground: a slab over the whole unit square, with thin patches
 * laid slightly above it. Because the slab reaches all four edges, neighbouring tiles meet. The
 * round shape exported here is placed in box coordinates, after tile.at has turned a ground
 * position into a point.
 */
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import type { Point, ResolvedPath } from '../../core/types/index.ts';
import { fillPath } from '../colored-paths.ts';
import { paintPrismsLayered } from '../solid.ts';
import { ASPHALT, block, type Faces, GRASS, WATER } from './extrude.ts';
import {
  circlePts,
  edgeEnds,
  flatPatch,
  quadPts,
  raised,
  type Tile,
  type TileDrawing,
  tilePoly,
} from './tile-space.ts';

/**
 * Just above the grass, whose top is at 0.03; raise both together or the patches sink into the
 * slab.
 */
const SURFACE = 0.031;

function ground(tile: Tile, z: number, faces: Faces): ResolvedPath[] {
  const paths: ResolvedPath[] = [];
  paintPrismsLayered(paths, [block(tile, [0, 0, 1, 1], 0, z, faces)]);
  return paths;
}

/** A round thing that looks the same from all sides, in the box. */
export function blob(centre: Point, rx: number, ry: number, color: string, n = 20): ResolvedPath {
  const points = circlePts(0, 0, 1, n).map(({ x, y }) => ({ x: centre.x + rx * x, y: centre.y + ry * y }));
  return fillPath(polylineToSegs(points, true), color, true, true);
}

function lake(tile: Tile): TileDrawing {
  const shore = Array.from({ length: 36 }, (_, i) => {
    const t = (2 * Math.PI * i) / 36;
    // The two waves keep the radius between 0.22 and 0.38, so the shore stays inside the tile; at
    // t = 0 it is 0.33.
    const r = 0.3 + 0.05 * Math.sin(3 * t) + 0.03 * Math.cos(5 * t);
    return { x: 0.5 + r * Math.cos(t), y: 0.5 + 0.85 * r * Math.sin(t) };
  });
  return {
    paths: [...ground(tile, 0.03, GRASS), tilePoly(raised(tile, shore, SURFACE), WATER[0])],
    cxn: edgeEnds(tile),
  };
}

function park(tile: Tile): TileDrawing {
  const way = [
    { x: 0.1, y: 0.62 },
    { x: 0.62, y: 0.1 },
    { x: 0.68, y: 0.16 },
    { x: 0.16, y: 0.68 },
  ];
  const r = 0.07 * tile.w;
  const bushes = [
    [0.25, 0.22],
    [0.75, 0.3],
    [0.3, 0.8],
    [0.8, 0.75],
  ] as const;
  return {
    paths: [
      ...ground(tile, 0.03, GRASS),
      flatPatch(tile, way, SURFACE, '#e6dcc2'),
      ...bushes.map(([u, v]) => {
        // The centre is lifted by 0.9 of the radius, so the bush stands on its spot and dips only
        // a tenth of the radius below it.
        const { x, y } = tile.at(u, v, 0.03);
        return blob({ x, y: y - 0.9 * r }, r, r, '#5c9a45');
      }),
    ],
    cxn: edgeEnds(tile),
  };
}

function parking(tile: Tile): TileDrawing {
  // Six lines from 0.08 to 0.92 bound five bays in each row.
  const bays = Array.from({ length: 6 }, (_, i) => 0.08 + 0.168 * i);
  return {
    paths: [
      ...ground(tile, 0.035, ASPHALT),
      ...bays.flatMap(u => [0.06, 0.66].map(v => flatPatch(tile, quadPts(u - 0.006, v, u + 0.006, v + 0.28), 0.036))),
    ],
    cxn: edgeEnds(tile),
  };
}

export const GROUND_TILES: [kind: string, draw: (tile: Tile) => TileDrawing][] = [
  ['lake', lake],
  ['park', park],
  ['parking', parking],
];
