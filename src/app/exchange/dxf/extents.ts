import { pathBounds } from '../../core/geometry/path.ts';
import type { DxfLayer, DxfPrim, Extents } from './model.ts';
import { textCorners } from './text-lines.ts';

/** Coordinates beyond this are errors of the program that wrote them. */
const FARTHEST = 1e12;

const isPlace = (value: number) => Math.abs(value) <= FARTHEST;

/** What the drawing covers on the layers that pass, or when nothing is on them on all; undefined when it is empty. */
export function extentsOf(
  { prims, layers }: { prims: readonly DxfPrim[]; layers: readonly DxfLayer[] },
  passes: (layer: DxfLayer) => boolean,
): Extents | undefined {
  const shown = new Set(layers.filter(passes).map(({ name }) => name));
  return around(prims, shown) ?? around(prims);
}

function around(prims: readonly DxfPrim[], layers?: ReadonlySet<string>): Extents | undefined {
  let [x0, y0, x1, y1] = [Infinity, Infinity, -Infinity, -Infinity];
  const add = (x: number, y: number) => {
    if (!isPlace(x) || !isPlace(y)) return;
    if (x < x0) x0 = x;
    if (x > x1) x1 = x;
    if (y < y0) y0 = y;
    if (y > y1) y1 = y;
  };
  for (const prim of prims) {
    if (layers && !layers.has(prim.layer)) continue;
    if (prim.text) for (const { x, y } of textCorners(prim.text)) add(x, y);
    else {
      const box = pathBounds(prim.segs);
      if (!box) continue;
      const half = (prim.width ?? 0) / 2;
      add(box.x - half, box.y - half);
      add(box.x + box.w + half, box.y + box.h + half);
    }
  }
  if (x0 > x1) return undefined;
  if (x1 - x0 < 1e-9) [x0, x1] = [x0 - 0.5, x1 + 0.5];
  if (y1 - y0 < 1e-9) [y0, y1] = [y0 - 0.5, y1 + 0.5];
  return { x0, y0, x1, y1 };
}
