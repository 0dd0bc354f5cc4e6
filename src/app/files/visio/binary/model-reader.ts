/*
 * Turns the bytes of a binary drawing into the model that the package parts are written from. The
 * container gives the document stream, whose records are flattened, nested by their level and
 * handed to a builder. The builder first fills shared tables of names, fonts and colours, then
 * reads styles, masters and pages, which look things up there. A master, page or shape that throws
 * is skipped with a warning. Field formulas and left-out rows come last because they need the
 * finished model.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { ansiStringAt, utf16StringAt } from '../../../lib/byte-text.ts';
import { rgbHex } from '../../../lib/color.ts';
import { CompoundFile } from './compound-file.ts';
import { VisioStream } from './document-stream.ts';
import { DocumentTables } from './document-tables.ts';
import { leaveOutRows } from './left-rows.ts';
import type { RawText, SheetContext, VsdMaster, VsdModel, VsdPage, VsdShape, VsdSheet, VsdStyle } from './model.ts';
import { readSummaryInfo, type SummaryInfo } from './property-set.ts';
import { NO_ID, RECORD, SHAPE_RECORD_TYPES } from './record-types.ts';
import { findNodes, flattenRecords, nestByLevel, recordId, sortedBy, type VisioRecord } from './records.ts';
import { VsdSheetReader } from './sheet-reader.ts';
import { inferFieldFormulas, textMarkup } from './text-markup.ts';
import { VSD_UNIT_NAMES } from './units.ts';

const STYLE_NAMES = ['No Style', 'Text Only', 'None', 'Normal'];
const SCRIPT_SUFFIX = / (CE|Cyr|CYR|Cyrillic|Baltic|Greek|Tur|TUR|Hebrew|Arabic|Thai)$/;
const PAGE_LOST = 'A page could not be read and was skipped.';
const INCHES = 65;
/** Groups within groups. */
const MAX_DEPTH = 1000;

/**
 * `top` is the id of the master's first shape, used for shapes that name a master but no shape in
 * it; `texts` is keyed by shape id.
 */
interface MasterTexts {
  top?: number;
  texts: Map<number, RawText>;
}

/** Makes the model of a binary drawing from its tree of records. */
class VsdModelBuilder {
  readonly tables: DocumentTables;
  readonly styles: VsdStyle[] = [];
  readonly masters: VsdMaster[] = [];
  readonly pages: VsdPage[] = [];
  /** Whether a page lacks its sheet, which sound files give to each. */
  lacksSheets = false;

  /**
   * Shared data records from the top level by id. Each sheet reader receives this map, so it must
   * be filled before the first sheet is read.
   */
  private readonly data = new Map<number, VisioRecord>();
  /**
   * Raw texts by master id. `readMasters` fills it and `inheritTexts` reads it, so a master can
   * draw only on those read before it.
   */
  private readonly masterRaw = new Map<number, MasterTexts>();

  constructor(version: number) {
    this.tables = new DocumentTables(version);
  }

  /**
   * The order matters: names, fonts, colours and shared data are looked up while sheets are read,
   * and pages need the texts of the masters. Of several lists of styles, masters or pages the
   * first counts.
   */
  read(top: VisioRecord) {
    const { tables } = this;
    for (const list of findNodes(top, RECORD.NAME_LIST2)) {
      for (const name of list.kids) {
        if (name.type !== RECORD.NAME2) continue;
        tables.names.set(recordId(name), tables.wide ? utf16StringAt(name.data, 4) : ansiStringAt(name.data, 4));
      }
    }
    this.readFonts(top);
    const palette = findNodes(top, RECORD.COLORS)[0];
    if (palette) this.readColors(new ByteReader(palette.data));
    for (const kid of top.kids) if (kid.type === RECORD.SHAPE_DATA) this.data.set(recordId(kid), kid);

    const [styles, masters, pages] = [RECORD.STYLES, RECORD.STENCILS, RECORD.PAGES].map(
      type => findNodes(top, type)[0],
    );
    if (styles) this.readStyles(styles);
    if (masters) this.readMasters(masters);
    if (pages) this.readPages(pages);
  }

