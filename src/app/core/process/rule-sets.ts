import type { Doc } from '../types/index.ts';

/** What a process diagram can be checked for. */
export const RULE_SETS = [
  { id: 'flowchart', label: 'Flowchart' },
  { id: 'cff', label: 'Cross-Functional Flowchart' },
  { id: 'bpmn', label: 'BPMN 2.0' },
  { id: 'general', label: 'General Diagram Rules' },
] as const;

export type RuleSetId = (typeof RULE_SETS)[number]['id'];

/** The rule sets of a drawing for which nobody chose any. */
export function defaultRuleSets({ template }: Pick<Doc, 'template'>): RuleSetId[] {
  if (template === 'bpmn') return ['bpmn', 'general'];
  return template === 'cff' ? ['flowchart', 'cff', 'general'] : ['flowchart', 'general'];
}

/** The rule sets that a drawing is checked against. */
export const activeRuleSets = (doc: Pick<Doc, 'template' | 'validation'>): readonly string[] =>
  doc.validation?.ruleSets ?? defaultRuleSets(doc);
