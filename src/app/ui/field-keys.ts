import { slots } from '../core/slots.ts';
import { run } from './commands.ts';
import { viewAround } from './field-problem.ts';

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

/** What a key does that takes changes back, or makes them again. */
function historyCommand({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): 'undo' | 'redo' | undefined {
  if (altKey || !(ctrlKey || metaKey)) return undefined;
  if (/^z$/i.test(key)) return shiftKey ? 'redo' : 'undo';
  return /^y$/i.test(key) ? 'redo' : undefined;
}

/** Leaves a box whose value was entered, for the view around it, the text that is edited or the drawing. */
export function leaveField(field: HTMLElement): void {
  if (document.activeElement !== field) return;
  const view = viewAround(field);
  const canvas = document.querySelector<HTMLElement>('.canvas');
  if (view) view.focus();
  else if (slots.textEditor?.()) slots.returnToEditor?.();
  else if (canvas) canvas.focus({ preventScroll: true });
  else field.blur();
}

/**
 * The key handler of boxes that read what was typed only when the user has finished: Enter enters it and leaves the box,
 * Escape takes it back, or leaves the box when there is nothing to take back. In a dialog and the File view both keys then
 * do what they do from every other field.
 */
export function entryKeys(event: KeyboardEvent, shown: string, enter: (field: HTMLInputElement) => void): void {
  if (isForWindow(event)) return;
  const field = event.currentTarget as HTMLInputElement;
  const inView = viewAround(field) !== null;
  const ends = (event.key === 'Escape' || event.key === 'Enter') && !event.isComposing;
  // Once the box is left, the key would be for the drawing.
  if (!ends || !inView) event.stopPropagation();
  // Where nothing was typed, the drawing has the last change.
  const history = historyCommand(event);
  if (history && !inView && field.value === shown && !slots.textEditor?.()) {
    event.preventDefault();
    run(history);
  }
  if (!ends) return;
  if (event.key === 'Enter') {
    event.preventDefault();
    enter(field);
    leaveField(field);
  } else if (field.value !== shown) field.value = shown;
  else if (!inView) leaveField(field);
}
