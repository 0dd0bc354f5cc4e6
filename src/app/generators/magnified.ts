import { scaleMatrix } from '../core/geometry/matrix.ts';
import { transformSegs } from '../core/geometry/path.ts';
import { clamp } from '../core/geometry/rect.ts';
import type { ResolvedGeom, ResolvedPath, TextItem } from '../core/types/index.ts';

interface Figure {
  paths: ResolvedPath[];
  items: TextItem[];
}

/**
 * Draws a figure in a smaller box and shows it larger, so that all of its letters have their room; it keeps `least`
 * inches for itself.
 */
export function magnify(draw: (w: number, h: number) => Figure, scale: number, w: number, h: number, least: number) {
  const k = clamp(scale, 0.5, Math.max(1, Math.min(w, h) / least));
  return magnified(draw(w / k, h / k), k);
}

/** A figure drawn so many times larger, letters and all. */
export function magnified({ paths, items }: Figure, scale: number): Figure {
  return {
    paths: paths.map(path => ({ ...path, segs: transformSegs(path.segs, scaleMatrix(scale)) })),
    items: items.map(({ x, y, w, h, size = 10, ...item }) => ({
      ...item,
      x: scale * x,
      y: scale * y,
      w: scale * w,
      h: scale * h,
      size: scale * size,
    })),
  };
}

/** A shape that is drawn in a smaller box and shown so many times larger, with the place of its text. */
export function enlarged(
  draw: (w: number, h: number) => ResolvedGeom,
  scale: number,
  w: number,
  h: number,
): ResolvedGeom {
  const small = draw(w / scale, h / scale);
  if (scale === 1) return small;
  const { l, t, r, b } = small.text;
  const { paths, items } = magnified({ paths: small.paths, items: small.extra?.items ?? [] }, scale);
  return { ...small, paths, text: { l: scale * l, t: scale * t, r: scale * r, b: scale * b }, extra: { items } };
}
