import { followCells } from '../../core/cells/rename-cells.ts';
import { cutRow, sameName } from '../../core/cells/rows.ts';
import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { renamedField } from '../../core/masters/merged.ts';
import type { DataField, Doc, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** A field that is being defined, with the key by which shapes have it now. */
export interface DefinedField {
  field: DataField;
  was?: string;
}

export const defined = (fields: readonly DataField[] = []): DefinedField[] =>
  fields.map(field => ({ field, was: field.key }));

/** A new text field for the end of a list. */
export function newField(list: readonly DefinedField[]): DefinedField {
  const number = list.length + 1;
  let key = `Property${number}`;
  while (list.some(({ field }) => field.key === key)) key += '_';
  return { field: { key, label: `Property ${number}`, type: 'string', value: '' } };
}

const OPTIONAL = ['format', 'prompt', 'sort', 'ask', 'hidden'] as const;

/** The field with some properties set; optional ones that are empty or off are taken away. */
export function changedField(field: DataField, change: Partial<DataField>): DataField {
  const off = OPTIONAL.filter(key => key in change && !change[key]).map(key => [key, undefined]);
  return withFields(field, { ...change, ...Object.fromEntries(off) });
}

/**
 * The fields of a shape once a list was defined that began as `before`: definitions and order are the list's, values are
 * the shape's own where it has some. Fields that the list never had stay behind them.
 */
export function redefined(
  own: readonly DataField[],
  list: readonly DefinedField[],
  before: readonly DataField[],
): DataField[] {
  const next = list.map(({ field, was = field.key }) => {
    const value = own.find(({ key }) => key === was)?.value;
    return value === undefined ? field : { ...field, value };
  });
  const known = new Set([...before, ...next].map(({ key }) => key));
  return [...next, ...own.filter(({ key }) => !known.has(key))];
}

/**
 * Gives shapes of a draft page the fields of a list that began as the first one's, `before`. Formulas follow the fields
 * that have other names now.
 */
export function defineFields(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  list: readonly DefinedField[],
  before: readonly DataField[],
): void {
  const fields = list.map(({ field, was }) => renamedField(page, field, was));
  const rowOf = (cell: string) => (/^prop\./i.test(cell) ? cutRow(cell.slice(5), '')[0] : undefined);
  const rename = (cell: string) => {
    const row = rowOf(cell);
    const item = row === undefined ? undefined : list.find(({ was }) => was !== undefined && sameName(was, row));
    return item && item.field.key !== item.was ? `Prop.${item.field.key}${cell.slice(5 + row!.length)}` : undefined;
  };
  const isGone = (cell: string) => {
    const row = rowOf(cell);
    return (
      row !== undefined && before.some(({ key }) => sameName(key, row)) && !list.some(({ was }) => sameName(was, row))
    );
  };
  for (const [i, id] of ids.entries()) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const own = plain(shape).data ?? [];
    const next = i === 0 ? fields : redefined(own, list, before);
    if (isEqual(own, next)) continue;
    shape.data = next;
    if (before.some(({ key }) => !fields.some(field => field.key === key)))
      followCells(doc, page, { t: 'shape', s: shape }, rename, isGone);
  }
}
