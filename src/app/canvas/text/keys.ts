/*
 * Sorts the keys that are pressed while a text is edited. One function tells which of them the
 * window's shortcuts must not get; the other acts on those that need more than the web engine
 * does, and gives false to leave the rest to it. An edit must be open when ownKey is called, since
 * currentEdit is used there without a check.
 */
import { keyHooks } from '../../core/registries/canvas.ts';
import { autoCorrectTyped } from './auto-correct.ts';
import { commitTextEdit } from './commit.ts';
import { currentEdit, hasOneLine, stepInText } from './editor-state.ts';
import { formatEditorText } from './selection.ts';
import { deleteSelected, typeText } from './transfer.ts';

/**
 * x, c and v have no case in ownKey, which gives false for them.
 */
const TEXT_KEYS = new Set('biuazyxcv');

/** Whether a key is for the editor alone and not for the window's shortcuts. */
export function isOwnKey({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (key === 'Escape' || key === 'F2' || key === 'Tab') return true;
  const letter = key.toLowerCase();
  if (ctrlKey || metaKey) return !altKey && (shiftKey ? letter === 'z' : TEXT_KEYS.has(letter));
  return !altKey && !/^F\d+$/.test(key);
}

/** Does what the web engine would not do by itself, or not so; gives whether it did. */
export function ownKey(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  if (key === 'Escape' || key === 'F2') {
    commitTextEdit();
    return true;
  }
  if ((key === 'Enter' || key === 'Tab') && hasOneLine()) {
    commitTextEdit();
    // The edit is committed before the hooks run, and they run only up to the first that returns
    // true.
    keyHooks.some(hook => hook(event));
    return true;
  }
  if (key === 'Enter') autoCorrectTyped(currentEdit()!.element, '\n');
  // The text knows no lines but its paragraphs.
  if (key === 'Enter' && shiftKey) {
    deleteSelected();
    return document.execCommand('insertParagraph');
  }
  const command = ctrlKey || metaKey;
  if (key === 'Tab' && !command && !altKey) {
    autoCorrectTyped(currentEdit()!.element, '\t');
    typeText('\t');
    return true;
  }
  if (!command || altKey) return false;
  // Of the letters with Shift only z does something, and steps forth; Ctrl+Shift+B formats
  // nothing.
  if (shiftKey) return key.toLowerCase() === 'z' && stepInText(false);
  switch (key.toLowerCase()) {
    case 'b':
      return formatEditorText('bold');
    case 'i':
      return formatEditorText('italic');
    case 'u':
      return formatEditorText('underline');
    case 'z':
      return stepInText(true);
    case 'y':
      return stepInText(false);
    case 'a':
      getSelection()?.selectAllChildren(currentEdit()!.element);
      return true;
  }
  return false;
}
