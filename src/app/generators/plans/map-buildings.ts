/*
 * Draws the buildings of the map inside the unit square of a tile, with height as a third
 * coordinate. Each draw function paints solids through painted and lays flat windows, doors or
 * signs over the two walls that face the viewer, at the largest u and the largest v. Later paths
 * cover earlier ones, so the order within each list decides what is hidden. The table at the end
 * is how map3d.ts finds a drawing by its kind.
 */
import type { ResolvedPath } from '../../core/types/index.ts';
import { block, extrudePolygon, type Faces, PAVING, painted, THEMED, WHITE_FACES } from './extrude.ts';
import {
  circlePts,
  connectAt,
  faceAtX,
  faceAtY,
  flatPatch,
  quadPts,
  type Tile,
  type TileDrawing,
  tilePoly,
  tileStroke,
} from './tile-space.ts';

/** Windows towards the lower left and the lower right. */
export const [GLASS_LIGHT, GLASS_DARK] = ['#d9e9f6', '#b3cce2'];

/**
 * Also used for the mast of the tower and the dark mouth of the factory chimney.
 */
const DOOR = '#4a4d52';

const count = (n: number) => Array.from({ length: n }, (_, i) => i);

/**
 * Takes what to paint on the roof and returns the draw function, so that two kinds share one body.
 * The roof has to follow the block, whose top would otherwise cover it.
 */
const officeBlock =
  (roof: (tile: Tile) => ResolvedPath[] = () => []) =>
  (tile: Tile): TileDrawing => ({
    paths: [
      ...painted(block(tile, [0.15, 0.15, 0.85, 0.85], 0, 1, THEMED)),
      ...count(5).flatMap(floor => {
        // Five rows start at 0.12 up to 0.8, so the highest ends at 0.89, below the roof at 1, and
        // the lowest clears the door, which is 0.1 high.
        const z = 0.12 + 0.17 * floor;
        return count(4).flatMap(k => {
          const from = 0.2 + 0.165 * k;
          return [
            faceAtY(tile, 0.85, from, from + 0.1, z, z + 0.09, GLASS_LIGHT),
            faceAtX(tile, 0.85, from, from + 0.1, z, z + 0.09, GLASS_DARK),
          ];
        });
      }),
      ...roof(tile),
      faceAtY(tile, 0.851, 0.44, 0.56, 0, 0.1, DOOR),
    ],
    cxn: [connectAt(tile, 0.5, 0.85)],
  });

/**
 * The patch lies 0.001 above the roof at height 1 and the two crossing bars another 0.001 higher;
 * list order puts the bars on top.
 */
const redCross = (tile: Tile): ResolvedPath[] => [
  flatPatch(tile, quadPts(0.32, 0.32, 0.68, 0.68), 1.001),
  flatPatch(tile, quadPts(0.45, 0.37, 0.55, 0.63), 1.002, '#d63b2f'),
  flatPatch(tile, quadPts(0.37, 0.45, 0.63, 0.55), 1.002, '#d63b2f'),
];

const tower = (tile: Tile): TileDrawing => ({
  paths: [
    ...painted(block(tile, [0.25, 0.25, 0.75, 0.75], 0, 2.2, THEMED)),
    ...count(12).flatMap(i => {
      // The twelfth band runs from 2.02 to 2.12 and so stays under the roof at 2.2.
      const z = 0.15 + 0.17 * i;
      return [
        faceAtY(tile, 0.75, 0.28, 0.72, z, z + 0.1, GLASS_LIGHT),
        faceAtX(tile, 0.75, 0.28, 0.72, z, z + 0.1, GLASS_DARK),
      ];
    }),
    tileStroke([tile.at(0.5, 0.5, 2.2), tile.at(0.5, 0.5, 2.34)], DOOR, 1),
  ],
  cxn: [connectAt(tile, 0.5, 0.75)],
});

function house(tile: Tile): TileDrawing {
  const { at } = tile;
  const [eaves, ridge] = [0.34, 0.72];
  // One slope, from the eaves at v up to the ridge at 0.5. It overhangs the walls by 0.05 on each
  // side, and the far slope is painted before the near one.
  const roof = (v: number) => [at(0.17, v, eaves), at(0.83, v, eaves), at(0.83, 0.5, ridge), at(0.17, 0.5, ridge)];
  return {
    paths: [
      ...painted(block(tile, [0.22, 0.28, 0.78, 0.72], 0, 0.38, THEMED)),
      tilePoly([at(0.78, 0.28, 0.38), at(0.78, 0.72, 0.38), at(0.78, 0.5, ridge)], 'dark'),
      tilePoly(roof(0.23), '#c9654b'),
      tilePoly(roof(0.77), '#b5533c'),
      faceAtY(tile, 0.72, 0.44, 0.54, 0, 0.22, '#7a5a3a'),
      faceAtY(tile, 0.72, 0.27, 0.37, 0.14, 0.26, GLASS_LIGHT),
      faceAtY(tile, 0.72, 0.62, 0.72, 0.14, 0.26, GLASS_LIGHT),
      faceAtX(tile, 0.78, 0.42, 0.58, 0.14, 0.26, GLASS_DARK),
    ],
    cxn: [connectAt(tile, 0.49, 0.72)],
  };
}

