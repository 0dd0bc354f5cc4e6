/*
 * Edits the name and data texts of the primary shape in local state, and writes them in one
 * `store.exec` on OK. The shape is kept from the first render, so a later change of selection
 * doesn't redirect the edit.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { TextField } from '../fields.tsx';
import { FormRow } from '../form-controls.tsx';

const FIELDS = [
  ['Data1', 'Data 1'],
  ['Data2', 'Data 2'],
  ['Data3', 'Data 3'],
] as const;

function ShapeName() {
  const [shape] = useState(store.primary);
  const [name, setName] = useState(shape?.name ?? '');
  const [user, setUser] = useState<Record<string, string>>(shape?.user ?? {});
  // Stands after the hooks, which have to run in the same order on every render.
  if (!shape) return null;
  const ok = () => {
    store.exec('Shape Name', (_, page) => {
      const target = page.shapes[shape.id];
      if (!target) return;
      // A blank name leaves the old one; " Pump " is stored as "Pump".
      if (name.trim() && target.name !== name.trim()) target.name = name.trim();
      for (const [key] of FIELDS) {
        const text = user[key] ?? '';
        // A missing entry counts as empty, so an untouched field creates neither `user` nor a
        // blank key.
        if ((target.user?.[key] ?? '') === text) continue;
        target.user ??= {};
        target.user[key] = text;
      }
    });
  };
  return (
    <Dialog title="Shape Name" width={420} onOk={ok}>
      <FormRow label="Name">
        <TextField value={name} onChange={setName} width="100%" autofocus />
      </FormRow>
      {FIELDS.map(([key, label]) => (
        <FormRow key={key} label={label}>
          <TextField value={user[key] ?? ''} onChange={text => setUser({ ...user, [key]: text })} width="100%" />
        </FormRow>
      ))}
      <p class="muted shape-id">
        ID: {shape.id.replace(/^s/, '')}
        {shape.master && ` · Master: ${shape.master}`}
      </p>
    </Dialog>
  );
}

registerDialog('shapeName', ShapeName);
