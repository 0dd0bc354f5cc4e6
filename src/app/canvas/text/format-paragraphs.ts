import { withFields } from '../../core/fields.ts';
import { slots } from '../../core/slots.ts';
import { noList } from '../../core/text/list-para.ts';
import type { ParaStyle } from '../../core/types/index.ts';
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

/** Takes the item of a list out of it when the caret stands at its start, and nothing is selected; gives whether it did. */
export function leaveList({ onlyEmpty = false } = {}): boolean {
  const edit = currentEdit();
  const { anchorNode, anchorOffset = 0, isCollapsed } = getSelection() ?? {};
  if (!edit || !anchorNode || !isCollapsed || !edit.element.contains(anchorNode)) return false;
  const [index, characters] = caretPlaceOf(edit.element, anchorNode, anchorOffset);
  const block = edit.element.children[index] as HTMLElement | undefined;
  const own = block && edit.context.originals.para(block);
  const para = { ...edit.context.para, ...own };
  if (!block || characters > 0 || (onlyEmpty && block.textContent) || !para.bullet) return false;
  edit.context.originals.markPara(block, withFields(own ?? {}, noList(para)));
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

slots.formatEditorParas = formatEditorParas;
slots.caretPara = caretPara;
