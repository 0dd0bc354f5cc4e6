import type { StencilMasters } from './order.ts';

/** Blocks with Perspective, Organization Chart, Brainstorming, Charts and Graphs and Marketing Diagrams. */
export const businessStencils: StencilMasters = {};
