import { auditShapes } from './flowchart/audit.ts';
import { bpmnShapes } from './flowchart/bpmn.ts';
import { crossFunctionalShapes } from './flowchart/cross-functional.ts';
import { dataFlowShapes } from './flowchart/data-flow.ts';
import { basicFlowchartShapes, miscellaneousFlowchartShapes } from './flowchart/flowchart-shapes.ts';
import type { StencilMasters } from './order.ts';

export const flowchartStencils: StencilMasters = {
  flowBasic: basicFlowchartShapes,
  flowMisc: miscellaneousFlowchartShapes,
  cff: crossFunctionalShapes,
  bpmn: bpmnShapes,
  dfd: dataFlowShapes,
  audit: auditShapes,
};
