import { clamp } from '../../core/geometry/rect.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import type { Doc, Page } from '../../core/types/index.ts';

/** The pages between two numbers, whichever of them is the larger, counted from 1 over the foreground pages. */
export function chosenPages(doc: Doc, { from = 1, to }: { from?: number; to?: number }): Page[] {
  const all = doc.pages.filter(isForeground);
  const [a, b] = [from, to ?? all.length].map(number => clamp(number, 1, all.length)) as [number, number];
  return all.slice(Math.min(a, b) - 1, Math.max(a, b));
}
