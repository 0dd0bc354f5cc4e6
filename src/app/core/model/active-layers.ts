import type { Page } from '../types/index.ts';

/** Ids of the layers that new shapes of a page join: on a locked one the user couldn't go on with them. */
export const activeLayers = ({ layers }: Pick<Page, 'layers'>): string[] =>
  layers.filter(layer => layer.active && !layer.lock).map(layer => layer.id);
