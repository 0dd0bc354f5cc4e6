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
