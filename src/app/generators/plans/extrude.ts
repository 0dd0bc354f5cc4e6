import { signedArea } from '../../core/geometry/polyline.ts';
import type { Point, ResolvedPath } from '../../core/types/index.ts';
import { type Prism, paintPrisms } from '../solid.ts';
import { type Fill, quadPts, raised, type Tile, tilePoly } from './tile-space.ts';

/** Colours of a solid: its top, and its sides towards the lower left and the lower right. */
export type Faces = readonly [top: Fill, left: Fill, right: Fill];

export const ASPHALT: Faces = ['#8e9298', '#6f7378', '#5a5e63'];
export const GRASS: Faces = ['#9fcf7c', '#7fae5f', '#6a964d'];
export const WATER: Faces = ['#86c3ea', '#5f9fcf', '#4c8aba'];
export const PAVING: Faces = ['#d6d3cc', '#b8b4ab', '#9e9a91'];
export const STEEL: Faces = ['#9aa0a8', '#6c7179', '#575c63'];
export const TIMBER: Faces = ['#8a6845', '#6f5236', '#5c432b'];
export const BALLAST: Faces = ['#b7ab9c', '#968a7c', '#7f7468'];
/** In the shape's own fill. */
export const THEMED: Faces = ['light', 'norm', 'dark'];
export const DARK_METAL: Faces = ['#4a4d52', '#36383c', '#2a2c2f'];
export const WHITE_FACES: Faces = ['#ffffff', '#e6e6e6', '#cfcfcf'];

const depthOf = (points: readonly Point[]) => points.reduce((sum, { x, y }) => sum + x + y, 0) / points.length;

/** Whether an edge of an outline is left open, with neither side nor line. */
type IsOpen = (from: Point, to: Point) => boolean;

/** The solid over an outline on the ground, between two heights. Sides that face away are left out. */
export function extrudePolygon(
  tile: Tile,
  points: readonly Point[],
  z0: number,
  z1: number,
  [top, left, right]: Faces,
  stroke = true,
  isOpen: IsOpen = () => false,
): Prism {
  const n = points.length;
  const turn = signedArea(points) >= 0 ? 1 : -1;
  const sideOf = (i: number): Fill | undefined => {
    const [from, to] = [points[i % n]!, points[(i + 1) % n]!];
    if (isOpen(from, to)) return undefined;
    const [nu, nv] = [turn * (to.y - from.y), -turn * (to.x - from.x)];
    if ((nu + nv) / (Math.hypot(nu, nv) || 1) <= 1e-6) return undefined;
    return nu > nv ? right : left;
  };
  const fills = points.map((_, i) => sideOf(i));
  const first = fills.findIndex((fill, i) => fill && fill !== fills[(i + n - 1) % n]);
  const runs: { fill: Fill; points: Point[] }[] = [];
  let before: Fill | undefined;
  for (let k = 0; k < n; k++) {
    const i = (Math.max(first, 0) + k) % n;
    const fill = fills[i];
    if (fill && fill !== before) runs.push({ fill, points: [points[i]!] });
    if (fill) runs.at(-1)!.points.push(points[(i + 1) % n]!);
    before = fill;
  }
  return {
    d: depthOf(points),
    sides: runs.map(run => ({
      d: depthOf(run.points),
      paths: [tilePoly([...raised(tile, run.points, z0), ...raised(tile, run.points, z1).reverse()], run.fill, stroke)],
    })),
    top: tilePoly(raised(tile, points, z1), top, stroke),
  };
}

/** A solid over a rectangle of the ground. */
export const block = (
  tile: Tile,
  [ua, va, ub, vb]: readonly [ua: number, va: number, ub: number, vb: number],
  z0: number,
  z1: number,
  faces: Faces,
  stroke = true,
): Prism => extrudePolygon(tile, quadPts(ua, va, ub, vb), z0, z1, faces, stroke);

/** Solids from back to front. */
export function painted(...prisms: Prism[]): ResolvedPath[] {
  const paths: ResolvedPath[] = [];
  paintPrisms(paths, prisms);
  return paths;
}
