import { parseFormula } from '../../../core/formula/parse.ts';
import type { Field, FieldContext, Shape } from '../../../core/types/index.ts';
import { dataRowOf, rowName } from '../row-names.ts';
import type { Row } from './sheet.ts';

/** What a field says in a file: a formula with its last value. */
interface FieldCell {
  formula: string;
  value: string | number;
  unit: string;
  /** 0 text, 2 a number, 5 a date. */
  type: number;
  format?: string;
}

const TEXTS: Record<string, string> = {
  pageName: 'PAGENAME()',
  title: 'TITLE()',
  author: 'CREATOR()',
  company: 'COMPANY()',
};

const CELL_NAME = /^[\p{L}_][\p{L}\p{M}\p{N}_.]*$/u;

/** Days since the end of 1899, of the clock on the wall. */
const daySerial = (date: Date): number => (date.getTime() - date.getTimezoneOffset() * 60_000) / 86_400_000 + 25569;

/** The field as a formula; nothing when there is none for it, and its text has to do. */
function fieldCell(
  { type, arg = '', fmt }: Field,
  shown: string,
  { w, h, angle = 0, id, data }: Shape,
  values: FieldContext,
): FieldCell | undefined {
  const text = (formula: string, format = '@'): FieldCell => ({ formula, value: shown, unit: 'STR', type: 0, format });
  const number = (formula: string, value: number, unit = ''): FieldCell => ({ formula, value, unit, type: 2 });
  switch (type) {
    case 'pageNumber':
      return number('PAGENUMBER()', values.pageNumber);
    case 'pageCount':
      return number('PAGECOUNT()', values.pageCount);
    case 'shapeId':
      return number('ID()', Number(id.replace(/\D/g, '')));
    case 'width':
      return number('Width', w, 'IN');
    case 'height':
      return number('Height', h, 'IN');
    case 'angle':
      return number('Angle', (angle * Math.PI) / 180, 'DEG');
    case 'date':
    case 'time':
    case 'datetime':
      return fmt ? undefined : { formula: 'NOW()', value: daySerial(values.now), unit: 'DATE', type: 5 };
    case 'prop':
      return arg ? text(`Prop.${dataRowOf(data, arg)}`) : undefined;
    case 'user':
      return CELL_NAME.test(arg) ? text(`User.${rowName(arg)}`) : undefined;
    case 'formula':
      return isFormula(arg) ? text(arg, fmt ?? '') : undefined;
    default:
      return Object.hasOwn(TEXTS, type) ? text(TEXTS[type]!) : undefined;
  }
}

function isFormula(text: string): boolean {
  try {
    parseFormula(text);
    return true;
  } catch {
    return false;
  }
}

/** Writes the row of a field; false when its text has to do. `renumbered` makes a formula name shapes as the file does. */
export function fieldRow(
  makeRow: () => Row,
  field: Field,
  shown: string,
  shape: Shape,
  values: FieldContext,
  renumbered: (formula: string) => string,
): boolean {
  const cell = fieldCell(field, shown, shape, values);
  if (!cell) return false;
  const { formula, value, unit, type, format = '' } = cell;
  makeRow()
    .set('Value', value, unit || undefined, renumbered(formula))
    .set('EditMode', 0)
    .set('Format', format)
    .set('Type', type)
    .set('UICat', 0)
    .set('UICod', 0)
    .set('UIFmt', 0)
    .set('Calendar', 0)
    .set('ObjectKind', 0);
  return true;
}
