import type { Shape } from '../types/index.ts';
import { SEQUENCE_FLOWS } from './pools.ts';
import { masterIdOf } from './steps.ts';

/** By the shape at one of its ends: what a line is that is no flow, since nothing flows there. */
const RELATIONS: readonly [shape: RegExp, line: string][] = [
  [/\.(?:note|annotation)$|^bpmn\.(?:dataObject|dataStore|message|group)$/, 'bpmn.association'],
  [/^epc\.(?:orgUnit|info|system|goal)$/, 'epc.assign'],
];

/** The master for a line between two shapes that would be drawn as a flow, and that a note, data or a department makes a relation. */
export function relationBetween(flow: string, from: Shape | undefined, to: Shape | undefined): string | undefined {
  if (!from || !to || !(SEQUENCE_FLOWS.has(flow) || flow === 'epc.flow')) return undefined;
  return RELATIONS.find(([shape]) => [from, to].some(end => shape.test(masterIdOf(end))))?.[1];
}
