import type { Shape } from '../core/types/index.ts';
import type { Hit } from './engine/scan-words.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The text is never checked. */
    noProof?: boolean;
  }
}

/** Whether the text of a shape is left unchecked; that of a site map is made of addresses. */
export const skipsSpelling = ({ sol }: Pick<Shape, 'sol'>): boolean =>
  Boolean(sol && (sol.noProof || 'siteMap' in sol));

const NONE: readonly Hit[] = [];

/** What was left of a list for some names: without a change it is the same list again. */
const kept = new WeakMap<readonly Hit[], { names: string; left: readonly Hit[] }>();

/**
 * The marked words of one paragraph of a shape that are mistakes there: the names of people are none, neither those in
 * fields called Name nor the first line of a position in an organization chart.
 */
export function mistakesIn({ data, sol }: Pick<Shape, 'data' | 'sol'>, para: number, hits: readonly Hit[]) {
  if (hits.length === 0) return hits;
  if (para === 0 && sol && 'org' in sol) return NONE;
  const names = (data ?? [])
    .filter(({ key, label }) => /^name$/i.test(key) || /^name$/i.test(label))
    .map(({ value }) => value)
    .join(' ');
  if (!names) return hits;
  const known = kept.get(hits);
  if (known?.names === names) return known.left;
  const words = new Set(names.match(/[\p{L}\p{M}'’]+/gu));
  const left = hits.filter(({ word, repeat }) => repeat || !words.has(word));
  kept.set(hits, { names, left });
  return left;
}
