/*
 * Writes a shape's text as markup and later finds formulas for the fields in it. `textMarkup`
 * merges character runs, paragraph runs and field texts into one string. `inferFieldFormulas`
 * works on finished pages: it compares each field's text or number with what is known of the page,
 * document and shape, and adds a Field section to the shapes in place. It needs the markup to be
 * there already, as it skips shapes whose text holds no field element.
 */
import { xmlEscape } from '../../../lib/xml.ts';
import type { RawText, VsdPage, VsdRow, VsdShape } from './model.ts';
import type { SummaryInfo } from './property-set.ts';

/** Stands in a text where a field does. */
export const FIELD_MARK = '\ufffc';

/** Where each run begins; a run without length ends the list. */
function starts(lengths: readonly number[]): Map<number, number> {
  const found = new Map<number, number>();
  let at = 0;
  for (const [run, length] of lengths.entries()) {
    // The first run at a position wins. Lengths 3, 0, 5 give run 0 at 0 and run 1 at 3; the third
    // is never reached.
    if (!found.has(at)) found.set(at, run);
    if (length <= 0) break;
    at += length;
  }
  return found;
}

/** The content of a Visio Text element: the text with marks where formats begin, and its fields. */
export function textMarkup(
  text: string,
  chars: readonly number[],
  paras: readonly number[],
  fields: readonly string[],
): string {
  const charStarts = starts(chars);
  const paraStarts = starts(paras);
  // Starts at or past the end are dropped: runs of 3 and 9 over 7 characters leave the marks 0 and
  // 3.
  const marks = [...new Set([...charStarts.keys(), ...paraStarts.keys()])].filter(at => at < text.length);
  marks.sort((a, b) => a - b);
  // Counts on across all calls of `plain`, so the parts have to be converted from left to right.
  let field = 0;
  const plain = (part: string) =>
    part
      .split(FIELD_MARK)
      .map((piece, i) => {
        const before = i ? `<fld IX='${field}'>${xmlEscape(fields[field++] ?? '')}</fld>` : '';
        return before + xmlEscape(piece);
      })
      .join('');

  // Without marks this is the whole text, as `slice` then has no end.
  let markup = plain(text.slice(0, marks[0]));
  for (const [i, at] of marks.entries()) {
    const para = paraStarts.get(at);
    const char = charStarts.get(at);
    if (para !== undefined) markup += `<pp IX='${para}'/>`;
    if (char !== undefined) markup += `<cp IX='${char}'/>`;
    markup += plain(text.slice(at, marks[i + 1]));
  }
  return markup;
}

/** Gives fields the formulas that their values tell: page name, document properties, shape data or the shape's size. */
export function inferFieldFormulas(pages: readonly VsdPage[], props: SummaryInfo) {
  for (const page of pages) {
    // Made anew for each page because of its name. The first formula for a text stays, so the page
    // name goes before equal document properties.
    const known = new Map<string, string>();
    const know = (text: string | undefined, formula: string) => {
      const key = text?.trim();
      if (key && !known.has(key)) known.set(key, formula);
    };
    know(page.name, 'PAGENAME()');
    know(props.title, 'TITLE()');
    know(props.author, 'CREATOR()');
    know(props.company, 'COMPANY()');
    const visit = (shapes: readonly VsdShape[]) => {
      for (const shape of shapes) {
        if (shape.raw?.fields.length && shape.text?.includes('<fld ')) addFields(shape, shape.raw, known);
        visit(shape.children);
      }
    };
    visit(page.shapes);
  }
}

function addFields(shape: VsdShape, { fields, info }: RawText, known: ReadonlyMap<string, string>) {
  const dataNames = new Map<string, string>();
  for (const row of shape.sections.filter(({ n }) => n === 'Property').flatMap(({ rows }) => rows)) {
    const value = row.cells.find(({ n }) => n === 'Value')?.v ?? '';
    if (!dataNames.has(value)) dataNames.set(value, row.n ?? '');
  }
  const [width, height] = ['Width', 'Height'].map(name => Number(shape.cells.find(({ n }) => n === name)?.v));
  // A missing width or height is NaN here and equals nothing.
  const equals = (value: number, size: number) => Math.abs(value - size) <= 1e-9 * Math.max(1, Math.abs(size));

  const rows: VsdRow[] = [];
  for (const [ix, text] of fields.entries()) {
    const { unit, value } = info[ix] ?? { unit: 0 };
    let formula: string | undefined;
    if (value === undefined) {
      const name = dataNames.get(text) ?? '';
      formula = text.trim() ? (known.get(text.trim()) ?? (/^\w+$/.test(name) ? `Prop.${name}` : undefined)) : undefined;
    } else if (unit !== 40) {
      const isWidth = equals(value, width!);
      // A value that fits both sides tells nothing: in a 2 by 2 shape, 2 gets no formula, while in
      // a 1 by 0.5 shape 0.5 gives Height.
      if (isWidth !== equals(value, height!)) formula = isWidth ? 'Width' : 'Height';
    }
    if (!formula) continue;
    // `ix` is the field's place in the list, the same number that the markup carries.
    rows.push({ ix, cells: [{ n: 'Value', v: text, ...(value === undefined && { u: 'STR' }), f: formula }] });
  }
  if (rows.length) shape.sections.push({ n: 'Field', cells: [], rows });
}
