/*
 * Turns a shape's text element into paragraphs of runs, each carrying just the formatting that
 * differs from the shape's own. readVisioText picks the element, then readParas walks its child
 * nodes in document order. Mark elements between the pieces of text switch the current character
 * format, paragraph format, tab stops and bullet, which the closures in readParas share, so a mark
 * affects what comes after it. Once the walk is done, list numbers are compared with those in the
 * file.
 */
import { isEqual } from '../../../core/equal.ts';
import { parseFormula } from '../../../core/formula/parse.ts';
import { hasText } from '../../../core/model/rich-text.ts';
import type { CharStyle, Field, ParaStyle, RichText, TabStop, TextPara, TextRun } from '../../../core/types/index.ts';
import type { XmlElement } from '../../../lib/plain-xml.ts';
import { rounded } from '../../../lib/round.ts';
import type { VisioImportContext } from './import-context.ts';
import type { VisioRow } from './raw-shape.ts';
import { readCharRow, readParaRow } from './read-style.ts';
import type { ShapeCells } from './shape-cells.ts';
import { mergeRow } from './style-resolver.ts';

/** Formats of the shape's style, which its text only says where it differs. */
export interface TextBase {
  char: CharStyle;
  para: ParaStyle;
}

/** The fields of a format that differ from the base; what only the base has is taken back. */
function differing<T extends object>(format: T, base: T, taken: Partial<T>): T | undefined {
  // A key that one side lacks counts as its value in `taken`. With a bold base and a format that
  // says nothing, the result is `bold: false`. A key without such a value is skipped, so the base
  // shows through.
  const own: Partial<T> = {};
  for (const key of new Set([...Object.keys(format), ...Object.keys(base)]) as Set<keyof T>) {
    const value = format[key] ?? taken[key];
    if (value !== undefined && !isEqual(value, base[key] ?? taken[key])) own[key] = value;
  }
  return Object.keys(own).length ? (own as T) : undefined;
}

/** What takes back a format that the base has. */
const PLAIN_CHAR: CharStyle = {
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  caps: 'none',
  pos: 'normal',
  spacing: 0,
  transparency: 0,
};
const PLAIN_PARA: ParaStyle = {
  indentFirst: 0,
  indentLeft: 0,
  indentRight: 0,
  spaceBefore: 0,
  spaceAfter: 0,
  bullet: null,
};

/**
 * A row without an index counts as '0', and of two rows with the same index the later one wins.
 */
const byIndex = (rows: readonly VisioRow[]) => new Map(rows.map(row => [row.ix ?? '0', row]));

/** Formats by their index; what one doesn't say is as in the first. */
const formatsOf = ([first, ...others]: readonly VisioRow[]) =>
  byIndex(first ? [first, ...others.map(row => mergeRow(first, row))] : []);

/**
 * The number in an Alignment cell is a position in this list.
 */
const ALIGNMENTS = ['left', 'center', 'right', 'decimal'] as const;

function readTabs({ cells }: VisioRow): TabStop[] {
  const stops: TabStop[] = [];
  for (const [name, { v }] of cells) {
    const number = /^Position(\d+)$/.exec(name)?.[1];
    // Inches become points, so 0.5 gives 36. Cells with other names, and positions that are zero,
    // negative or not numeric, are skipped below.
    const pos = rounded(Number(v) * 72, 2);
    if (number === undefined || !(pos > 0) || !Number.isFinite(pos)) continue;
    const align = Number(cells.get(`Alignment${number}`)?.v) || 0;
    // Numbers outside the list are pulled to its ends: 7 gives 'decimal' and -1 gives 'left'.
    stops.push({ pos, align: ALIGNMENTS[Math.min(3, Math.max(0, align))]! });
  }
  return stops.sort((a, b) => a.pos - b.pos);
}

/** The text of a shape with what differs from the shape's own format; nothing when none can be seen. */
export function readVisioText(context: VisioImportContext, cells: ShapeCells, base: TextBase): RichText | undefined {
  // The shape's own text element wins over those along the chain.
  const element = [cells.raw, ...cells.chain].find(({ text }) => text)?.text;
  const text = element && { paras: readParas(context, cells, element, base) };
  return hasText({ text }) ? text : undefined;
}

