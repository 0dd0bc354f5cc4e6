import { dayNumber, isDay } from '../days.ts';
import { xmlText } from '../xml.ts';
import { readZip, textOfBytes, writeZip } from '../zip.ts';
import { colIndex, colLetters } from './columns.ts';
import { placesOf, workbookParts } from './read-xlsx.ts';
import type { TableSheet } from './table-sheet.ts';
import { ENDS_WITH_ZERO, isPlainNumber } from './write-xlsx.ts';

/** A row of a table after it was changed. */
export interface NewRow {
  cells: readonly string[];
  /** The place in the old table of the row that it was, if it was there. */
  from?: number;
}

interface RawCell {
  /** The element with its content, without its reference. */
  attributes: string;
  content: string;
}

const ROWS = /<((?:\w+:)?)row\b([^>]*?)(?:\/>|>([\s\S]*?)<\/\1row>)/g;
const CELLS = /<((?:\w+:)?)c\b([^>]*?)(?:\/>|>([\s\S]*?)<\/\1c>)/g;
const REFERENCE = /\sr="([A-Z]+)(\d+)"/;

interface RawRow {
  /** The whole element. */
  xml: string;
  attributes: string;
  cells: Map<number, RawCell>;
}

/** The cells of a sheet by row number and column. */
function rawRows(data: string): Map<number, RawRow> {
  const rows = new Map<number, RawRow>();
  let place = 0;
  for (const [xml, , rowAttributes = '', content = ''] of data.matchAll(ROWS)) {
    place = Number(/\sr="(\d+)"/.exec(rowAttributes)?.[1]) || place + 1;
    const cells = new Map<number, RawCell>();
    let column = -1;
    for (const [, , attributes = '', inner = ''] of content.matchAll(CELLS)) {
      const reference = REFERENCE.exec(attributes);
      column = reference ? colIndex(reference[1]!) : column + 1;
      cells.set(column, { attributes: attributes.replace(REFERENCE, ''), content: inner });
    }
    rows.set(place, { xml, attributes: rowAttributes.replace(/\s(r|spans)="[^"]*"/g, ''), cells });
  }
  return rows;
}

/** For columns that hold days as numbers: the day that these count from, and how a cell looks that shows them as days. */
function dayZerosOf(
  rows: TableSheet['rows'],
  places: readonly number[],
  raw: ReadonlyMap<number, RawRow>,
): ReadonlyMap<number, { zero: number; style: string }> {
  const zeros = new Map<number, { zero: number; style: string }>();
  for (const [i, row] of rows.entries()) {
    for (const [column, text] of row.entries()) {
      if (zeros.has(column) || !isDay(text)) continue;
      const cell = raw.get(places[i]!)?.cells.get(column);
      const style = /\ss="\d+"/.exec(cell?.attributes ?? '')?.[0];
      const number = /<(?:\w+:)?v>(\d+)</.exec(cell?.content ?? '')?.[1];
      if (style && number && !/\st="/.test(cell!.attributes))
        zeros.set(column, { zero: dayNumber(text) - Number(number), style });
    }
  }
  return zeros;
}

const withoutFormula = (content: string) => content.replace(/<((?:\w+:)?)f\b[^>]*?(?:\/>|>[\s\S]*?<\/\1f>)/g, '');

/** The end of the path of a part that lists the cells with formulas; programs make it again. */
const CALC_CHAIN = /(^|\/)calcChain\.xml$/;

/**
 * Puts rows in place of a sheet's in a workbook; all else in the package stays. A cell whose text stays the same keeps its
 * format, and its formula unless the row moved. `old` is the sheet as it was read from these bytes.
 */
export async function replaceRows(
  bytes: Uint8Array,
  old: TableSheet,
  rows: readonly NewRow[],
): Promise<Uint8Array<ArrayBuffer>> {
  const files: Record<string, Uint8Array | string> = readZip(bytes);
  const textOf = (path: string) => {
    const part = files[path];
    return part instanceof Uint8Array ? textOfBytes(part) : part;
  };
  const { sheets, relations } = await workbookParts(async path => textOf(path));
  const path = sheets.find(({ name }) => name === old.name)?.path;
  const sheet = path && textOf(path);
  const found = sheet && /<((?:\w+:)?)sheetData\b[^>]*?(?:\/>|>([\s\S]*?)<\/\1sheetData>)/.exec(sheet);
  if (!path || !found) throw new Error(`The workbook has no sheet "${old.name}" any more.`);

  const [whole, prefix = '', data = ''] = found;
  const raw = rawRows(data);
  const places = placesOf.get(old.rows) ?? old.rows.map((_, i) => i + 1);
  const first = places[0] ?? 1;
  /** How the cells of a column look, for new ones. */
  const styles = new Map<number, string>();
  for (const [place, { cells }] of raw) {
    if (place <= first) continue;
    for (const [column, { attributes }] of cells) {
      const style = /\ss="\d+"/.exec(attributes)?.[0];
      if (style && !styles.has(column)) styles.set(column, style);
    }
  }
  const dayZeros = dayZerosOf(old.rows, places, raw);

  const cellXml = (
    reference: string,
    text: string,
    was: RawCell | undefined,
    isSame: boolean,
    hasMoved: boolean,
    column: number,
  ) => {
    if (isSame && was) {
      const content = hasMoved || was.content.includes('t="shared"') ? withoutFormula(was.content) : was.content;
      return `<${prefix}c r="${reference}"${was.attributes}>${content}</${prefix}c>`;
    }
    const style = (was ? /\ss="\d+"/.exec(was.attributes)?.[0] : styles.get(column)) ?? '';
    if (text === '') return style ? `<${prefix}c r="${reference}"${style}/>` : '';
    const days = dayZeros.get(column);
    const value = days?.style === style && isDay(text) ? String(dayNumber(text) - days.zero) : text;
    // Without a style for it, a number would lose the zeros at its end.
    if (isPlainNumber(value) && (style || !ENDS_WITH_ZERO.test(value)))
      return `<${prefix}c r="${reference}"${style}><${prefix}v>${value}</${prefix}v></${prefix}c>`;
    const content = `<${prefix}is><${prefix}t xml:space="preserve">${xmlText(text)}</${prefix}t></${prefix}is>`;
    return `<${prefix}c r="${reference}"${style} t="inlineStr">${content}</${prefix}c>`;
  };

  // Titles stand above the table, and stay.
  const above = [...raw].flatMap(([place, { xml }]) => (place < first ? xml : []));
  const written = rows.map(({ cells, from }, i) => {
    const place = first + i;
    const was = from === undefined ? undefined : raw.get(places[from]!);
    const texts = from === undefined ? [] : old.rows[from]!;
    const columns = Math.max(cells.length, ...(was ? [...was.cells.keys()].map(column => column + 1) : []));
    const xml = Array.from({ length: columns }, (_, column) => {
      const text = cells[column] ?? '';
      const isSame = from !== undefined && text === (texts[column] ?? '');
      const hasMoved = from !== undefined && places[from] !== place;
      return cellXml(`${colLetters(column)}${place}`, text, was?.cells.get(column), isSame, hasMoved, column);
    });
    return `<${prefix}row r="${place}"${was?.attributes ?? ''}>${xml.join('')}</${prefix}row>`;
  });
  files[path] = sheet
    .replace(whole, () => `<${prefix}sheetData>${above.join('')}${written.join('')}</${prefix}sheetData>`)
    .replace(/<(?:\w+:)?dimension\b[^>]*\/>/, '');

  const chain = Object.keys(files).find(name => CALC_CHAIN.test(name));
  if (chain) {
    delete files[chain];
    const drop = (part: string, entry: RegExp) => {
      const text = textOf(part);
      if (text) files[part] = text.replace(entry, '');
    };
    drop('[Content_Types].xml', /<Override\b[^>]*calcChain[^>]*\/>/);
    drop(relations, /<Relationship\b[^>]*calcChain[^>]*\/>/);
  }
  return writeZip(files);
}
