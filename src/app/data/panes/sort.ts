/*
 * Sorts runs of RUN items, then merges neighbours until one is left, yielding between pieces of
 * work: 2500 items go from 1000, 1000 and 500 to 2000 and 500, then 2500.
 */
import type { Pieces } from '../../lib/pieces.ts';

const RUN = 1000;

/** Sorts a long list in pieces; equal items keep their order. */
export function* sortedInPieces<T>(items: readonly T[], compare: (a: T, b: T) => number): Pieces<T[]> {
  let runs: T[][] = [];
  for (let at = 0; at < items.length; at += RUN) {
    runs.push(items.slice(at, at + RUN).sort(compare));
    yield;
  }
  while (runs.length > 1) {
    const merged: T[][] = [];
    for (let i = 0; i < runs.length; i += 2) merged.push(yield* merge(runs[i]!, runs[i + 1] ?? [], compare));
    runs = merged;
  }
  return runs[0] ?? [];
}

function* merge<T>(a: readonly T[], b: readonly T[], compare: (a: T, b: T) => number): Pieces<T[]> {
  const merged: T[] = [];
  for (let i = 0, j = 0; i < a.length || j < b.length; ) {
    // On a tie the item of `a`, the earlier run, goes first, which keeps equal items in order.
    const isNext = j >= b.length || (i < a.length && compare(a[i]!, b[j]!) <= 0);
    merged.push(isNext ? a[i++]! : b[j++]!);
    if (merged.length % RUN === 0) yield;
  }
  return merged;
}
