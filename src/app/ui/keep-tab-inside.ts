const FOCUSABLE =
  ':is(button, input:not([type="hidden"]), select, textarea):not(:disabled, [tabindex="-1"]), [tabindex]:not([tabindex^="-"], :disabled)';

/** Goes round within an element at the Tab key. As `onKeyDownCapture` it is heard before fields that keep their keys. */
export function keepTabInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  const all = (event.currentTarget as Element).querySelectorAll<HTMLElement>(FOCUSABLE);
  const stops = [...all].filter(element => element.getClientRects().length > 0);
  // The focus may be on a place between two stops.
  const from = document.activeElement!;
  const side = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  if (stops.some(stop => from.compareDocumentPosition(stop) & side)) return;
  const to = event.shiftKey ? stops.at(-1) : stops[0];
  if (!to) return;
  event.preventDefault();
  to.focus();
  if (to instanceof HTMLInputElement) to.select();
}
