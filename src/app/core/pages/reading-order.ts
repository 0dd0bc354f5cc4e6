import { takesPart } from '../model/layers.ts';
import type { Page, Shape } from '../types/index.ts';

/** Ids of the visible top-level shapes as a person reads them. */
export function shapesInReadingOrder(page: Page): string[] {
  const left = new Set(page.root.filter(id => page.shapes[id] && takesPart(page, page.shapes[id])));
  const first = (page.readingOrder ?? []).filter(id => left.delete(id));
  // Connectors that were put behind the shapes that they join, as in charts, would all come before the first of these.
  const seen = new Set(first);
  const isAhead = ({ conn }: Shape) => {
    const ends = [conn?.begin, conn?.end].flatMap(end => (end && page.shapes[end.shape] ? end.shape : []));
    return ends.length === 2 && ends.every(id => left.has(id) && !seen.has(id));
  };
  const ahead = [...left].filter(id => {
    seen.add(id);
    return isAhead(page.shapes[id]!);
  });
  for (const id of ahead) {
    left.delete(id);
    left.add(id);
  }
  return [...first, ...left];
}
