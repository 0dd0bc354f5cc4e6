/*
 * Works out the cells of each style sheet once, at construction, split into line, fill and text.
 * `xml` writes these parts after the standard sheets, so each sheet there holds just what it says
 * itself. `leaveToSheets` instead drops cells from a shape by a sheet's parts merged along its
 * chain of bases, a merge done on first demand and then kept. It has to run after the shape's
 * cells are written, since it takes away from what is there.
 */
import { styleSheetStyle } from '../../../core/style/sheet.ts';
import type { Doc, Shape, StyleSheet } from '../../../core/types/index.ts';
import { attributes, Cells, Row, Sheet } from './sheet.ts';
import { STANDARD_SHEETS } from './standard-sheets.ts';
import { blockCells, charCells, effectCells, fillCells, lineCells, type Palette, paraCells } from './style-cells.ts';
import { tabRow } from './text.ts';

const KINDS = ['line', 'fill', 'text'] as const;
type Kind = (typeof KINDS)[number];

/** The cells of a style sheet that concern lines, fills or texts. */
interface Part {
  sheet: Sheet;
  /**
   * Stands for row 0 of the Character section. All three parts of a style share these cells, but
   * `leaveToSheets` uses them for the text part alone.
   */
  char: Cells;
  para: Cells;
}

/** The drawing's style sheets as a file has them, each with what it says itself. */
export class StyleSheets {
  private readonly styles: readonly StyleSheet[];
  private readonly own = new Map<string, Record<Kind, Part>>();
  private readonly whole = new Map<string, Part>();

  constructor(doc: Doc, palette: Palette, fonts: Set<string>) {
    this.styles = doc.styles ?? [];
    for (const sheet of this.styles) this.own.set(sheet.id, partsOf(doc, sheet, palette, fonts));
  }

  /** Takes from a shape what its style sheets give, so that it follows them. */
  leaveToSheets(sheet: Sheet, { styleRefs = {} }: Shape): void {
    for (const kind of KINDS) {
      const id = styleRefs[kind];
      if (!id || !this.own.has(id)) continue;
      const given = this.given(id, kind);
      sheet.dropGiven(given.sheet);
      if (kind !== 'text') continue;
      // Only row 0, the format that the text starts from, is cut down. Rows after it state whole
      // formats and stay as they are.
      sheet.find('Character')?.rows[0]?.dropGiven(given.char);
      sheet.find('Paragraph')?.rows[0]?.dropGiven(given.para);
    }
  }

  /** What a style sheet says, with what it is based on. */
  private given(id: string, kind: Kind): Part {
    const key = `${kind} ${id}`;
    const known = this.whole.get(key);
    if (known) return known;
    const part: Part = { sheet: new Sheet(), char: new Cells(), para: new Cells() };
    const passed = new Set<string>();
    // Goes from the sheet to its base and on, nearest first. `passed` ends a circle: with a based
    // on b and b on a, it takes a, then b, and stops. A base that the drawing lacks ends the walk
    // at the break.
    for (let at: string | undefined = id; at && !passed.has(at); at = this.find(at)?.basedOn) {
      passed.add(at);
      const own = this.own.get(at)?.[kind];
      if (!own) break;
      part.sheet.fillFrom(own.sheet);
      part.char.fillFrom(own.char);
      part.para.fillFrom(own.para);
    }
    this.whole.set(key, part);
    return part;
  }

  private find(id: string): StyleSheet | undefined {
    return this.styles.find(style => style.id === id);
  }

  get xml(): string {
    const sheets = this.styles.map((style, i) => {
      const { name, basedOn, includes, hidden = false } = style;
      const base = this.styles.findIndex(({ id }) => id === basedOn);
      // IDs run on after the standard sheets, so with n of those the base at place 0 has ID n. No
      // base, or an unknown one, is found at -1 and gives parent 1.
      const parent = base < 0 ? 1 : STANDARD_SHEETS.length + base;
      const cells = new Cells()
        .set('EnableLineProps', Boolean(includes.line))
        .set('EnableFillProps', Boolean(includes.fill))
        .set('EnableTextProps', Boolean(includes.text))
        .set('HideForApply', hidden);
      const parts = KINDS.map(kind => this.own.get(style.id)![kind].sheet.xml);
      return sheetXml(STANDARD_SHEETS.length + i, name, cells.xml + parts.join(''), parent);
    });
    return STANDARD_SHEETS.map(({ name, parent, xml }, i) => sheetXml(i, name, xml, parent))
      .concat(sheets)
      .join('');
  }
}

function sheetXml(ID: number, name: string, cells: string, parent?: number): string {
  const names = { ID, NameU: name, IsCustomNameU: 1, Name: name, IsCustomName: 1 };
  const links = parent === undefined ? {} : { LineStyle: parent, FillStyle: parent, TextStyle: parent };
  return `<StyleSheet${attributes({ ...names, ...links })}>${cells}</StyleSheet>`;
}

function partsOf(
  doc: Doc,
  { id, includes, style }: StyleSheet,
  palette: Palette,
  fonts: Set<string>,
): Record<Kind, Part> {
  const [line, fill, text] = [new Sheet(), new Sheet(), new Sheet()];
  if (includes.line && style.line) lineCells(line, palette, style.line);
  if (includes.fill && style.fill) fillCells(fill, palette, style.fill);
  if (includes.fill && style.effects) effectCells(fill, palette, style.effects);
  const [char, para] = [new Row({ ix: 0 }), new Row({ ix: 0 })];
  if (includes.text) {
    if (style.block) blockCells(text, palette, style.block);
    if (style.char) charCells(char, palette, style.char, styleSheetStyle(doc, id).char ?? style.char, fonts);
    if (style.para) {
      paraCells(para, style.para);
      if (style.para.tabs?.length) tabRow(text.section('Tabs').row({ ix: 0 }), style.para);
      // Points become inches: 36 / 72 gives 0.5.
      if (style.para.defaultTab !== undefined) text.set('DefaultTabStop', style.para.defaultTab / 72, 'IN');
    }
  }
  // The rows are made apart from their sections, so that a style without letters or paragraphs of
  // its own adds no empty row.
  if (!char.isEmpty) text.section('Character').rows.push(char);
  if (!para.isEmpty) text.section('Paragraph').rows.push(para);
  const part = (sheet: Sheet): Part => ({ sheet, char, para });
  return { line: part(line), fill: part(fill), text: part(text) };
}
