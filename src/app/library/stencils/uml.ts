/*
 * Loading this module changes two shared registries as a side effect, and its export merges the
 * class and use case shapes with the other diagrams' stencils into one record.
 */
import { pairLines } from '../../core/registries/pair-lines.ts';
import { relationRules } from '../../core/registries/rules.ts';
import type { StencilMasters } from './order.ts';
import { umlClassAndUseCase } from './software/uml-class.ts';
import { umlDiagrams } from './software/uml-diagrams.ts';

// Activities and state machines have flows.
relationRules.push(master => /^uml\.(?!act\.|st\.)/.test(master));
for (const master of ['uml.association', 'uml.com.link', 'uml.dep.path']) pairLines.add(master);

/** The eight UML stencils. */
export const umlStencils: StencilMasters = { uml: umlClassAndUseCase, ...umlDiagrams };