  private readFonts(top: VisioRecord) {
    const { fonts, old } = this.tables;
    for (const face of findNodes(top, RECORD.FONTFACE)) {
      fonts.set(recordId(face), utf16StringAt(face.data.subarray(0, 68), 4));
    }
    // Runs after the font faces, so a record here replaces a face of the same id.
    for (const font of findNodes(top, RECORD.FONT_IX)) {
      // The script is cut from the name, so that "Arial CE" becomes "Arial".
      const name = ansiStringAt(font.data.subarray(0, 68), old ? 4 : 6).replace(SCRIPT_SUFFIX, '');
      fonts.set(recordId(font), name || 'Arial');
    }
  }

  private readColors(reader: ByteReader) {
    const colors: string[] = [];
    // The count is in byte 2 and the entries of four bytes start at 4, with the fourth byte
    // unused. A palette that is cut short ends at its last whole colour.
    for (let i = 0, at = 4; i < reader.u8(2) && reader.ok(at, 3); i++, at += 4) {
      colors.push(rgbHex(reader.u8(at), reader.u8(at + 1), reader.u8(at + 2)));
    }
    // An empty palette leaves the colours of the tables as they were.
    if (colors.length) this.tables.colors = colors;
  }

  private readStyles(list: VisioRecord) {
    const names = this.tables.nameIndex(list.kids);
    for (const record of list.kids) {
      if (record.type !== RECORD.STYLE_SHEET) continue;
      const id = recordId(record);
      const ids = this.ids(record, [10, 12, 14], [34, 42, 50]);
      // A style that names itself as its base would be based on itself without end, so that id is
      // dropped.
      const [lineStyle, fillStyle, textStyle] = ids.map(other => (other === id ? undefined : other));
      const sheet = this.sheet(record, { shadowX: 0, shadowY: 0, drawingUnit: INCHES });
      const name = named(names.get(id), STYLE_NAMES[id] ?? `Style ${id}`);
      this.styles.push({ ...sheet, id, ...name, lineStyle, fillStyle, textStyle });
    }
  }

  private readMasters(list: VisioRecord) {
    const names = this.tables.nameIndex(list.kids);
    // Tells the shared tables that a master is being read. Errors of single masters are caught
    // inside the loop, so they cannot leave the flag set for the pages.
    this.tables.inMaster = true;
    for (const record of list.kids) {
      if (record.type !== RECORD.STENCIL_PAGE) continue;
      try {
        const id = recordId(record);
        const { sheet, shapes } = this.pageContents(record);
        this.masters.push({ id, ...named(names.get(id), `Master.${id}`), sheet, shapes });
        const texts = new Map<number, RawText>();
        forEachShape(shapes, shape => shape.raw && texts.set(shape.id, shape.raw));
        this.masterRaw.set(id, { top: shapes[0]?.id, texts });
      } catch {
        this.tables.warn('A master could not be read and was skipped.');
      }
    }
    this.tables.inMaster = false;
  }

  private readPages(list: VisioRecord) {
    const { old } = this.tables;
    const names = this.tables.nameIndex(list.kids);
    const counts = { Page: 0, Background: 0 };
    for (const record of list.kids) {
      if (record.type !== RECORD.PAGE) {
        // A record of another type that has a page sheet below it must have been a page, so its
        // loss is reported.
        if (findNodes(record, RECORD.PAGE_SHEET).length > 0) this.tables.warn(PAGE_LOST);
        continue;
      }
      try {
        const id = recordId(record);
        // The lowest bit of the node's format is set for a page in front and clear for a
        // background.
        const background = (record.node.format & 1) === 0;
        const kind = background ? 'Background' : 'Page';
        // The counter moves on for named pages too: an unnamed page after one called "First"
        // becomes "Page-2".
        const name = named(names.get(id), `${kind}-${++counts[kind]}`);
        const reader = new ByteReader(record.data);
        const back = old ? reader.u16(0) : reader.u32(8);
        // A page cannot be its own background, and both widths of the mark for no id count as
        // none.
        const backPage = back === 0xffff || back === NO_ID || back === id ? undefined : back;
        this.pages.push({ id, ...name, background, backPage, ...this.pageContents(record) });
      } catch {
        this.tables.warn(PAGE_LOST);
      }
    }
  }

