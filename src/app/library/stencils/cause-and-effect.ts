import { causeAndEffectShapes } from './business/cause-and-effect.ts';
import { faultTreeShapes } from './business/fault-tree.ts';
import { valueStreamShapes } from './business/value-stream.ts';
import type { StencilMasters } from './order.ts';

/** Cause and Effect, Fault Tree Analysis and Value Stream Map. */
export const causeAndEffectStencils: StencilMasters = {
  ce: causeAndEffectShapes,
  fta: faultTreeShapes,
  vsm: valueStreamShapes,
};
