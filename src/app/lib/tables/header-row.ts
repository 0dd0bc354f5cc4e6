import { placesOf } from './read-xlsx.ts';
import type { TableSheet } from './table-sheet.ts';

/** So many rows with titles and remarks may stand above a header. */
const MOST_ABOVE = 20;
/** Rows that tell how wide a table is. */
const LOOKED_AT = 200;

const filledCells = (row: readonly string[]) => row.reduce((count, cell) => (cell.trim() ? count + 1 : count), 0);

/**
 * The place of the row that names a table's columns: the first that is no title or remark. Those fill at most half as many
 * cells as the table's full rows do; lines for groups and totals among these don't matter.
 */
export function headerAt(rows: readonly (readonly string[])[]): number {
  const counts = rows.slice(0, LOOKED_AT).map(filledCells);
  const filled = counts.filter(count => count > 0).sort((a, b) => a - b);
  const usual = filled[Math.floor(filled.length * 0.75)] ?? 0;
  const at = counts.slice(0, MOST_ABOVE + 1).findIndex(count => count * 2 > usual);
  return at > 0 && at < rows.length - 1 ? at : 0;
}

/** Lets a table begin with its header; what stands above is kept aside. */
export function fromHeader(sheet: TableSheet): TableSheet {
  const at = headerAt(sheet.rows);
  if (at === 0) return sheet;
  placesOf.get(sheet.rows)?.splice(0, at);
  return { ...sheet, above: sheet.rows.splice(0, at) };
}
