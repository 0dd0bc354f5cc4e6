const FOCUSABLE =
  ':is(button, input:not([type="hidden"]), select, textarea):not(:disabled, [tabindex="-1"]), [tabindex]:not([tabindex^="-"], :disabled)';

/** Goes round within an element at the Tab key. As `onKeyDownCapture` it is heard before fields that keep their keys. */
export function keepTabInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  const all = (event.currentTarget as Element).querySelectorAll<HTMLElement>(FOCUSABLE);
  const stops = [...all].filter(element => element.getClientRects().length > 0);
  const at = stops.indexOf(document.activeElement as HTMLElement);
  const to = event.shiftKey ? at <= 0 && stops.at(-1) : at === stops.length - 1 && stops[0];
  if (!to) return;
  event.preventDefault();
  to.focus();
  if (to instanceof HTMLInputElement) to.select();
}
