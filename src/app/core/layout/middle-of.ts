import { distancesFrom } from './diagram.ts';

/** The shape with most neighbours; of several the one from which it is least far to all others. */
export function middleOf(neighbours: readonly (readonly number[])[]): number {
  const most = Math.max(...neighbours.map(others => others.length));
  // In a tree the farthest shape is one of the two that are farthest from each other.
  const start = distancesFrom(0, neighbours);
  const one = distancesFrom(start.indexOf(Math.max(...start)), neighbours);
  const other = distancesFrom(one.indexOf(Math.max(...one)), neighbours);
  const reach = (node: number) => Math.max(one[node]!, other[node]!);
  const candidates = [...neighbours.keys()].filter(node => neighbours[node]!.length === most);
  return candidates.reduce((best, node) => (reach(node) < reach(best) ? node : best));
}
