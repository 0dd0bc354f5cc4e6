/** A table as it was read: cells are texts, the first row is the header. Rows may be shorter than the header. */
export interface TableSheet {
  name: string;
  rows: string[][];
  /** Titles and remarks above the header. */
  above?: string[][];
  /** How a workbook shows the numbers of a column, where it shows all of them so: "0%". */
  formats?: (string | undefined)[];
  /** Columns of a workbook in which all that looks like a number with a point is a text, as rooms are: "1.10". */
  texts?: number[];
}

/**
 * How a workbook shows the numbers of a row, for columns that have several formats. A blank one shows the value as it
 * is.
 */
export const formatsOfRow = new WeakMap<readonly string[], (string | undefined)[]>();

/** Takes the columns at a table's end away in which no row has a text. */
export function withoutEmptyEnd(sheet: TableSheet): TableSheet {
  const { rows } = sheet;
  let width = 0;
  for (const row of rows) {
    if (row.length <= width) continue;
    const last = row.findLastIndex(cell => cell.trim() !== '');
    width = Math.max(width, last + 1);
  }
  for (const row of rows) if (row.length > width) row.length = width;
  return sheet;
}
