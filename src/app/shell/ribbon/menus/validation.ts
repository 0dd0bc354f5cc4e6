/*
 * Builds the menu for checking a diagram: rule sets to switch on and off, then commands for rules
 * and issues.
 */
import { activeRuleSets, RULE_SETS } from '../../../core/process/rule-sets.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { choices, SEP } from '../controls.ts';

const SETS = RULE_SETS.map(({ id, label }) => [label, id] as const);

/**
 * Several sets can be marked at once, as each is looked up among the document's active ones.
 */
export const validationMenu = (): MenuItem[] => [
  { header: 'Rules to Check' },
  ...choices('toggleRuleSet', SETS, id => activeRuleSets(store.doc).includes(id)),
  SEP,
  { label: 'Rules...', cmd: 'validationRules' },
  { label: 'Import Rules From...', cmd: 'importRules' },
  SEP,
  { label: 'Check Diagram', cmd: 'checkDiagram' },
  { label: 'Clear Ignored Issues', cmd: 'clearIgnored' },
];
