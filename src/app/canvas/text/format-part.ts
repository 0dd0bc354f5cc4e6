import { slots } from '../../core/slots.ts';
import { type TextPart, withFormat } from '../../core/store/text-part.ts';
import type { CharStyle } from '../../core/types/index.ts';
import { showText } from './content.ts';
import { currentEdit, editedText, textChanged } from './editor-state.ts';
import { returnToEditor, selectedRange } from './selection.ts';
import { caretPlaceOf, nodeAtCaret } from './text-position.ts';

/** What is selected in the edited text; nothing at a caret. */
function selectedText(): TextPart | undefined {
  const edit = currentEdit();
  const range = selectedRange();
  if (!edit || !range || range.collapsed) return undefined;
  return {
    text: editedText(edit),
    from: caretPlaceOf(edit.element, range.startContainer, range.startOffset),
    to: caretPlaceOf(edit.element, range.endContainer, range.endOffset),
  };
}

/**
 * Gives the selected part of the edited text some values of a character format, also those that the web engine has no
 * command for; false when nothing is selected.
 */
function formatSelectedText(values: CharStyle): boolean {
  const edit = currentEdit();
  const part = selectedText();
  if (!edit || !part) return false;
  returnToEditor();
  showText(edit.element, withFormat(part, values), edit.context);
  const [[anchor, start], [focus, end]] = [nodeAtCaret(edit.element, part.from), nodeAtCaret(edit.element, part.to)];
  getSelection()?.setBaseAndExtent(anchor, start, focus, end);
  textChanged(edit);
  return true;
}

slots.selectedText = selectedText;
slots.formatSelectedText = formatSelectedText;
