/*
 * Turns lists of row records, such as shape data, hyperlinks and layers, into sections with one
 * row per record. The map at the end picks a reader by the type of the list. The readers share one
 * way of working: they take the fitting kids in order, read numbers at fixed byte offsets and look
 * up texts through the blocks of the record. Where rows have names, these come from an index among
 * the kids of the same list, matched by row id.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { readBlocks, readShortBlocks } from './blocks.ts';
import type { VsdRow, VsdSection } from './model.ts';
import { RECORD } from './record-types.ts';
import { kidsInOrder, recordId, type VisioRecord } from './records.ts';
import { cellsOf, flag, type SheetSource, str, valueCell } from './sheet-source.ts';
import { dataValueText, numberText } from './value-text.ts';

type SectionReader = (source: SheetSource, record: VisioRecord) => VsdSection;

const sectionOf = (n: string, rows: VsdRow[]): VsdSection => ({ n, cells: [], rows });

/**
 * The id is also the key for row names, so it has to be made by `recordId`, which falls back to
 * the sub-stream's number.
 */
const kidsOf = (record: VisioRecord, type: number) =>
  kidsInOrder(record)
    .filter(kid => kid.type === type)
    .map(kid => ({ id: recordId(kid), reader: new ByteReader(kid.data) }));

/** Shape data. */
const props: SectionReader = (source, record) => {
  const { old } = source.tables;
  const names = source.tables.nameIndex(record.kids);
  // Four text references follow the first nine bytes, two bytes wide in old files and four in
  // others. The type byte thus stands at 9 + 4 × 2 = 17 or at 9 + 4 × 4 = 25.
  const width = old ? 2 : 4;
  const typeAt = 9 + 4 * width;
  const rows = kidsOf(record, RECORD.CUST_PROP).map(({ id, reader }) => {
    const blocks = old ? readShortBlocks(reader, 26) : readBlocks(reader, 36);
    // `place` counts the references and `block` the blocks, and the two don't run alike: the label
    // is reference 1 but block 2.
    const text = (place: number, block: number) => str(source, reader, 9 + place * width, blocks, block);
    const { value, unit } = valueCell(source, reader, 0, blocks);
    const type = reader.u8(typeAt);
    const label = text(1, 2);
    // An empty name counts as none, so the row falls back to its label and then to its id, as in
    // Row_3. A leading "Prop." is cut off, so "Prop.Cost" becomes "Cost".
    const name = names.get(id);
    return {
      n: (name?.nameU || name?.name || label || `Row_${id}`).replace(/^Prop\./, ''),
      cells: cellsOf({
        Value: typeof value === 'string' ? value : dataValueText(value, unit, type, source.ctx.drawingUnit),
        Label: label,
        Prompt: text(0, 1),
        Format: text(2, 3),
        SortKey: text(3, 4),
        Type: type,
        Invisible: flag(reader.u8(typeAt + 1)),
        Verify: flag(reader.u8(typeAt + 2)),
        Ask: flag(reader.u8(typeAt + 2)),
      }),
    };
  });
  return sectionOf('Property', rows);
};

const users: SectionReader = (source, record) => {
  const names = source.tables.nameIndex(record.kids);
  const rows = kidsOf(record, RECORD.USER_CELL).map(({ id, reader }) => {
    const blocks = readBlocks(reader, 15);
    // A number that isn't finite becomes an empty value instead of a text such as "NaN".
    const { value } = valueCell(source, reader, 0, blocks);
    const name = names.get(id);
    return {
      n: (name?.nameU || name?.name || `Row_${id}`).replace(/^User\./, ''),
      cells: cellsOf({
        Value: typeof value === 'string' ? value : Number.isFinite(value) ? numberText(value) : '',
        Prompt: str(source, reader, 9, blocks, 1),
      }),
    };
  });
  return sectionOf('User', rows);
};

const links: SectionReader = (source, record) => {
  const names = source.tables.nameIndex(record.kids);
  const rows = kidsOf(record, RECORD.HYPERLINK).map(({ id, reader }) => {
    const blocks = readBlocks(reader, 46);
    // The references are four bytes each from the start, in the same order as the blocks: the
    // third one, SubAddress, is at byte 8 and in block 2.
    const text = (place: number) => str(source, reader, 4 * place, blocks, place);
    const name = names.get(id);
    return {
      n: name?.nameU || name?.name || `Row_${id}`,
      cells: cellsOf({
        Description: text(0),
        Address: text(1),
        SubAddress: text(2),
        ExtraInfo: text(3),
        Frame: text(4),
      }),
    };
  });
  return sectionOf('Hyperlink', rows);
};

/** Layers that are gone keep their place, since shapes name layers by their numbers. */
const DELETED = 2;

const layers: SectionReader = (source, record) => {
  // Layers go by id whatever order the list gives, and `ix` is the place after sorting: ids 2, 5
  // and 9 become 0, 1 and 2. Filtering rows out here would shift the numbers of those that follow.
  const sorted = kidsOf(record, RECORD.LAYER).sort((a, b) => a.id - b.id);
  const rows = sorted.map(({ reader }, ix) => {
    const blocks = source.tables.old ? [] : readBlocks(reader, 33);
    const Status = reader.u8(13);
    // A layer without a name gets one from its place, so `ix` 2 becomes "Layer 3"; a deleted one
    // stays nameless.
    const name = str(source, reader, 0, blocks, 0) || (Status === DELETED ? '' : `Layer ${ix + 1}`);
    const [Visible, Print, Active, Lock, Snap, Glue] = [14, 15, 16, 17, 18, 19].map(at => flag(reader.u8(at)));
    // Colour byte 255 is passed on as it is and not looked up as a colour.
    return {
      ix,
      cells: cellsOf({
        Name: name,
        NameUniv: str(source, reader, 4, blocks, 10) || name,
        Status,
        Color: reader.u8(8) === 255 ? '255' : source.tables.rgba(reader, 8, 9).color,
        Visible,
        Print,
        Active,
        Lock,
        Snap,
        Glue,
      }),
    };
  });
  return sectionOf('Layer', rows);
};

const connections: SectionReader = (_source, record) => {
  const rows = kidsOf(record, RECORD.CONN_POINT).map(({ reader }, ix) => {
    // The cells take nine bytes each, which puts the type byte at 4 × 9 = 36.
    const [X, Y, DirX, DirY] = [0, 9, 18, 27].map(at => reader.cell(at));
    return { ix, cells: cellsOf({ X, Y, DirX, DirY, Type: reader.u8(36) }) };
  });
  return sectionOf('Connection', rows);
};

/** Lists of rows that each become one section. */
export const ROW_SECTIONS: ReadonlyMap<number, SectionReader> = new Map([
  [RECORD.CUST_LIST, props],
  [RECORD.USER_LIST, users],
  [RECORD.LINK_LIST, links],
  [RECORD.LAYER_LIST, layers],
  [RECORD.CONN_LIST, connections],
]);
