import { isMetric } from '../../core/model/page-scale.ts';
import { FEET_PER_INCH, METRIC_RATIOS } from '../../exchange/dxf/units.ts';
import { withDecimalSign } from '../../lib/region.ts';

type Scale = readonly [ratio: number, label: string];

const METRIC = METRIC_RATIOS.map((ratio): Scale => [ratio, `1:${ratio}`]);

/** Lengths on paper for each foot. */
const PER_FOOT: readonly Scale[] = [
  [4, '3'],
  [8, '1 1/2'],
  [12, '1'],
  [16, '3/4'],
  [24, '1/2'],
  [32, '3/8'],
  [48, '1/4'],
  [64, '3/16'],
  [96, '1/8'],
  [128, '3/32'],
  [192, '1/16'],
];

const INCH: readonly Scale[] = [
  [0.5, '2:1 (Double size)'],
  [1, '1:1 (Full size)'],
  [2, '1:2 (Half size)'],
  ...PER_FOOT.map(([ratio, inches]): Scale => [ratio, `${inches}" = 1' 0"`]),
  ...FEET_PER_INCH.map((feet): Scale => [12 * feet, `1" = ${feet}'`]),
];

/** The usual scales for drawings in a unit: real inches for each page inch, and what that is called. */
export const cadScales = (unit: string): readonly Scale[] => (isMetric(unit) ? METRIC : INCH);

/** A number with as many decimals as it needs to be understood. */
export function cadNumber(value: number): string {
  const size = Math.abs(value);
  return withDecimalSign(value.toFixed(size >= 100 ? 0 : size >= 10 ? 1 : 2).replace(/\.0+$/, ''));
}
