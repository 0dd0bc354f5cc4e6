import { decodeText } from '../decode-text.ts';
import { base, extOf, stemOf } from '../file-name.ts';
import { inTurns, type Pieces } from '../pieces.ts';
import { MOST_COLUMNS } from './columns.ts';
import { settleDecimalCommas } from './decimal-commas.ts';
import { delimitedRows } from './delimited.ts';
import { fromHeader } from './header-row.ts';
import { htmlTables } from './html-rows.ts';
import { jsonRows } from './json-rows.ts';
import { readOds } from './read-ods.ts';
import { readXlsx } from './read-xlsx.ts';
import { type TableSheet, withoutEmptyEnd } from './table-sheet.ts';
import { xmlRows } from './xml-rows.ts';

/** So many characters tell what a file is. */
const BEGINNING = 5000;

const beginsWith = (bytes: Uint8Array, ...mark: number[]) => mark.every((byte, i) => bytes[i] === byte);

/**
 * The tables of a workbook, or the one of any other file; the file's name tells what it is. The window can be used
 * meanwhile. Rejects with a message for the user.
 */
export async function readTableFile(path: string, bytes: Uint8Array): Promise<TableSheet[]> {
  const sheets = await readTables(path, bytes);
  return sheets.map(sheet => fromHeader(withoutEmptyEnd(sheet)));
}

async function readTables(path: string, bytes: Uint8Array): Promise<TableSheet[]> {
  if (beginsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0))
    throw new Error('This file has the old Excel format or a password. Save it as .xlsx without a password first.');
  const kind = extOf(path);
  if (beginsWith(bytes, 0x50, 0x4b, 3, 4)) return kind === 'ods' ? readOds(bytes) : readXlsx(bytes);
  const text = decodeText(bytes);
  const name = stemOf(base(path));
  const isPage = !PLAIN.includes(kind) && PAGE.test(text.slice(0, BEGINNING));
  if (!isPage && ['ods', 'xlsx', 'xlsm'].includes(kind)) throw new Error('This workbook is damaged or incomplete.');
  if (OLD_XML.test(text.slice(0, BEGINNING)))
    throw new Error('This file has an old XML format of Excel. Save it as .xlsx first.');
  const tables = isPage ? htmlTables(text) : [await inTurns(textRows(kind, text))];
  if (tables.length === 0) throw new Error('This file is a web page without a table.');
  for (const rows of tables) {
    if (rows.some(row => row.length > MOST_COLUMNS))
      throw new Error('This file is no table: a row of it has more than 16,384 columns.');
    await inTurns(settleDecimalCommas(rows));
  }
  return tables.map((rows, at) => ({ name: at === 0 ? name : `${name} ${at + 1}`, rows }));
}

/** Files that are never web pages, whatever they begin with. */
const PLAIN = ['csv', 'tsv', 'txt', 'json', 'xml'];

/** The beginning of a web page: many programs save their tables as one, and call it a workbook. */
const PAGE =
  /^(?:\s|<!--(?:(?!-->)[\s\S])*-->|<\?[^>]*>)*<(?:!doctype\s+)?(?:html|head|meta|style|body|div|font|center|table)\b/i;
/** Excel's own XML. */
const OLD_XML = /^(?:\s|<\?[^>]*>)*<(?:\w+:)?Workbook\b/;

function* textRows(kind: string, text: string): Pieces<string[][]> {
  const beginning = ['csv', 'tsv', 'txt'].includes(kind) ? '' : text.slice(0, 1000);
  if (kind === 'json' || /^\s*[[{]/.test(beginning)) return yield* jsonRows(text);
  if (kind === 'xml' || /^\s*<(\?xml|[a-z])/i.test(beginning)) return yield* xmlRows(text);
  const hasTabs =
    kind === 'tsv' || (kind !== 'csv' && text.slice(0, text.indexOf('\n') + 1 || undefined).includes('\t'));
  return yield* delimitedRows(text, hasTabs ? '\t' : undefined);
}
