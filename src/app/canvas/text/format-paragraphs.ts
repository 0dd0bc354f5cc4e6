import { withFields } from '../../core/fields.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { ParaStyle } from '../../core/types/index.ts';
import { commitTextEdit } from './commit.ts';
import { currentEdit, textChanged } from './editor-state.ts';
import { returnToEditor } from './selection.ts';
import { caretPlaceOf } from './text-position.ts';

/**
 * Formats the paragraphs that the selection touches. A text that is selected whole is left to its shape, as is one of a
 * single paragraph: false.
 */
function formatEditorParas(change: (para: ParaStyle) => ParaStyle): boolean {
  const edit = currentEdit();
  const range = edit && returnToEditor();
  if (!edit || !range) return false;
  const { originals, para } = edit.context;
  const blocks = [...edit.element.children].filter(block => block instanceof HTMLElement);
  const touched = blocks.filter(block => range.intersectsNode(block));
  const [first] = touched;
  if (!first || touched.length === blocks.length) return false;
  const values = change({ ...para, ...originals.para(first) });
  for (const block of touched) originals.markPara(block, withFields(originals.para(block) ?? {}, values));
  textChanged(edit);
  return true;
}

/** The format of the paragraph where the selection begins. */
export function caretPara(): ParaStyle | undefined {
  const edit = currentEdit();
  if (!edit?.range) return undefined;
  const { originals, para } = edit.context;
  const start = edit.range.startContainer;
  const block = [...edit.element.children].find(child => child.contains(start));
  return { ...para, ...(block && originals.para(block)) };
}

/**
 * Ends the edit for as long as the work takes, and opens it again with the same selection, unless the work led the user
 * elsewhere.
 */
function outsideTextEdit(work: () => void): void {
  const edit = currentEdit();
  if (!edit) return;
  const { element, shapeId: id } = edit;
  const range = returnToEditor();
  const selection =
    range &&
    ([
      caretPlaceOf(element, range.startContainer, range.startOffset),
      caretPlaceOf(element, range.endContainer, range.endOffset),
    ] as const);
  commitTextEdit({ goesOn: true });
  store.select([id]);
  const { tool, editComment } = store;
  const words = plainTextOf(store.primary);
  work();
  const { sel, dialog, menu, backstage, editing } = store;
  const isOverText = !dialog || slots.keepsTyping?.(dialog.id);
  const isInComment = store.editComment && store.editComment !== editComment;
  const isElsewhere = !isOverText || menu || backstage || editing || isInComment || store.tool !== tool;
  if (isElsewhere || sel.length !== 1 || sel[0] !== id) return;
  const isSame = selection && plainTextOf(store.primary) === words;
  store.set('editing', { id, ...(isSame ? { selection } : { select: 'end' }) });
}

slots.formatEditorParas = formatEditorParas;
slots.caretPara = caretPara;
slots.outsideTextEdit = outsideTextEdit;
