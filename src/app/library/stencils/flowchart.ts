/*
 * Maps flowchart stencil ids to the functions that build their masters and, as a side effect of
 * being loaded, adds a rule to the shared relationRules list that recognises two BPMN lines by
 * their ids.
 */
import { relationRules } from '../../core/registries/rules.ts';
import { auditShapes } from './flowchart/audit.ts';
import { bpmnShapes } from './flowchart/bpmn.ts';
import { crossFunctionalShapes } from './flowchart/cross-functional.ts';
import { dataFlowShapes } from './flowchart/data-flow.ts';
import { basicFlowchartShapes, miscellaneousFlowchartShapes } from './flowchart/flowchart-shapes.ts';
import type { StencilMasters } from './order.ts';

// A message is for one receiver, and a note about one thing.
relationRules.push(master => /^bpmn\.(?:messageFlow|association)$/.test(master));

export const flowchartStencils: StencilMasters = {
  flowBasic: basicFlowchartShapes,
  flowMisc: miscellaneousFlowchartShapes,
  cff: crossFunctionalShapes,
  bpmn: bpmnShapes,
  dfd: dataFlowShapes,
  audit: auditShapes,
};
