import { isEqual } from '../../core/equal.ts';
import { saysGivenWord } from '../../core/masters/given-word.ts';
import { pageOf } from '../../core/model/page-of.ts';
import { emptyText, plainTextOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { cellTexts } from '../../core/registries/rules.ts';
import { slots } from '../../core/slots.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { noteStep } from '../../ui/commands.ts';
import { currentEdit, editedText, setEdit } from './editor-state.ts';

/** The words that, typed on a shape as a whole, give it the text that it has; its cells are parted by "|". */
const wordsOf = (shape: Shape, cell?: number): string =>
  cell === undefined
    ? plainTextOf(shape)
    : (shapeGeometry(store.doc, shape).extra?.items ?? []).map(({ text }) => text).join('|');

function noteTyped(shape: Shape, cell?: number): void {
  const key = cell === undefined ? undefined : shapeGeometry(store.doc, shape).extra?.items[cell]?.field;
  const value = shape.data?.find(field => field.key === key)?.value;
  if (value === undefined) noteStep('setShapeText', wordsOf(shape, cell));
  else noteStep('setCellFormula', { cell: `Prop.${key}`, formula: `"${value.replaceAll('"', '""')}"` });
}

/**
 * The edit of the page that enters the text as it stands in the editor; nothing when that hasn't changed. A text box that
 * is left empty goes, unless its typing goes on or it came so with the drawing.
 */
function textChange(goesOn = false): Recipe | undefined {
  const edit = currentEdit();
  const shape = edit && store.docPage.shapes[edit.shapeId];
  if (!edit || !shape) return undefined;
  const text = editedText(edit);
  const { id, kind, master, beh } = shape;
  const isEmpty = text.paras.every(({ runs }) => runs.length === 0);
  const isSame = isEqual(text, edit.opened ?? shape.text ?? emptyText());
  const isOld = () => store.undoStack.every(({ doc }) => doc.pages.some(page => Object.hasOwn(page.shapes, id)));
  if (isEmpty && beh?.isTextBox && !master && !goesOn && !(isSame && isOld())) {
    return (_, page) => void deleteShapes(page, [id], { connectors: false });
  }
  if (isSame) return undefined;
  const { cell } = edit;
  if (cell !== undefined) {
    return (_, page) => {
      const edited = page.shapes[id];
      if (edited) cellTexts(shape)?.write(edited, cell, plainTextOf({ text }));
    };
  }
  return (_, page) => {
    const edited = page.shapes[id];
    if (!edited) return;
    if (isEmpty && kind === 'line') delete edited.text;
    else edited.text = text;
  };
}

/** Remembers of shapes in which somebody has typed just the word of their master that it is their own. */
export function keepTyped(ids: readonly string[]): void {
  const { doc, docPage, undoStack } = store;
  const own = ids.filter(id => {
    const shape = docPage.shapes[id];
    return shape && !shape.ownText && saysGivenWord(doc, docPage, shape);
  });
  if (own.length === 0) return;
  const mark: Recipe = (_, page) => {
    for (const id of own) page.shapes[id]!.ownText = true;
  };
  // Nothing on the page looks otherwise, so it is no step to undo.
  store.exec('Edit Text', mark, { ofItself: true, cause: undoStack.at(-1) });
}

/** Ends the editing of a text in place and keeps the text, as one step when it has changed. */
export function commitTextEdit({ goesOn = false } = {}): void {
  const { editing } = store;
  const typed = currentEdit()?.isTyped && editing && editing.cell === undefined ? [editing.id] : [];
  const change = textChange(goesOn);
  setEdit(null);
  store.editing = null;
  store.emit();
  if (change) store.exec('Edit Text', change);
  keepTyped(typed);
  if (!change) return;
  const shape = editing && store.docPage.shapes[editing.id];
  if (shape && store.sel.join() === shape.id) noteTyped(shape, editing.cell);
  // A box that was made for nothing leaves no steps behind.
  if (editing && !store.docPage.shapes[editing.id]) store.forgetShape(editing.id);
}

slots.commitTextEdit = () => commitTextEdit();
slots.withEditedText = doc => {
  const change = textChange();
  return change ? update(doc, draft => change(draft, pageOf(draft, store.pageId))) : doc;
};
