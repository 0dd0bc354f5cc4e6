import { store } from '../../core/store/store.ts';
import { autoCorrectTyped } from './auto-correct.ts';
import { currentEdit, textChanged } from './editor-state.ts';
import { leaveList } from './format-paragraphs.ts';
import { DRAGGED } from './history.ts';
import { isOwnKey, ownKey } from './keys.ts';
import { paintSelectedText, settleSizes } from './selection.ts';
import { closeLine, coversParagraph, deleteRange, spansParagraphs } from './splice.ts';
import { copyText, deleteSelected, pasteText } from './transfer.ts';

/** Where paragraphs are to become one, that happens here; the web engine types the rest. */
function onBeforeInput(event: InputEvent): void {
  const edit = currentEdit();
  if (!edit || !event.cancelable) return;
  const { inputType, dataTransfer } = event;
  const [range] = event.getTargetRanges();
  if (inputType.startsWith('history')) event.preventDefault();
  else if (inputType === 'insertFromDrop' && dataTransfer && range) {
    event.preventDefault();
    getSelection()?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
    pasteText(dataTransfer, DRAGGED);
  } else {
    edit.history.noteSelection();
    const leaves =
      (inputType === 'insertParagraph' && leaveList({ onlyEmpty: true })) ||
      (inputType === 'deleteContentBackward' && leaveList());
    if (leaves) {
      event.preventDefault();
      return;
    }
    const { children, textContent } = edit.element;
    // The web engine would take paragraphs without text away, and their format with them.
    if (inputType.startsWith('delete') && children.length === 1 && !textContent) event.preventDefault();
    if (!range || !(spansParagraphs(edit.element, range) || coversParagraph(edit.element, range))) return;
    deleteRange(edit.element, range);
    if (!inputType.startsWith('delete')) return;
    event.preventDefault();
    textChanged(edit, inputType);
  }
}

function onInput(event: InputEvent): void {
  const edit = currentEdit();
  if (!edit) return;
  edit.isComposing = event.isComposing;
  settleSizes();
  if (event.isComposing) {
    edit.isTyped = true;
    edit.settle?.();
    return;
  }
  // The web engine begins a paragraph with one where a field follows.
  if (event.inputType === 'insertParagraph') for (const block of edit.element.children) closeLine(block);
  textChanged(edit, event.inputType);
  if (event.inputType === 'insertText' && event.data) autoCorrectTyped(edit.element);
}

function onCompositionEnd(): void {
  const edit = currentEdit();
  if (!edit) return;
  edit.isComposing = false;
  textChanged(edit);
}

function onKeyDown(event: KeyboardEvent): void {
  // The letters are for the ribbon.
  if (store.keyTips) return;
  // What is being composed belongs to the input method, its keys included.
  currentEdit()?.history.noteSelection();
  const composes = event.isComposing || event.keyCode === 229;
  if (composes || isOwnKey(event)) event.stopPropagation();
  if (!composes && ownKey(event)) event.preventDefault();
}

const onCopy = (event: ClipboardEvent) => {
  if (event.clipboardData && copyText(event.clipboardData)) event.preventDefault();
};

/** What the editable element does itself, and not the web engine. */
export const editorEvents = {
  onBeforeInput,
  onInput,
  onCompositionEnd,
  onKeyDown,
  onCopy,
  onCut: (event: ClipboardEvent) => {
    onCopy(event);
    if (event.defaultPrevented) deleteSelected();
  },
  onPaste: (event: ClipboardEvent) => {
    event.preventDefault();
    if (event.clipboardData) pasteText(event.clipboardData);
  },
  onDragStart: (event: DragEvent) => {
    if (event.dataTransfer) copyText(event.dataTransfer);
  },
  onPointerDown: (event: PointerEvent) => event.stopPropagation(),
  onPointerUp: () => setTimeout(paintSelectedText),
};
