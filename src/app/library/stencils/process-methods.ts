import { epcShapes } from './business/epc.ts';
import { idef0Shapes } from './business/idef0.ts';
import { pertShapes } from './business/pert.ts';
import { departments, itilShapes, workFlowObjects, workFlowSteps } from './business/process-icons.ts';
import { sdlShapes } from './business/sdl.ts';
import { sixSigmaShapes } from './business/six-sigma.ts';
import { tqmShapes } from './business/tqm.ts';
import type { StencilMasters } from './order.ts';

/** SDL, IDEF0, work flows, EPC, TQM, Six Sigma, ITIL and PERT. */
export const processMethodStencils: StencilMasters = {
  sdl: sdlShapes,
  idef0: idef0Shapes,
  wfDepartments: departments,
  wfSteps: workFlowSteps,
  wfObjects: workFlowObjects,
  epc: epcShapes,
  tqm: tqmShapes,
  sixSigma: sixSigmaShapes,
  itil: itilShapes,
  pert: pertShapes,
};
