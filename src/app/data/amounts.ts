import { readNumber } from '../lib/read-number.ts';

/** Units of time by what people write for them, with their hours at work. */
const TIMES: readonly (readonly [written: RegExp, unit: string, hours: number])[] = [
  [/^(mins?|minutes?)$/i, 'min', 1 / 60],
  [/^(h|hrs?|hours?)$/i, 'h', 1],
  [/^(d|days?)$/i, 'days', 8],
  [/^(w|wks?|weeks?)$/i, 'weeks', 40],
  [/^(mo|mons?|months?)$/i, 'months', 160],
  [/^(y|yrs?|years?)$/i, 'years', 1920],
];

export interface Amount {
  number: number;
  unit: string;
  /** What it weighs against others; nothing when only amounts of the same unit can be compared. */
  hours?: number;
}

const AMOUNT = /([+-]?\d[\d.,]*)\s*(°?\p{L}[\p{L}²³/]*(?:(?<=m)[23](?!\d))?)/gu;

/** The amounts with units that a text consists of: "2 days 4 h", "12 kg"; none for any other text. */
export function amountsIn(text: string): Amount[] {
  if (/[^\s,;.]/.test(text.replace(AMOUNT, ''))) return [];
  const amounts = [...text.matchAll(AMOUNT)].map(([, digits = '', written = '']) => {
    const time = TIMES.find(([names]) => names.test(written));
    const amount = readNumber(digits);
    return { number: amount, unit: time?.[1] ?? written, ...(time && { hours: amount * time[2] }) };
  });
  return amounts.some(({ number }) => Number.isNaN(number)) ? [] : amounts;
}

/** What each value weighs against the others; nothing when they have units that can't be compared. */
export function weightsOf(values: readonly (readonly Amount[])[]): number[] | undefined {
  const all = values.flat();
  const isTime = all.every(({ hours }) => hours !== undefined);
  if (!isTime && all.some(({ unit }) => unit !== all[0]!.unit)) return undefined;
  return values.map(amounts => amounts.reduce((sum, { number, hours = number }) => sum + hours, 0));
}
