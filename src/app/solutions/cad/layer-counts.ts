import type { DxfLayer, DxfModel } from '../../exchange/dxf/model.ts';
import { natural } from '../../lib/natural-order.ts';

/** The layers that something is drawn on, by name, each with how many lines, areas and texts. */
export function layerCounts({ layers, prims }: DxfModel): { layer: DxfLayer; count: number }[] {
  const counts = new Map<string, number>();
  for (const { layer } of prims) counts.set(layer, (counts.get(layer) ?? 0) + 1);
  return layers
    .flatMap(layer => ({ layer, count: counts.get(layer.name) ?? 0 }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => natural.compare(a.layer.name, b.layer.name));
}
