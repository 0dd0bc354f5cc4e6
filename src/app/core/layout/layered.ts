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
  layers.forEach(layer => {
    const widths = layer.map(node => sizeOf(node).w);
    const packed = pack(widths, spacing);
    const wanted = layer.map((node, i) => mean(layering.up[node]!, xs) ?? packed[i]!);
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

/** Centres as near to the wanted ones as the gaps allow: what gets in each other's way moves apart from its middle. */
function spread(wanted: readonly number[], widths: readonly number[], spacing: number): number[] {
  const packed = pack(widths, spacing);
  // Each run stands packed, moved by the mean of what its members want.
  const runs: { shift: number; count: number }[] = [];
  wanted.forEach((x, i) => {
    let run = { shift: x - packed[i]!, count: 1 };
    for (let last = runs.at(-1); last && last.shift > run.shift; last = runs.at(-1)) {
      const count = last.count + run.count;
      run = { shift: (last.shift * last.count + run.shift * run.count) / count, count };
      runs.pop();
    }
    runs.push(run);
  });
  return runs.flatMap(({ shift, count }) => new Array<number>(count).fill(shift)).map((shift, i) => packed[i]! + shift);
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
