import type { LinkWay } from '../connectors/meant-ways.ts';
import type { Point } from '../types/index.ts';
import { type Layering, mean, reduceCrossings } from './crossings.ts';
import { columnOf, type Diagram, gapFor } from './diagram.ts';
import { layerRanks } from './ranks.ts';
import { straightenLanes } from './straight-lanes.ts';

/** The room that a link takes in a layer that it passes, in inches. */
const PASSAGE = 0.1;
/** What no short link holds gives way to what one does, which counts 1: long links find their way round shapes anyhow. */
const FREE = 1e-6;
/** A bar across the flow stands in the middle of all links that begin or end at it; it is at least so many times as long as thick. */
const BAR = 8;
/** So often the layers are gone through at most, down and up again, and so often without a gain. */
const STRAIGHTENING = 60;
const PATIENCE = 6;
/** Inches that count as one. */
const GAIN = 1e-3;

export type LayerAlign = 'start' | 'center' | 'end';

/** A flowchart: every shape in a layer below those that lead to it. */
export function layeredPlace(diagram: Diagram, align: LayerAlign = 'center'): Layered {
  const layering = linkLayers(diagram);
  const layers = reduceCrossings(layering);
  const { sizes } = diagram;
  const sizeOf = (node: number) => sizes[node] ?? layering.texts.get(node) ?? { w: PASSAGE, h: PASSAGE };
  const { up, down } = layering;
  /** The one that a shape alone is linked with, above it or else below. */
  const linkedWith = (node: number) => {
    const [above, below] = [up[node]!, down[node]!];
    if (above.length === 1) return above[0];
    return below.length === 1 && up[below[0]!]!.length > 1 ? below[0] : undefined;
  };
  const widths = layers.map(layer =>
    layer.map(node => (sizes[node] ? columnOf(diagram, node, linkedWith(node)) : sizeOf(node).w)),
  );
  const xs = alignLayers(layering, layers, widths, diagram);
  const isShape = (node: number) => sizes[node] !== undefined;
  const widthOf = (node: number) => (isShape(node) || layering.texts.has(node) ? sizeOf(node).w : 0);
  straightenLanes(layers, layering.chains.values(), xs, isShape, widthOf);
  const places: Point[] = [];
  /** Where the links from each place to the next layer turn aside. */
  const turns: number[] = [];
  let top = 0;
  for (const layer of layers) {
    const links = layer.flatMap(node => layering.down[node]!.map(below => [node, below] as const));
    const height = Math.max(PASSAGE, ...layer.map(node => sizeOf(node).h));
    for (const node of layer) {
      const size = sizes[node];
      if (!size) continue;
      const room = height - size.h;
      const above = align === 'start' ? 0 : align === 'end' ? room : room / 2;
      places[node] = { x: xs[node]!, y: top + above + size.h / 2 };
    }
    const gap = gapFor(diagram, diagram.rankGap, links);
    for (const node of layer) turns[node] = top + height + gap / 2;
    top += height + gap;
  }
  const ways: Layered['ways'] = new Map();
  for (const [link, chain] of layering.chains) {
    const way = {
      lanes: chain.slice(1, -1).map(node => xs[node]!),
      turns: chain.slice(0, -1).map(node => turns[node]!),
    };
    const isBack = !link.startsWith(`${chain[0]},`);
    ways.set(link, isBack ? { lanes: way.lanes.reverse(), turns: way.turns.reverse() } : way);
  }
  return { places, ways };
}

interface Layered {
  places: Point[];
  /** By the numbers of the shapes, as text "from,to". */
  ways: Map<string, LinkWay>;
}

