/*
 * Draws the tiles through which a way runs: roads, rail, river and bridge. Most pass an outline in
 * the unit square to openWay, which builds a slab that has neither side nor border where the way
 * leaves the tile, so that neighbours join. Markings are laid on top, and edgeEnds supplies the
 * connection points for the edges in use. Road kinds are prepared once, when the table is built,
 * and drawn when a tile is given; the bridge is built from polygons of its own, as its deck is
 * curved.
 */
import { pointAtFraction, polylineLength, polylineToSegs } from '../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import type { Point, ResolvedPath } from '../../core/types/index.ts';
import { paintPrismsLayered, quarterRibbon } from '../solid.ts';
import {
  ASPHALT,
  BALLAST,
  block,
  extrudePolygon,
  type Faces,
  GRASS,
  PAVING,
  painted,
  STEEL,
  TIMBER,
  WATER,
} from './extrude.ts';
import {
  circlePts,
  type Edge,
  edgeEnds,
  flatPatch,
  quadPts,
  ROAD_SLAB,
  raised,
  type Tile,
  type TileDrawing,
  tilePoly,
  tileStroke,
} from './tile-space.ts';

const { P } = PATH_KIT;

const ROAD_HALF_WIDTH = 0.2;
/**
 * The road covers 0.3 to 0.7 across its tile. Outlines that meet at a tile edge must use these
 * same two values, or the joint shows a step.
 */
const [NEAR, FAR] = [0.5 - ROAD_HALF_WIDTH, 0.5 + ROAD_HALF_WIDTH];
/**
 * Slightly above the asphalt, so that markings lie on it.
 */
const MARKS = ROAD_SLAB + 0.001;

const alongU: Point[] = [
  { x: 0, y: 0.5 },
  { x: 1, y: 0.5 },
];
const alongV: Point[] = [
  { x: 0.5, y: 0 },
  { x: 0.5, y: 1 },
];
const STRIP_U = quadPts(0, NEAR, 1, FAR);
const STRIP_V = quadPts(NEAR, 0, FAR, 1);

/** White dashes on the part of a centre line between two fractions of it. */
function laneDashes(tile: Tile, line: readonly Point[], from = 0, to = 1, z = MARKS): ResolvedPath[] {
  const [dash, gap, half] = [0.11, 0.14, 0.012];
  const length = polylineLength(line);
  const dashes: ResolvedPath[] = [];
  // On a line of length 1, dashes start at 0.05, 0.3, 0.55 and 0.8. The last ends at 0.91 and the
  // next tile begins its own at 0.05, which leaves the usual gap of 0.14 across the seam. The 1e-9
  // keeps rounding from dropping a dash that just fits.
  for (let s = from * length + 0.05; s + dash <= to * length - 0.02 + 1e-9; s += dash + gap) {
    const [a, b] = [s, s + dash].map(at => pointAtFraction(line, at / length)) as [Place, Place];
    const corner = ({ p, dir }: Place, side: number) => ({ x: p.x - side * dir.y, y: p.y + side * dir.x });
    dashes.push(flatPatch(tile, [corner(a, half), corner(b, half), corner(b, -half), corner(a, -half)], z));
  }
  return dashes;
}

type Place = ReturnType<typeof pointAtFraction>;

/** An edge of an outline at which the way goes on in the next tile. */
const isEnd = (a: Point, b: Point) =>
  [0, 1].some(edge => [a.x, b.x].every(x => isNear(x, edge)) || [a.y, b.y].every(y => isNear(y, edge)));

/**
 * Computed coordinates may miss 0 or 1 by a rounding error, so an exact comparison could close an
 * open end.
 */
const isNear = (a: number, b: number) => Math.abs(a - b) < 1e-9;

