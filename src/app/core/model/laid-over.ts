import type { Page } from '../types/index.ts';
import { idsOn } from './found-on-page.ts';

type Shapes = Page['shapes'];

/**
 * The shapes of a page with the new records of some of them laid over: reads like a record of its own, and takes no copy
 * of thousands. `others` may grow meanwhile; it holds no shape that the page hasn't.
 */
export const laidOver = (shapes: Shapes, others: Partial<Shapes>): Shapes =>
  new Proxy(shapes, { get: (below, id: string) => (id in others ? others[id] : below[id]) });

/** The same as a plain record, for the page to keep. */
export function flattened(page: Page, others: Shapes): Shapes {
  const { shapes } = page;
  const all: Shapes = {};
  // With the ids known, a copy of thousands takes two thirds of the time.
  for (const id of idsOn(page)) all[id] = shapes[id]!;
  return Object.assign(all, others);
}
