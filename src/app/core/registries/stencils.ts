import type { Stencil } from '../types/index.ts';

/** Gives the built-in stencils in catalogue order; asked once, on first use. */
export const stencilSource: { make: () => Stencil[] } = { make: () => [] };
