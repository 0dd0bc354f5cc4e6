import type { StencilMasters } from './order.ts';

/** SDL, IDEF0, work flows, EPC, TQM, Six Sigma, ITIL and PERT. */
export const processMethodStencils: StencilMasters = {};
