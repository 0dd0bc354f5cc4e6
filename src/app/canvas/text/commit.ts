import { isEqual } from '../../core/equal.ts';
import { emptyText } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { slots } from '../../core/slots.ts';
import { pageOf, type Recipe, store } from '../../core/store/store.ts';
import { update } from '../../core/update.ts';
import { currentEdit, editedText, setEdit } from './editor-state.ts';

/** The edit of the page that enters the text as it stands in the editor; nothing when that hasn't changed. */
function textChange(): Recipe | undefined {
  const edit = currentEdit();
  const shape = edit && store.docPage.shapes[edit.shapeId];
  if (!edit || !shape) return undefined;
  const text = editedText(edit);
  if (isEqual(text, edit.opened ?? shape.text ?? emptyText())) return undefined;
  const isEmpty = text.paras.every(({ runs }) => runs.length === 0);
  const { id, kind, master, beh } = shape;
  return (_, page) => {
    if (isEmpty && beh?.isTextBox && !master) deleteShapes(page, [id], { connectors: false });
    const edited = page.shapes[id];
    if (!edited) return;
    if (isEmpty && kind === 'line') delete edited.text;
    else edited.text = text;
  };
}

/** Ends the editing of a text in place and keeps the text, as one step when it has changed. */
export function commitTextEdit(): void {
  const change = textChange();
  setEdit(null);
  store.editing = null;
  store.emit();
  if (change) store.exec('Edit Text', change);
}

slots.commitTextEdit = commitTextEdit;
slots.withEditedText = doc => {
  const change = textChange();
  return change ? update(doc, draft => change(draft, pageOf(draft, store.pageId))) : doc;
};
