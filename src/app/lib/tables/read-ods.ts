import { inTurns, type Pieces } from '../pieces.ts';
import { readNumber } from '../read-number.ts';
import { zipTexts } from '../zip.ts';
import type { TableSheet } from './table-sheet.ts';
import { XmlScan } from './xml-scan.ts';

/** How often a row and a cell are repeated at most: sheets end with millions of empty ones. */
const MOST_ROWS = 1000;
const MOST_CELLS = 200;

const times = (scan: XmlScan, name: string, most: number) =>
  Math.min(most, Math.max(1, Math.floor(Number(scan.attribute(name))) || 1));

/** The sheets of an OpenDocument spreadsheet that hold something. */
export async function readOds(bytes: Uint8Array): Promise<TableSheet[]> {
  const text = await zipTexts(bytes)('content.xml');
  if (text === undefined) throw new Error('This is not an OpenDocument spreadsheet.');
  return inTurns(contentSheets(text));
}

function* contentSheets(text: string): Pieces<TableSheet[]> {
  const sheets: TableSheet[] = [];
  const scan = new XmlScan(text);
  while (scan.next()) {
    if (scan.name !== 'table' || !scan.opens || scan.closes) continue;
    const name = scan.attribute('name') || `Sheet${sheets.length + 1}`;
    const rows = yield* tableRows(scan);
    if (rows.length > 0) sheets.push({ name, rows });
  }
  return sheets;
}

/** The rows of the table where the scan stands; it goes to the table's end. */
function* tableRows(scan: XmlScan): Pieces<string[][]> {
  const rows: string[][] = [];
  // Empty rows count only between others.
  let empty = 0;
  while (scan.next() && scan.name !== 'table') {
    if (scan.name !== 'table-row' || !scan.opens) continue;
    const count = times(scan, 'number-rows-repeated', MOST_ROWS);
    const cells = scan.closes ? [] : rowCells(scan);
    yield;
    if (cells.length === 0) {
      if (rows.length > 0) empty += count;
      continue;
    }
    for (; empty > 0; empty--) rows.push([]);
    for (let i = 0; i < count; i++) rows.push([...cells]);
  }
  return rows;
}

function rowCells(scan: XmlScan): string[] {
  const cells: string[] = [];
  let empty = 0;
  while (scan.next() && scan.name !== 'table-row') {
    if (!scan.opens || (scan.name !== 'table-cell' && scan.name !== 'covered-table-cell')) continue;
    const count = times(scan, 'number-columns-repeated', MOST_CELLS);
    const text = cellText(scan);
    if (!text) {
      empty += count;
      continue;
    }
    for (; empty > 0; empty--) cells.push('');
    for (let i = 0; i < count; i++) cells.push(text);
  }
  return cells;
}

/** Parts of a cell whose text isn't the cell's own: notes, drawings and the readings above Japanese words. */
const ASIDE = new Set(['annotation', 'shapes', 'frame', 'ruby-text']);

/** Whether a cell shows a thousand that reads as one, or the other way round, as "1.234" may. */
function isMisread(text: string, value: number): boolean {
  const times = value ? readNumber(text) / value : 1;
  return Math.round(times) === 1000 || Math.round(1 / times) === 1000;
}

/** What the cell where the scan stands shows, else its value; the scan goes behind it. */
function cellText(scan: XmlScan): string {
  const value = scan.attribute('value') ?? '';
  if (scan.closes) return value;
  const cell = scan.name;
  const lines: string[] = [];
  let line = '';
  while (scan.next() && scan.name !== cell) {
    if (ASIDE.has(scan.name) && !scan.closes) {
      skip(scan);
      line += scan.textBehind;
      continue;
    }
    if (scan.name === 'p') {
      line = scan.closes ? line : scan.textBehind;
      if (scan.closes) lines.push(scan.opens ? '' : line);
      continue;
    }
    if (scan.name === 's' && scan.opens) line += ' '.repeat(times(scan, 'c', MOST_CELLS));
    else if (scan.name === 'tab' && scan.opens) line += '\t';
    else if (scan.name === 'line-break' && scan.opens) line += '\n';
    line += scan.textBehind;
  }
  const text = lines.join('\n');
  return !text || isMisread(text, Number(value)) ? value : text;
}

/** Goes to the end of the element where the scan stands. */
function skip(scan: XmlScan): void {
  const { name } = scan;
  for (let depth = 1; depth > 0 && scan.next(); ) {
    if (scan.name !== name) continue;
    if (scan.opens) depth++;
    if (scan.closes) depth--;
  }
}
