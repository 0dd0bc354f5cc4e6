import { distancesFrom, reachedFrom } from './diagram.ts';
import { type OnRing, TURN } from './ring.ts';

/** How a map shares out the turn round its middle. */
export interface Sharing {
  /** The further out a shape stands, the less it needs: by its distance to this power. */
  fall?: number;
  /** No way from a shape to the next ring leads back through its own. */
  isOnward?: boolean;
  /** Round the middle none has more than the others together. */
  halves?: boolean;
}

/**
 * The shapes that hang below one, by their distance, in their order round it. Each has a part of the turn for itself and
 * what is reached through it.
 */
export function ringsAround(
  children: readonly (readonly number[])[],
  center: number,
  { fall = 0, isOnward, halves }: Sharing,
): OnRing[][] {
  const distances = distancesFrom(center, children);
  const needs: number[] = [];
  const needsOf = (nodes: readonly number[]) => nodes.reduce((sum, node) => sum + needs[node]!, 0);
  for (const node of [...reachedFrom(center, children)].reverse()) {
    needs[node] = Math.max(needsOf(children[node]!), Math.max(1, distances[node]!) ** -fall);
  }

  const weightOf = (child: number, node: number) => {
    const others = needs[node]! - needs[child]!;
    return halves && node === center && others > 0 ? Math.min(needs[child]!, others) : needs[child]!;
  };

  const rings: OnRing[][] = [];
  let wedges = [{ node: center, from: -TURN / 4, angle: TURN }];
  for (let depth = 0; ; depth++) {
    const widest = isOnward && depth > 0 ? 2 * Math.acos(depth / (depth + 1)) : TURN;
    wedges = wedges.flatMap(({ node, from, angle: given }) => {
      const angle = Math.min(given, widest);
      let at = from + (given - angle) / 2;
      const total = children[node]!.reduce((sum, child) => sum + weightOf(child, node), 0);
      return children[node]!.map(child => {
        const wedge = { node: child, from: at, angle: (angle * weightOf(child, node)) / total };
        at += wedge.angle;
        return wedge;
      });
    });
    if (wedges.length === 0) return rings;
    rings.push(wedges.map(({ node, from, angle }) => ({ node, angle: from + angle / 2 })));
  }
}
