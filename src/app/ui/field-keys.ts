import { slots } from '../core/slots.ts';

/** Whether a key means the window wherever the focus is: it leads to the ribbon or another region, saves or prints. */
function isForWindow({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if (key === 'F6' || key === 'F12' || key === 'Alt') return true;
  if (key.length !== 1) return false;
  return altKey ? !ctrlKey : (ctrlKey || metaKey) && /[sp]/i.test(key);
}

/**
 * The key handler of text and number fields: keeps keys from the window's shortcuts and the canvas. Escape, and Enter
 * outside a text area, pass on to the dialog or pane that holds the field.
 */
export function fieldKeyGuard(event: KeyboardEvent): void {
  if (event.key === 'Escape' || isForWindow(event)) return;
  if (event.key === 'Enter' && !(event.target instanceof HTMLTextAreaElement)) return;
  event.stopPropagation();
}

/** Leaves a box whose value was entered, for the dialog around it, the text that is edited or the drawing. */
export function leaveField(field: HTMLElement): void {
  if (document.activeElement !== field) return;
  const dialog = field.closest<HTMLElement>('.dialog');
  const canvas = document.querySelector<HTMLElement>('.canvas');
  if (dialog) dialog.focus();
  else if (slots.textEditor?.()) slots.returnToEditor?.();
  else if (canvas) canvas.focus({ preventScroll: true });
  else field.blur();
}

/**
 * The key handler of boxes that read what was typed only when the user has finished: Enter enters it and leaves the box,
 * Escape takes it back. An Escape with nothing to take back leaves the box too, or is for the dialog around.
 */
export function entryKeys(event: KeyboardEvent, shown: string, enter: (field: HTMLInputElement) => void): void {
  if (isForWindow(event)) return;
  const field = event.currentTarget as HTMLInputElement;
  if (event.key === 'Escape' && field.value === shown) {
    if (field.closest('.dialog')) return;
    // Once it is left, the key would be for the drawing.
    event.stopPropagation();
    leaveField(field);
    return;
  }
  event.stopPropagation();
  if (event.isComposing) return;
  if (event.key === 'Escape') field.value = shown;
  else if (event.key === 'Enter') {
    event.preventDefault();
    enter(field);
    leaveField(field);
  }
}
