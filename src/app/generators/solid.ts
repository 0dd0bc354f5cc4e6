import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { ColorRef, Point, Rect, ResolvedPath } from '../core/types/index.ts';

const { line, P } = PATH_KIT;

const face = (points: Point[], color: ColorRef): ResolvedPath => ({
  ...P([...line(...points), [3]]),
  color,
  strokeColor: '#3f444c',
  strokeW: 0.5,
});

/** Adds a box seen from the front, above and the right to `list`, and gives its front face. */
export function box3d(
  list: ResolvedPath[],
  x: number,
  y: number,
  w: number,
  h: number,
  depth: number,
  color: ColorRef = '#d5d9df',
): Rect {
  const rise = 0.6 * depth;
  const [left, top] = [x, y + rise];
  const [right, bottom] = [x + w - depth, y + h];
  list.push(
    face(
      [
        { x: left, y: top },
        { x: x + depth, y },
        { x: x + w, y },
        { x: right, y: top },
      ],
      '#eceff3',
    ),
    face(
      [
        { x: right, y: top },
        { x: x + w, y },
        { x: x + w, y: bottom - rise },
        { x: right, y: bottom },
      ],
      '#aab0b9',
    ),
    face(
      [
        { x: left, y: top },
        { x: right, y: top },
        { x: right, y: bottom },
        { x: left, y: bottom },
      ],
      color,
    ),
  );
  return { x, y: top, w: w - depth, h: h - rise };
}

/** A solid with an upright side; `d` is larger the nearer a part is to the viewer. */
export interface Prism {
  d: number;
  sides: { d: number; paths: ResolvedPath[] }[];
  top: ResolvedPath;
}

const byDepth = (a: { d: number }, b: { d: number }) => a.d - b.d;

/** Adds solids from back to front, each finished before the next nearer one. */
export function paintPrisms(list: ResolvedPath[], prisms: readonly Prism[]): void {
  for (const { sides, top } of prisms.toSorted(byDepth)) {
    list.push(...sides.toSorted(byDepth).flatMap(side => side.paths), top);
  }
}

/** Adds flat solids: all sides first, so that every top lies above them. */
export function paintPrismsLayered(list: ResolvedPath[], prisms: readonly Prism[]): void {
  const sides = prisms.flatMap(prism => prism.sides).sort(byDepth);
  list.push(...sides.flatMap(side => side.paths), ...prisms.map(prism => prism.top));
}

/** The outline of a quarter ring about `centre` in the plane of the axes `u` and `v`. */
export function quarterRibbon(centre: Point, u: Point, v: Point, inner: number, outer: number, steps = 18): Point[] {
  const arc = (radius: number) =>
    Array.from({ length: steps + 1 }, (_, i): Point => {
      const angle = ((i / steps) * Math.PI) / 2;
      const [along, aside] = [radius * Math.cos(angle), radius * Math.sin(angle)];
      return { x: centre.x + along * u.x + aside * v.x, y: centre.y + along * u.y + aside * v.y };
    });
  return [...arc(outer), ...arc(inner).reverse()];
}