  /** The sheet and the shapes of a page or a master, each shape below its group. */
  private pageContents(record: VisioRecord): { sheet: VsdSheet; shapes: VsdShape[] } {
    const pageSheet = findNodes(record, RECORD.PAGE_SHEET)[0];
    // Stays true once a single page or master lacks its sheet.
    this.lacksSheets ||= !pageSheet;
    const context = { shadowX: 0.125, shadowY: -0.125, drawingUnit: INCHES };
    const sheet = pageSheet ? this.sheet(pageSheet, context) : { cells: [], sections: [], order: [] };
    const cell = (name: string) => sheet.cells.find(({ n }) => n === name);
    // The page's own values replace the defaults only after its sheet has been read, and before
    // any shape, since shapes take theirs from this context.
    context.shadowX = Number(cell('ShdwOffsetX')?.v ?? context.shadowX);
    context.shadowY = Number(cell('ShdwOffsetY')?.v ?? context.shadowY);
    const unit = cell('DrawingScale')?.u;
    // An unknown unit, or a page without a scale, leaves inches in place.
    for (const [code, name] of VSD_UNIT_NAMES) if (name === unit) context.drawingUnit = code;

    const shapes = new Map<number, VsdShape>();
    const visit = (kids: readonly VisioRecord[]) => {
      for (const kid of kids) {
        if (kid === pageSheet) continue;
        if (SHAPE_RECORD_TYPES.has(kid.type)) {
          try {
            const shape = this.shape(kid, context);
            // Among shapes with the same id the first one stays.
            if (!shapes.has(shape.id)) shapes.set(shape.id, shape);
          } catch {
            this.tables.warn('Some shapes could not be read and were skipped.');
          }
        }
        // Goes below shapes as well, so groups and their members all land in one flat map.
        // `nestShapes` then builds the tree from the parent ids.
        visit(kid.kids);
      }
    };
    visit(record.kids);

    if (pageSheet) {
      for (const [id, name] of this.tables.nameIndex(pageSheet.kids)) {
        const shape = shapes.get(id);
        if (shape) Object.assign(shape, name);
      }
    }
    const top = nestShapes(shapes, sheet.order);
    this.inheritTexts(top, undefined);
    return { sheet, shapes: top };
  }

  private shape(record: VisioRecord, context: SheetContext): VsdShape {
    const id = recordId(record);
    const [parent = 0, master, masterShape] = this.ids(record, [2, 6, 8], [10, 18, 26]);
    // Later files have the fill style at 34 and the line style at 42, the reverse of a style
    // record, so these offsets must not be aligned with those in `readStyles`.
    const [lineStyle, fillStyle, textStyle] = this.ids(record, [10, 12, 14], [42, 34, 50]);
    const type = { [RECORD.GROUP]: 'Group', [RECORD.FOREIGN]: 'Foreign', [RECORD.GUIDE]: 'Guide' }[record.type];
    const sheet = this.sheet(record, context);
    // Glue to the shape itself is dropped, as a connector cannot hang on its own end.
    if (sheet.begin === id) delete sheet.begin;
    if (sheet.end === id) delete sheet.end;
    return {
      ...sheet,
      id,
      type: (type ?? 'Shape') as VsdShape['type'],
      parent,
      master,
      masterShape,
      lineStyle,
      fillStyle,
      textStyle,
      children: [],
    };
  }

  /** Ids at the offsets of old or of later files; undefined for none. */
  private ids({ data }: VisioRecord, oldAt: number[], newAt: number[]): (number | undefined)[] {
    const reader = new ByteReader(data);
    // Old ids are signed 16-bit numbers, so their mark for none arrives as -1 and is caught by the
    // test below zero.
    const ids = this.tables.old ? oldAt.map(at => reader.i16(at)) : newAt.map(at => reader.u32(at));
    return ids.map(id => (id < 0 || id === NO_ID || id === 0xffff ? undefined : id));
  }

  private sheet(record: VisioRecord, context: SheetContext): VsdSheet {
    return new VsdSheetReader(this.tables, record, this.data, context).read(record);
  }

  /** Shapes that have fields but no text of their own show their master's text with their own fields. */
  private inheritTexts(shapes: readonly VsdShape[], outer: number | undefined) {
    for (const shape of shapes) {
      const master = shape.master ?? outer;
      const { raw } = shape;
      if (!shape.text && raw?.fields.length && master !== undefined) {
        const from = this.masterRaw.get(master);
        const text = from?.texts.get(shape.masterShape ?? from.top ?? -1);
        // Many shapes can repeat one long text. `hasRoom(0)` comes first, so that once the room is
        // used up the length is no longer summed.
        if (text?.text && this.tables.hasRoom(0) && this.tables.hasRoom(lengthOf(text))) {
          const chars = raw.chars.length ? raw.chars : text.chars;
          const paras = raw.paras.length ? raw.paras : text.paras;
          // Fields are matched by place: own fields 0 and 1 replace the first two of a master's
          // three, and the third stays. Own fields beyond the master's count are ignored.
          const fields = text.fields.map((field, i) => raw.fields[i] ?? field);
          shape.text = textMarkup(text.text, chars, paras, fields);
        }
      }
      this.inheritTexts(shape.children, master);
    }
  }
}

