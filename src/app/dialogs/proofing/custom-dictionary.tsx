/*
 * Shows the user's own words and lets them add or delete some. Each action goes to the speller at
 * once, so the dialog has no OK and closing it undoes nothing. The words are read from the speller
 * on every render; only the typed text and the selection are state here.
 */
import { useEffect, useState } from 'preact/hooks';
import { speller } from '../../speller/speller.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import './proofing.css';
import { useSpeller } from './use-speller.ts';

/** The user's own words. */
function CustomDictionary() {
  useSpeller();
  const [typed, setTyped] = useState('');
  const [selected, select] = useState<string | null>(null);
  const words = speller.customWords();
  useEffect(() => {
    speller.whenReady();
  }, []);
  // Enter gets here even while the Add button is disabled, so blank text is tested again. The
  // field is cleared only when the speller took the word; otherwise the text stays to be
  // corrected.
  const add = async () => {
    if (typed.trim() && (await speller.addWord(typed))) setTyped('');
  };
  // Serves both buttons, with one word or with the whole list. The selection is cleared afterwards
  // because its word may be gone, which also disables Delete.
  const remove = async (gone: readonly string[]) => {
    await speller.removeWords(gone);
    select(null);
  };
  return (
    <Dialog title="Custom Dictionary" width={380} noOk cancelLabel="Close" testid="custom-dictionary">
      <p>Words added here are right in every drawing.</p>
      <FormRow label="Word" wide>
        <div class="field-and-button">
          <TextField value={typed} onChange={setTyped} onEnter={add} width="100%" autofocus testid="new-word" />
          <button type="button" class="button" disabled={!typed.trim()} onClick={add}>
            Add
          </button>
        </div>
      </FormRow>
      <div class="list-and-buttons word-list">
        {words.length > 0 ? (
          <ListBox
            label="Words"
            options={words.map(word => [word, word] as const)}
            value={selected}
            onChange={select}
            height={180}
          />
        ) : (
          <div class="list-box no-words">(no words yet)</div>
        )}
        <div class="button-column">
          <button type="button" class="button" disabled={selected === null} onClick={() => remove([selected!])}>
            Delete
          </button>
          <button type="button" class="button" disabled={words.length === 0} onClick={() => remove(words)}>
            Delete All
          </button>
        </div>
      </div>
    </Dialog>
  );
}

registerDialog('customDictionary', CustomDictionary);
