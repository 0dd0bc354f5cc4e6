import { decodeText } from '../decode-text.ts';
import { base, extOf, stemOf } from '../file-name.ts';
import { inTurns, type Pieces } from '../pieces.ts';
import { MOST_COLUMNS } from './columns.ts';
import { settleDecimalCommas } from './decimal-commas.ts';
import { delimitedRows } from './delimited.ts';
import { jsonRows } from './json-rows.ts';
import { readOds } from './read-ods.ts';
import { readXlsx } from './read-xlsx.ts';
import { type TableSheet, withoutEmptyEnd } from './table-sheet.ts';
import { xmlRows } from './xml-rows.ts';

const beginsWith = (bytes: Uint8Array, ...mark: number[]) => mark.every((byte, i) => bytes[i] === byte);

/**
 * The tables of a workbook, or the one of any other file; the file's name tells what it is. The window can be used
 * meanwhile. Rejects with a message for the user.
 */
export async function readTableFile(path: string, bytes: Uint8Array): Promise<TableSheet[]> {
  const sheets = await readTables(path, bytes);
  return sheets.map(withoutEmptyEnd);
}

async function readTables(path: string, bytes: Uint8Array): Promise<TableSheet[]> {
  if (beginsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0))
    throw new Error('This file has the old Excel format or a password. Save it as .xlsx without a password first.');
  const kind = extOf(path);
  if (kind === 'ods') return readOds(bytes);
  if (kind === 'xlsx' || kind === 'xlsm' || beginsWith(bytes, 0x50, 0x4b, 3, 4)) return readXlsx(bytes);
  const text = decodeText(bytes);
  const rows = await inTurns(textRows(kind, text));
  if (rows.some(row => row.length > MOST_COLUMNS))
    throw new Error('This file is no table: a row of it has more than 16,384 columns.');
  await inTurns(settleDecimalCommas(rows));
  return [{ name: stemOf(base(path)), rows }];
}

function* textRows(kind: string, text: string): Pieces<string[][]> {
  const beginning = ['csv', 'tsv', 'txt'].includes(kind) ? '' : text.slice(0, 1000);
  if (kind === 'json' || /^\s*[[{]/.test(beginning)) return jsonRows(text);
  if (kind === 'xml' || /^\s*<(\?xml|[a-z])/i.test(beginning)) return xmlRows(text);
  const hasTabs =
    kind === 'tsv' || (kind !== 'csv' && text.slice(0, text.indexOf('\n') + 1 || undefined).includes('\t'));
  return yield* delimitedRows(text, hasTabs ? '\t' : undefined);
}
