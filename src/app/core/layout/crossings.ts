import { isEqual } from '../equal.ts';

/**
 * Shapes in layers, each layer from left to right, linked only to the layers next to theirs. `up` and `down` give the
 * links of each shape. Numbers from `shapes` on are places that long links pass, last in their layers.
 */
export interface Layering {
  shapes: number;
  layers: number[][];
  up: readonly (readonly number[])[];
  down: readonly (readonly number[])[];
}

/** At most so many sweeps look for a better order, and so many without finding one. */
const [SWEEPS, PATIENCE] = [16, 4];
/** With more shapes, places of links included, less is tried. */
const MAX_TRIED = 150;
/** At so many shapes other orders begin, in either direction. */
const BEGINNINGS = 16;
/** So often it is tried to find the order again that was found: what is laid out stays as it is. */
const MAX_TURNS = 30;

interface Order {
  layers: number[][];
  crossings: number;
}

/** Orders the shapes in their layers so that few links cross. */
export function reduceCrossings(layering: Layering): number[][] {
  if (layering.up.length > MAX_TRIED) return swept(layering, layering.layers).layers;
  let others: Order[] | undefined;
  let start = layering.layers;
  for (let turn = 1; ; turn++) {
    let best = swept(layering, start);
    if (best.crossings > 0) {
      others ??= alongLinks(layering).map(layers => swept(layering, layers));
      for (const other of others) if (other.crossings < best.crossings) best = other;
      if (isTurned(layering, best.layers)) best = { ...best, layers: best.layers.map(layer => layer.toReversed()) };
    }
    const found = withPassagesLast(layering, best.layers);
    if (turn === MAX_TURNS || isEqual(found, start)) return best.layers;
    start = found;
  }
}

/** Whether most shapes would stand more as they do now if all layers were mirrored; as many links cross then. */
function isTurned({ shapes, layers }: Layering, order: readonly number[][]): boolean {
  let turned = 0;
  for (const [i, layer] of layers.entries()) {
    const now = layer.filter(node => node < shapes);
    const places = now.map(node => order[i]!.indexOf(node));
    for (const [j, place] of places.entries()) for (const next of places.slice(j + 1)) turned += next < place ? 1 : -1;
  }
  return turned > 0;
}

/** The layers as another layout begins with them, when the shapes stand in an order. */
const withPassagesLast = ({ shapes, layers }: Layering, order: readonly number[][]): number[][] =>
  layers.map((layer, i) => [...order[i]!.filter(node => node < shapes), ...layer.filter(node => node >= shapes)]);

/** The layers in the orders in which one comes to the shapes along the links, from several of them. */
function alongLinks({ layers, up, down }: Layering): number[][][] {
  const all = layers.flatMap(layer => layer.toSorted((a, b) => a - b));
  return Array.from({ length: BEGINNINGS }, (_, i) => Math.floor((i * all.length) / BEGINNINGS)).flatMap(first =>
    [false, true].map(isTurned => {
      const found = new Map<number, number>();
      const waiting = [...all.slice(first), ...all.slice(0, first)].reverse();
      for (let node = waiting.pop(); node !== undefined; node = waiting.pop()) {
        if (found.has(node)) continue;
        found.set(node, found.size);
        const next = [...up[node]!, ...down[node]!];
        waiting.push(...(isTurned ? next.reverse() : next));
      }
      return layers.map(layer => layer.toSorted((a, b) => found.get(a)! - found.get(b)!));
    }),
  );
}

/** The best order that is met when the layers are gone through up and down, from one to begin with. */
function swept(layering: Layering, start: readonly (readonly number[])[]): Order {
  const { up, down } = layering;
  const layers = start.map(layer => [...layer]);
  const places: number[] = new Array(up.length).fill(0);
  const wanted: number[] = new Array(up.length).fill(0);
  const number = (layer: readonly number[]) => {
    for (const [i, node] of layer.entries()) places[node] = i;
  };
  layers.forEach(number);

  const sweep = (layer: number[], links: Layering['up']) => {
    for (const node of layer) wanted[node] = mean(links[node]!, places) ?? places[node]!;
    layer.sort((a, b) => wanted[a]! - wanted[b]!);
    number(layer);
  };
  const count = () => layers.reduce((sum, layer) => sum + crossingsBelow(layer, down, places), 0);

  let best = layers.map(layer => [...layer]);
  let fewest = count();
  for (let pass = 0, lost = 0; pass < SWEEPS && lost < PATIENCE && fewest > 0; pass++, lost++) {
    if (pass % 2 === 0) for (const layer of layers.slice(1)) sweep(layer, up);
    else for (const layer of layers.slice(0, -1).reverse()) sweep(layer, down);
    if (up.length <= MAX_TRIED) while (layers.filter(layer => swapNeighbours(layer, layering, places)).length > 0);
    const crossings = count();
    if (crossings >= fewest) continue;
    [fewest, lost] = [crossings, -1];
    best = layers.map(layer => [...layer]);
  }
  return { layers: best, crossings: fewest };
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

/** Exchanges neighbours of a layer where fewer links cross then; says whether it did. */
function swapNeighbours(layer: number[], { up, down }: Layering, places: number[]): boolean {
  let isBetter = false;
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
    isBetter = true;
  }
  return isBetter;
}
