/** The arrow keys go through the rows of a tree that show; Enter presses a row. */
export function treeKeys(event: KeyboardEvent): void {
  const tree = event.currentTarget as HTMLElement;
  const row = (event.target as Element).closest<HTMLElement>('.tree-row');
  if (!row || event.ctrlKey || event.altKey || event.metaKey) return;
  const rows = [...tree.querySelectorAll<HTMLElement>('.tree-row')];
  const at = rows.indexOf(row);
  const expanded = row.getAttribute('aria-expanded');
  const toggle = () => row.querySelector<HTMLElement>('.tree-toggle')!.click();
  switch (event.key) {
    case 'ArrowDown':
      rows[at + 1]?.focus();
      break;
    case 'ArrowUp':
      // Above the first row the index is -1, which gives undefined, so the focus stays where it
      // is.
      rows[at - 1]?.focus();
      break;
    case 'Home':
      rows[0]?.focus();
      break;
    case 'End':
      rows.at(-1)?.focus();
      break;
    case 'ArrowRight':
      // A closed row opens, an open one passes the focus to the next row, and one without the
      // attribute does nothing.
      if (expanded === 'false') toggle();
      else if (expanded) rows[at + 1]?.focus();
      break;
    case 'ArrowLeft':
      // The search starts above the parent of the row, so that it finds the enclosing item and not
      // the row's own.
      if (expanded === 'true') toggle();
      else row.parentElement!.parentElement?.closest('li')?.querySelector<HTMLElement>('.tree-row')?.focus();
      break;
    case 'Enter':
    case ' ':
      row.click();
      break;
    default:
      // Other keys keep their usual effect and go on to outer handlers.
      return;
  }
  event.preventDefault();
  event.stopPropagation();
}
