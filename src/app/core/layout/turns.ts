/** A link from one layer to the next, by its places across the flow. */
export interface Crossover {
  from: number;
  to: number;
  /** Links of one trunk branch off each other: they turn at one height. */
  trunk: number;
}

interface Trunk {
  from: number;
  to: number[];
  /** How many others turn below it, one below the other. */
  height: number;
}

/** With more trunks than this all turn halfway. */
const MAX_TRUNKS = 150;

/** Where links between two layers turn aside so that few of them cross, as parts of the gap from its top. */
export function turnsOf(links: readonly Crossover[]): number[] {
  const trunks = new Map<number, Trunk>();
  for (const { from, to, trunk } of links) {
    if (Math.abs(from - to) < 1e-6) continue;
    const known = trunks.get(trunk);
    if (known) known.to.push(to);
    else trunks.set(trunk, { from, to: [to], height: 0 });
  }
  if (trunks.size > MAX_TRUNKS) return links.map(() => 0.5);
  stack([...trunks.values()]);
  const count = Math.max(0, ...[...trunks.values()].map(({ height }) => height)) + 1;
  return links.map(({ trunk }) => (count - (trunks.get(trunk)?.height ?? 0)) / (count + 1));
}

function stack(trunks: readonly Trunk[]): void {
  const spans = new Map(trunks.map(trunk => [trunk, [trunk.from, ...trunk.to].sort((a, b) => a - b)]));
  const isBeside = (x: number, trunk: Trunk) => {
    const span = spans.get(trunk)!;
    return x < span[0]! - 1e-6 || x > span.at(-1)! + 1e-6;
  };
  /** How often two cross when the first turns above the second. */
  const crossings = (above: Trunk, below: Trunk) =>
    above.to.filter(x => !isBeside(x, below)).length + Number(!isBeside(below.from, above));
  const mayMeet = (a: Trunk, b: Trunk) => spans.get(a)!.some(x => !isBeside(x, b)) || !isBeside(b.from, a);
  const state = new Map<Trunk, 'open' | 'done'>();
  const place = (trunk: Trunk) => {
    if (state.has(trunk)) return;
    state.set(trunk, 'open');
    for (const [i, other] of trunks.entries()) {
      if (other === trunk || !mayMeet(trunk, other)) continue;
      const more = crossings(trunk, other) - crossings(other, trunk);
      if (more > 0 || (more === 0 && i < trunks.indexOf(trunk))) continue;
      place(other);
      // Of some that would each be above the next in a circle, one isn't.
      if (state.get(other) === 'done') trunk.height = Math.max(trunk.height, other.height + 1);
    }
    state.set(trunk, 'done');
  };
  for (const trunk of trunks) place(trunk);
}
