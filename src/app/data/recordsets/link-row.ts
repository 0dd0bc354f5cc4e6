import { isEqual } from '../../core/equal.ts';
import type { DataField, DataLink, DataRow, LinkMatch, Recordset, Shape } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { findField } from '../fields.ts';
import { type Column, cellField, columnsOf, rowsById } from './recordset.ts';

/** Where among a shape's fields each column goes; -1 for a column that has none yet. */
export function fieldPlaces(columns: readonly Column[], fields: readonly DataField[]): number[] {
  const free = new Map(fields.map((field, at) => [field, at]));
  const found = columns.map(() => -1);
  const look = (fieldOf: (column: Column) => DataField | undefined) => {
    for (const [i, column] of columns.entries()) {
      const field = found[i]! < 0 ? fieldOf(column) : undefined;
      if (!field || !free.has(field)) continue;
      found[i] = free.get(field)!;
      free.delete(field);
    }
  };
  const byKey = new Map(fields.map(field => [field.key, field]));
  const captions = new Map(columns.flatMap(column => [column.name, column.label].map(name => [name, column] as const)));
  look(column => {
    const field = byKey.get(column.key);
    // The key may have gone to the field of another column, which was there before this one.
    return field && (captions.get(field.label) ?? column) === column ? field : undefined;
  });
  if (!found.includes(-1)) return found;
  const byLabel = new Map(fields.map(field => [field.label, field]));
  look(({ name, label }) => byLabel.get(label) ?? byLabel.get(name));
  look(({ name }) => findField([...free.keys()], name));
  return found;
}

/** A key that no field has: the wanted one, else with a number behind it. */
function freeKey(fields: readonly DataField[], wanted: string): string {
  let key = wanted;
  for (let time = 2; fields.some(field => field.key === key); time++) key = `${wanted}_${time}`;
  return key;
}

/**
 * A shape's fields with a row's cells in them; the same list when nothing changes. With the row as it was before a
 * refresh, values that the user changed since stay, if the recordset keeps them.
 */
export function linkedFields(
  data: readonly DataField[] = [],
  recordset: Recordset,
  row: DataRow,
  before?: DataRow,
): readonly DataField[] {
  const columns = columnsOf(recordset);
  const next = [...data];
  let changed = false;
  for (const [i, at] of fieldPlaces(columns, data).entries()) {
    const { name, key, label, type, format: ofColumn } = columns[i]!;
    const format = row.formats?.[name] ?? ofColumn;
    const value = row.cells[name] ?? '';
    const field = data[at];
    if (!field) {
      next.push({ ...cellField(recordset, columns[i]!, row), key: freeKey(next, key) });
      changed = true;
      continue;
    }
    if (before && recordset.refresh?.keepEdits && field.value !== (before.cells[name] ?? '')) continue;
    const shown = label === name ? field.label : label;
    if (
      field.value === value &&
      field.label === shown &&
      field.type === (type ?? field.type) &&
      (field.format ?? '') === (format ?? field.format ?? '')
    )
      continue;
    next[at] = { ...field, value, label: shown, type: type ?? field.type, ...(format && { format }) };
    if (format === '') delete next[at].format;
    changed = true;
  }
  return changed ? next : data;
}

/** Links a draft shape to a row, whose cells become its shape data; does nothing when there is no such row. */
export function linkRow(shape: Shape, linked: Recordset, rowId: string, match?: LinkMatch): boolean {
  const recordset = original(linked);
  const row = rowsById(recordset).get(rowId);
  if (!row) return false;
  const data = plain(shape.data);
  const next = linkedFields(data, recordset, row);
  if (next !== data) shape.data = next as DataField[];
  const link: DataLink = { rs: recordset.id, row: rowId, ...(match && { match }) };
  if (!isEqual(plain(shape.dlink), link)) shape.dlink = link;
  return true;
}
