import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import type { ColorRef, ConnPoint, Point, ResolvedPath, Tone } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';

// Map tiles are seen from above at an angle. On the ground of a tile `u` runs to the lower right and `v` to the lower
// left, each from 0 to 1 (as x and y of a point); `z` is the height, 1 being as high as half of the tile's width.

const { P } = PATH_KIT;

/** The room above the ground that a kind of tile needs. */
const MAP3D_TILE_HEIGHTS: Readonly<Record<string, number>> = {
  park: 0.3,
  bridge: 0.5,
  building: 1.15,
  tower: 2.35,
  house: 0.9,
  store: 0.65,
  gas: 0.75,
  factory: 1.25,
  hospital: 1.15,
  tree: 1.2,
  pine: 1.35,
  car: 0.45,
  truck: 0.6,
  signal: 1.45,
  light: 1.5,
};

export const tileHeight = (kind: string): number =>
  Object.hasOwn(MAP3D_TILE_HEIGHTS, kind) ? MAP3D_TILE_HEIGHTS[kind]! : 0.12;

export interface Tile {
  /** The shape's box in inches. */
  w: number;
  h: number;
  /** Inches on the page for a height of 1. */
  unit: number;
  at: (u: number, v: number, z?: number) => Point;
}

export function tileSpace(kind: string, w: number, h: number): Tile {
  const height = tileHeight(kind);
  const unit = h / (height + 1);
  return {
    w,
    h,
    unit,
    at: (u, v, z = 0) => ({ x: ((1 + u - v) * w) / 2, y: (height + (u + v) / 2 - z) * unit }),
  };
}

export interface TileDrawing {
  paths: ResolvedPath[];
  cxn?: ConnPoint[];
}

/** A colour, or how the shape's own fill is taken. */
export type Fill = ColorRef | Tone;

const TONES: ReadonlySet<string> = new Set<Tone>([
  'norm',
  'dark',
  'darker',
  'light',
  'lighter',
  'line',
  'white',
  'none',
  'text',
]);

const isTone = (fill: Fill): fill is Tone => TONES.has(fill);

/** A closed area through points of the box. */
export function tilePoly(points: Point[], fill: Fill, stroke = true): ResolvedPath {
  const segs = polylineToSegs(points, true);
  return isTone(fill) ? P(segs, fill, true, stroke) : fillPath(segs, fill, true, stroke);
}

export const tileStroke = (points: Point[], color: ColorRef, width: number, closed = false, dash?: number) =>
  strokePath(polylineToSegs(points, closed), color, width, dash);

/** Points of the ground at one height. */
export const raised = ({ at }: Tile, points: readonly Point[], z: number): Point[] =>
  points.map(({ x, y }) => at(x, y, z));

/** Paint on a surface. */
export const flatPatch = (tile: Tile, points: readonly Point[], z: number, color: ColorRef = '#ffffff') =>
  tilePoly(raised(tile, points, z), color, false);

/** An upright rectangle that faces the lower right. */
export const faceAtX = ({ at }: Tile, u: number, va: number, vb: number, za: number, zb: number, fill: Fill) =>
  tilePoly([at(u, va, za), at(u, vb, za), at(u, vb, zb), at(u, va, zb)], fill, false);

/** An upright rectangle that faces the lower left. */
export const faceAtY = ({ at }: Tile, v: number, ua: number, ub: number, za: number, zb: number, fill: Fill) =>
  tilePoly([at(ua, v, za), at(ub, v, za), at(ub, v, zb), at(ua, v, zb)], fill, false);

export const quadPts = (ua: number, va: number, ub: number, vb: number): Point[] => [
  { x: ua, y: va },
  { x: ub, y: va },
  { x: ub, y: vb },
  { x: ua, y: vb },
];

export const circlePts = (cu: number, cv: number, r: number, n = 40): Point[] =>
  Array.from({ length: n }, (_, i) => {
    const angle = (2 * Math.PI * i) / n;
    return { x: cu + r * Math.cos(angle), y: cv + r * Math.sin(angle) };
  });

/** A connection point at a place of the tile. */
export function connectAt({ at, w, h }: Tile, u: number, v: number, z = 0, kind?: ConnPoint['kind']): ConnPoint {
  const { x, y } = at(u, v, z);
  return { x: x / (w || 1), y: y / (h || 1), ...(kind && { kind }) };
}

/** How high a road lies. */
export const ROAD_SLAB = 0.035;

/** The middles of the tile's edges. */
const EDGES = { x0: [0, 0.5], x1: [1, 0.5], y0: [0.5, 0], y1: [0.5, 1] } as const;

export type Edge = keyof typeof EDGES;

/** Where a tile goes on in the next one, which finds its place there when it is moved. */
export const edgeEnds = (tile: Tile, edges: readonly Edge[] = ['x0', 'x1', 'y0', 'y1'], z = ROAD_SLAB): ConnPoint[] =>
  edges.map(edge => connectAt(tile, EDGES[edge][0], EDGES[edge][1], z, 'inout'));
