/**
 * Shapes in layers, each layer from left to right, linked only to the layers next to theirs. `up` and `down` give the
 * links of each shape.
 */
export interface Layering {
  layers: number[][];
  up: readonly (readonly number[])[];
  down: readonly (readonly number[])[];
}

/** At most so many sweeps look for a better order. */
const SWEEPS = 16;
/** With more shapes, places of links included, neighbours are not tried the other way round. */
const MAX_SWAPPED = 150;

/** Orders the shapes in their layers so that few links cross. */
export function reduceCrossings(layering: Layering): number[][] {
  const { up, down } = layering;
  const layers = layering.layers.map(layer => [...layer]);
  const places: number[] = new Array(up.length).fill(0);
  const number = (layer: readonly number[]) => {
    for (const [i, node] of layer.entries()) places[node] = i;
  };
  layers.forEach(number);

  const sweep = (layer: number[], links: Layering['up']) => {
    const wanted = new Map(layer.map(node => [node, mean(links[node]!, places) ?? places[node]!]));
    layer.sort((a, b) => wanted.get(a)! - wanted.get(b)!);
    number(layer);
  };
  const count = () => layers.reduce((sum, layer) => sum + crossingsBelow(layer, down, places), 0);

  let best = layers.map(layer => [...layer]);
  let fewest = count();
  for (let pass = 0; pass < SWEEPS && fewest > 0; pass++) {
    if (pass % 2 === 0) for (const layer of layers.slice(1)) sweep(layer, up);
    else for (const layer of layers.slice(0, -1).reverse()) sweep(layer, down);
    if (up.length <= MAX_SWAPPED) for (const layer of layers) swapNeighbours(layer, layering, places);
    const crossings = count();
    if (crossings >= fewest) continue;
    fewest = crossings;
    best = layers.map(layer => [...layer]);
  }
  return best;
}

export function mean(nodes: readonly number[], values: readonly number[]): number | undefined {
  if (nodes.length === 0) return undefined;
  return nodes.reduce((sum, node) => sum + values[node]!, 0) / nodes.length;
}

/** How often the links from a layer to the next cross each other. */
function crossingsBelow(layer: readonly number[], down: Layering['down'], places: readonly number[]): number {
  const ends = layer.flatMap(node => down[node]!.map(below => places[below]!).sort((a, b) => a - b));
  if (ends.length < 2) return 0;
  // A link crosses the earlier ones that end further right; a tree of sums counts them.
  const size = Math.max(...ends) + 1;
  const sums = new Array<number>(size + 1).fill(0);
  let crossings = 0;
  ends.forEach((end, earlier) => {
    let notRight = 0;
    for (let i = end + 1; i > 0; i -= i & -i) notRight += sums[i]!;
    crossings += earlier - notRight;
    for (let i = end + 1; i <= size; i += i & -i) sums[i]!++;
  });
  return crossings;
}

/** Exchanges neighbours of a layer where fewer links cross then. */
function swapNeighbours(layer: number[], { up, down }: Layering, places: number[]): void {
  for (let i = 1; i < layer.length; i++) {
    const left = layer[i - 1]!;
    const right = layer[i]!;
    let gain = 0;
    for (const links of [up, down]) {
      for (const a of links[left]!) for (const b of links[right]!) gain += Math.sign(places[a]! - places[b]!);
    }
    if (gain <= 0) continue;
    layer[i - 1] = right;
    layer[i] = left;
    places[right] = i - 1;
    places[left] = i;
  }
}
