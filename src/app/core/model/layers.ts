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

const hasShownLayer = (page: Pick<Page, 'layers'>, layers: readonly string[] | undefined): boolean =>
  !layers?.length || layers.some(id => page.layers.find(layer => layer.id === id)?.visible !== false);

/** The shapes that a connector joins, with the groups round them: without them it would end at nothing. */
export function joinedBy({ shapes }: Pick<Page, 'shapes'>, { conn }: Pick<Shape, 'conn'>): Shape[] {
  const joined: Shape[] = [];
  for (const end of [conn?.begin, conn?.end]) {
    for (let up = shapes[end?.shape ?? '']; up; up = shapes[up.parent ?? '']) joined.push(up);
  }
  return joined;
}

/** Whether a shape or guide shows: it is on no layer, or on one that does; a connector goes with the shapes it joins. */
export const isOnShownLayer = (page: Pick<Page, 'layers' | 'shapes'>, shape: Pick<Shape, 'layers' | 'conn'>): boolean =>
  hasShownLayer(page, shape.layers) &&
  (!shape.conn || joinedBy(page, shape).every(({ layers }) => hasShownLayer(page, layers)));

/** Whether some shapes are on the same layers on two states of a page: what joins them shows as before then. */
export const areOnSameLayers = (a: Pick<Page, 'shapes'>, b: Pick<Page, 'shapes'>, ids: Iterable<string>): boolean =>
  [...ids].every(id => a.shapes[id]?.layers === b.shapes[id]?.layers);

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

/**
 * Whether a hidden layer keeps a shape out of sight, or the group that it is in: nobody outside the drawing is to get it. What is
 * hidden otherwise, such as the closed team of a chart, is no secret.
 */
export function isKeptBack(page: Page, shape: Shape): boolean {
  for (let up: Shape | undefined = shape; up; up = page.shapes[up.parent ?? ''])
    if (!isOnShownLayer(page, up)) return true;
  return false;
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
