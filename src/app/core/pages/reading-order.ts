import { takesPart } from '../model/layers.ts';
import type { Page } from '../types/index.ts';

/** Ids of the visible top-level shapes as a person reads them. */
export function shapesInReadingOrder(page: Page): string[] {
  const left = new Set(page.root.filter(id => page.shapes[id] && takesPart(page, page.shapes[id])));
  const first = (page.readingOrder ?? []).filter(id => left.delete(id));
  return [...first, ...left];
}
