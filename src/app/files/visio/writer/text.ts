import { applyCaps } from '../../../core/text/caps.ts';
import { fieldText } from '../../../core/text/field.ts';
import { DEFAULT_SIZE } from '../../../core/text/measure.ts';
import { smallerSize } from '../../../core/text/pieces.ts';
import { paragraphReading } from '../../../core/text/reading.ts';
import type {
  CharStyle,
  FieldContext,
  FullStyle,
  ParaStyle,
  RichText,
  Shape,
  TextRun,
} from '../../../core/types/index.ts';
import { xmlText } from '../../../lib/xml.ts';
import { tabCells } from './shape-cells.ts';
import type { Row, Sheet } from './sheet.ts';
import { charCells, type Palette, paraCells } from './style-cells.ts';
import { fieldRow } from './text-fields.ts';

export interface TextJob {
  palette: Palette;
  /** Filled with the fonts that are used. */
  fonts: Set<string>;
  fieldsOf: (shape: Shape) => FieldContext;
  /** A formula that names shapes by their numbers in the file. */
  renumbered: (formula: string) => string;
}

/** Rows of one format each, by what differs from the first. */
class Formats<T extends object> {
  private readonly found = new Map<string, number>([['', 0]]);
  readonly styles: { style: T; number: number; fromRight?: boolean }[];

  constructor(private readonly base: T) {
    this.styles = [{ style: { ...base }, number: 1 }];
  }

  /** The row of a format; `number` is that of a numbered paragraph, and `fromRight` tells how one is read. */
  indexOf(own: T | undefined, number = 1, fromRight = false): number {
    const format = own && Object.keys(own).length ? JSON.stringify(own) : '';
    const key = format + (number > 1 ? `#${number}` : '') + (fromRight ? '<' : '');
    let index = this.found.get(key);
    if (index === undefined) {
      index = this.styles.push({ style: { ...this.base, ...own }, number, fromRight }) - 1;
      this.found.set(key, index);
    }
    return index;
  }
}

/** What a shape's text looks like in a file, with the texts that its fields show. */
export interface WrittenText {
  /** What stands in the Text element. */
  markup: string;
  plain: string;
  /** The record, in which each field has the text that it shows. */
  shown: RichText;
  /** Sizes of letters in the file, each with that in the drawing, where these differ. */
  smaller: [written: number, own: number][];
}

/** Writes the sections of a shape's text in letters that are `less` points smaller, and gives what its Text element holds. */
export function textSections(
  job: TextJob,
  sheet: Sheet,
  shape: Shape,
  text: RichText,
  style: FullStyle,
  less = 0,
): WrittenText {
  const chars = new Formats<CharStyle>(style.char);
  const paras = new Formats<ParaStyle>(style.para);
  const fieldRows = sheet.section('Field');
  const values = text.paras.some(({ runs }) => runs.some(({ f }) => f)) ? job.fieldsOf(shape) : undefined;
  const hasTabs = (style.para.tabs ?? []).length > 0 || text.paras.some(({ s }) => (s?.tabs ?? []).length > 0);
  let markup = '';
  let plain = '';
  let last = -1;
  let count = 0;
  const shown: RichText = { paras: [] };

  const written = ({ t, s, f }: TextRun): string => {
    const known = f && values ? fieldText(f, values) : t;
    // No cell says that letters are small.
    const letters = (s?.caps ?? style.char.caps) === 'lower' ? applyCaps(known, 'lower') : known;
    plain += letters;
    const ix = fieldRows.rows.length;
    // A line feed would end the paragraph.
    const marked = xmlText(letters.replaceAll('\n', '\u2028'));
    const isField = f && values && fieldRow(() => fieldRows.row({ ix }), f, known, shape, values, job.renumbered);
    return isField ? `<fld IX='${ix}'>${marked}</fld>` : marked;
  };
  for (const { runs, s } of text.paras) {
    const { bullet } = { ...style.para, ...s };
    count = bullet ? count + 1 : 0;
    const letters = runs.map(({ t, f }) => (f && values ? fieldText(f, values) : t));
    const ix = paras.indexOf(s, bullet === '#' ? count : 1, paragraphReading(letters) === 'rtl');
    markup += `<pp IX='${ix}'/>`;
    if (hasTabs) markup += `<tp IX='${ix}'/>`;
    for (const run of runs) {
      const format = chars.indexOf(run.s);
      if (format !== last) markup += `<cp IX='${format}'/>`;
      last = format;
      markup += written(run);
    }
    markup += '\n';
    plain += '\n';
    shown.paras.push(
      values
        ? { ...(s && { s }), runs: runs.map(run => (run.f ? { ...run, t: fieldText(run.f, values) } : run)) }
        : { runs, ...(s && { s }) },
    );
  }
  const smaller = chars.styles.flatMap(({ style }): WrittenText['smaller'] => {
    const { size = DEFAULT_SIZE } = style;
    const written = smallerSize(size, less);
    if (written === size) return [];
    style.size = written;
    return [[written, size]];
  });
  formatSections(job, sheet, chars, paras, hasTabs);
  if (style.para.defaultTab !== undefined) sheet.set('DefaultTabStop', style.para.defaultTab / 72, 'IN');
  return { markup, plain, shown, smaller };
}

/** Writes how a text looks, also for a shape that has none yet. */
function formatSections(
  { palette, fonts }: Pick<TextJob, 'palette' | 'fonts'>,
  sheet: Sheet,
  chars: Pick<Formats<CharStyle>, 'styles'>,
  paras: Pick<Formats<ParaStyle>, 'styles'>,
  hasTabs = false,
): void {
  const characters = sheet.section('Character');
  for (const [ix, { style }] of chars.styles.entries()) {
    charCells(characters.row({ ix }), palette, style, style, fonts);
  }
  const paragraphs = sheet.section('Paragraph');
  for (const [ix, { style, number, fromRight }] of paras.styles.entries()) {
    const row = paragraphs.row({ ix });
    paraCells(row, style, number);
    if (fromRight) row.set('Flags', 1);
  }
  if (!hasTabs) return;
  const tabs = sheet.section('Tabs');
  for (const [ix, { style }] of paras.styles.entries()) tabRow(tabs.row({ ix }), style);
}

export function tabRow(row: Row, { tabs }: ParaStyle): void {
  for (const { n, v, u } of tabCells(tabs)) row.set(n, v, u);
}