function named(found: { name: string; nameU: string } | undefined, missing: string) {
  const name = found?.name || missing;
  return { name, nameU: found?.nameU || name };
}

const lengthOf = ({ text, fields }: RawText) =>
  fields.reduce((length, field) => length + field.length + 1, text.length);

function forEachShape(shapes: readonly VsdShape[], visit: (shape: VsdShape) => void) {
  for (const shape of shapes) {
    visit(shape);
    forEachShape(shape.children, visit);
  }
}

/** True when the shape would stand within itself below this parent, or too deep. */
function isBarred(shape: VsdShape, parent: VsdShape, shapes: ReadonlyMap<number, VsdShape>): boolean {
  // Follows the stored parent ids upwards. If 1 and 2 name each other, the walk from 2 comes to 1
  // and bars it. `seen` ends a walk that enters a loop the shape is not part of. In a chain of
  // 3000 shapes, each below the next, 3000 down to 2000 are nested, and 1999, with 1001 shapes
  // above it, is the first to be barred.
  const seen = new Set<VsdShape>();
  for (let at: VsdShape | undefined = parent; at && !seen.has(at); at = shapes.get(at.parent)) {
    if (at === shape || seen.size >= MAX_DEPTH) return true;
    seen.add(at);
  }
  return false;
}

/** Puts shapes into their groups, in drawing order, and gives those that stand on the page itself. */
function nestShapes(shapes: ReadonlyMap<number, VsdShape>, order: readonly number[]): VsdShape[] {
  const top: VsdShape[] = [];
  for (const shape of shapes.values()) {
    const parent = shape.parent ? shapes.get(shape.parent) : undefined;
    if (parent && !isBarred(shape, parent, shapes)) parent.children.push(shape);
    else top.push(shape);
  }
  // Must wait until all shapes are placed, because `isBarred` still reads the old parent ids.
  for (const shape of top) shape.parent = 0;
  const sorted = (list: VsdShape[], by: readonly number[]) => sortedBy(list, by, ({ id }) => id);
  for (const shape of shapes.values()) shape.children = sorted(shape.children, shape.order);
  return sorted(top, order);
}

/** Reads a binary Visio file; throws a message for the user when it is none or of an unknown version. */
export function readVsdModel(bytes: Uint8Array): VsdModel {
  const file = new CompoundFile(bytes);
  const document = file.stream('VisioDocument');
  if (!document) throw new Error('This file is not a Visio drawing: it has no Visio document inside.');
  const stream = new VisioStream(document);
  // Records say only how deep they are; their tree comes from the order and the levels.
  const roots = nestByLevel(flattenRecords(stream.root, [], stream.version));
  const builder = new VsdModelBuilder(stream.version);
  const { tables, styles, masters, pages } = builder;
  builder.read(topOf(roots, stream));
  // Also true when there are no pages at all. Doubts and missing sheets alone do not lead to a
  // warning as long as some page has shapes.
  const isEmpty = pages.every(({ shapes }) => shapes.length === 0);
  if (stream.issues.length || (isEmpty && (stream.hasDoubts || builder.lacksSheets))) {
    tables.warn('Parts of this file were damaged or cut short and were skipped.');
  }

  let props: SummaryInfo = {};
  try {
    props = readSummaryInfo(file);
  } catch {
    // A drawing opens without its properties too.
  }
  // Needs the finished pages and the properties, which are empty if they could not be read.
  inferFieldFormulas(pages, props);
  leaveOutRows(masters, pages);
  const { v: version, colors, fonts, warnings } = tables;
  return { version, colors, fonts, styles, masters, pages, props, warnings: [...warnings] };
}

function topOf(roots: VisioRecord[], stream: VisioStream): VisioRecord {
  // With several roots, or none, a made-up record without data holds them, so that the builder can
  // search a single tree.
  if (roots.length === 1) return roots[0]!;
  const data = new Uint8Array(0);
  return { type: 20, id: 0, level: 0, list: 0, data, kids: roots, node: stream.root, head: true, order: [] };
}
