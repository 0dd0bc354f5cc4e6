/*
 * Collects what the records of one shape, style or page say into a single sheet. The constructor
 * prepares the names and data that cells may refer to, and `read` then sends the kids through
 * `take`. Finished sections go straight to the result, while text, run formats, fields and picture
 * bytes wait in members, because they only make sense together. `read` joins them at the end. As
 * this state is never reset, a reader serves for one sheet and one call of `read`.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { decodeAnsi, decodeUtf16 } from '../../../lib/byte-text.ts';
import { dibToBmp } from '../../../lib/metafile/bitmap.ts';
import { isCompoundFile, joinChunks } from './compound-file.ts';
import type { DocumentTables } from './document-tables.ts';
import { readFixedRecord } from './fixed-records.ts';
import { readGeometry } from './geometry.ts';
import type { FieldInfo, SheetContext, VsdPicture, VsdSheet } from './model.ts';
import { metafilePicture, NO_OBJECT_PICTURE, oleObjectPicture } from './ole-picture.ts';
import { RECORD, SHAPE_RECORD_TYPES } from './record-types.ts';
import { findNodes, kidsInOrder, recordId, type VisioRecord } from './records.ts';
import { ROW_SECTIONS } from './row-sections.ts';
import type { SheetSource } from './sheet-source.ts';
import { type RunFormat, readCharFormat, readFieldInfo, readFieldText, readParaFormat } from './text-formats.ts';
import { FIELD_MARK, textMarkup } from './text-markup.ts';

const BITMAPS = new Map<number, VsdPicture['compression']>([
  [1, 'JPEG'],
  [2, 'GIF'],
  [3, 'TIFF'],
  [4, 'PNG'],
]);

/** Reads the records of one sheet (a shape, a style or a page) as cells and sections. */
export class VsdSheetReader {
  private readonly source: SheetSource;
  private readonly out: VsdSheet = { cells: [], sections: [], order: [] };
  private text = '';
  private readonly chars: RunFormat[] = [];
  private readonly paras: RunFormat[] = [];
  private readonly fields: string[] = [];
  private readonly info: FieldInfo[] = [];
  /**
   * Number of the next geometry section, counted across the whole sheet.
   */
  private geometries = 0;
  /**
   * Type and bytes of a picture come in separate records, so both are kept until the end.
   */
  private foreignType: { type: number; format: number } | null = null;
  private foreignBytes: Uint8Array | null = null;
  private oleBytes: Uint8Array | null = null;

  constructor(tables: DocumentTables, record: VisioRecord, data: ReadonlyMap<number, VisioRecord>, ctx: SheetContext) {
    const local = new Map<number, string>();
    for (const list of findNodes(record, RECORD.NAME_LIST)) {
      for (const name of list.kids) {
        if (name.type !== RECORD.NAME) continue;
        local.set(name.id, (tables.wide ? decodeUtf16(name.data) : decodeAnsi(name.data)).replace(/\0+$/, ''));
      }
    }
    // Data that the sheet holds itself wins over shared data of the same id.
    const own = new Map(findNodes(record, RECORD.SHAPE_DATA).map(item => [recordId(item), item]));
    this.source = { tables, local, data: { get: id => own.get(id) ?? data.get(id) }, ctx };
  }

  read(record: VisioRecord): VsdSheet {
    for (const kid of record.kids) this.take(kid);
    // This must wait until the kids are taken, since it needs the picture's type and bytes at
    // once.
    this.addPicture();
    for (const [n, formats] of [
      ['Character', this.chars],
      ['Paragraph', this.paras],
    ] as const) {
      // The row index is the place of the format, which is also the place of its run length in
      // `chars` or `paras` below.
      const rows = formats.map(({ cells }, ix) => ({ ix, cells }));
      if (rows.length) this.out.sections.push({ n, cells: [], rows });
    }
    const { text, fields, info } = this;
    // Fields without any text still give `raw`, but no markup.
    if (text || fields.length) {
      const [chars, paras] = [this.chars, this.paras].map(formats => formats.map(({ count }) => count)) as [
        number[],
        number[],
      ];
      if (text) this.out.text = textMarkup(text, chars, paras, fields);
      this.out.raw = { text, chars, paras, fields, info };
    }
    return this.out;
  }

