/** Inches that long links keep from shapes that they pass, and from each other. */
const [CLEAR, BESIDE] = [0.25, 0.15];
/** So often all are gone through: one may make room for another. */
const TURNS = 3;

/**
 * Has long links run as straight as there is room between the shapes of the layers that they pass. `chains` are their places
 * with the shapes at both ends; `xs` the places across the layers, which are changed; `widthOf` gives 0 for a link.
 */
export function straightenLanes(
  layers: readonly (readonly number[])[],
  chains: Iterable<readonly number[]>,
  xs: number[],
  isShape: (node: number) => boolean,
  widthOf: (node: number) => number,
): void {
  const beside: [left?: number, right?: number][] = [];
  for (const layer of layers) for (const [i, node] of layer.entries()) beside[node] = [layer[i - 1], layer[i + 1]];
  const long = [...chains].filter(chain => chain.length > 2);
  const roomOf = (node: number): [number, number] => {
    const [left, right] = beside[node]!;
    const own = widthOf(node) / 2;
    const gap = (other: number) => own + widthOf(other) / 2 + (isShape(other) ? CLEAR : BESIDE);
    const from = left === undefined ? -Infinity : xs[left]! + gap(left);
    const to = right === undefined ? Infinity : xs[right]! - gap(right);
    return from <= to ? [from, to] : [xs[node]!, xs[node]!];
  };
  for (let turn = 0; turn < TURNS; turn++) {
    for (const chain of long) {
      const ends = [xs[chain[0]!]!, xs[chain.at(-1)!]!] as const;
      const last = chain.length - 2;
      for (let i = 1; i <= last; ) {
        let [from, to] = roomOf(chain[i]!);
        let next = i + 1;
        for (; next <= last; next++) {
          const [left, right] = roomOf(chain[next]!);
          if (Math.max(from, left) > Math.min(to, right)) break;
          [from, to] = [Math.max(from, left), Math.min(to, right)];
        }
        const isIn = (x: number) => x >= from - 1e-9 && x <= to + 1e-9;
        const wanted = next > last && isIn(ends[1]) ? ends[1] : i === 1 && isIn(ends[0]) ? ends[0] : xs[chain[i]!]!;
        const x = Math.max(from, Math.min(to, wanted));
        for (; i < next; i++) xs[chain[i]!] = x;
      }
    }
  }
}
