import { base } from '../file-name.ts';
import { partPath } from '../part-path.ts';
import { inTurns, type Pieces } from '../pieces.ts';
import { zipTexts } from '../zip.ts';
import { colIndex, MOST_COLUMNS } from './columns.ts';
import { type DateFormat, dateFormat, datePicture, excelDate, excelTime, isoMoment } from './excel-date.ts';
import { numberFormat } from './number-format.ts';
import { formatsOfRow, type TableSheet } from './table-sheet.ts';
import { XmlScan } from './xml-scan.ts';

/** Empty cells that a sheet may have before cells with a text: few such cells at its far end would fill any memory. */
const MOST_GAPS = 50_000_000;

/** What the cells of a style show of a number: a moment, or the number in some form. */
interface CellFormat {
  date: DateFormat;
  /** The form of what it shows. */
  shown?: string;
  /** So many digits at least: it isn't an amount but a code, such as 01067. */
  digits?: number;
}

/** What cells refer to. */
interface Workbook {
  texts: string[];
  formats: CellFormat[];
  /** Days between the workbook's first day and that of others. */
  shift: number;
}

/** The numbers that rows have in their workbook, from 1: those without a text are left out of the table. */
export const placesOf = new WeakMap<readonly string[][], number[]>();

/** The sheets of a workbook, also those that are empty. */
export async function readXlsx(bytes: Uint8Array): Promise<TableSheet[]> {
  const partText = zipTexts(bytes);
  const { sheets: parts, texts, styles, shift } = await workbookParts(partText);
  const workbook: Workbook = {
    texts: await inTurns(sharedTexts((await partText(texts)) ?? '')),
    formats: cellFormats((await partText(styles)) ?? ''),
    shift,
  };
  const sheets: TableSheet[] = [];
  for (const { name, path } of parts) {
    const text = await partText(path);
    if (text) sheets.push({ name, ...(await inTurns(sheetRows(text, workbook))) });
  }
  return sheets;
}

type PartText = (path: string) => Promise<string | undefined>;

/** Where a workbook's parts lie in the package. */
interface WorkbookParts {
  sheets: { name: string; path: string }[];
  texts: string;
  styles: string;
  /** What tells where the others are. */
  relations: string;
  /** As in `Workbook`. */
  shift: number;
}

/** Finds a workbook's parts; programs may put them into any folder. */
export async function workbookParts(partText: PartText): Promise<WorkbookParts> {
  const main = await relationTargets(partText, '_rels/.rels', '');
  const path = main.get('/officeDocument') ?? 'xl/workbook.xml';
  const book = await partText(path);
  if (book === undefined) throw new Error('This is not an Excel workbook.');
  const folder = path.slice(0, -base(path).length);
  const relations = `${folder}_rels/${base(path)}.rels`;
  const targets = await relationTargets(partText, relations, folder);
  const sheets: { name: string; path: string }[] = [];
  const hidden: typeof sheets = [];
  let shift = 0;
  const scan = new XmlScan(book);
  while (scan.next()) {
    if (scan.name === 'workbookPr' && /^(1|true)$/.test(scan.attribute('date1904') ?? '')) shift = 1462;
    if (scan.name !== 'sheet' || !scan.opens) continue;
    const path = targets.get(scan.attribute('id') ?? '');
    if (!path) continue;
    const isHidden = /^(very)?hidden$/i.test(scan.attribute('state') ?? '');
    const name = scan.attribute('name') || `Sheet${sheets.length + hidden.length + 1}`;
    (isHidden ? hidden : sheets).push({ name, path });
  }
  const texts = targets.get('/sharedStrings') ?? `${folder}sharedStrings.xml`;
  // Programs keep lists to choose from on hidden sheets: who opens a workbook means what it shows.
  return {
    sheets: [...sheets, ...hidden],
    texts,
    styles: targets.get('/styles') ?? `${folder}styles.xml`,
    relations,
    shift,
  };
}

/** Paths in the package by the id of their relationship, and by the last step of its type: "/styles". */
async function relationTargets(partText: PartText, path: string, folder: string): Promise<Map<string, string>> {
  const targets = new Map<string, string>();
  const scan = new XmlScan((await partText(path)) ?? '');
  while (scan.next()) {
    const id = scan.name === 'Relationship' && scan.attribute('Id');
    const target = scan.attribute('Target');
    if (!id || !target) continue;
    targets.set(id, partPath(folder, target));
    const type = /\/\w+$/.exec(scan.attribute('Type') ?? '')?.[0];
    if (type) targets.set(type, partPath(folder, target));
  }
  return targets;
}

