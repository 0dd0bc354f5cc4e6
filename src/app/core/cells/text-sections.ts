/*
 * Reads and writes the cells that records keep as texts: shape data, user-defined cells and
 * scratch cells. Each section gets a record and the rest of a cell's name after its prefix. Writes
 * don't touch the record but return a change with a new list or map, in which the other entries
 * are carried over. Shape data goes through a table of columns, while the other two look up the
 * stored key first, so that a write replaces an entry instead of adding a second.
 */
import { valueText } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';
import { numValue, textValue } from '../formula/value.ts';
import type { DataField } from '../types/index.ts';
import { type Columns, cutRow, keyOf, optionalText, rowValue, sameName, writtenRows } from './rows.ts';
import { type Change, flag, flagOf, wholeOf } from './shape-cell.ts';
import { DATA_TYPES, dataFieldText, dataFieldValue, storedCellText, storedCellValue } from './stored.ts';

/** What shapes, pages and the document have in common: cells of their own and shape data, kept as texts. */
export interface TextRecord {
  user?: Record<string, string>;
  /**
   * Keyed by the full name of the cell, such as Scratch.A1 or User.Cost.Prompt; the values of
   * user-defined cells are in user instead.
   */
  cells?: Record<string, string>;
  data?: DataField[];
}

interface TextSection {
  /**
   * Undefined means that there is no such cell.
   */
  read(record: TextRecord, rest: string): CellValue | undefined;
  /**
   * Undefined means that the cell can't be written.
   */
  write(record: TextRecord, rest: string, value: CellValue): Change<TextRecord> | undefined;
}

const DATA_COLUMNS: Columns<DataField> = {
  value: { read: dataFieldValue, write: (field, value) => ({ value: dataFieldText(field, value) }) },
  label: { read: field => textValue(field.label), write: (_, value) => ({ label: valueText(value) }) },
  prompt: { read: field => textValue(field.prompt ?? ''), write: (_, value) => ({ prompt: optionalText(value) }) },
  format: { read: field => textValue(field.format ?? ''), write: (_, value) => ({ format: optionalText(value) }) },
  type: {
    // The cell counts from 0, so a date is 5. A type outside the list reads as 0, like a string.
    read: field => numValue(Math.max(0, DATA_TYPES.indexOf(field.type))),
    // A number outside the list, such as 9, makes the field a string. The stored value is not
    // converted to the new type.
    write: (_, value) => ({ type: DATA_TYPES[wholeOf(value)] ?? 'string' }),
  },
  invisible: { read: field => flag(field.hidden), write: (_, value) => ({ hidden: flagOf(value) }) },
  sortkey: { read: field => textValue(field.sort ?? ''), write: (_, value) => ({ sort: optionalText(value) }) },
  verify: { read: field => flag(field.ask), write: (_, value) => ({ ask: flagOf(value) }) },
};

/** The field of shape data whose value a cell is. */
export function fieldOfCell({ data }: TextRecord, name: string): DataField | undefined {
  const [, rest] = /^prop\.(.*)$/is.exec(name) ?? [];
  const [row, column] = cutRow(rest ?? '', 'value');
  // Without the prefix rest is undefined, and cutRow has only seen an empty text, so both checks
  // are needed. Cells of other columns, such as a label, have no field here.
  return rest !== undefined && column === 'value' ? data?.find(field => sameName(field.key, row)) : undefined;
}

/** Shape data: the rows exist already, and every column can be written. */
export const PROP: TextSection = {
  read: ({ data }, rest) => {
    const [name, column] = cutRow(rest, 'value');
    return rowValue(
      data?.find(field => sameName(field.key, name)),
      DATA_COLUMNS,
      column,
    );
  },
  write: ({ data }, rest, value) => {
    const [name, column] = cutRow(rest, 'value');
    // Stays -1 when the record has no data or no such row.
    const at = data?.findIndex(field => sameName(field.key, name)) ?? -1;
    const written = writtenRows(data, at, DATA_COLUMNS, column, value);
    return written && { data: written };
  },
};

/** User-defined cells: writing one makes it. */
export const USER: TextSection = {
  read: ({ user, cells }, rest) => {
    const [name, column] = cutRow(rest, 'value');
    const key = keyOf(user, name);
    if (key === undefined) return undefined;
    if (column !== 'prompt') return storedCellValue(user![key]!);
    // The prompt is kept apart from the value, under a name made from the stored key. A row
    // without one reads as an empty text.
    const prompt = keyOf(cells, `User.${key}.Prompt`);
    return textValue(prompt === undefined ? '' : cells![prompt]!);
  },
  write: ({ user, cells }, rest, value) => {
    const [name, column] = cutRow(rest, 'value');
    const key = keyOf(user, name);
    // Writing a value may create the row, but not one without a name.
    if (column !== 'prompt') return name ? { user: { ...user, [key ?? name]: storedCellText(value) } } : undefined;
    // A prompt needs its row to exist and never creates it.
    if (key === undefined) return undefined;
    const cell = `User.${key}.Prompt`;
    return { cells: { ...cells, [keyOf(cells, cell) ?? cell]: valueText(value) } };
  },
};

const scratch = (names: RegExp): TextSection => ({
  read: ({ cells }, rest) => {
    if (!cells || !names.test(rest)) return undefined;
    const key = keyOf(cells, `Scratch.${rest}`);
    if (key !== undefined) return storedCellValue(cells[key]!);
    const row = /^[XYABCD](\d+)$/i.exec(rest)?.[1];
    // A row exists as soon as one of its six cells is stored, and its other cells then read 0.
    // With only Scratch.A1 stored, B1 is 0 and B2 is no cell.
    return row && [...'XYABCD'].some(column => keyOf(cells, `Scratch.${column}${row}`)) ? numValue(0) : undefined;
  },
  write: ({ cells }, rest, value) => {
    if (!names.test(rest)) return undefined;
    // A new cell is named in capitals, so a1 becomes Scratch.A1; a key that is found keeps its
    // spelling.
    const cell = `Scratch.${rest.toUpperCase()}`;
    return { cells: { ...cells, [keyOf(cells, cell) ?? cell]: storedCellText(value) } };
  },
});

/** Scratch cells: rows of six columns on shapes, any name on pages and the document. */
export const SCRATCH = scratch(/^[XYABCD]\d+$/i);
export const FREE_SCRATCH = scratch(/./);
