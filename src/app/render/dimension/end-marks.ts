import type { Point } from '../../core/types/index.ts';
import { type DimGeometry, HEAD } from './dimension.ts';

type End = DimGeometry['ends'][number];

/** Of an arrowhead, in heights of the letters. */
const HALF_WIDTH = 0.32;

/** The corners of the arrowhead at an end of a dimension. With a stroke of the given width it points exactly to its place. */
export function arrowhead({ at, dir }: End, size: number, stroke: number): Point[] {
  const u = { x: Math.cos(dir), y: Math.sin(dir) };
  const back = (stroke / 2) * (Math.hypot(HEAD, HALF_WIDTH) / HALF_WIDTH);
  const corner = (along: number, aside: number): Point => ({
    x: at.x - (back + along * size) * u.x - aside * size * u.y,
    y: at.y - (back + along * size) * u.y + aside * size * u.x,
  });
  return [corner(0, 0), corner(HEAD, HALF_WIDTH), corner(HEAD, -HALF_WIDTH)];
}

/** The slanted stroke across the end of a dimension of a building. */
export function tick({ at, dir }: End, size: number): Point[] {
  const dx = 0.45 * size * Math.cos(dir - Math.PI / 4);
  const dy = 0.45 * size * Math.sin(dir - Math.PI / 4);
  return [
    { x: at.x - dx, y: at.y - dy },
    { x: at.x + dx, y: at.y + dy },
  ];
}
