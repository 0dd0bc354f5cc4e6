import type { DxfObject } from './groups.ts';

/** Ends a column in the text of one that has several. It is no blank, at which lines are broken. */
export const COLUMN_END = '\u001e';

export interface Column {
  lines: string[];
  /** How far it stands from the first one. */
  ahead: number;
}

/**
 * Divides the lines of a text into the columns that the object embedded in it describes. Lengths in drawing units; `pitch`
 * leads from one line to the next.
 */
export function columnsOf(lines: readonly string[], embedded: DxfObject | undefined, pitch: number): Column[] {
  const hasColumns = embedded !== undefined && embedded.num(71) > 0;
  if (!hasColumns) return [{ lines: lines.map(line => line.replaceAll(COLUMN_END, '')), ahead: 0 }];
  const heights = embedded.numbers(46);
  const step = embedded.num(44) + embedded.num(45);
  const columns: Column[] = [];
  let left = 0;
  for (const line of lines) {
    if (left <= 0) {
      const height = heights[columns.length] || embedded.num(41);
      left = height > 0 ? Math.max(1, Math.floor(height / pitch)) : Number.POSITIVE_INFINITY;
      columns.push({ lines: [], ahead: columns.length * step });
    }
    columns.at(-1)!.lines.push(line.replaceAll(COLUMN_END, ''));
    left = line.includes(COLUMN_END) ? 0 : left - 1;
  }
  return columns;
}
