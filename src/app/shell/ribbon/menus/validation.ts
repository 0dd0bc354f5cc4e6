import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { SEP } from '../controls.ts';

const RULE_SETS: readonly (readonly [id: string, name: string])[] = [
  ['flowchart', 'Flowchart'],
  ['cff', 'Cross-Functional Flowchart'],
  ['bpmn', 'BPMN 2.0'],
  ['general', 'General Diagram Rules'],
];
const DEFAULT_SETS = ['flowchart', 'general'];

export const validationMenu = (): MenuItem[] => [
  { header: 'Rules to Check' },
  ...RULE_SETS.map(([id, label]) => ({
    label,
    cmd: 'toggleRuleSet',
    arg: id,
    checked: () => (store.doc.validation?.ruleSets ?? DEFAULT_SETS).includes(id),
  })),
  SEP,
  { label: 'Rules...', cmd: 'validationRules' },
  { label: 'Import Rules From...', cmd: 'importRules' },
  SEP,
  { label: 'Check Diagram', cmd: 'checkDiagram' },
  { label: 'Clear Ignored Issues', cmd: 'clearIgnored' },
];
