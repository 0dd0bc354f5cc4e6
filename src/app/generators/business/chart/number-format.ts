import { currencyForm, longNumberText, numberText, withDecimalSign } from '../../../lib/region.ts';

/** What stands before and behind the digits of a format, such as a currency. */
const PARTS = /^([^#0]*)([#0,.]*)(.*)$/s;

/** The number formats that a chart offers, with their labels: amounts are in its own currency, else in the region's. */
export function chartNumberFormats(own = ''): (readonly [format: string, label: string])[] {
  const [, before = '', , after = ''] = PARTS.exec(own) ?? [];
  const isMoney = /\p{Sc}/u.test(before + after);
  const money = (digits: string) => (isMoney ? before + digits + after : currencyForm().replace('#', digits));
  const formats = ['0', '0.0', '0.00', '#,##0', money('#,##0'), money('#,##0.00'), '0%', '0.0%'];
  if (own && !formats.includes(own)) formats.push(own);
  return [['', 'General'], ...formats.map(format => [format, format] as const)];
}

/** A number as charts write it; without a format short, with "k" for thousands. */
export function fmtNumber(value: number, format = ''): string {
  if (format) return formatted(value, format);
  const size = Math.abs(value);
  if (size >= 1000) return `${numberText(value / 1000, 1)}k`;
  // Two decimals would make every small value a zero.
  return size < 0.01 ? withDecimalSign(String(Number(value.toPrecision(2)))) : numberText(value, 2);
}

function formatted(value: number, format: string): string {
  const [, before = '', number = '', after = ''] = PARTS.exec(format) ?? [];
  const percent = after === '%';
  const decimals = Math.min(20, /\.(.*)/.exec(number)?.[1]?.match(/0/g)?.length ?? 0);
  const digits = longNumberText(Math.abs(percent ? value * 100 : value), decimals, decimals, number.includes(','));
  const sign = value < 0 && /[1-9]/.test(digits) ? '-' : '';
  return `${sign}${before}${digits}${after}`;
}
