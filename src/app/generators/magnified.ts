import { scaleMatrix } from '../core/geometry/matrix.ts';
import { transformSegs } from '../core/geometry/path.ts';
import { clamp } from '../core/geometry/rect.ts';
import type { ResolvedPath, Shape, TextItem } from '../core/types/index.ts';

interface Figure {
  paths: ResolvedPath[];
  items: TextItem[];
}

/**
 * How many times larger than usual a figure is drawn whose shape has a font size of its own; `usual` points is that of
 * its master. It keeps `least` inches for itself.
 */
export function letterScale(
  { style }: Pick<Shape, 'style'>,
  usual: number,
  w: number,
  h: number,
  least: number,
): number {
  return clamp((style?.char?.size || usual) / usual, 0.5, Math.max(1, Math.min(w, h) / least));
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
