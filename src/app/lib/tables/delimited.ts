import { atOnce, type Pieces } from '../pieces.ts';
import { readNumber } from '../read-number.ts';

const DELIMITERS = [',', '\t', ';', '|'];
const QUOTE = 34;
const LF = 10;
const CR = 13;

/** The delimiter that parts a line into the most pieces. */
function partingOf(line: string): string | undefined {
  const counts = DELIMITERS.map(delimiter => line.split(delimiter).length);
  const most = Math.max(...counts);
  return most > 1 ? DELIMITERS[counts.indexOf(most)] : undefined;
}

/** The delimiter of the first line; below a title, which may have a comma of its own, of the first two lines that it parts alike. */
function sniff(text: string): string {
  const lines = text
    .slice(0, 100_000)
    .replace(/"[^"]*"/g, '')
    .split(/\r?\n/, 50)
    .filter(line => line.trim());
  const found = lines.map(partingOf);
  const pieces = (at: number, delimiter = found[at]) => lines[at]?.split(delimiter ?? '\n').length ?? 0;
  const isTable = (at: number) =>
    found[at] !== undefined && found[at] === found[at + 1] && pieces(at) === pieces(at + 1);
  const isHeader = found[0] !== undefined && (lines.length < 2 || pieces(1, found[0]) > 1);
  return (isHeader ? found[0] : (found.find((_, at) => isTable(at)) ?? found[0])) ?? ',';
}

/** A first line by which some programs tell others the delimiter. */
const TOLD = /^"?sep=(.)"?(\r\n?|\n)/i;

/** The rows of a text whose cells are parted by a delimiter, without the rows that are blank. */
export function* delimitedRows(whole: string, delimiter?: string): Pieces<string[][]> {
  const marked = whole.startsWith('\ufeff') ? whole.slice(1) : whole;
  const [line = '', told] = TOLD.exec(marked.slice(0, 10)) ?? [];
  const text = marked.slice(line.length);
  const parting = (told ?? delimiter ?? sniff(text)).charCodeAt(0);
  const rows: string[][] = [];
  let row: string[] = [];
  let blank = true;
  let at = 0;

  const endRow = () => {
    if (!blank) rows.push(row);
    row = [];
    blank = true;
  };

  while (at < text.length) {
    let cell = '';
    // Elsewhere in a cell a quote is a character like others.
    if (text.charCodeAt(at) === QUOTE) [cell, at] = quoted(text, at + 1);
    const start = at;
    let code = text.charCodeAt(at);
    while (at < text.length && code !== parting && code !== LF && code !== CR) code = text.charCodeAt(++at);
    cell += text.slice(start, at);
    row.push(unguarded(cell));
    if (blank) blank = cell.trim() === '';
    if (at >= text.length) break;
    at++;
    if (code === parting) {
      // A delimiter at the very end has an empty cell behind it.
      if (at === text.length) row.push('');
      continue;
    }
    if (code === CR && text.charCodeAt(at) === LF) at++;
    endRow();
    yield;
  }
  endRow();
  return rows;
}

/** The text from behind an opening quote, and the place behind the closing one. */
function quoted(text: string, from: number): [cell: string, end: number] {
  let cell = '';
  for (let start = from; ; ) {
    const quote = text.indexOf('"', start);
    if (quote < 0) return [cell + text.slice(start), text.length];
    cell += text.slice(start, quote);
    if (text.charCodeAt(quote + 1) !== QUOTE) return [cell, quote + 1];
    cell += '"';
    start = quote + 2;
  }
}

/** The same at once, for texts that aren't long. */
export const parseDelimited = (text: string, delimiter?: string): string[][] => atOnce(delimitedRows(text, delimiter));

/** What spreadsheets would run as a formula, and what is written for it: an apostrophe tells them that it is a text. */
const FORMULA = /^'*(?:[=+\-@\t\r]| +=)./s;
const GUARDED = /^'+(?:[=+\-@\t\r]| +=)./s;

/**
 * The same within a cell, where a spreadsheet may see the next one begin: many part cells at semicolons or tabs. Lists have
 * their lines begin with "-", so that only what calls something counts there. A quote there is one that ends at once.
 */
const FORMULA_INSIDE = /([;\t\r\n][ "]*)('*(?:=|[+\-@][^;\t\r\n]*(?:[|!]|\w\())[^;\t\r\n]*)/g;

const isNumber = (text: string): boolean => !Number.isNaN(readNumber(text));

/** A telephone number with blanks or brackets: spreadsheets can't work it out, as they would "+49-30-12". */
const isPhone = (text: string): boolean => /^\+\d[\d ()/.-]*$/.test(text) && /[ (]/.test(text);

function csvCell(text: string): string {
  const inside = text.replace(FORMULA_INSIDE, "$1'$2");
  const cell = FORMULA.test(text) && !isNumber(text) && !isPhone(text) ? `'${inside}` : inside;
  return /[",\n\r]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}

/** A cell without the apostrophes that `csvCell` gave it. */
function unguarded(cell: string): string {
  if (!cell.includes("'")) return cell;
  const text = GUARDED.test(cell) ? cell.slice(1) : cell;
  return text.replace(FORMULA_INSIDE, (all, parting, rest) => (rest.startsWith("'") ? parting + rest.slice(1) : all));
}

/** Rows as CSV. A file needs U+FEFF before it for its accents to be seen by every program. */
export const csvText = (rows: readonly (readonly string[])[]): string =>
  rows.map(row => row.map(csvCell).join(',')).join('\r\n');
