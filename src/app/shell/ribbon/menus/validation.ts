import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { choices, SEP } from '../controls.ts';

const RULE_SETS = [
  ['Flowchart', 'flowchart'],
  ['Cross-Functional Flowchart', 'cff'],
  ['BPMN 2.0', 'bpmn'],
  ['General Diagram Rules', 'general'],
] as const;
const DEFAULT_SETS = ['flowchart', 'general'];

export const validationMenu = (): MenuItem[] => [
  { header: 'Rules to Check' },
  ...choices('toggleRuleSet', RULE_SETS, id => (store.doc.validation?.ruleSets ?? DEFAULT_SETS).includes(id)),
  SEP,
  { label: 'Rules...', cmd: 'validationRules' },
  { label: 'Import Rules From...', cmd: 'importRules' },
  SEP,
  { label: 'Check Diagram', cmd: 'checkDiagram' },
  { label: 'Clear Ignored Issues', cmd: 'clearIgnored' },
];
