import type { Theme } from '../types/index.ts';

/** The built-in themes; the first is the default of new documents. */
export const THEMES: Theme[] = [];
