import type { Point } from '../types/index.ts';
import { type Layering, mean, reduceCrossings } from './crossings.ts';
import type { Diagram } from './diagram.ts';
import { layerRanks } from './ranks.ts';

/** The room that a link takes in a layer that it passes, in inches. */
const PASSAGE = 0.1;

export type LayerAlign = 'start' | 'center' | 'end';

/** A flowchart: every shape in a layer below those that lead to it. */
export function layeredPlace(diagram: Diagram, align: LayerAlign = 'center'): Point[] {
  const layering = linkLayers(diagram);
  const layers = reduceCrossings(layering);
  const { sizes, spacing, rankGap } = diagram;
  const sizeOf = (node: number) => sizes[node] ?? { w: PASSAGE, h: PASSAGE };
  const xs: number[] = [];
  const places: Point[] = [];
  let top = 0;
  layers.forEach((layer, rank) => {
    const widths = layer.map(node => sizeOf(node).w);
    const packed = pack(widths, spacing);
    const wanted = rank === 0 ? packed : layer.map((node, i) => mean(layering.up[node]!, xs) ?? packed[i]!);
    for (const [i, x] of spread(wanted, widths, spacing).entries()) xs[layer[i]!] = x;
    const height = Math.max(PASSAGE, ...layer.map(node => sizeOf(node).h));
    for (const node of layer) {
      const size = sizes[node];
      if (!size) continue;
      const room = height - size.h;
      const above = align === 'start' ? 0 : align === 'end' ? room : room / 2;
      places[node] = { x: xs[node]!, y: top + above + size.h / 2 };
    }
    top += height + rankGap;
  });
  return places;
}

/** Centres in a row without wider gaps than asked for, its middle at 0. */
function pack(widths: readonly number[], spacing: number): number[] {
  let right = -(widths.reduce((sum, w) => sum + w, 0) + spacing * (widths.length - 1)) / 2;
  return widths.map(w => {
    const x = right + w / 2;
    right += w + spacing;
    return x;
  });
}

/** Moves centres apart until the gaps are wide enough, on the average by nothing. */
function spread(wanted: readonly number[], widths: readonly number[], spacing: number): number[] {
  let free = -Infinity;
  const pushed = wanted.map((x, i) => {
    const placed = Math.max(x, free + widths[i]! / 2);
    free = placed + widths[i]! / 2 + spacing;
    return placed;
  });
  const shift = pushed.reduce((sum, x, i) => sum + wanted[i]! - x, 0) / (pushed.length || 1);
  return pushed.map(x => x + shift);
}

/** Puts the shapes into layers; a link that spans several gets a place in each that it passes. */
function linkLayers(diagram: Diagram): Layering {
  const { out, crossOrder } = diagram;
  const ranks = layerRanks(diagram);
  const layers: number[][] = Array.from({ length: Math.max(...ranks) + 1 }, () => []);
  for (const node of crossOrder) layers[ranks[node]!]!.push(node);
  const up: number[][] = out.map(() => []);
  const down: number[][] = out.map(() => []);
  const link = (upper: number, lower: number) => {
    down[upper]!.push(lower);
    up[lower]!.push(upper);
  };
  out.forEach((children, node) => {
    for (const child of children) {
      const [upper, lower] = ranks[node]! <= ranks[child]! ? [node, child] : [child, node];
      if (ranks[upper] === ranks[lower]) continue;
      let last = upper;
      for (let rank = ranks[upper]! + 1; rank < ranks[lower]!; rank++) {
        const passage = up.length;
        up.push([]);
        down.push([]);
        layers[rank]!.push(passage);
        link(last, passage);
        last = passage;
      }
      link(last, lower);
    }
  });
  return { layers, up, down };
}
