import type { Page, ReportDef } from '../../core/types/index.ts';
import { parseLen } from '../../core/view/units.ts';
import { findField } from '../fields.ts';
import { comparable, isSameValue } from '../value-order.ts';
import { isDataName } from './definitions.ts';
import { drawingInches, lengthText, type Placed, reportValue } from './value.ts';

type Criterion = ReportDef['criteria'][number];

/** The operators in the order in which they are offered. */
export const OPERATORS = [
  ['exists', 'exists'],
  ['absent', 'does not exist'],
  ['=', '='],
  ['!=', '≠'],
  ['>', '>'],
  ['<', '<'],
  ['contains', 'contains'],
  ['starts', 'starts with'],
] as const;

const typedLength = (page: Page, typed: string): number => {
  const inches = typed.trim() ? parseLen(page, typed) : 0;
  return inches === null ? Number.NaN : drawingInches(page, inches);
};

/** Whether a shape is one of those that a criterion asks for. */
export function criterionMatches(placed: Placed, { field, op, value: typed }: Criterion): boolean {
  const { text, shown = text, number, lengthOn } = reportValue(placed, field);
  const has = () => (isDataName(field) ? findField(placed.shape.data, field) !== undefined : text !== '');
  const [own, wanted] = [text.toLowerCase(), typed.toLowerCase()];
  // Numbers and dates also as they are written here.
  const read = [own, shown.toLowerCase()];
  // A length may be typed in any unit.
  const [is, asked] = lengthOn ? [number, typedLength(lengthOn, typed)] : (comparable(text, typed) as [number, number]);
  const isEqual = () =>
    own === wanted || (lengthOn ? text === lengthText(lengthOn, asked, {}) : isSameValue(text, typed));
  switch (op) {
    case 'exists':
      return has();
    case 'absent':
      return !has();
    case '=':
      return isEqual();
    case '!=':
      return !isEqual();
    case '>':
      return is > asked;
    case '<':
      return is < asked;
    case 'contains':
      return read.some(text => text.includes(wanted));
    case 'starts':
      return read.some(text => text.startsWith(wanted));
    default:
      return true;
  }
}
