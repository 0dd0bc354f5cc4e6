import { bridge } from '../bridge.ts';
import { atOnce } from '../pieces.ts';
import { decimalSign } from '../region.ts';
import { settleDecimalCommas } from './decimal-commas.ts';
import { parseDelimited } from './delimited.ts';
import { fromHeader } from './header-row.ts';
import { htmlTables } from './html-rows.ts';
import { type TableSheet, withoutEmptyEnd } from './table-sheet.ts';

/** The table on the clipboard, from a web page, a spreadsheet or text; nothing when there is none. */
export async function clipboardTable(): Promise<TableSheet | undefined> {
  const found = await bridge?.clipRead().catch(() => undefined);
  const text = found?.text || (await navigator.clipboard?.readText().catch(() => '')) || '';
  const html = found?.html ?? '';
  let rows = (/<table/i.test(html) && htmlTables(html)[0]) || [];
  if (rows.length === 0) rows = parseDelimited(text, text.includes('\t') ? '\t' : undefined);
  // Programs copy what they show.
  atOnce(settleDecimalCommas(rows, decimalSign() === ','));
  return rows.length > 0 ? fromHeader(withoutEmptyEnd({ name: 'Pasted', rows })) : undefined;
}
