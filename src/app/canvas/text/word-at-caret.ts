import { currentEdit } from './editor-state.ts';
import { returnToEditor } from './selection.ts';
import { caretPlaceOf, nodeAtCaret } from './text-position.ts';

const WORD = /[\p{L}\p{M}\p{N}]+(?:['’-][\p{L}\p{M}\p{N}]+)*/gu;

/**
 * Selects the word at the caret of the edited text, or of a selection what isn't blank at its ends, and gives it; "" when
 * there is none.
 */
export function selectWord(): string {
  const range = returnToEditor();
  const edit = currentEdit();
  if (!edit || !range) return '';
  const editor = edit.element;
  const [para, start] = caretPlaceOf(editor, range.startContainer, range.startOffset);
  const [lastPara, end] = caretPlaceOf(editor, range.endContainer, range.endOffset);
  if (para !== lastPara) return range.toString().trim();
  const text = editor.children[para]?.textContent ?? '';
  const select = (from: number, to: number) => {
    const selection = getSelection()!;
    selection.setBaseAndExtent(...nodeAtCaret(editor, [para, from]), ...nodeAtCaret(editor, [para, to]));
    // A dialog may take the focus before the window hears of the selection.
    edit.range = selection.getRangeAt(0);
    return text.slice(from, to);
  };
  if (start === end) {
    const word = [...text.matchAll(WORD)].find(({ 0: { length }, index }) => index <= start && start <= index + length);
    return word ? select(word.index, word.index + word[0].length) : '';
  }
  const selected = text.slice(start, end);
  const word = selected.trim();
  const before = selected.length - selected.trimStart().length;
  return word && select(start + before, start + before + word.length);
}
