import { CONTENT_TYPES_NS, officeRelType, PACKAGE_RELS_NS, RELS_NS, SPREADSHEET_NS } from '../namespaces.ts';
import { xmlEscape, xmlText } from '../xml.ts';
import { packTexts } from '../zip.ts';
import { colLetters } from './columns.ts';
import { excelSerial } from './excel-date.ts';

type Rows = readonly (readonly string[])[];

/** A text that says the same when it is kept as a number. */
const NUMBER = /^-?(?!0\d)\d+(\.\d+)?$/;
const MOST_DIGITS = 15;
/** Characters that a cell can hold. */
const LONGEST = 32_767;

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const MAIN = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
const RELS_TYPE = 'application/vnd.openxmlformats-package.relationships+xml';

const CONTENT_TYPES =
  `<Types xmlns="${CONTENT_TYPES_NS}"><Default Extension="rels" ContentType="${RELS_TYPE}"/>` +
  '<Default Extension="xml" ContentType="application/xml"/>' +
  `<Override PartName="/xl/workbook.xml" ContentType="${MAIN}.sheet.main+xml"/>` +
  `<Override PartName="/xl/worksheets/sheet1.xml" ContentType="${MAIN}.worksheet+xml"/>` +
  `<Override PartName="/xl/styles.xml" ContentType="${MAIN}.styles+xml"/></Types>`;

const relations = (...targets: [type: string, target: string][]) =>
  `<Relationships xmlns="${PACKAGE_RELS_NS}">${targets
    .map(([type, target], i) => `<Relationship Id="rId${i + 1}" Type="${officeRelType(type)}" Target="${target}"/>`)
    .join('')}</Relationships>`;

/** Numbers that end with zeros show up to so many decimals as they were. */
const MOST_DECIMALS = 6;
const DECIMALS = Array.from({ length: MOST_DECIMALS }, (_, i) => i + 1);

const STYLES =
  `<styleSheet xmlns="${SPREADSHEET_NS}"><numFmts count="${MOST_DECIMALS}">` +
  DECIMALS.map(count => `<numFmt numFmtId="${200 + count}" formatCode="0.${'0'.repeat(count)}"/>`).join('') +
  '</numFmts><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font>' +
  '<font><b/><sz val="11"/><name val="Calibri"/></font></fonts>' +
  '<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>' +
  '<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>' +
  '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>' +
  `<cellXfs count="${3 + MOST_DECIMALS}"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>` +
  '<xf numFmtId="0" fontId="1" fillId="0" borderId="0" xfId="0" applyFont="1"/>' +
  '<xf numFmtId="14" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>' +
  DECIMALS.map(
    count => `<xf numFmtId="${200 + count}" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>`,
  ).join('') +
  '</cellXfs></styleSheet>';

/** The style of dates: the short form of the region in which the workbook is opened. */
const DATE = 2;

/** The style that shows the zeros at the end of a number. */
function zerosStyle(number: string): string {
  const count = ENDS_WITH_ZERO.test(number) ? number.split('.')[1]!.length : 0;
  return count > 0 && count <= MOST_DECIMALS ? ` s="${DATE + count}"` : '';
}

/** A name as workbooks allow it. */
const sheetName = (name: string) => name.replace(/[:\\/?*[\]]|^'|'$/g, '_').slice(0, 31) || 'Sheet1';

interface Options {
  /** Columns of texts, also where these look like numbers. */
  names?: readonly number[];
}

/**
 * An Excel workbook with one sheet; the first row is its header, and cells that hold a day, "yyyy-mm-dd", are dates. The
 * window can be used meanwhile.
 */
export const writeXlsx = (rows: Rows, name = 'Sheet1', options: Options = {}): Promise<Uint8Array<ArrayBuffer>> =>
  packTexts([
    ['[Content_Types].xml', [DECLARATION, CONTENT_TYPES]],
    ['_rels/.rels', [DECLARATION, relations(['officeDocument', 'xl/workbook.xml'])]],
    [
      'xl/workbook.xml',
      [
        DECLARATION,
        `<workbook xmlns="${SPREADSHEET_NS}" xmlns:r="${RELS_NS}"><sheets>`,
        `<sheet name="${xmlEscape(sheetName(name))}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
      ],
    ],
    [
      'xl/_rels/workbook.xml.rels',
      [DECLARATION, relations(['worksheet', 'worksheets/sheet1.xml'], ['styles', 'styles.xml'])],
    ],
    ['xl/styles.xml', [DECLARATION, STYLES]],
    ['xl/worksheets/sheet1.xml', sheetParts(rows, options)],
  ]);

/** A number that would be shorter as such. */
export const ENDS_WITH_ZERO = /\.\d*0$/;

/** The columns of names that only look like numbers: as such, 1.1 and 1.10 would be one. */
function columnsOfNames(rows: Rows): ReadonlySet<number> {
  const shorter = new Map<number, Set<string>>();
  for (const row of rows) {
    for (const [column, cell] of row.entries()) {
      const short = ENDS_WITH_ZERO.test(cell) && cell.replace(/0+$/, '');
      if (short && !short.endsWith('.')) shorter.set(column, (shorter.get(column) ?? new Set()).add(short));
    }
  }
  return new Set([...shorter].filter(([i, texts]) => rows.some(row => texts.has(row[i] ?? ''))).map(([i]) => i));
}

function* sheetParts(rows: Rows, { names = [] }: Options): Generator<string> {
  yield `${DECLARATION}<worksheet xmlns="${SPREADSHEET_NS}">`;
  const header = rows[0] ?? [];
  if (header.length > 0) {
    const widths = header.map((_, column) => {
      const longest = rows.reduce((most, row) => Math.max(most, row[column]?.length ?? 0), 0);
      return Math.min(60, Math.max(8, longest + 2));
    });
    const cols = widths.map((width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`);
    yield `<cols>${cols.join('')}</cols>`;
  }
  yield '<sheetData>';
  const letters: string[] = [];
  const named = new Set([...names, ...columnsOfNames(rows)]);
  for (const [index, row] of rows.entries()) {
    let text = `<row r="${index + 1}">`;
    for (const [column, cell] of row.entries()) {
      letters[column] ??= colLetters(column);
      text += cellXml(`${letters[column]}${index + 1}`, cell, {
        isHeader: index === 0,
        isName: named.has(column),
      });
    }
    yield `${text}</row>`;
  }
  yield '</sheetData></worksheet>';
}

/** Whether a text stays the same when it is kept as a number. */
export const isPlainNumber = (text: string): boolean =>
  NUMBER.test(text) && text.replace(/\D/g, '').length <= MOST_DIGITS;

interface CellKind {
  isHeader: boolean;
  isName: boolean;
}

function cellXml(reference: string, cell: string, { isHeader, isName }: CellKind): string {
  const text = cell.trim();
  const day = isHeader ? undefined : excelSerial(text);
  if (day !== undefined) return `<c r="${reference}" s="${DATE}"><v>${day}</v></c>`;
  if (!isHeader && !isName && isPlainNumber(text)) return `<c r="${reference}"${zerosStyle(text)}><v>${text}</v></c>`;
  const style = isHeader ? ' s="1"' : '';
  // What looks like a code for a character would be read as one.
  const kept = cell.slice(0, LONGEST).replace(/_(?=x[0-9a-f]{4}_)/gi, '_x005F_');
  return `<c r="${reference}"${style} t="inlineStr"><is><t xml:space="preserve">${xmlText(kept)}</t></is></c>`;
}
