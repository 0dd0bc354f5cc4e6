import type { Stencil } from '../types/index.ts';

/** Makes the built-in stencils in catalogue order; asked once, on first use. */
export const stencilSource: { make: () => Stencil[] } = { make: () => [] };