function store(tile: Tile): TileDrawing {
  const { at } = tile;
  const front = 0.78;
  return {
    paths: [
      ...painted(block(tile, [0.1, 0.2, 0.9, front], 0, 0.45, THEMED)),
      tilePoly([at(0.15, front, 0.34), at(0.85, front, 0.34), at(0.85, front, 0.43), at(0.15, front, 0.43)], '#ffffff'),
      faceAtY(tile, front, 0.15, 0.42, 0.04, 0.26, GLASS_LIGHT),
      faceAtY(tile, front, 0.58, 0.85, 0.04, 0.26, GLASS_LIGHT),
      faceAtY(tile, front, 0.45, 0.55, 0, 0.26, DOOR),
      ...count(8).map(i => {
        // Eight stripes of 0.095 run from 0.12 to 0.88 without gaps. They follow the windows in
        // the list because the awning hangs in front of them.
        const [from, to] = [0.12 + 0.095 * i, 0.215 + 0.095 * i];
        const awning = [at(from, front, 0.3), at(to, front, 0.3), at(to, 0.86, 0.25), at(from, 0.86, 0.25)];
        return tilePoly(awning, i % 2 ? '#ffffff' : '#d63b2f', false);
      }),
      faceAtX(tile, 0.9, 0.3, 0.68, 0.14, 0.32, GLASS_DARK),
    ],
    cxn: [connectAt(tile, 0.5, 0.86)],
  };
}

function gasStation(tile: Tile): TileDrawing {
  const around = (u: number, v: number, w: number, h: number) => [u - w / 2, v - h / 2, u + w / 2, v + h / 2] as const;
  // Posts and pumps go into one painted call because their depths interleave: 0.49 for the
  // rearmost post, 0.9 and 1.1 for the pumps, 1.51 for the front post.
  const posts = [0.27, 0.73].flatMap(v =>
    [0.22, 0.78].map(u => block(tile, around(u, v, 0.05, 0.05), 0, 0.55, WHITE_FACES, false)),
  );
  const pumps = [0.4, 0.6].map(u => block(tile, around(u, 0.5, 0.08, 0.14), 0.03, 0.2, THEMED));
  return {
    paths: [
      ...painted(block(tile, [0.25, 0.32, 0.75, 0.68], 0, 0.03, PAVING)),
      ...painted(...posts, ...pumps),
      ...painted(block(tile, [0.12, 0.17, 0.88, 0.83], 0.55, 0.63, WHITE_FACES)),
      faceAtY(tile, 0.83, 0.12, 0.88, 0.56, 0.6, 'norm'),
      faceAtX(tile, 0.88, 0.17, 0.83, 0.56, 0.6, 'dark'),
    ],
    cxn: [],
  };
}

const BRICK: Faces = [DOOR, '#b0453a', '#8f372e'];

function factory(tile: Tile): TileDrawing {
  const { at } = tile;
  const chimney = [0.3, 0.42, 0.055] as const;
  /** Round the half of the chimney that is seen. */
  const band = (z0: number, z1: number) => {
    // Thirteen points from -45 to 135 degrees, the half centred on the direction of the viewer,
    // where u and v grow together.
    const half = count(13).map(i => {
      const angle = ((-45 + 15 * i) * Math.PI) / 180;
      return [chimney[0] + chimney[2] * Math.cos(angle), chimney[1] + chimney[2] * Math.sin(angle)] as const;
    });
    return tilePoly([...half.map(p => at(...p, z0)), ...half.toReversed().map(p => at(...p, z1))], '#ffffff', false);
  };
  return {
    paths: [
      ...painted(block(tile, [0.15, 0.32, 0.85, 0.85], 0, 0.42, THEMED)),
      ...painted(extrudePolygon(tile, circlePts(...chimney, 16), 0.42, 1.15, BRICK)),
      band(0.82, 0.87),
      band(1, 1.05),
      ...count(4).flatMap(k => {
        // Four saw teeth of 0.175 fill the roof from 0.15 to 0.85. Rising u paints nearer teeth
        // over farther ones, and all of them over the foot of the chimney.
        const [from, to] = [0.15 + 0.175 * k, 0.325 + 0.175 * k];
        const [low, high] = [0.42, 0.58];
        return [
          tilePoly([at(from, 0.32, low), at(to, 0.32, high), at(to, 0.85, high), at(from, 0.85, low)], 'light'),
          tilePoly([at(to, 0.32, low), at(to, 0.85, low), at(to, 0.85, high), at(to, 0.32, high)], GLASS_DARK),
          tilePoly([at(from, 0.85, low), at(to, 0.85, low), at(to, 0.85, high)], 'norm'),
        ];
      }),
      faceAtY(tile, 0.85, 0.42, 0.58, 0, 0.22, DOOR),
    ],
    cxn: [connectAt(tile, 0.5, 0.85)],
  };
}

export const BUILDING_TILES: [kind: string, draw: (tile: Tile) => TileDrawing][] = [
  ['building', officeBlock()],
  ['hospital', officeBlock(redCross)],
  ['tower', tower],
  ['house', house],
  ['store', store],
  ['gas', gasStation],
  ['factory', factory],
];