function readParas(context: VisioImportContext, cells: ShapeCells, element: XmlElement, base: TextBase): TextPara[] {
  const [chars, paras] = [formatsOf(cells.rows('Character')), formatsOf(cells.rows('Paragraph'))];
  const [tabs, fields] = [byIndex(cells.rows('Tabs')), byIndex(cells.rows('Field'))];
  const tabsOf = (ix: string) => {
    const row = tabs.get(ix);
    return row ? readTabs(row) : [];
  };
  const charFormats = new Map<string, CharStyle | undefined>();
  const charFormat = (ix: string): CharStyle | undefined => {
    // Tested with `has`, because undefined is a valid result here: the row adds nothing to the
    // base. The lookup below relies on the caller having checked that the row exists.
    if (!charFormats.has(ix)) {
      const format = readCharRow(context, chars.get(ix)!, () => base.char.color);
      charFormats.set(ix, differing(format, base.char, PLAIN_CHAR));
    }
    return charFormats.get(ix);
  };

  const found: TextPara[] = [{ runs: [] }];
  let char: CharStyle | undefined;
  let para: ParaStyle | undefined;
  let stops = tabsOf('0');
  /** The bullet of each paragraph as the file has it. */
  const bullets = new Map<TextPara, string>();
  let bullet = [...paras.values()][0]?.cells.get('BulletStr')?.v ?? '';
  // A format reaches the current paragraph only while that has no runs. Otherwise it waits in
  // `para` for the next paragraph.
  const format = (next: ParaStyle | undefined) => {
    para = next;
    const last = found.at(-1)!;
    if (last.runs.length) return;
    if (para) last.s = para;
    else delete last.s;
  };
  const withTabs = (style: ParaStyle | undefined) => (stops.length ? { ...style, tabs: stops } : style);
  const add = (text: string, field?: Field) => {
    const run: TextRun = { t: text };
    if (char) run.s = char;
    if (field) run.f = field;
    found.at(-1)!.runs.push(run);
  };
  if (stops.length) format(withTabs(undefined));

  for (const node of element.childNodes) {
    if (node.nodeType !== Node.ELEMENT_NODE) {
      if (node.nodeType !== Node.TEXT_NODE && node.nodeType !== Node.CDATA_SECTION_NODE) continue;
      // Each kind of line break starts a paragraph: 'a\r\nb' gives two pieces, and the second
      // opens a new entry. An empty piece leaves a paragraph without runs.
      const pieces = (node.nodeValue ?? '').replace(/\r\n?|\u2028/g, '\n').split('\n');
      for (const [i, piece] of pieces.entries()) {
        if (i) found.push(para ? { runs: [], s: para } : { runs: [] });
        // Written again for each piece of text, so a mark that follows a line break still changes
        // the bullet of the paragraph just begun.
        bullets.set(found.at(-1)!, bullet);
        if (piece) add(piece);
      }
      continue;
    }
    const mark = node as XmlElement;
    const ix = mark.getAttribute('IX') ?? '0';
    if (mark.localName === 'cp' && chars.has(ix)) char = charFormat(ix);
    else if (mark.localName === 'pp') {
      // An index without a row ends the current paragraph format and bullet, whereas an unknown
      // 'cp' index leaves the character format as it was.
      const row = paras.get(ix);
      bullet = row?.cells.get('BulletStr')?.v ?? '';
      format(row ? withTabs(differing(readParaRow(context, row), base.para, PLAIN_PARA)) : undefined);
    } else if (mark.localName === 'tp') {
      stops = tabsOf(ix);
      // The old stops are taken out first, or they would survive when the new row has none.
      const { tabs: _, ...others } = para ?? {};
      format(withTabs(Object.keys(others).length ? others : undefined));
    } else if (mark.localName === 'fld') {
      const text = mark.textContent ?? '';
      const row = fields.get(ix);
      const field = row && readField(row);
      // A recognised field is kept even when its last text is empty; an unrecognised one becomes
      // ordinary text.
      if (text || field) add(text, field);
    }
  }

  // Text that ends in a line break would otherwise leave an empty paragraph at the end. One
  // paragraph stays in any case.
  while (found.length > 1 && !found.at(-1)!.runs.length) found.pop();
  keepNumbers(found, base.para, bullets);
  const defaultTab = cells.num('DefaultTabStop');
  if (defaultTab > 0 && Math.abs(defaultTab - 0.5) > 1e-6) {
    for (const item of found) item.s = { ...item.s, defaultTab: rounded(defaultTab * 72, 2) };
  }
  return found;
}

/** Numbered paragraphs count on; where the file counts otherwise, the number stands as it is. */
function keepNumbers(paras: readonly TextPara[], base: ParaStyle, bullets: ReadonlyMap<TextPara, string>): void {
  let count = 0;
  for (const item of paras) {
    const style = { ...base, ...item.s };
    // Any bullet counts on, and a paragraph without one starts again at 0. If the second '#'
    // paragraph in a row has '3.' in the file, the count gives '2.', so '3.' is stored as its
    // bullet.
    count = style.bullet ? count + 1 : 0;
    const written = bullets.get(item);
    if (style.bullet === '#' && written && written !== `${count}.`) item.s = { ...item.s, bullet: written };
  }
}

/**
 * The first match decides, and a captured name becomes the argument: `User.Rev` gives type 'user'
 * with arg 'Rev'.
 */
const FIELDS: readonly [pattern: RegExp, type: string][] = [
  [/^=?\s*PAGENAME\(\)\s*$/i, 'pageName'],
  [/^=?\s*PAGENUMBER\(\)\s*$/i, 'pageNumber'],
  [/^=?\s*PAGECOUNT\(\)\s*$/i, 'pageCount'],
  [/^=?\s*TITLE\(\)\s*$/i, 'title'],
  [/^=?\s*CREATOR\(\)\s*$/i, 'author'],
  [/^=?\s*COMPANY\(\)\s*$/i, 'company'],
  [/^=?\s*ID\(\)\s*$/i, 'shapeId'],
  [/^=?\s*Width\s*$/, 'width'],
  [/^=?\s*Height\s*$/, 'height'],
  [/^=?\s*Angle\s*$/, 'angle'],
  [/^=?\s*User\.([\p{L}\p{N}_.]+)\s*$/u, 'user'],
  [/^=?\s*NOW\(\)\s*$/i, 'date'],
  [/^\s*Prop\.([\p{L}\p{N}_.]+)\s*$/u, 'prop'],
];

/** What a field shows, by its formula; nothing when only its last text is known. */
function readField({ cells }: VisioRow): Field | undefined {
  const formula = cells.get('Value')?.f ?? '';
  for (const [pattern, type] of FIELDS) {
    const match = pattern.exec(formula);
    if (match) return match[1] === undefined ? { type } : { type, arg: match[1] };
  }
  if (!formula || /[![]|^no formula$|^inh$/i.test(formula)) return undefined;
  // Parsing is only a test. A formula that can't be parsed yields no field, and its last text
  // stays as plain text.
  try {
    parseFormula(formula);
  } catch {
    return undefined;
  }
  const format = cells.get('Format')?.v;
  return { type: 'formula', arg: formula, ...(format && { fmt: format }) };
}
