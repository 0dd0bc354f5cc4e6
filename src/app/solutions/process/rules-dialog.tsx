/*
 * Lets the user choose which rule sets and which single rules the diagram check uses. The choices
 * are copied from the document when the dialog mounts and edited as local state, and they leave it
 * only through the `validationRules` command on OK.
 */
import { useState } from 'preact/hooks';
import { isEqual } from '../../core/equal.ts';
import { activeRuleSets, RULE_SETS } from '../../core/process/rule-sets.ts';
import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox } from '../../ui/form-controls.tsx';
import './rules-dialog.css';
import { VALIDATION_RULES } from './rules.ts';

/**
 * Gives a new array rather than changing `ids`, so that the state setters see a new value. It
 * doesn't look for duplicates: a checkbox adds an id only while it is absent.
 */
const withOrWithout = (ids: readonly string[], id: string, isIn: boolean): string[] =>
  isIn ? [...ids, id] : ids.filter(other => other !== id);

function RulesDialog() {
  const [ruleSets, setRuleSets] = useState(() => activeRuleSets(store.doc));
  const [disabled, setDisabled] = useState<readonly string[]>(() => store.doc.validation?.disabled ?? []);
  // Without a setter this stays as it was on the first render, for `ok` to compare with.
  const [before] = useState({ ruleSets, disabled });
  const ok = () => {
    // An OK without changes runs no command.
    if (!isEqual({ ruleSets, disabled }, before)) run('validationRules', { ruleSets, disabled });
  };
  return (
    <Dialog title="Rules" width={500} onOk={ok}>
      <div class="rules-list">
        {RULE_SETS.map(({ id, label }) => {
          // Unchecking a set only greys out its rules; `disabled` keeps their ids, so checking it
          // again brings back the same choice.
          const isUsed = ruleSets.includes(id);
          return (
            <section key={id}>
              <Checkbox
                label={<b>{label}</b>}
                checked={isUsed}
                onChange={checked => setRuleSets(withOrWithout(ruleSets, id, checked))}
              />
              <div>
                {VALIDATION_RULES.filter(({ set }) => set === id).map(rule => (
                  <Checkbox
                    key={rule.id}
                    label={rule.name}
                    checked={!disabled.includes(rule.id)}
                    disabled={!isUsed}
                    onChange={checked => setDisabled(withOrWithout(disabled, rule.id, !checked))}
                  />
                ))}
              </div>
            </section>
          );
        })}
      </div>
      <p>Check Diagram (Process tab) uses the rule sets and rules that are checked.</p>
    </Dialog>
  );
}

registerDialog('validationRules', RulesDialog);
