import { blocksWithPerspective } from './business/blocks-with-perspective.ts';
import { brainstorming } from './business/brainstorming.ts';
import { charts } from './business/charts.ts';
import { marketing } from './business/marketing.ts';
import { organizationChart } from './business/organization-chart.ts';
import type { StencilMasters } from './order.ts';

/** Blocks with Perspective, Organization Chart, Brainstorming, Charts and Graphs and Marketing Diagrams. */
export const businessStencils: StencilMasters = {
  blocksPerspective: blocksWithPerspective,
  org: organizationChart,
  brainstorm: brainstorming,
  charts,
  marketing,
};
