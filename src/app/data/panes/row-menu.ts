/*
 * Builds the menus for data sources and their rows as plain data, where most items name a command
 * and carry its argument. Whether an item is disabled is worked out from the selection at the time
 * of building, so a menu must be built anew for each opening.
 */
import { store } from '../../core/store/store.ts';
import type { MenuItem, Recordset } from '../../core/types/index.ts';
import { goToShape, showShapes } from '../../ui/go-to.ts';

/** What can be done with a data source. */
export const sourceMenu = (rs: string, withRefresh: boolean): MenuItem[] => [
  { label: 'Rename...', cmd: 'renameDataSource', arg: { rs } },
  { label: 'Remove', cmd: 'removeDataSource', arg: rs },
  { label: 'Change...', cmd: 'changeDataSource', arg: rs },
  ...(withRefresh ? [{ label: 'Configure Refresh...', cmd: 'configureRefresh' }] : []),
];

/** What can be done with rows; `shapes` are those linked to them on the page, `other` is one on another page. */
export const rowMenu = (
  { id: rs, source }: Recordset,
  rows: readonly string[],
  shapes: readonly string[],
  other?: { page: string; id: string },
): MenuItem[] => [
  {
    label: 'Link to Selected Shapes',
    cmd: 'linkRowToSelection',
    arg: { rs, row: rows[0] },
    disabled: rows.length !== 1 || store.sel.length === 0,
  },
  { label: 'Unlink', cmd: 'unlinkRows', arg: { rs, rows }, disabled: shapes.length === 0 },
  {
    label: 'Select Linked Shapes',
    // Linked shapes on this page come first. With none here and `other` on another page, it goes
    // to that one; with neither, the item is disabled below.
    action: () => (shapes.length > 0 || !other ? showShapes(shapes) : goToShape(other.page, other.id)),
    disabled: shapes.length === 0 && !other,
  },
  { label: 'Create Shapes', cmd: 'rowsToShapes', arg: { rs, rows, master: store.quickMaster ?? undefined } },
  { sep: true },
  { label: 'Refresh Data', cmd: 'refreshAll', disabled: !source },
  { label: 'Data Source', sub: () => sourceMenu(rs, true) },
  { label: 'Column Settings...', cmd: 'columnSettings', arg: rs },
];
