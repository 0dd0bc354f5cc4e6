/*
 * Lists the macros of the drawing and lets the user run, edit, create or delete them. The list is
 * read from the store, and changes go back through keep as one undo step each; only the selected
 * name and an open draft are local state. While there is a draft, the editor is rendered in place
 * of the list, and a successful save clears the draft to bring the list back.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Macro } from '../../core/types/index.ts';
import { macroText } from '../../shell/macros/macro-text.ts';
import { isNamesake } from '../../shell/macros/recorder.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { MacroEditor } from './macro-editor.tsx';
import { newMacroName } from './macro-name.ts';

const NONE: readonly Macro[] = [];

/**
 * All three lines are notes, so saving the text untouched gives a macro without steps.
 */
const EXAMPLE = '# for example:\n# selectAll\n# bold';

const NOTE =
  'Macros run Orvandel commands only, so a macro in a drawing from someone else cannot run programs or reach your files.';

/**
 * One step gives "Two — 1 step"; with the description Heavy it is "Two — 1 step, Heavy".
 */
function captionOf({ name, desc, steps }: Macro): string {
  const count = `${steps.length} ${steps.length === 1 ? 'step' : 'steps'}`;
  return `${name} — ${count}${desc ? `, ${desc}` : ''}`;
}

/**
 * An empty list is passed as undefined, so that a drawing without macros has no macros property
 * rather than an empty array.
 */
const keep = (macros: readonly Macro[]) =>
  store.execDoc('Macros', doc => applyChange(doc, { macros: macros.length ? macros : undefined }));

/** What is written in the editor; `replaces` is the macro that it was opened on. */
interface Draft {
  name: string;
  desc: string;
  text: string;
  replaces?: string;
}

function Macros() {
  const macros = useStoreValue(({ doc }) => doc.macros) ?? NONE;
  const [chosen, setChosen] = useState(macros[0]?.name);
  const [draft, setDraft] = useState<Draft>();
  // Looked up by name on each render, because the list in the store can change under the dialog.
  // If the chosen name is gone this is undefined, and Run, Edit and Delete are off.
  const current = macros.find(({ name }) => name === chosen);

  if (draft) {
    const save = (macro: Macro) => {
      // Matches the macro the editor was opened on and any namesake of the new name. Renaming One
      // to Two beside an existing two removes both, and the saved macro goes to the end of the
      // list. The editor has already asked about the namesake.
      const isReplaced = ({ name }: Macro) => name === draft.replaces || isNamesake(name, macro.name);
      keep([...macros.filter(other => !isReplaced(other)), macro]);
      setChosen(macro.name);
      setDraft(undefined);
    };
    return <MacroEditor {...draft} onSave={save} />;
  }

  const play = (name: string) => {
    // Closed first, so the steps run with the dialog gone.
    store.closeDialog();
    run('runMacro', name);
  };
  // macroText writes the steps as the lines that the editor parses again on saving. The name goes
  // in twice: once to be edited, once to remember which macro to replace.
  const edit = ({ name, desc = '', steps }: Macro) => setDraft({ name, desc, text: macroText(steps), replaces: name });
  const remove = () => {
    const left = macros.filter(macro => macro !== current);
    keep(left);
    // Moves the selection to the first macro left, so Delete can be pressed again; it is undefined
    // once the list is empty.
    setChosen(left[0]?.name);
  };
  return (
    <Dialog title="Macros" width={460} noOk cancelLabel="Close">
      <FormRow label="Macros in">This drawing</FormRow>
      <div class="list-and-buttons macro-list">
        {macros.length > 0 ? (
          <ListBox
            value={chosen}
            options={macros.map(macro => [macro.name, captionOf(macro)] as const)}
            onChange={setChosen}
            onPick={play}
            height={190}
            label="Macros"
            autofocus
          />
        ) : (
          <p>There are no macros in this drawing. Click Create, or use Record Macro.</p>
        )}
        <div class="button-column">
          <button type="button" class="button primary" disabled={!current} onClick={() => play(current!.name)}>
            Run
          </button>
          <button type="button" class="button" disabled={!current} onClick={() => edit(current!)}>
            Edit
          </button>
          <button
            type="button"
            class="button"
            onClick={() => setDraft({ name: newMacroName(macros), desc: '', text: EXAMPLE })}
          >
            Create
          </button>
          <button type="button" class="button" disabled={!current} onClick={remove}>
            Delete
          </button>
        </div>
      </div>
      <p class="muted">{NOTE}</p>
    </Dialog>
  );
}

registerDialog('macros', Macros);
