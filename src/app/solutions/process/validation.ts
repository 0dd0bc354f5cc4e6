/*
 * Defines the commands that check the drawing and that change what it is checked for. A check puts
 * its issues in the store for the issues pane; the other commands write their settings to the
 * document through setValidation, as one undoable step. That step doesn't check again: ignored
 * issues are taken off the list by hand, while new rule sets count from the next check on.
 */
import { isForeground } from '../../core/pages/page-list.ts';
import { activeRuleSets, defaultRuleSets, RULE_SETS } from '../../core/process/rule-sets.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, ValidationSettings } from '../../core/types/index.ts';
import { readDrawing } from '../../files/readers.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { readUserFile } from '../../lib/user-files.ts';
import { def } from '../../ui/commands.ts';
import { VALIDATION_RULES } from './rules.ts';
import { validatePage } from './validate-page.ts';

/** Of a list from outside, the entries that are ids of something there is. */
function known(ids: unknown, all: readonly { id: string }[]): string[] | undefined {
  // Callers tell the two results apart: undefined means that no list was given, an empty list that
  // nothing in it is known. With a and b known, ['b', 'b', 'x'] gives ['b'].
  return Array.isArray(ids) ? [...new Set(ids)].filter(id => all.some(one => one.id === id)) : undefined;
}

/** One undoable step that changes some of what the drawing says about its checks. */
function setValidation(label: string, changes: ValidationSettings): void {
  const { doc } = store;
  // The changes come last and so win over what is stored. The active rule sets are always written
  // out, so a drawing that had stored none holds them from its first change on.
  const { disabled, ...settings } = { ...doc.validation, ruleSets: [...activeRuleSets(doc)], ...changes };
  store.execDoc(label, draft => {
    // An empty list of disabled rules is left out of the document.
    draft.validation = { ...settings, ...(disabled?.length && { disabled }) };
  });
}

const ignoredIn = ({ validation }: Doc): readonly string[] => validation?.ignored ?? [];

/** Issues that are never shown again. */
function ignore(label: string, ids: ReadonlySet<string>): void {
  if (ids.size === 0) return;
  // The new list replaces the stored one, so the ids ignored earlier have to be merged in.
  setValidation(label, { ignored: [...new Set([...ignoredIn(store.doc), ...ids])] });
  store.activeIssue = ids.has(store.activeIssue ?? '') ? null : store.activeIssue;
  store.set(
    'issues',
    store.issues.filter(({ id }) => !ids.has(id)),
  );
}

def('checkDiagram', {
  label: 'Check Diagram',
  icon: 'checkCheck',
  run: () => {
    const { doc } = store;
    const sets = activeRuleSets(doc);
    const issues = doc.pages.filter(isForeground).flatMap(page => validatePage(doc, page, sets));
    store.set('issues', issues);
    store.setPane('issues', true);
    const { length } = issues;
    store.showToast(length ? `Found ${length} issue${length > 1 ? 's' : ''}.` : 'No issues found.');
  },
});

def('ignoreIssue', {
  label: 'Ignore This Issue',
  icon: 'eyeOff',
  enabled: () => store.issues.some(({ id }) => id === store.activeIssue),
  // Without an argument the active issue is meant; the type check drops the null of no active
  // issue.
  run: (id: unknown = store.activeIssue) => {
    if (typeof id === 'string') ignore('Ignore Issue', new Set([id]));
  },
});

def('ignoreRule', {
  label: 'Ignore This Rule',
  needs: 'argument',
  run: (rule?: string) =>
    ignore('Ignore Rule', new Set(store.issues.filter(issue => issue.rule === rule).map(({ id }) => id))),
});

def('clearIgnored', {
  label: 'Clear Ignored Issues',
  enabled: () => ignoredIn(store.doc).length > 0,
  run: () => setValidation('Clear Ignored Issues', { ignored: [] }),
});

def('toggleRuleSet', {
  label: 'Rules to Check',
  needs: 'choice',
  run: (set?: string) => {
    // An unknown or missing id must not get into the document. Past this line `set` is certain to
    // be given.
    if (!RULE_SETS.some(({ id }) => id === set)) return;
    const now = activeRuleSets(store.doc);
    setValidation('Rules to Check', { ruleSets: now.includes(set!) ? now.filter(id => id !== set) : [...now, set!] });
  },
});

def('validationRules', {
  label: 'Rules...',
  tip: 'Choose which rule sets and which single rules Check Diagram uses.',
  run: (chosen?: unknown) => {
    if (!isRecord(chosen)) return store.openDialog('validationRules');
    // The two lists fall back differently: without rule sets the active ones stay, without
    // disabled rules every rule is on again.
    setValidation('Rules to Check', {
      ruleSets: known(chosen.ruleSets, RULE_SETS) ?? [...activeRuleSets(store.doc)],
      disabled: known(chosen.disabled, VALIDATION_RULES) ?? [],
    });
  },
});

/** What another drawing is checked for. */
function rulesOf(doc: Doc): ValidationSettings {
  // An empty list, or one with no known id, counts as none here and gives way to the defaults of
  // that drawing. Its ignored issues aren't taken over, as their ids belong to its own pages.
  const ruleSets = known(doc.validation?.ruleSets, RULE_SETS);
  return {
    ruleSets: ruleSets?.length ? ruleSets : defaultRuleSets(doc),
    disabled: known(doc.validation?.disabled, VALIDATION_RULES) ?? [],
  };
}

def('importRules', {
  label: 'Import Rules From...',
  tip: 'Use the rule sets and rules of another drawing.',
  run: async () => {
    const path = await bridge?.openDialog({
      title: 'Import Rules From',
      filters: [{ name: 'Drawings', extensions: ['orvandel', 'vsdx', 'vsdm', 'vdx', 'vsd'] }],
    });
    if (!path) return;
    try {
      const { doc } = await readDrawing(await readUserFile(path), path);
      // Reached only once the file has been read, so a failed read leaves the settings as they
      // were.
      setValidation('Import Rules', rulesOf(doc));
      store.showToast(`Now checking with the rules from ${base(path)}.`);
    } catch (error) {
      store.showToast(`Couldn't read the rules: ${reasonOf(error)}`, 'error');
    }
  },
});
