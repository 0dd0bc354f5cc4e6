import type { StencilMasters } from './order.ts';

/** Cause and Effect, Fault Tree Analysis and Value Stream Map. */
export const causeAndEffectStencils: StencilMasters = {};
