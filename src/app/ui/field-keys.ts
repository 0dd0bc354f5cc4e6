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
 * Escape takes it back, or leaves the box when there is nothing to take back. In a dialog both keys then do what they do
 * from every other field.
 */
export function entryKeys(event: KeyboardEvent, shown: string, enter: (field: HTMLInputElement) => void): void {
  if (isForWindow(event)) return;
  const field = event.currentTarget as HTMLInputElement;
  const inDialog = field.closest('.dialog') !== null;
  const ends = (event.key === 'Escape' || event.key === 'Enter') && !event.isComposing;
  // Once the box is left, the key would be for the drawing.
  if (!ends || !inDialog) event.stopPropagation();
  if (!ends) return;
  if (event.key === 'Enter') {
    event.preventDefault();
    enter(field);
    leaveField(field);
  } else if (field.value !== shown) field.value = shown;
  else if (!inDialog) leaveField(field);
}