/** Places across the layers: linked shapes stand straight below each other wherever there is room. */
function alignLayers(
  { up, down }: Layering,
  layers: readonly number[][],
  widths: readonly number[][],
  { sizes, spacing }: Diagram,
): number[] {
  const xs: number[] = [];
  const isBar = (node: number) => sizes[node] !== undefined && sizes[node].w > BAR * sizes[node].h;
  const settle = (i: number, links: Layering['up']) => {
    /** What ends at a bar with others has its place above it. */
    const joins = (bar: number) => links === down && isBar(bar) && up[bar]!.length > 1;
    const layer = layers[i]!;
    const packed = pack(widths[i]!, spacing);
    const wishes = layer.map((node, j): Wish => {
      const counts = (other: number) => (sizes[other] || isBar(node)) && !joins(other);
      const shapes = sizes[node] ? links[node]!.filter(counts) : [];
      const x = mean(shapes, xs) ?? xs[node] ?? mean(links[node]!, xs) ?? packed[j]!;
      return { x, weight: shapes.length ? 1 : FREE };
    });
    for (const [j, x] of spread(wishes, widths[i]!, spacing).entries()) xs[layer[j]!] = x;
  };
  // Shapes may push each other further apart in each pass, so the tightest arrangement counts.
  let best = xs;
  let least = Infinity;
  for (let pass = 0, lost = 0; pass < STRAIGHTENING && lost < PATIENCE; pass++, lost++) {
    for (let i = 0; i < layers.length; i++) settle(i, up);
    for (let i = layers.length - 2; i >= 0; i--) settle(i, down);
    const aside = down.reduce(
      (sum, below, node) => below.reduce((sum, to) => sum + Math.abs(xs[to]! - xs[node]!), sum),
      0,
    );
    const cost = aside + Math.max(...xs) - Math.min(...xs);
    if (cost > least - GAIN) continue;
    [least, lost] = [cost, -1];
    best = [...xs];
  }
  return best;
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

/** Where a shape wants to stand, and how much that counts. */
interface Wish {
  x: number;
  weight: number;
}

/** Centres as near to the wanted ones as the gaps allow: what gets in each other's way moves apart from its middle. */
function spread(wishes: readonly Wish[], widths: readonly number[], spacing: number): number[] {
  const packed = pack(widths, spacing);
  // Each run stands packed, moved by the mean of what its members want.
  const runs: { shift: number; weight: number; count: number }[] = [];
  wishes.forEach(({ x, weight }, i) => {
    let run = { shift: x - packed[i]!, weight, count: 1 };
    for (let last = runs.at(-1); last && last.shift > run.shift; last = runs.at(-1)) {
      const weight = last.weight + run.weight;
      const shift = (last.shift * last.weight + run.shift * run.weight) / weight;
      run = { shift, weight, count: last.count + run.count };
      runs.pop();
    }
    runs.push(run);
  });
  return runs.flatMap(({ shift, count }) => new Array<number>(count).fill(shift)).map((shift, i) => packed[i]! + shift);
}

interface LinkedLayers extends Layering {
  /** The sizes of the texts that stand at places of long links. */
  texts: Map<number, { w: number; h: number }>;
  /** The places of each link from the upper shape to the lower one, these included, by "from,to". */
  chains: Map<string, number[]>;
}

/** Puts the shapes into layers; a link that spans several gets a place in each that it passes, its text in the middle. */
function linkLayers(diagram: Diagram): LinkedLayers {
  const { out, crossOrder, labels } = diagram;
  const texts: LinkedLayers['texts'] = new Map();
  const chains: LinkedLayers['chains'] = new Map();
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
      const chain = [upper];
      chains.set(`${node},${child}`, chain);
      const text = labels.get(`${node},${child}`);
      if (text) texts.set(up.length + ((ranks[lower]! - ranks[upper]!) >> 1) - 1, text);
      for (let rank = ranks[upper]! + 1; rank < ranks[lower]!; rank++) {
        const passage = up.length;
        up.push([]);
        down.push([]);
        layers[rank]!.push(passage);
        link(last, passage);
        chain.push(passage);
        last = passage;
      }
      link(last, lower);
      chain.push(lower);
    }
  });
  return { shapes: out.length, layers, up, down, texts, chains };
}
