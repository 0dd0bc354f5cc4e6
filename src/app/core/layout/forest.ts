import { type Diagram, reachedFrom } from './diagram.ts';

export interface Forest {
  roots: number[];
  /** For each shape those that hang below it. */
  children: number[][];
  /** From the shape's root. */
  depths: number[];
  /** All shapes, each after the one that it hangs below. */
  downwards: number[];
}

/** What trees are made of. */
export interface Growing extends Pick<Diagram, 'out' | 'into' | 'flowOrder'> {
  /** The order of those that hang below the same shape, when that isn't the order along the flow. */
  siblingOrder?: readonly number[] | undefined;
}

/** Trees that hold every shape once. Shapes that nothing leads to are roots, and on cycles that nothing leads to the first one. */
export function spanningForest({ out, into, flowOrder, siblingOrder = flowOrder }: Growing): Forest {
  const order = out.map(() => 0);
  for (const [i, node] of flowOrder.entries()) order[node] = i;
  const places = out.map(() => 0);
  for (const [i, node] of siblingOrder.entries()) places[node] = i;
  const children: number[][] = out.map(() => []);
  const depths = out.map(() => 0);
  const reached = new Set<number>();
  const roots: number[] = [];
  const downwards: number[] = [];
  const grow = (root: number) => {
    if (reached.has(root)) return;
    roots.push(root);
    reached.add(root);
    const tree = [root];
    // What joins while the loop runs is visited too.
    for (const node of tree) {
      children[node] = out[node]!.filter(child => !reached.has(child)).sort((a, b) => places[a]! - places[b]!);
      for (const child of children[node]) {
        reached.add(child);
        depths[child] = depths[node]! + 1;
        tree.push(child);
      }
    }
    for (const node of tree) downwards.push(node);
  };
  /** The first shape of the cycle from which one is reached. */
  const beginning = (node: number): number => {
    const above = [...reachedFrom(node, into)];
    const below = reachedFrom(node, out);
    const higher = above.findLast(other => !below.has(other));
    return higher === undefined ? above.reduce((a, b) => (order[b]! < order[a]! ? b : a)) : beginning(higher);
  };
  for (const node of flowOrder) if (into[node]!.length === 0) grow(node);
  for (const node of flowOrder) if (!reached.has(node)) grow(beginning(node));
  return { roots, children, depths, downwards };
}
