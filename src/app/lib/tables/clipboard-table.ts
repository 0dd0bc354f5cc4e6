import { bridge } from '../bridge.ts';
import { atOnce } from '../pieces.ts';
import { settleDecimalCommas } from './decimal-commas.ts';
import { parseDelimited } from './delimited.ts';
import { type TableSheet, withoutEmptyEnd } from './table-sheet.ts';

/** The table on the clipboard, from a web page, a spreadsheet or text; nothing when there is none. */
export async function clipboardTable(): Promise<TableSheet | undefined> {
  const found = await bridge?.clipRead().catch(() => undefined);
  const text = found?.text || (await navigator.clipboard?.readText().catch(() => '')) || '';
  const html = found?.html ?? '';
  let rows = /<table/i.test(html) ? htmlRows(html) : [];
  if (rows.length === 0) rows = parseDelimited(text, text.includes('\t') ? '\t' : undefined);
  atOnce(settleDecimalCommas(rows));
  return rows.length > 0 ? withoutEmptyEnd({ name: 'Pasted', rows }) : undefined;
}

/** Columns and rows that one cell may span. */
const WIDEST = 1000;

/** The first table of a web page; a cell that spans several stands in the first of them. */
function htmlRows(html: string): string[][] {
  const table = new DOMParser().parseFromString(html, 'text/html').querySelector('table');
  const rows: string[][] = [];
  for (const [index, tr] of [...(table?.rows ?? [])].entries()) {
    rows[index] ??= [];
    const row = rows[index];
    let column = 0;
    for (const cell of tr.cells) {
      while (row[column] !== undefined) column++;
      const right = column + Math.min(cell.colSpan, WIDEST);
      for (let below = index; below < index + Math.min(cell.rowSpan || 1, table!.rows.length - index); below++) {
        rows[below] ??= [];
        for (let at = column; at < right; at++) rows[below]![at] = '';
      }
      row[column] = cellText(cell);
      column = right;
    }
  }
  return rows.map(row => Array.from(row, cell => cell ?? '')).filter(row => row.some(cell => cell !== ''));
}

/** White space in the page's source means nothing; line breaks do. */
function cellText(cell: Element): string {
  for (const lineBreak of cell.querySelectorAll('br')) lineBreak.replaceWith('\u2028');
  return cell.textContent
    .replace(/[^\S\u2028]+/g, ' ')
    .replace(/ ?\u2028 ?/g, '\n')
    .trim();
}
