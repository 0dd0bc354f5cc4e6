import { withFields } from '../../core/fields.ts';
import type { DataField, Doc, Recordset } from '../../core/types/index.ts';
import { fieldPlaces } from './link-row.ts';
import { columnsOf } from './recordset.ts';

export type ColumnSettings = NonNullable<Recordset['cols']>;

/** Settings without what says nothing: captions equal to the column's name, columns that are not hidden. */
export function cleaned(cols: ColumnSettings): ColumnSettings | undefined {
  const kept = Object.entries(cols).flatMap(([name, { label, hidden, type, format }]) => {
    const own = {
      ...(label && label !== name && { label }),
      ...(hidden && { hidden }),
      ...(type && { type }),
      ...(format && { format }),
    };
    return Object.keys(own).length > 0 ? [[name, own] as const] : [];
  });
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** Gives a draft document's recordset other column settings, and the shapes linked to it the captions and types. */
export function setColumns(doc: Doc, before: Doc, old: Recordset, columns: string[], cols: ColumnSettings): void {
  const at = before.recordsets.indexOf(old);
  const kept = cleaned(cols);
  const recordset = doc.recordsets[at]!;
  recordset.columns = columns;
  if (kept) recordset.cols = kept;
  else delete recordset.cols;
  const was = columnsOf(old);
  const now = columnsOf(withFields(old, { columns, cols: kept }));
  for (const [place, { shapes }] of before.pages.entries()) {
    for (const { id, data, dlink } of Object.values(shapes)) {
      if (dlink?.rs !== old.id || !data) continue;
      const fields = [...data];
      let changed = false;
      for (const [i, at] of fieldPlaces(was, data).entries()) {
        const field = data[at];
        const { label, type } = now.find(({ name }) => name === was[i]!.name) ?? was[i]!;
        if (!field || (field.label === label && (!type || field.type === type))) continue;
        fields[at] = { ...field, label, ...(type && { type }) };
        changed = true;
      }
      if (changed) doc.pages[place]!.shapes[id]!.data = fields as DataField[];
    }
  }
  renameInGraphics(doc, before, old, now);
}

/** Data graphics that name a column by the caption that it had name the column itself, which stays. */
function renameInGraphics(doc: Doc, before: Doc, old: Recordset, now: ReturnType<typeof columnsOf>): void {
  for (const { name, label } of columnsOf(old)) {
    if (label === name || now.find(column => column.name === name)?.label === label) continue;
    for (const { id, items } of Object.values(before.dataGraphics)) {
      for (const [i, { field }] of items.entries()) if (field === label) doc.dataGraphics[id]!.items[i]!.field = name;
    }
  }
}