/** A way to the edges of its tile, open there so that no seam shows between tiles. */
function openWay(tile: Tile, outline: readonly Point[], height: number, faces: Faces): ResolvedPath[] {
  const paths: ResolvedPath[] = [];
  const slab = extrudePolygon(tile, outline, 0, height, faces, true, isEnd);
  // The stroke of the top would run round the whole outline, open ends included, so it is turned
  // off and the borders are drawn separately below.
  paintPrismsLayered(paths, [{ ...slab, top: { ...slab.top, stroke: false } }]);
  // Start just after an open end, so that no border is split by the end of the array. For CROSS
  // this is index 1, and the last border then runs through (0, 0.3), (0.3, 0.3) and (0.3, 0). The
  // outline needs at least one open end; without it the closing edge would get no line.
  const first = outline.findIndex((from, i) => isEnd(outline.at(i - 1)!, from));
  const around = [...outline.slice(first), ...outline.slice(0, first)];
  const borders: Point[][] = [];
  around.forEach((p, i) => {
    // A point reached over an open end begins a new border, so that edge is never drawn. TEE gives
    // three borders, CROSS four.
    if (i === 0 || isEnd(around[i - 1]!, p)) borders.push([p]);
    else borders.at(-1)!.push(p);
  });
  const lines = borders.flatMap(border => polylineToSegs(raised(tile, border, height)));
  return [...paths, P(lines, 'line', false)];
}

interface RoadPiece {
  outline: Point[];
  edges: Edge[];
  marks: (tile: Tile) => ResolvedPath[];
}

/**
 * The first call fixes the shape and the second draws it, so the entries of the table can be made
 * before any tile exists.
 */
const road =
  ({ outline, edges, marks }: RoadPiece) =>
  (tile: Tile): TileDrawing => ({
    paths: [...openWay(tile, outline, ROAD_SLAB, ASPHALT), ...marks(tile)],
    cxn: edgeEnds(tile, edges),
  });

const stopLines = (tile: Tile, ...bars: (readonly [number, number, number, number])[]) =>
  bars.map(bar => flatPatch(tile, quadPts(...bar), MARKS));

/** A quarter turn about a corner of the tile, from the axis `a` to the axis `b`. */
function curve(centre: Point, a: Point, b: Point, edges: Edge[]) {
  // With equal inner and outer radius the ribbon runs along the centre line and back again, so its
  // first half is the line for the dashes.
  const there = quarterRibbon(centre, a, b, 0.5, 0.5);
  const middle = there.slice(0, there.length / 2);
  return road({ outline: quarterRibbon(centre, a, b, NEAR, FAR), edges, marks: tile => laneDashes(tile, middle) });
}

const CROSS: Point[] = [
  { x: NEAR, y: 0 },
  { x: FAR, y: 0 },
  { x: FAR, y: NEAR },
  { x: 1, y: NEAR },
  { x: 1, y: FAR },
  { x: FAR, y: FAR },
  { x: FAR, y: 1 },
  { x: NEAR, y: 1 },
  { x: NEAR, y: FAR },
  { x: 0, y: FAR },
  { x: 0, y: NEAR },
  { x: NEAR, y: NEAR },
];

const TEE: Point[] = [
  { x: 0, y: NEAR },
  { x: 1, y: NEAR },
  { x: 1, y: FAR },
  { x: FAR, y: FAR },
  { x: FAR, y: 1 },
  { x: NEAR, y: 1 },
  { x: NEAR, y: FAR },
  { x: 0, y: FAR },
];

/** A road that widens into a circle in which cars can turn. */
function culDeSac(): Point[] {
  const [cx, r] = [0.6, 0.32];
  // The angle at which the circle is as far from the axis as the edge of the road: asin(0.2 /
  // 0.32), about 38.7 degrees.
  const meets = Math.asin(ROAD_HALF_WIDTH / r);
  const arc = Array.from({ length: 33 }, (_, i) => {
    // Runs from about -141 degrees through 0 at i = 16 to +141, leaving out the part where the
    // road enters. The first point has y = 0.3, which is NEAR, so the straight edge joins it
    // without a step.
    const angle = (meets - Math.PI) * (1 - i / 16);
    return { x: cx + r * Math.cos(angle), y: 0.5 + r * Math.sin(angle) };
  });
  return [{ x: 0, y: NEAR }, ...arc, { x: 0, y: FAR }];
}

