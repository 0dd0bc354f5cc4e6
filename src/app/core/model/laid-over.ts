import type { Page } from '../types/index.ts';

type Shapes = Page['shapes'];

interface Layers {
  /** A plain record. */
  below: Shapes;
  others: Readonly<Shapes>;
}

const layers = new WeakMap<Shapes, Layers>();

/** What some shapes consist of: a plain record has nothing laid over itself. */
export const layersOf = (shapes: Shapes): Layers => layers.get(shapes) ?? { below: shapes, others: {} };

/**
 * A plain record of the shapes of a page with new records of some of them laid over: reads like a record of its own, and takes no copy
 * of thousands. `others` may grow meanwhile; it holds no shape that the page hasn't.
 */
export function laidOver(shapes: Shapes, others: Shapes): Shapes {
  const view = new Proxy(shapes, { get: (below, id: string) => (id in others ? others[id] : below[id]) });
  layers.set(view, { below: shapes, others });
  return view;
}
