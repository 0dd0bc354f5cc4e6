import { plainTextOf } from '../../core/model/rich-text.ts';
import { slots } from '../../core/slots.ts';
import type { DialogState, EditingState } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { commitTextEdit } from './commit.ts';
import { currentEdit } from './editor-state.ts';
import { returnToEditor, selectedRange } from './selection.ts';
import { caretPlaceOf } from './text-position.ts';

/** A text that the user didn't finish: something else changed the drawing, or a dialog came up. */
interface PausedText extends Pick<EditingState, 'id' | 'cell' | 'selection' | 'since'> {
  pageId: string;
  words: string;
}

let paused: PausedText | undefined;

/** Enters the text that is being edited into the drawing, to go on with it when the drawing has the keys again. */
function pauseTextEdit({ goesOn = false } = {}): void {
  const edit = currentEdit();
  if (!edit) return;
  const { element, shapeId: id, cell } = edit;
  const range = selectedRange();
  const selection = range && {
    selection: [
      caretPlaceOf(element, range.startContainer, range.startOffset),
      caretPlaceOf(element, range.endContainer, range.endOffset),
    ] as const,
  };
  const { pageId, editing, undoStack } = store;
  const since = editing?.since ?? undoStack.length;
  commitTextEdit({ goesOn });
  const words = plainTextOf(store.docPage.shapes[id]);
  paused = { id, cell, ...selection, since, pageId, words };
}

/** The user is done with the text that was left. */
function forgetPaused(): void {
  paused = undefined;
}

/**
 * Opens the text that was left, unless the user is elsewhere: then later, or never when something else is selected. A
 * dialog that works on the text, and was `over` it before, doesn't count. What was `typed` meanwhile goes in at the caret.
 */
export function resumeTextEdit(over: DialogState | null = null, typed?: string): void {
  const left = paused;
  if (!left) return;
  const { id, cell, selection, since, pageId, words } = left;
  const { sel, dialog, menu, backstage, presentation, editing, editComment } = store;
  const isThere = !editing && pageId === store.pageId && sel.length === 1 && sel[0] === id;
  const isCovered = (dialog && dialog !== over) || menu || backstage || presentation || editComment;
  if (isThere && isCovered) return;
  forgetPaused();
  if (!isThere) return;
  const isSame = selection && plainTextOf(store.primary) === words;
  const place = isSame ? { selection } : { select: 'end' as const };
  store.set('editing', { id, ...(cell !== undefined && { cell }), ...place, initial: typed, since });
}

/** Does something to the drawing for which the text must be entered, and goes on with the text then. */
function outsideTextEdit(work: () => void): void {
  const edit = currentEdit();
  if (!edit) return;
  const { dialog } = store;
  returnToEditor();
  pauseTextEdit({ goesOn: true });
  store.select([edit.shapeId]);
  work();
  resumeTextEdit(dialog);
}

/** The parts of the canvas that answer presses themselves, as its scrollbars do, are no part of the drawing. */
const isOnDrawing = (target: Element) => Boolean(target.closest('.canvas')) && !target.closest('[data-own-pointer]');

/**
 * Only what the user does on the drawing ends the typing there. Whatever is pressed around it, the keys are for the text
 * again as soon as they would be for its shape.
 */
export function keepTyping(): () => void {
  const onPress = ({ target, button }: PointerEvent) => {
    if (!(target instanceof Element) || !isOnDrawing(target)) return;
    forgetPaused();
    // The other buttons may only move the view: the tools end the text if not.
    if (button === 2) commitTextEdit();
  };
  const onFocus = () =>
    // The focus may only pass through on its way to a dialog or a field.
    setTimeout(() => {
      if (!document.activeElement?.matches('.canvas, .input-method')) return;
      if (currentEdit()) returnToEditor();
      else resumeTextEdit();
    });
  addEventListener('pointerdown', onPress, true);
  addEventListener('focusin', onFocus);
  return () => {
    removeEventListener('pointerdown', onPress, true);
    removeEventListener('focusin', onFocus);
  };
}

slots.pauseTextEdit = () => pauseTextEdit();
slots.outsideTextEdit = outsideTextEdit;
