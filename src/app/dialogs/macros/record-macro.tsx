/*
 * Asks for a name and a description and starts a recording under them. The form of the name is
 * checked first, then whether it would replace a macro of the drawing; only when both pass does
 * the recording start.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { startRecording } from '../../shell/macros/recorder.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { BAD_NAME, mayTakeName, newMacroName, validMacroName } from './macro-name.ts';

const NOTE =
  'Commands you choose from the ribbon, shapes you drop and drags you make are recorded. Dialog boxes record the command ' +
  'they run when you click OK, where there is one.';

function RecordMacro() {
  // Given as a function, so the free name is worked out once and not on each render. With Macro1
  // and Macro2 taken it offers Macro3.
  const [name, setName] = useState(() => newMacroName(store.doc.macros));
  const [desc, setDesc] = useState('');
  const [error, setError] = useState('');
  const ok = async () => {
    const isValid = validMacroName(name.trim());
    setError(isValid ? '' : BAD_NAME);
    // Returning false keeps the dialog open with what was typed. No own name is passed, so any
    // namesake leads to the question.
    if (!isValid || !(await mayTakeName(name.trim()))) return false;
    startRecording(name.trim(), desc.trim());
  };
  return (
    <Dialog title="Record Macro" width={420} onOk={ok}>
      <FormRow label="Macro name">
        <TextField value={name} onChange={setName} width="100%" />
      </FormRow>
      <FormRow label="Store macro in">This drawing</FormRow>
      <FormRow label="Description">
        <TextField value={desc} onChange={setDesc} width="100%" />
      </FormRow>
      {error && (
        <p class="error" role="alert">
          {error}
        </p>
      )}
      <p class="muted">{NOTE}</p>
    </Dialog>
  );
}

registerDialog('recordMacro', RecordMacro);
