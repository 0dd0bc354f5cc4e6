/*
 * Edits AutoCorrect and the spelling flags. The spelling switches are settings of their own, while
 * the AutoCorrect options sit in one nested record that `change` rebuilds for each edit. The
 * replacements exist twice, as the text being typed and as the list read from it.
 */
import { useState } from 'preact/hooks';
import { type AutoCorrectSettings, autoCorrectOptions } from '../../canvas/text/auto-correct.ts';
import { openDialogOver } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, GroupBox } from '../../ui/form-controls.tsx';
import { Switch } from './controls.tsx';
import type { OptionsPage } from './page.ts';
import { readReplacements, replacementLines } from './replacements.ts';

/**
 * The names serve as keys of the AutoCorrect options as well as for the test ids; `as const` keeps
 * them literal, so a name that is no such key fails to compile.
 */
const CORRECTIONS = [
  ['twoCaps', 'Correct TWo INitial CApitals'],
  ['sentences', 'Capitalize first letter of sentences'],
  ['quotes', 'Replace "straight quotes" with “smart quotes”'],
  ['replace', 'Replace text as you type'],
] as const;

export function Proofing(page: OptionsPage) {
  const { settings, set } = page;
  const autoCorrect = autoCorrectOptions(settings);
  // The text is made from the list once, when the page appears. Making it anew after each key
  // would delete a line such as "teh", which gives no entry until its arrow is typed.
  const [lines, setLines] = useState(() => replacementLines(autoCorrect.list));
  // `set` replaces the nested record as a whole, so the other options must be copied along or they
  // would be lost.
  const change = (part: Partial<AutoCorrectSettings>) => set({ autoCorrect: { ...autoCorrect, ...part } });
  return (
    <>
      <GroupBox title="AutoCorrect">
        {CORRECTIONS.map(([name, label]) => (
          <Checkbox
            key={name}
            label={label}
            checked={autoCorrect[name]}
            onChange={value => change({ [name]: value })}
            testid={`option-${name}`}
          />
        ))}
        <TextField
          multiline
          rows={6}
          label="Replacements"
          value={lines}
          onChange={text => {
            setLines(text);
            // Lines that can't be read are left out of the list but stay in the field: "teh =>
            // the" above a bare "abc" gives one entry.
            change({ list: readReplacements(text) });
          }}
          testid="option-replacements"
        />
        <p class="muted">One entry per line: what you type =&gt; what replaces it.</p>
      </GroupBox>
      <GroupBox title="When correcting spelling">
        <Switch {...page} name="spelling" label="Check spelling as you type" />
        <Switch {...page} name="spellUpper" label="Ignore words in UPPERCASE" />
        <Switch {...page} name="spellNumbers" label="Ignore words that contain numbers" />
        <Switch {...page} name="spellInternet" label="Ignore Internet and file addresses" />
        <Switch {...page} name="spellRepeated" label="Flag repeated words" />
        <Switch {...page} name="spellKjv" label="Include the words of the King James Bible" />
        <div>
          <button type="button" class="button" onClick={() => openDialogOver('customDictionary')}>
            Custom Dictionary...
          </button>
        </div>
      </GroupBox>
    </>
  );
}
