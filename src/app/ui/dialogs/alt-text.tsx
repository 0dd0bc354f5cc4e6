/*
 * Edits the title and description kept as `alt` on the selected shape. Both texts live in local
 * state while the dialog is open, and OK writes them to the document in one step.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { TextField } from '../fields.tsx';
import { FormRow } from '../form-controls.tsx';

function AltText() {
  // Taken at the first render and kept, so a later change of the selection doesn't send the texts
  // to another shape.
  const [shape] = useState(store.primary);
  const [title, setTitle] = useState(shape?.alt?.title ?? '');
  const [desc, setDesc] = useState(shape?.alt?.desc ?? '');
  if (!shape) return null;
  const ok = () => {
    store.exec('Alt Text', (_, page) => {
      const target = page.shapes[shape.id];
      // Leaves before touching the draft, so OK on unchanged texts adds no undo step.
      if (!target || ((target.alt?.title ?? '') === title && (target.alt?.desc ?? '') === desc)) return;
      // Spreading an empty string adds no key: title "A box" without a description gives { title:
      // 'A box' }.
      if (title || desc) target.alt = { ...(title && { title }), ...(desc && { desc }) };
      else delete target.alt;
    });
  };
  return (
    <Dialog title="Alt Text" onOk={ok}>
      <p class="muted">
        Describe the shape for people who use screen readers. Exports to PDF and web pages include this text.
      </p>
      <FormRow label="Title">
        <TextField value={title} onChange={setTitle} width="100%" autofocus />
      </FormRow>
      <FormRow label="Description" wide>
        <TextField value={desc} onChange={setDesc} multiline />
      </FormRow>
    </Dialog>
  );
}

registerDialog('altText', AltText);
