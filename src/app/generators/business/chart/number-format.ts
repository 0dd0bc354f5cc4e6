import { longNumberText, numberText, withDecimalSign } from '../../../lib/region.ts';

/** The number formats that charts offer, with their labels. */
export const CHART_NUMBER_FORMATS: readonly (readonly [format: string, label: string])[] = [
  ['', 'General'],
  ...['0', '0.0', '0.00', '#,##0', '$#,##0', '$#,##0.00', '0%', '0.0%'].map(format => [format, format] as const),
];

/** A number as charts write it; without a format short, with "k" for thousands. */
export function fmtNumber(value: number, format = ''): string {
  if (format) return formatted(value, format);
  const size = Math.abs(value);
  if (size >= 1000) return `${numberText(value / 1000, 1)}k`;
  // Two decimals would make every small value a zero.
  return size < 0.01 ? withDecimalSign(String(Number(value.toPrecision(2)))) : numberText(value, 2);
}

function formatted(value: number, format: string): string {
  const percent = format.endsWith('%');
  const decimals = Math.min(20, /\.(.*)/.exec(format)?.[1]?.match(/0/g)?.length ?? 0);
  const digits = longNumberText(Math.abs(percent ? value * 100 : value), decimals, decimals, format.includes(','));
  const sign = value < 0 && /[1-9]/.test(digits) ? '-' : '';
  return `${sign}${format.startsWith('$') ? '$' : ''}${digits}${percent ? '%' : ''}`;
}
