import { typedDay } from '../../lib/read-days.ts';
import { typedNumber } from '../../lib/typed-number.ts';
import { parseDateText } from '../formula/dates.ts';
import type { CellValue, FormulaUnit } from '../formula/types.ts';
import { toBase, UNIT_SUFFIXES } from '../formula/units.ts';
import { colorValue, numValue } from '../formula/value.ts';

const FEET_AND_INCHES = /^(-?)(\d+)\s*(?:'|ft\.?|feet|foot)\s*(?=\d)(.+?)\s*(?:"|in\.?|inches|inch)?$/i;
const WITH_UNIT = /^([+-]?[\d.,]+)(?:\s+(\d+)\/(\d+)|\/(\d+))?\s*(\D*)$/;

const CLOCK = /(?:\s|T)(\d{1,2}:\d\d(?::\d\d)?(?:\s*[ap]\.?m\.?)?)$/i;

/** A date that people type, as they write dates where they live, with or without a time of day. */
export function typedDate(text: string): CellValue | undefined {
  const time = CLOCK.exec(text)?.[1];
  const day = parseDateText(typedDay(text) ?? '');
  return day === undefined ? undefined : numValue(day + ((time && parseDateText(time)) || 0), 'date');
}

const unitOf = (word: string): FormulaUnit | undefined =>
  word === '' ? '' : UNIT_SUFFIXES.find(([, forms]) => forms.includes(word.toLowerCase()))?.[0];

/**
 * A value that people type, though no formula is written so: "3 ft 6 in", "1 1/2 in", "1,5 in" and "#00ff00". Nothing for
 * everything else.
 */
export function typedValue(text: string): CellValue | undefined {
  if (/^#[0-9a-f]{6}$/i.test(text)) return colorValue(text.toLowerCase());
  const [, sign, feet, rest] = FEET_AND_INCHES.exec(text) ?? [];
  const more = rest === undefined ? undefined : typedValue(`${rest} in`);
  if (more?.k === 'n') return numValue((sign ? -1 : 1) * (Number(feet) * 12 + more.v), 'in');

  const [, number = '', over, under, half, word = ''] = WITH_UNIT.exec(text) ?? [];
  const unit = unitOf(word.trim());
  const whole = typedNumber(number);
  // Without a unit 1/2 is a formula like any other.
  if (whole === null || unit === undefined || (half !== undefined && !unit)) return undefined;
  const part = over === undefined ? 0 : Number(over) / Number(under);
  const value = half === undefined ? whole + (number.startsWith('-') ? -part : part) : whole / Number(half);
  return Number.isFinite(value) ? numValue(toBase(value, unit), unit) : undefined;
}
