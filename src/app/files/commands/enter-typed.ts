import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';

/**
 * Puts into the drawing what is being typed, on a shape or in a field, before the drawing is written or given up. With
 * `goesOn` the text on the shape stays open, with the caret where it was.
 */
export function enterTyped({ goesOn = false } = {}): void {
  leaveField();
  slots.enterReplies?.();
  if (!store.editing) return;
  if (goesOn) slots.outsideTextEdit?.(() => {});
  else slots.commitTextEdit?.();
}

/** Many fields give what was typed when they are left; one that is still there afterwards gets the focus back. */
function leaveField(): void {
  const field = globalThis.document?.activeElement;
  if (!(field && field instanceof HTMLElement && field.matches('input, textarea'))) return;
  field.blur();
  setTimeout(() => {
    if (document.activeElement === document.body) field.focus({ preventScroll: true });
  });
}
