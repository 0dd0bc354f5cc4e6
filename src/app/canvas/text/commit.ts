import { isEqual } from '../../core/equal.ts';
import { emptyText } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { currentEdit, editedText, setEdit } from './editor-state.ts';

/** Ends the editing of a text in place and keeps the text, as one step when it has changed. */
export function commitTextEdit(): void {
  const edit = currentEdit();
  const shape = edit && store.docPage.shapes[edit.shapeId];
  setEdit(null);
  store.editing = null;
  store.emit();
  if (!edit || !shape) return;

  const text = editedText(edit);
  if (isEqual(text, edit.opened ?? shape.text ?? emptyText())) return;
  const isEmpty = text.paras.every(({ runs }) => runs.length === 0);
  const { id, kind, master, beh } = shape;
  store.exec('Edit Text', (_, page) => {
    if (isEmpty && beh?.isTextBox && !master) deleteShapes(page, [id], { connectors: false });
    const edited = page.shapes[id];
    if (!edited) return;
    if (isEmpty && kind === 'line') delete edited.text;
    else edited.text = text;
  });
}

slots.commitTextEdit = commitTextEdit;
