import { useRef } from 'preact/hooks';
import { settlePasted } from '../lib/tables/clipboard-table.ts';
import { parseDelimited } from '../lib/tables/delimited.ts';

/** A pasted range of cells and the field of a table that it was pasted into. */
export interface PastedCells {
  cells: string[][];
  row: number;
  column: number;
}

/** What was pasted, where it is more than the field has room for; the field then doesn't take it. */
export function pastedCells(event: ClipboardEvent): PastedCells | undefined {
  const field = event.target;
  const text = event.clipboardData?.getData('text/plain') ?? '';
  const isOneCell = field instanceof HTMLInputElement ? !/[\t\r\n]/.test(text.trim()) : !text.includes('\t');
  const cell = field instanceof HTMLElement ? field.closest<HTMLTableCellElement>('td, th') : null;
  if (isOneCell || !cell) return undefined;
  const cells = parseDelimited(text, '\t');
  if (cells.length === 0) return undefined;
  event.preventDefault();
  const [row, column] = [(cell.parentElement as HTMLTableRowElement).rowIndex, cell.cellIndex];
  settlePasted(cells, { row: row > 0, column: column > 0 });
  return { cells, row, column };
}

const FIELD = 'input:not([type=checkbox]):not([disabled]), textarea:not([disabled])';

/** Lets the dialog take in what was entered last. */
const rendered = () => new Promise(done => setTimeout(done));

async function enterCells(table: HTMLTableElement, { cells, row, column }: PastedCells, addRow: () => void) {
  for (const [i, texts] of cells.entries()) {
    if (!table.rows[row + i]) {
      addRow();
      await rendered();
    }
    for (const [k, text] of texts.entries()) {
      const field = table.rows[row + i]?.cells[column + k]?.querySelector<HTMLInputElement>(FIELD);
      if (!field) continue;
      field.value = text.trim();
      field.dispatchEvent(new Event('input', { bubbles: true }));
      await rendered();
      // Dates are taken when their field is left.
      field.dispatchEvent(new FocusEvent('blur'));
      await rendered();
    }
  }
}

/**
 * For a table of fields: a pasted range of cells is entered field by field, from the one with the cursor on. `addRow` makes
 * room for more rows than there are.
 */
export function usePastedCells(addRow?: () => void): (event: ClipboardEvent) => void {
  const latest = useRef(addRow);
  latest.current = addRow;
  return event => {
    const table = (event.target as Element).closest('table');
    const pasted = table && pastedCells(event);
    if (pasted) void enterCells(table, pasted, () => latest.current?.());
  };
}
