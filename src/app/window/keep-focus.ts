const TOOLS = '.title-bar, .ribbon, .page-tabs, .statusbar';
const FIELD = 'input, textarea, select, [contenteditable]';

/** A press on a button around the page leaves the focus where it is, so that keys still go to the drawing or its text. */
export function keepFocus(event: MouseEvent): void {
  const target = event.target as Element;
  if (target.closest(TOOLS) && !target.closest(FIELD)) event.preventDefault();
}
