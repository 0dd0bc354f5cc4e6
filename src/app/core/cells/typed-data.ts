import { decimalSign } from '../../lib/region.ts';
import { typedNumber, withPoints } from '../../lib/typed-number.ts';
import type { DataField } from '../types/index.ts';

/** Whole thousands with points, as in "1.250 €": no price has three decimals. */
const THOUSANDS = /^[^\d.,]*[1-9]\d{0,2}(?:\.\d{3})+[^\d.,]*$/;

/**
 * What is kept of a typed value: a number with a point, where people write commas. "1,250" would be read as thousands
 * by others.
 */
export function typedData({ type }: Pick<DataField, 'type'>, text: string): string {
  if ((type !== 'number' && type !== 'currency') || decimalSign() !== ',') return text;
  if ((type === 'currency' || /\p{Sc}/u.test(text)) && THOUSANDS.test(text)) return text.trim().replaceAll('.', '');
  return typedNumber(text) === null ? text : withPoints(text.trim());
}