  private take(record: VisioRecord) {
    const { source, out } = this;
    const { type } = record;
    // Nested shapes are sheets of their own; going into them would mix their cells into this one.
    if (SHAPE_RECORD_TYPES.has(type)) return;
    const kids = (of: number) => kidsInOrder(record).filter(kid => kid.type === of);
    const section = ROW_SECTIONS.get(type);
    if (section) out.sections.push(section(source, record));
    else if (type === RECORD.GEOM_LIST) out.sections.push(readGeometry(source, record, this.geometries++));
    else if (type === RECORD.CHAR_LIST) {
      this.chars.push(...kids(RECORD.CHAR_IX).map(kid => readCharFormat(source, kid)));
    } else if (type === RECORD.PARA_LIST) {
      this.paras.push(...kids(RECORD.PARA_IX).map(kid => readParaFormat(source, kid)));
    } else if (type === RECORD.FIELD_LIST) {
      // Both lists grow together, so the same index means the same field in each.
      for (const kid of kids(RECORD.TEXT_FIELD)) {
        this.fields.push(readFieldText(source, kid));
        this.info.push(readFieldInfo(source, kid));
      }
    } else if (type === RECORD.SHAPE_LIST) this.takeOrder(record);
    else if (type === RECORD.TEXT) this.text = this.textOf(record);
    else if (type === RECORD.FOREIGN_DATA) this.foreignBytes = record.data;
    else if (type === RECORD.OLE_LIST) {
      const parts = kids(RECORD.OLE_DATA).map(({ data }) => data);
      const length = parts.reduce((size, part) => size + part.length, 0);
      // An object may be split over several records, which are joined in order. Without any bytes
      // the member stays null.
      if (length) this.oleBytes = joinChunks(parts, length);
    } else if (type !== RECORD.NAME_LIST && type !== RECORD.SHAPE_DATA && type !== RECORD.OLE_DATA) {
      if (type === RECORD.FOREIGN_TYPE) this.takeForeignType(record);
      // When a record isn't read as a fixed one, its kids are taken as if they stood directly in
      // the sheet.
      if (!readFixedRecord(source, record, out)) for (const kid of record.kids) this.take(kid);
    }
  }

  private takeOrder(record: VisioRecord) {
    const { old } = this.source.tables;
    const shapeIds = new Map<number, number>();
    for (const kid of record.kids) {
      if (kid.type !== RECORD.SHAPE_ID) continue;
      const reader = new ByteReader(kid.data);
      shapeIds.set(kid.id, old ? reader.u16(0) : reader.u32(0));
    }
    // The order names kids, not shapes. If kid 1 holds shape 10 and kid 2 shape 12, the order 2, 1
    // gives 12, 10. Ids without a kid drop out, and with no order the kids count as they come.
    this.out.order = (record.order.length ? record.order : [...shapeIds.keys()]).flatMap(id => shapeIds.get(id) ?? []);
  }

  /** A text with marks for its fields. */
  private textOf({ data }: VisioRecord): string {
    const { old, wide } = this.source.tables;
    const body = data.subarray(8);
    // Only texts that aren't wide get their field marks here. In old files up to three characters
    // after the mark belong to it and go too. They may be nulls, so this must come before the cut
    // at the first null, which would otherwise lose the rest of the text.
    let text: string;
    if (wide) text = decodeUtf16(body);
    else {
      // biome-ignore lint/suspicious/noControlCharactersInRegex: this is how the file marks a field
      text = decodeAnsi(body).replace(old ? /\u001e[\s\S]{0,3}/g : /\u001e/g, FIELD_MARK);
    }
    return text.split('\0')[0]!;
  }

  private takeForeignType({ data }: VisioRecord) {
    const reader = new ByteReader(data);
    // An 8 at byte 38 overrules the type at byte 36 and gives 4, which is later read as a
    // metafile.
    this.foreignType = { type: reader.u16(38) === 8 ? 4 : reader.u16(36), format: reader.u32(49) };
  }

  private addPicture() {
    const { foreignType, foreignBytes: bytes, out } = this;
    if (foreignType?.type === 2) {
      // The joined object data is tried first, then the plain picture bytes; whatever isn't a
      // compound file is passed over.
      for (const object of [this.oleBytes, bytes]) {
        const picture = object && isCompoundFile(object) && oleObjectPicture(object);
        if (!picture) continue;
        out.foreign = picture;
        return;
      }
      // Objects in masters give no warning when they lack a picture.
      if (!this.source.tables.inMaster) {
        this.source.tables.warn(NO_OBJECT_PICTURE);
      }
    } else if (foreignType && bytes) {
      const { type, format } = foreignType;
      if (type === 1) {
        // Formats outside the table are taken as bare bitmaps, which need a file header added; the
        // others are passed on unchanged.
        const compression = BITMAPS.get(format) ?? 'BMP';
        out.foreign = { type: 'Bitmap', compression, data: compression === 'BMP' ? dibToBmp(bytes) : bytes };
      } else if (type === 0 || type === 4) out.foreign = metafilePicture(bytes);
    }
  }
}
