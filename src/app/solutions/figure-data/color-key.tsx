/*
 * Lets the user rename and recolor one entry of a color key. A double-click is turned from screen
 * coordinates into the index of an entry, which opens a dialog for that entry; OK passes the
 * edited copy to setKeyEntry, which writes it to the document as one step.
 */
import { useState } from 'preact/hooks';
import { lastDblClickAt } from '../../canvas/menus/double-click.ts';
import { isEqual } from '../../core/equal.ts';
import { intoBox } from '../../core/model/frame.ts';
import { dblClickHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { ColorRef, Shape } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { HEADER, KEY_ENTRIES, keyRowsOf } from '../../generators/keys.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';

/**
 * Goes by the geometry that the shape ends up with, as geomOf finds it, and not by its name.
 */
const isColorKey = (shape: Shape): boolean => {
  const geom = geomOf(store.doc, shape);
  return geom.t === 'gen' && geom.g === 'colorKey';
};

/** Gives an entry of a colour key another name or colour. */
export function setKeyEntry(id: string, at: number, entry: { label: string; color: ColorRef }): void {
  const shape = store.docPage.shapes[id];
  if (!shape) return;
  const rows = keyRowsOf(shape);
  // An index outside the list or an unchanged entry ends here, so that OK without an edit adds no
  // step to undo.
  if (!rows[at] || isEqual(rows[at], entry)) return;
  // The entries are kept in one text, with this sign between them.
  const next = rows.with(at, { ...entry, label: entry.label.replaceAll('|', '/').trim() });
  store.exec('Color Key', (_, page) => {
    const draft = page.shapes[id]!;
    // All rows are stored, not just the edited one.
    draft.sol = { ...shape.sol, keyRows: next };
    const field = draft.data?.find(({ key }) => key === KEY_ENTRIES);
    // The shape's data field repeats the names, so it must follow: 'Paid' and 'Due / late' become
    // 'Paid|Due / late'. A '|' left inside a name would read as two entries.
    if (field) field.value = next.map(({ label }) => label).join('|');
  });
}

function KeyEntry({ id = '', at = 0 }: { id?: string; at?: number }) {
  // Works on a copy until OK. The shape and the entry must exist, which the double-click below
  // checks before it opens the dialog.
  const [entry, setEntry] = useState(() => keyRowsOf(store.docPage.shapes[id]!)[at]!);
  return (
    <Dialog title="Color Key Entry" width={320} onOk={() => setKeyEntry(id, at, entry)}>
      <FormRow label="Name">
        <TextField
          value={entry.label}
          onChange={label => setEntry({ ...entry, label })}
          width="100%"
          testid="key-name"
        />
      </FormRow>
      <FormRow label="Color">
        <ColorButton
          value={entry.color}
          onPick={color => color && setEntry({ ...entry, color })}
          title="Color"
          testid="key-color"
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('colorKeyEntry', KeyEntry);

/** A double-click on an entry edits it; one on the title types there. */
dblClickHooks.add(shape => {
  if (!isColorKey(shape)) return undefined;
  // The click is in window coordinates, so the corner of the canvas is taken off before toPage.
  const { left, top } = document.querySelector('.canvas')!.getBoundingClientRect();
  const { y } = intoBox(store.docPage, shape, toPage({ x: lastDblClickAt.x - left, y: lastDblClickAt.y - top }));
  const rows = keyRowsOf(shape);
  // Divides the height below the header evenly. With 4 entries and a click 60% of the way down,
  // 0.6 * 4 = 2.4 gives index 2, the third entry.
  const at = Math.floor(((y - HEADER) / (shape.h - HEADER)) * rows.length);
  // A click on the header gives a negative index and finds no row, so the double-click is left to
  // others.
  if (!rows[at]) return undefined;
  store.select([shape.id]);
  store.openDialog('colorKeyEntry', { id: shape.id, at });
  return true;
});
