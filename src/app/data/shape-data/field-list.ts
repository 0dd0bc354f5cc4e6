import { withFields } from '../../core/fields.ts';
import type { DataField } from '../../core/types/index.ts';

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
