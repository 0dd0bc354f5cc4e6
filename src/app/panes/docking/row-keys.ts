/** The arrow keys go from row to row in the lists of panes, which may be long. */
export function rowKeys(event: KeyboardEvent): void {
  const { key, target } = event;
  if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return;
  const entry = (target as Element).closest('.pane-row')?.parentElement;
  const next = { ArrowDown: entry?.nextElementSibling, ArrowUp: entry?.previousElementSibling }[key];
  const row = next?.querySelector<HTMLElement>('.pane-row');
  if (!row) return;
  event.preventDefault();
  row.focus();
}