/** What programs write for characters that XML can't hold. */
const unescaped = (text: string) =>
  text.includes('_x')
    ? text.replace(/_x([0-9a-f]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    : text;

/** The text of the element where the scan stands, without the readings that stand above Japanese words. */
function runsText(scan: XmlScan): string {
  if (scan.closes) return '';
  const { name } = scan;
  let text = '';
  let reading = false;
  while (scan.next() && scan.name !== name) {
    if (scan.name === 'rPh') reading = !scan.closes;
    else if (scan.name === 't' && scan.opens && !scan.closes && !reading) text += scan.textBehind;
  }
  return unescaped(text);
}

function* sharedTexts(text: string): Pieces<string[]> {
  const texts: string[] = [];
  const scan = new XmlScan(text);
  while (scan.next()) {
    if (scan.name !== 'si') continue;
    texts.push(runsText(scan));
    yield;
  }
  return texts;
}

function cellFormats(text: string): CellFormat[] {
  const codes = new Map<string, string>();
  const formats: CellFormat[] = [];
  const scan = new XmlScan(text);
  let inCells = false;
  while (scan.next()) {
    if (scan.name === 'cellXfs') inCells = !scan.closes;
    else if (!scan.opens) continue;
    else if (scan.name === 'numFmt') codes.set(scan.attribute('numFmtId') ?? '', scan.attribute('formatCode') ?? '');
    else if (scan.name === 'xf' && inCells) {
      const id = scan.attribute('numFmtId') ?? '0';
      const date = dateFormat(Number(id), codes.get(id));
      const code = codes.get(id);
      const shown = date === 'date' ? datePicture(Number(id), code) : date ? undefined : numberFormat(Number(id), code);
      formats.push({ date, shown, digits: /^0{2,}$/.test(code ?? '') ? code!.length : undefined });
    }
  }
  return formats;
}

const FRACTION = /^\d+\.\d+$/;

function* sheetRows(text: string, workbook: Workbook): Pieces<Omit<TableSheet, 'name'>> {
  const rows: { place: number; cells: string[] }[] = [];
  let cells: string[] = [];
  let place = 0;
  let column = -1;
  let gaps = 0;
  let inOrder = true;
  /** Nothing for columns whose numbers stand in several formats. */
  const formats: (string | undefined)[] = [];
  const mixed = new Set<number>();
  /** The formats of rows that have some. */
  const ofRows = new Map<string[], (string | undefined)[]>();
  /** Columns that have fractions as texts, and as numbers. */
  const [texts, numbers] = [new Set<number>(), new Set<number>()];
  const scan = new XmlScan(text);
  while (scan.next()) {
    if (!scan.opens) continue;
    if (scan.name === 'c') {
      const reference = scan.attribute('r');
      column = reference ? colIndex(reference) : column + 1;
      const type = scan.attribute('t');
      const format = workbook.formats[Number(scan.attribute('s') ?? 0)];
      const written = cellText(scan, type, format?.date, workbook);
      const isCode = format?.digits && (type ?? 'n') === 'n' && /^\d+$/.test(written);
      const value = isCode ? written.padStart(format.digits!, '0') : written;
      if (value.includes('.') && FRACTION.test(value)) ((type ?? 'n') === 'n' ? numbers : texts).add(column);
      if (value && (type ?? 'n') === 'n' && column < MOST_COLUMNS) {
        const { shown } = format ?? {};
        if (column in formats && formats[column] !== shown) mixed.add(column);
        formats[column] = mixed.has(column) ? undefined : shown;
        if (shown !== undefined) {
          const marks = ofRows.get(cells) ?? [];
          marks[column] = shown;
          ofRows.set(cells, marks);
        }
      }
      if (!value || column >= MOST_COLUMNS) continue;
      if (cells.length === 0) rows.push({ place, cells });
      gaps += Math.max(0, column - cells.length);
      if (gaps > MOST_GAPS) throw new Error('The file holds more than fits into memory');
      while (cells.length < column) cells.push('');
      cells[column] = value;
    } else if (scan.name === 'row') {
      const next = Number(scan.attribute('r')) || place + 1;
      if (next <= place) inOrder = false;
      place = next;
      cells = [];
      column = -1;
      yield;
    }
  }
  if (!inOrder) rows.sort((a, b) => a.place - b.place);
  const table = rows.map(row => row.cells);
  if (mixed.size > 0) {
    for (const row of table) {
      const own: (string | undefined)[] = [];
      for (const column of mixed) if (row[column]) own[column] = ofRows.get(row)?.[column] ?? '';
      formatsOfRow.set(row, own);
    }
  }
  placesOf.set(
    table,
    rows.map(row => row.place),
  );
  const names = [...texts].filter(column => !numbers.has(column));
  return {
    rows: table,
    ...(formats.some(Boolean) && { formats: Array.from(formats) }),
    ...(names.length > 0 && { texts: names }),
  };
}

/** The text of the cell where the scan stands; the scan goes behind it. */
function cellText(scan: XmlScan, type: string | undefined, date: DateFormat, { texts, shift }: Workbook): string {
  if (scan.closes) return '';
  let value = '';
  while (scan.next() && scan.name !== 'c') {
    if (scan.name === 'v' && scan.opens && !scan.closes) value = scan.textBehind;
    else if (scan.name === 'is' && scan.opens) {
      const text = runsText(scan);
      if (type === 'inlineStr') value = text;
    }
  }
  switch (type) {
    case 'd':
      return isoMoment(value);
    case 's':
      return texts[Number(value)] ?? '';
    case 'inlineStr':
    case 'e':
      return value;
    case 'str':
      return unescaped(value);
    case 'b':
      return value === '1' ? 'TRUE' : 'FALSE';
    default:
      return value && numberText(value, date, shift);
  }
}

/** A number in its shortest form, as most are written. */
const SHORTEST = /^-?(0|[1-9]\d*)(\.\d*[1-9])?$/;

function numberText(value: string, format: DateFormat, shift: number): string {
  if (!format && value.length <= 15 && SHORTEST.test(value)) return value;
  const number = Number(value);
  if (!Number.isFinite(number)) return value;
  if (format === 'time' || (format && number >= 0 && number < 1 && number % 1)) return excelTime(number);
  if (format) return excelDate(number + shift);
  const shortest = String(number);
  // Sums of decimal fractions carry noise behind the 15th digit.
  return shortest.length <= 15 ? shortest : String(Number(number.toPrecision(15)));
}
