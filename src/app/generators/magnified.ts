import { scaleMatrix } from '../core/geometry/matrix.ts';
import { transformSegs } from '../core/geometry/path.ts';
import type { ResolvedPath, TextItem } from '../core/types/index.ts';

interface Figure {
  paths: ResolvedPath[];
  items: TextItem[];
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
