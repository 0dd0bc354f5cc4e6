import { idsOfKind } from '../model/found-on-page.ts';
import type { Doc } from '../types/index.ts';

/** What a process diagram can be checked for. */
export const RULE_SETS = [
  { id: 'flowchart', label: 'Flowchart' },
  { id: 'cff', label: 'Cross-Functional Flowchart' },
  { id: 'bpmn', label: 'BPMN 2.0' },
  { id: 'general', label: 'General Diagram Rules' },
] as const;

export type RuleSetId = (typeof RULE_SETS)[number]['id'];

const bpmnShapes = idsOfKind(({ master = '' }) => master.startsWith('bpmn.'));

/** The rule sets of a drawing for which nobody chose any. */
export function defaultRuleSets({ template, pages = [] }: Partial<Pick<Doc, 'template' | 'pages'>>): RuleSetId[] {
  if (template === 'bpmn') return ['bpmn', 'general'];
  const sets: RuleSetId[] = template === 'cff' ? ['flowchart', 'cff'] : ['flowchart'];
  // A drawing of another kind may have a page with a business process.
  if (pages.some(page => bpmnShapes(page).length > 0)) sets.push('bpmn');
  return [...sets, 'general'];
}

/** The rule sets that a drawing is checked against. */
export const activeRuleSets = (doc: Pick<Doc, 'template' | 'pages' | 'validation'>): readonly string[] =>
  doc.validation?.ruleSets ?? defaultRuleSets(doc);