/** Four arms around a circle. */
function roundaboutOutline(): Point[] {
  const r = 0.42;
  const meets = Math.asin(ROAD_HALF_WIDTH / r);
  // One arm and the arc after it, around the origin. The arc goes from about 28.4 to 61.6 degrees
  // and ends at x = 0.2, where the next arm begins.
  const quarter = [
    { x: 0.5, y: -ROAD_HALF_WIDTH },
    { x: 0.5, y: ROAD_HALF_WIDTH },
    ...Array.from({ length: 9 }, (_, i) => {
      const angle = meets + ((Math.PI / 2 - 2 * meets) * i) / 8;
      return { x: r * Math.cos(angle), y: r * Math.sin(angle) };
    }),
  ];
  // Quarter turns in the same direction as the arc. Their order matters, since the four pieces are
  // strung together into one outline.
  const turned = [
    ({ x, y }: Point) => ({ x: 0.5 + x, y: 0.5 + y }),
    ({ x, y }: Point) => ({ x: 0.5 - y, y: 0.5 + x }),
    ({ x, y }: Point) => ({ x: 0.5 - x, y: 0.5 - y }),
    ({ x, y }: Point) => ({ x: 0.5 + y, y: 0.5 - x }),
  ];
  return turned.flatMap(turn => quarter.map(turn));
}

function roundabout(tile: Tile): TileDrawing {
  const { paths, cxn } = road({
    outline: roundaboutOutline(),
    edges: ['x0', 'x1', 'y0', 'y1'],
    marks: () => [tileStroke(raised(tile, circlePts(0.5, 0.5, 0.31, 48), MARKS), '#ffffff', 0.75, true, 2)],
  })(tile);
  // Stands on the road instead of the ground and is painted after it, inside the marked ring of
  // radius 0.31.
  const island = extrudePolygon(tile, circlePts(0.5, 0.5, 0.19), ROAD_SLAB, ROAD_SLAB + 0.06, GRASS);
  return { paths: [...paths, ...painted(island)], cxn };
}

function rail(tile: Tile): TileDrawing {
  // Half a spacing is left at either edge, so sleepers stay 0.125 apart across the seam between
  // two tiles.
  const sleepers = Array.from({ length: 8 }, (_, i) => 0.0625 + 0.125 * i);
  return {
    paths: [
      ...openWay(tile, quadPts(0, 0.32, 1, 0.68), 0.03, BALLAST),
      ...painted(...sleepers.map(u => block(tile, [u - 0.022, 0.36, u + 0.022, 0.64], 0.03, 0.045, TIMBER, false))),
      ...painted(...[0.42, 0.56].map(v => block(tile, [0, v, 1, v + 0.02], 0.045, 0.07, STEEL, false))),
    ],
    cxn: edgeEnds(tile, ['x0', 'x1']),
  };
}

function river(tile: Tile): TileDrawing {
  const surface = 0.015;
  // Two full waves fit the tile, so a bank leaves at the same v at which it entered and meets that
  // of the next tile.
  const bank = (v: number, shift: number) =>
    Array.from({ length: 25 }, (_, i) => ({ x: i / 24, y: v + 0.035 * Math.sin((4 * Math.PI * i) / 24 + shift) }));
  const paths = openWay(tile, [...bank(0.27, 0), ...bank(0.73, 1.3).reverse()], surface, WATER);
  const ripples = [
    [0.15, 0.42],
    [0.5, 0.58],
    [0.72, 0.4],
  ] as const;
  for (const [u, v] of ripples) {
    paths.push(tileStroke([tile.at(u, v, surface), tile.at(u + 0.12, v, surface)], '#ffffff', 0.75));
  }
  return { paths, cxn: edgeEnds(tile, ['x0', 'x1'], surface) };
}

