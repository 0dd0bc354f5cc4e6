import { bridge } from '../bridge.ts';
import { atOnce } from '../pieces.ts';
import { decimalSign } from '../region.ts';
import { settleDecimalCommas } from './decimal-commas.ts';
import { parseDelimited } from './delimited.ts';
import { fromHeader } from './header-row.ts';
import { htmlTables } from './html-rows.ts';
import { type TableSheet, withoutEmptyEnd } from './table-sheet.ts';

/**
 * Makes pasted numbers such as "1.234" and "1,234" texts that can't be mistaken. Programs copy what they show, and show it
 * as people write it here.
 */
export const settlePasted = (rows: string[][], first?: { row: boolean; column: boolean }): void =>
  atOnce(settleDecimalCommas(rows, decimalSign() === ',', first));

/** The table on the clipboard, from a web page, a spreadsheet or text; nothing when there is none. */
export async function clipboardTable(): Promise<TableSheet | undefined> {
  const found = await bridge?.clipRead().catch(() => undefined);
  const text = found?.text || (await navigator.clipboard?.readText().catch(() => '')) || '';
  const html = found?.html ?? '';
  let rows = (/<table/i.test(html) && htmlTables(html)[0]) || [];
  if (rows.length === 0) rows = parseDelimited(text, text.includes('\t') ? '\t' : undefined);
  settlePasted(rows);
  return rows.length > 0 ? fromHeader(withoutEmptyEnd({ name: 'Pasted', rows })) : undefined;
}
