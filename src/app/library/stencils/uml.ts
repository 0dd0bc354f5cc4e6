import type { StencilMasters } from './order.ts';
import { umlClassAndUseCase } from './software/uml-class.ts';
import { umlDiagrams } from './software/uml-diagrams.ts';

/** The eight UML stencils. */
export const umlStencils: StencilMasters = { uml: umlClassAndUseCase, ...umlDiagrams };
