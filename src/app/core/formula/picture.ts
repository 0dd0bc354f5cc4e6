/*
 * Writes a cell value as text in the shape that a format picture asks for. `formatValue` settles
 * errors, texts, colours and references first, then sends what is left to the date formatter or to
 * `formatNumber`, which puts digits in place of the first run of placeholders. The decimal and
 * group signs are handed down as an argument: neutral by default, those of the region when the way
 * in is `shownValue`.
 */
import { dateText, decimalSign, groupSign } from '../../lib/region.ts';
import { formatDate, serialDate } from './dates.ts';
import { roundAt, valueText, valueToFormula } from './text.ts';
import type { CellValue, NumberValue } from './types.ts';
import { fromBase, UNIT_ABBREVIATIONS } from './units.ts';

const DATE_PARTS = /y|dddd|mmm|hh|nn|ss|am\/pm|long date|short date|general date/i;

/** In braces dates stand as files carry them: "{{dd.MM.yyyy HH:mm}}", with small letters for minutes. */
const plainPicture = (picture: string): string =>
  picture.replace(/^\{\{(.*)\}\}$/s, (_, inner: string) => inner.replace(/mm?/g, 'nn').replace(/tt?/g, 'AM/PM'));

/** What stands in numbers. */
interface Signs {
  decimal: string;
  group: string;
}

const NEUTRAL: Signs = { decimal: '.', group: ',' };

/** A value as a FORMAT picture shows it: "#,##0.00 u", "0%", "yyyy-mm-dd", "@ items". */
export function formatValue(value: CellValue, given: string, signs = NEUTRAL): string {
  const picture = plainPicture(given);
  if (value.k === 'e') return value.v;
  // The replacement is a function so that a "$&" within the text stays as it is.
  if (value.k === 's') return picture.includes('@') ? picture.replaceAll('@', () => value.v) : value.v;
  if (value.k === 'c') return valueToFormula(value);
  if (value.k === 'r') return valueText(value);

  const general = /^\s*(?:general)?\s*$/i.test(picture);
  if (value.u === 'bool' && /true|false|yes|no|on|off/i.test(picture)) return valueText(value);
  if (value.u === 'date') return formatDate(value.v, general ? 'General Date' : picture);
  if (general) return valueToFormula(value).replace('.', signs.decimal);
  // A digit placeholder outweighs date letters: "0 yd" has a "y", but its 0 keeps it a number.
  if (DATE_PARTS.test(picture) && !/[0#]/.test(picture)) return formatDate(value.v, picture);
  return formatNumber(value, picture, signs);
}

/** The same with the signs of the region, for people and not for formulas. */
export const shownValue = (value: CellValue, picture: string): string =>
  value.k === 'n' && value.u === 'date' && /^\s*short date\s*$/i.test(picture)
    ? dateText(serialDate(value.v))
    : formatValue(value, picture, { decimal: decimalSign(), group: groupSign() });

/** A quoted text, or the digits of a number with an optional fraction. */
const SECTION = /"[^"]*"|(,*[#0][#0,]*)?(?:\.([#0]*))?/g;

function formatNumber(value: NumberValue, picture: string, signs: Signs): string {
  let number = fromBase(value.v, value.u);
  // `fromBase` has already turned a value in % into hundredths, so only other units are
  // multiplied: 0.5 shows as 50 under "0%" either way.
  if (picture.includes('%') && value.u !== '%') number *= 100;

  let result = picture;
  for (const match of picture.matchAll(SECTION)) {
    const [text, whole = '', fraction = ''] = match;
    // Quoted texts and empty matches leave both groups empty, so a 0 within quotes is never taken
    // for a placeholder.
    if (!whole && !fraction) continue;
    result =
      picture.slice(0, match.index) + digits(number, whole, fraction, signs) + picture.slice(match.index + text.length);
    break;
  }
  const unit = UNIT_ABBREVIATIONS[value.u] ?? '';
  return result.replaceAll('"', '').replace(/\bu\b/g, unit).replace(/\bU\b/g, unit.toUpperCase());
}

const zeros = (pattern: string): number => pattern.split('0').length - 1;

function digits(number: number, wholePattern: string, fractionPattern: string, signs: Signs): string {
  const places = Math.min(100, fractionPattern.length);
  // Rounding the size without its sign takes halves away from zero: -2.5 under "0" becomes -3.
  const size = roundAt(Math.abs(number), places);
  let [whole = '0', fraction = ''] = size.toFixed(places).split('.');

  const kept = zeros(fractionPattern);
  while (fraction.length > kept && fraction.endsWith('0')) fraction = fraction.slice(0, -1);
  const least = zeros(wholePattern);
  // Under "#.##" 0.5 becomes ".5", while 0 has no fraction left and keeps its "0".
  if (whole === '0' && !least && fraction) whole = '';
  whole = whole.padStart(least, '0');
  // Grouping comes after padding, so the added zeros are grouped too: 5 under "0,000" gives
  // "0,005".
  if (wholePattern.includes(',')) whole = whole.replace(/\B(?=(\d{3})+$)/g, signs.group);

  const text = fraction ? whole + signs.decimal + fraction : whole;
  // A negative number that rounds to zero loses its minus: -0.004 under "0.00" is "0.00".
  return number < 0 && size !== 0 ? `-${text}` : text;
}
