import type { Page } from '../types/index.ts';

/** Ids of the layers that new shapes of a page join. */
export const activeLayers = ({ layers }: Pick<Page, 'layers'>): string[] =>
  layers.filter(layer => layer.active).map(layer => layer.id);
