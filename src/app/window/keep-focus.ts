import { store } from '../core/store/store.ts';
import { leaveField } from '../ui/field-keys.ts';

const TOOLS = '.title-bar, .ribbon, .page-tabs, .statusbar';
const FIELD = 'input:not([type="checkbox"]), textarea, select, [contenteditable]';

/**
 * A press on a button around the page leaves the focus where it is, so that keys still go to the drawing or its text. Only
 * a field gives it back to these.
 */
export function keepFocus(event: MouseEvent): void {
  const target = event.target as Element;
  if (!target.closest(TOOLS) || target.closest(FIELD)) return;
  event.preventDefault();
  const focus = document.activeElement;
  if (target.closest('button, label') && focus instanceof HTMLElement && focus.matches('input, textarea, select')) {
    leaveField(focus);
  }
}

function toDrawing(): void {
  const { backstage, dialog, menu, editing, presentation } = store;
  if (document.activeElement !== document.body || backstage || dialog || menu || editing || presentation) return;
  document.querySelector<HTMLElement>('.canvas')?.focus({ preventScroll: true });
}

/**
 * The drawing has the focus from the start, and when the control that had it is gone or switched off: input methods write
 * only there, and screen readers would be left with nothing.
 */
export function followFocus(): void {
  toDrawing();
  addEventListener('focusout', ({ target }) => {
    const control = target as Element;
    setTimeout(() => (!control.isConnected || control.matches(':disabled')) && toDrawing());
  });
}
