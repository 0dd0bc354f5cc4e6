import type { Field, Shape } from '../../core/types/index.ts';

export interface FieldChoice {
  type: Field['type'];
  name: string;
  /** The key of a data field, or the name of a cell. */
  arg?: string;
}

export interface FieldCategory {
  name: string;
  fields: readonly FieldChoice[];
}

const category = (name: string, ...fields: (readonly [type: string, name: string])[]): FieldCategory => ({
  name,
  fields: fields.map(([type, name]) => ({ type, name })),
});

const FIELD_CATEGORIES: readonly FieldCategory[] = [
  category('Date/Time', ['date', 'Current Date'], ['time', 'Current Time'], ['datetime', 'Current Date and Time']),
  category(
    'Document Info',
    ['title', 'Title'],
    ['author', 'Author'],
    ['company', 'Company'],
    ['fileName', 'File Name'],
  ),
  category('Page Info', ['pageName', 'Page Name'], ['pageNumber', 'Page Number'], ['pageCount', 'Number of Pages']),
  category('Geometry', ['width', 'Width'], ['height', 'Height'], ['angle', 'Angle']),
  category('Object Info', ['shapeName', 'Name'], ['shapeId', 'ID'], ['master', 'Master']),
];

/** The fields that the text of a shape can have; of a new text when there is none. */
export function fieldCategories(shape: Shape | undefined): FieldCategory[] {
  const data = (shape?.data ?? []).map(({ key, label }) => ({ type: 'prop', name: label || key, arg: key }));
  const cells = Object.keys(shape?.user ?? {})
    .filter(name => !/^msv/i.test(name))
    .map(name => ({ type: 'user', name, arg: name }));
  return [
    ...FIELD_CATEGORIES,
    ...(data.length ? [{ name: 'Shape Data', fields: data }] : []),
    ...(cells.length ? [{ name: 'User-defined Cells', fields: cells }] : []),
    category('Custom Formula', ['formula', 'Custom Formula']),
  ];
}

/** Format pictures for the value of a formula. */
export const FIELD_FORMATS = [
  ['', 'General'],
  ['0', 'Whole number'],
  ['0.00', 'Two decimals'],
  ['#,##0', 'Thousands separator'],
  ['#,##0.00', 'Thousands, two decimals'],
  ['0%', 'Percent'],
  ['$#,##0.00', 'Currency'],
  ['0.00 u', 'With units'],
  ['yyyy-mm-dd', 'Date (ISO)'],
  ['Long Date', 'Long date'],
  ['Short Date', 'Short date'],
  ['hh:nn AM/PM', 'Time'],
] as const;

export const DATE_FORMATS = [
  ['', 'Default'],
  ['short', 'Short (11/28/2026)'],
  ['long', 'Long (November 28, 2026)'],
  ['iso', 'ISO (2026-11-28)'],
  ['medium', 'Medium (Nov 28, 2026)'],
] as const;