function bridge(tile: Tile): TileDrawing {
  const { at } = tile;
  const steps = Array.from({ length: 17 }, (_, i) => i / 16);
  const deck = (u: number) => ROAD_SLAB + 0.16 * Math.sin(Math.PI * u);
  // Zero outside the opening from 0.12 to 0.88, and 0.2 high at its middle.
  const arch = (u: number) => (u <= 0.12 || u >= 0.88 ? 0 : 0.2 * Math.sin((Math.PI * (u - 0.12)) / 0.76));
  const archSteps = steps.map(t => 0.88 - 0.76 * t);
  // Along the deck, down to the ground at u = 1, back under the arch and up again at u = 0.
  // archSteps therefore has to run from high u to low.
  const side = (v: number) => [
    ...steps.map(u => at(u, v, deck(u))),
    at(1, v),
    ...archSteps.map(u => at(u, v, arch(u))),
    at(0, v),
  ];
  const parapet = (v: number) => [
    ...steps.map(u => at(u, v, deck(u))),
    ...steps.toReversed().map(u => at(u, v, deck(u) + 0.07)),
  ];
  const dash = (from: number, to: number) => {
    // Every corner takes the height of the deck at its own u, so the dashes tilt with the slope.
    const corners = quadPts(from, 0.49, to, 0.51);
    return tilePoly(
      corners.map(({ x, y }) => at(x, y, deck(x) + 0.001)),
      '#ffffff',
      false,
    );
  };
  // Far side and parapet first, then the deck, then the near side, which has to cover what lies
  // behind it.
  return {
    paths: [
      tilePoly(side(NEAR), PAVING[2]),
      tilePoly(parapet(NEAR), PAVING[0]),
      tilePoly(
        [...steps.map(u => at(u, NEAR, deck(u))), ...steps.toReversed().map(u => at(u, FAR, deck(u)))],
        ASPHALT[0],
        false,
      ),
      ...[1, 3, 5, 7].map(k => dash(k / 8, (k + 0.6) / 8)),
      tilePoly(side(FAR), PAVING[1]),
      tilePoly(parapet(FAR), PAVING[0]),
    ],
    cxn: edgeEnds(tile, ['x0', 'x1']),
  };
}

export const ROAD_TILES: [kind: string, draw: (tile: Tile) => TileDrawing][] = [
  ['road', road({ outline: STRIP_U, edges: ['x0', 'x1'], marks: tile => laneDashes(tile, alongU) })],
  ['road2', road({ outline: STRIP_V, edges: ['y0', 'y1'], marks: tile => laneDashes(tile, alongV) })],
  ['curve1', curve({ x: 1, y: 0 }, { x: 0, y: 1 }, { x: -1, y: 0 }, ['x1', 'y0'])],
  ['curve2', curve({ x: 1, y: 1 }, { x: 0, y: -1 }, { x: -1, y: 0 }, ['x1', 'y1'])],
  ['curve3', curve({ x: 0, y: 0 }, { x: 0, y: 1 }, { x: 1, y: 0 }, ['x0', 'y0'])],
  [
    'cross',
    road({
      outline: CROSS,
      edges: ['x0', 'x1', 'y0', 'y1'],
      // Each stop line spans half of its arm, just outside the junction. The dashes are limited to
      // the arms, which leaves the middle clear.
      marks: tile => [
        ...stopLines(
          tile,
          [0.27, NEAR, 0.285, 0.5],
          [0.715, 0.5, 0.73, FAR],
          [0.5, 0.27, FAR, 0.285],
          [NEAR, 0.715, 0.5, 0.73],
        ),
        ...[alongU, alongV].flatMap(line => [...laneDashes(tile, line, 0, 0.26), ...laneDashes(tile, line, 0.74)]),
      ],
    }),
  ],
  [
    'tee',
    road({
      outline: TEE,
      edges: ['x0', 'x1', 'y1'],
      // Only the side arm has a stop line, across its full width; the dashes of the through road
      // are not interrupted.
      marks: tile => [
        ...stopLines(tile, [NEAR, 0.715, FAR, 0.73]),
        ...laneDashes(tile, alongU),
        ...laneDashes(tile, alongV, 0.74),
      ],
    }),
  ],
  ['end', road({ outline: culDeSac(), edges: ['x0'], marks: tile => laneDashes(tile, alongU, 0, 0.3) })],
  ['roundabout', roundabout],
  [
    'crossing',
    road({
      outline: STRIP_U,
      edges: ['x0', 'x1'],
      // Six stripes from 0.325 to about 0.678 lie within the road, and the lane dashes keep clear
      // of them on both sides.
      marks: tile => [
        ...Array.from({ length: 6 }, (_, i) => 0.325 + (i * 0.35) / 5.5).map(v =>
          flatPatch(tile, quadPts(0.42, v, 0.58, v + 0.035), MARKS),
        ),
        ...laneDashes(tile, alongU, 0, 0.38),
        ...laneDashes(tile, alongU, 0.62),
      ],
    }),
  ],
  ['rail', rail],
  ['river', river],
  ['bridge', bridge],
];
