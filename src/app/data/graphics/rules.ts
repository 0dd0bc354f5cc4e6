import { clamp } from '../../core/geometry/rect.ts';
import type { DataGraphicItem, DataGraphicRule } from '../../core/types/index.ts';
import { amountsIn, weightsOf } from '../amounts.ts';
import { dataNumber } from '../fields.ts';
import { comparable } from '../value-order.ts';
import { GRADED_SETS, ICON_SETS, VALUE_COLORS } from './styles.ts';

const isSameText = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/** A value and the bounds of a rule as numbers, dates or amounts of one kind, such as "5 kg"; NaN for what is none. */
function measured(value: string, ...bounds: string[]): number[] {
  const known = comparable(value, ...bounds);
  if (!Number.isNaN(known[0]) || !/^\s*[+-]?\d/.test(value)) return known;
  const amounts = [value, ...bounds].map(amountsIn);
  const weights = amounts[0]!.length > 0 && amounts[1]!.length > 0 ? weightsOf(amounts) : undefined;
  return weights?.map((weight, i) => (amounts[i]!.length > 0 ? weight : Number.NaN)) ?? known;
}

/** Whether a value meets a rule; as numbers, dates or amounts where both are some, else as texts. */
export function ruleMatches({ op, a = '', b = '' }: DataGraphicRule, value: string): boolean {
  const [V, A, B] = measured(value, a, b) as [number, number, number];
  const numeric = !Number.isNaN(V) && !Number.isNaN(A);
  switch (op) {
    case '=':
      return numeric ? V === A : isSameText(value, a);
    case '!=':
      return numeric ? V !== A : !isSameText(value, a);
    case '>':
      return numeric && V > A;
    case '>=':
      return numeric && V >= A;
    case '<':
      return numeric && V < A;
    case '<=':
      return numeric && V <= A;
    case 'between':
      return numeric && V >= Math.min(A, B) && V <= Math.max(A, B);
    case 'contains':
      return value.toLowerCase().includes(a.toLowerCase());
    default:
      return false;
  }
}

export const matchingRule = ({ rules }: DataGraphicItem, value: string): DataGraphicRule | undefined =>
  rules?.find(rule => ruleMatches(rule, value));

/** How far a number lies between the smallest and the largest of an item: 0 and 1 at the ends, NaN for no number. */
export function fractionOf({ min = 0, max = 100 }: DataGraphicItem, value: string): number {
  return (dataNumber(value) - min) / (max === min ? 1 : max - min);
}

/** The icon that a value has in the item's set; -1 for none. */
export function iconIndex(item: DataGraphicItem, value: string): number {
  const rule = matchingRule(item, value);
  if (rule?.icon !== undefined) return rule.icon;
  if (item.rules?.length) return -1;
  const fraction = fractionOf(item, value);
  if (Number.isNaN(fraction)) return -1;
  const { style = '' } = item;
  if (!GRADED_SETS.has(style)) return fraction >= 2 / 3 ? 0 : fraction >= 1 / 3 ? 1 : 2;
  return Math.round((1 - clamp(fraction, 0, 1)) * (ICON_SETS[style]!.length - 1));
}

/** A colour that every shape with the same value has. */
export function valueColor(value: string): string {
  let hash = 0;
  for (let at = 0; at < value.length; at++) hash = (hash * 31 + value.charCodeAt(at)) | 0;
  return VALUE_COLORS[Math.abs(hash) % VALUE_COLORS.length]!;
}
