/*
 * Edits one macro as text and hands the parsed result to the parent through onSave; it stores
 * nothing in the drawing itself. The fields start from the props and then live in local state, so
 * a refused save keeps what was typed.
 */
import { useState } from 'preact/hooks';
import type { Macro } from '../../core/types/index.ts';
import { parseMacro } from '../../shell/macros/macro-text.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { BAD_NAME, mayTakeName, validMacroName } from './macro-name.ts';

interface MacroEditorProps {
  name: string;
  desc: string;
  /** One step a line. */
  text: string;
  /** The name of the macro that is being edited; nothing for a new one. */
  replaces?: string;
  onSave: (macro: Macro) => void;
}

export function MacroEditor(props: MacroEditorProps) {
  const [title] = useState(`Edit Macro: ${props.name}`);
  const [name, setName] = useState(props.name);
  const [desc, setDesc] = useState(props.desc);
  const [text, setText] = useState(props.text);
  const [error, setError] = useState('');
  const save = async () => {
    // The default counts only when parseMacro reports no error, so a bad step is shown before a
    // bad name. When both are right this is empty and clears the last message.
    const { steps, error = validMacroName(name.trim()) ? '' : BAD_NAME } = parseMacro(text);
    setError(error);
    // The question comes last, so nobody is asked about a macro that cannot be saved. Passing
    // replaces lets a macro keep its own name unasked.
    if (!error && (await mayTakeName(name.trim(), props.replaces)))
      props.onSave({ name: name.trim(), ...(desc.trim() && { desc: desc.trim() }), steps });
    // The list of macros comes back in its place.
    return false;
  };
  return (
    <Dialog key="editor" title={title} width={560} okLabel="Save" onOk={save}>
      <FormRow label="Name">
        <TextField value={name} onChange={setName} width="100%" />
      </FormRow>
      <FormRow label="Description">
        <TextField value={desc} onChange={setDesc} width="100%" />
      </FormRow>
      <p class="muted">One command per line, followed by its argument as JSON. Lines that start with # are notes.</p>
      <div class="macro-steps">
        <TextField value={text} onChange={setText} width="100%" multiline rows={14} label="Steps" />
      </div>
      {error && (
        <p class="error" role="alert">
          {error}
        </p>
      )}
    </Dialog>
  );
}
