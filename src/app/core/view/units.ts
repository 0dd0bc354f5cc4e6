import { notBuilt } from '../../lib/not-built.ts';
import type { Page } from '../types/index.ts';

/** Canvas pixels per inch at zoom 1. */
export const PPI = 96;

export interface UnitDef {
  id: string;
  label: string;
  abbr: string;
  perInch: number;
  /** Ruler and grid steps in that unit, ascending. */
  steps: number[];
}

/** Page inches of a typed length, or null when it is none. */
export function parseLen(_page: Page, _text: string): number | null {
  return notBuilt('parseLen');
}

/** A length in the page's unit and scale. */
export function fmtLen(_page: Page, _inches: number, _decimals = 3): string {
  return notBuilt('fmtLen');
}
