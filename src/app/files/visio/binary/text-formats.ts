/*
 * Turns the records for character runs, paragraph runs and text fields into cells, field values
 * and shown text. Each reader opens the record's bytes afresh and picks its offsets by
 * `tables.old`, since the older layout is shorter and lacks some values. Fonts, colours and texts
 * are looked up through the `SheetSource`. Values that come out undefined are dropped by
 * `cellsOf`, so they give no cell at all.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { readBlocks, readShortBlocks } from './blocks.ts';
import type { FieldInfo, VsdCell } from './model.ts';
import type { VisioRecord } from './records.ts';
import {
  cellsOf,
  flag,
  isTextUnit,
  localText,
  type SheetSource,
  textBlock,
  textIndex,
  transparency,
} from './sheet-source.ts';
import { applyFormatCase, fieldValueText, pictureText } from './value-text.ts';

/** The cells of a run of text and how many characters it takes. */
export interface RunFormat {
  count: number;
  cells: VsdCell[];
}

export function readCharFormat({ tables }: SheetSource, record: VisioRecord): RunFormat {
  const reader = new ByteReader(record.data);
  const { old } = tables;
  const { color, alpha } = old ? { color: tables.pal(reader.u8(4)), alpha: 0 } : tables.rgba(reader, 6, 7);
  const style = old ? 5 : 11;
  // In units of 1/10000: 9500 becomes 0.95. A stored 0 gives no FontScale cell.
  const scale = reader.u16(old ? 8 : 14);
  const size = reader.f64(old ? 12 : 18);
  const more = old ? 0 : reader.u8(26);
  return {
    count: old ? reader.u16(0) : reader.u32(0),
    cells: cellsOf({
      Font: tables.fonts.get(reader.u16(old ? 2 : 4)),
      Color: color,
      ColorTrans: transparency(alpha),
      Style: reader.u8(style) & 15,
      Case: reader.u8(style + 1) & 3,
      Pos: reader.u8(style + 2) & 3,
      FontScale: scale ? scale / 10_000 : undefined,
      Size: size > 0 ? size : undefined,
      DoubleUnderline: flag(more & 1),
      Strikethru: flag(more & 4),
      DoubleStrikethrough: flag(more & 32),
    }),
  };
}

export function readParaFormat({ tables }: SheetSource, record: VisioRecord): RunFormat {
  const reader = new ByteReader(record.data);
  const { old, wide } = tables;
  // Six cells of nine bytes follow the count, so the alignment stands at `first + 54`: byte 58 in
  // the newer layout, right before the bullet at 59.
  const first = old ? 2 : 4;
  const names = ['IndFirst', 'IndLeft', 'IndRight', 'SpLine', 'SpBefore', 'SpAfter'];
  const measures = names.map((name, i) => [name, reader.cell(first + 9 * i)]);
  // A bullet of 0 is still written, but its text is looked for only when the code is not 0.
  const bullet = old ? undefined : reader.u8(59);
  return {
    count: old ? reader.u16(0) : reader.u32(0),
    cells: cellsOf({
      ...Object.fromEntries(measures),
      HorzAlign: reader.u8(first + 54),
      Bullet: bullet,
      BulletStr: (bullet && textBlock(readBlocks(reader, wide ? 123 : 73), 8, wide)) || undefined,
    }),
  };
}

/** Where a text field keeps its unit code; its value follows. */
const unitAt = ({ tables }: SheetSource) => (tables.old ? 3 : 7);

export function readFieldInfo(source: SheetSource, record: VisioRecord): FieldInfo {
  const reader = new ByteReader(record.data);
  // `inferFieldFormulas` takes a missing value as the sign of a text field.
  const unit = reader.u8(unitAt(source));
  return isTextUnit(unit) ? { unit } : { unit, value: reader.cell(unitAt(source)) };
}

/** What a text field shows. */
export function readFieldText(source: SheetSource, record: VisioRecord): string {
  const { tables, ctx } = source;
  const reader = new ByteReader(record.data);
  const unit = reader.u8(unitAt(source));
  const valueAt = unitAt(source) + 1;

  let format: number | undefined;
  // Blocks are searched to the end, so the last one that fits sets the format.
  const blocks = tables.old ? readShortBlocks(reader, 14) : readBlocks(reader, tables.wide ? 54 : 36);
  for (const { type, idx, body } of blocks) {
    if (type === 2 && idx === 2 && body.length >= 5 && body[3] === 0x80 && body[4] === 0xc2) {
      format = new ByteReader(body).u16(1);
    }
  }

  if (isTextUnit(unit)) return applyFormatCase(localText(source, textIndex(source, reader, valueAt)), format ?? 0xffff);
  const value = reader.cell(unitAt(source));
  if (!tables.old) {
    const picture = localText(source, reader.i32(18));
    // A picture is tried only if it starts with two braces or with a brace and an angle bracket.
    // Its result goes before any format number; null falls through to the number formats below.
    const shown = /^\{[{<]/.test(picture) ? pictureText(value, unit, picture, ctx.drawingUnit) : null;
    if (shown !== null) return shown;
    if (unit === 40) format ??= 200;
  }
  // Without a format from a block, unit 40 has got 200 by now, unit 32 takes 0 and the others take
  // 1.
  return fieldValueText(value, unit, format ?? (unit === 32 ? 0 : 1), ctx.drawingUnit);
}
