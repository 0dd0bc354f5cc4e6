import { notBuilt } from '../../lib/not-built.ts';
import type { Page } from '../types/index.ts';

/** Page length per drawing length, as a pure number. */
export function pageScaleFactor(_page: Pick<Page, 'scale'>): number {
  return notBuilt('pageScaleFactor');
}

/** The page with every length multiplied: a copy, or the page itself changed in place. */
export function scalePageLengths(_page: Page, _factor: number, _inPlace = false): Page {
  return notBuilt('scalePageLengths');
}
