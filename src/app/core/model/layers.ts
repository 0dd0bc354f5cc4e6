import { recalcHooks } from '../registries/hooks.ts';
import type { Layer, Page, Shape } from '../types/index.ts';
import { activeLayers } from './active-layers.ts';
import { newLayer } from './create.ts';

/** A further layer, named by its number. */
export function nextLayer(layers: readonly Layer[]): Layer {
  let number = layers.length + 1;
  while (layers.some(({ name }) => name === `Layer ${number}`)) number++;
  return newLayer(`Layer ${number}`);
}

/** Adds a layer to a draft page. */
export function addLayer(page: Page, name: string): Layer {
  page.layers.push(newLayer(name));
  return page.layers.at(-1)!;
}

/** Whether a shape or guide shows: it is on no layer, or on one that does. */
export const isOnShownLayer = (page: Page, { layers }: { layers?: string[] }): boolean =>
  !layers?.length || layers.some(id => page.layers.find(layer => layer.id === id)?.visible !== false);

/**
 * Whether a shape takes part in what is done on its page, as something to snap and glue to, to connect, to drop on or to
 * count: it and the groups around it show.
 */
export function takesPart(page: Page, shape: Shape): boolean {
  for (let up: Shape | undefined = shape; up; up = page.shapes[up.parent ?? '']) {
    if (up.hidden || up.kind === 'guide' || !isOnShownLayer(page, up)) return false;
  }
  return true;
}

/** New top-level shapes join the active layers of their page. */
recalcHooks.add(({ before, page, changed, base }) => {
  if (!before || changed.size === 0) return;
  const active = activeLayers(base);
  if (active.length === 0) return;
  for (const id of changed) {
    if (before.shapes[id]) continue;
    const shape = page.shapes[id];
    if (shape && !shape.parent && !shape.layers?.length && shape.kind !== 'guide') shape.layers = [...active];
  }
});
