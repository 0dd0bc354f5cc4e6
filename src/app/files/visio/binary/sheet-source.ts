import type { ByteReader } from '../../../lib/byte-reader.ts';
import { blockText, type VisioBlock } from './blocks.ts';
import type { DocumentTables } from './document-tables.ts';
import type { SheetContext, VsdCell } from './model.ts';
import type { VisioRecord } from './records.ts';
import { VSD_UNIT_NAMES } from './units.ts';
import { numberText } from './value-text.ts';

/** What the records of one sheet refer to. */
export interface SheetSource {
  tables: DocumentTables;
  /** Texts of the sheet by number. */
  local: ReadonlyMap<number, string>;
  /** Shape data records by id. */
  data: Pick<ReadonlyMap<number, VisioRecord>, 'get'>;
  ctx: SheetContext;
}

/** Unit codes of values that are texts. */
export const isTextUnit = (unit: number) => unit === 231 || unit === 232;

/** The number of a text in `local`; below 0 for one that stands elsewhere. */
export function textIndex({ tables }: SheetSource, reader: ByteReader, offset: number): number {
  return tables.old ? reader.i16(offset) : reader.i32(offset);
}

/** A text of the sheet by its number; empty when there is none. */
export const localText = ({ tables, local }: SheetSource, index: number): string =>
  tables.shared(local.get(index) ?? '');

export function textBlock(blocks: readonly VisioBlock[], index: number, wide: boolean): string {
  return blockText(blocks.find(({ type, idx }) => type === 2 && idx === index)?.body, wide);
}

/** The text that a record refers to; -3 is one in its own blocks. */
export function str(
  source: SheetSource,
  reader: ByteReader,
  offset: number,
  blocks: readonly VisioBlock[],
  blockIndex: number,
): string {
  const index = textIndex(source, reader, offset);
  if (index >= 0) return localText(source, index);
  return index === -3 ? textBlock(blocks, blockIndex, source.tables.wide) : '';
}

/** A value with its unit code: a text or a number. */
export function valueCell(
  source: SheetSource,
  reader: ByteReader,
  offset: number,
  blocks: readonly VisioBlock[],
): { value: string | number; unit: number } {
  const unit = reader.u8(offset);
  if (!isTextUnit(unit)) return { value: reader.cell(offset), unit };
  const index = textIndex(source, reader, offset + 1);
  const value = index >= 0 ? localText(source, index) : textBlock(blocks, 0, source.tables.wide);
  return { value, unit };
}

/** A cell, or none when the value is missing or no finite number. */
export function cellOf(n: string, value: string | number | undefined, unit?: number): VsdCell[] {
  if (value === undefined || (typeof value === 'number' && !Number.isFinite(value))) return [];
  const u = unit === undefined ? undefined : VSD_UNIT_NAMES.get(unit);
  const v = typeof value === 'number' ? numberText(value) : value;
  return [u ? { n, v, u } : { n, v }];
}

/** Cells of numbers and texts without units, by name. */
export function cellsOf(values: Record<string, string | number | undefined>): VsdCell[] {
  return Object.entries(values).flatMap(([name, value]) => cellOf(name, value));
}

/** The part of a colour that can be seen through; also said when it is none, or the master's would hold. */
export const transparency = (alpha: number) => alpha / 255;

export const flag = (value: number) => (value ? '1' : '0');
