import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import { leaveField } from '../ui/field-keys.ts';

const TOOLS = '.title-bar, .ribbon, .page-tabs, .statusbar, .ruler, .scrollbar';
const BUTTONS = '[type="checkbox"], [type="radio"]';
const FIELD = `input:not(${BUTTONS}), textarea, select, [contenteditable]`;

/** Whether a press leaves the focus where it is: on what lies around the page, and while one types anywhere beside it. */
const leavesFocus = (target: Element) =>
  target.closest(TOOLS) || (slots.textEditor?.() && !target.closest('.canvas, [draggable=true]'));

/**
 * A press on a button around the page leaves the focus where it is, so that keys still go to the drawing or its text. Only
 * a field gives it back to these.
 */
export function keepFocus(event: MouseEvent): void {
  const target = event.target as Element;
  if (!leavesFocus(target)) return;
  if (target.matches('input[type="range"]')) {
    // It must have the focus to be dragged.
    addEventListener('pointerup', () => leaveField(target as HTMLElement), { once: true });
  }
  if (target.closest(FIELD)) return;
  event.preventDefault();
  const focus = document.activeElement;
  if (target.closest('button, label') && focus instanceof HTMLElement && focus.matches('input, textarea, select')) {
    leaveField(focus);
  }
}

/** The same for a click on the caption of a check box or an option: the web engine would give that the focus. */
export function keepFocusByCaption(event: MouseEvent): void {
  const target = event.target as Element;
  const control = target.closest('label')?.control;
  if (!control?.matches(BUTTONS) || target === control || !leavesFocus(target)) return;
  event.preventDefault();
  control.click();
}

/** The same for a press on what is switched off, of which the web engine tells nothing else. */
export function keepFocusBesideOff(event: PointerEvent): void {
  if ((event.target as Element).closest(':disabled')) event.preventDefault();
}

/** Gives the keys to the drawing, or to its text that is open, when nothing has them. */
function toDrawing(): void {
  const { backstage, dialog, menu, editing, presentation } = store;
  if (document.activeElement !== document.body || backstage || dialog || menu || presentation) return;
  if (slots.textEditor?.()) slots.returnToEditor?.();
  else if (!editing) document.querySelector<HTMLElement>('.canvas')?.focus({ preventScroll: true });
}

/**
 * The drawing has the focus from the start, and when the control that had it is gone or switched off: input methods write
 * only there, and screen readers would be left with nothing. An open text gives it to other controls alone.
 */
export function followFocus(): void {
  toDrawing();
  addEventListener('focusout', ({ target }) => {
    const control = target as Element;
    const isLost = () => !control.isConnected || control.matches(':disabled') || control === slots.textEditor?.();
    setTimeout(() => isLost() && toDrawing());
  });
}
