import { rgbHex } from '../../lib/color.ts';
import { readNumber } from '../../lib/read-number.ts';
import { dateText, timeText, withDecimalSign } from '../../lib/region.ts';
import { formatDate, parseDateText, serialDate } from '../formula/dates.ts';
import { parseFormula } from '../formula/parse.ts';
import { shownValue } from '../formula/picture.ts';
import { numberText, valueText, valueToFormula } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';
import { fromBase } from '../formula/units.ts';
import { boolValue, colorValue, numValue, textValue } from '../formula/value.ts';
import type { DataField, DataType } from '../types/index.ts';
import { isYes, numberOf, truthOf } from './shape-cell.ts';
import { MOMENT } from './typed-data.ts';

/** The cells whose values stand in the records as texts: user-defined cells, scratch cells and shape data. */

/** The types of shape data as the Type column counts them. */
export const DATA_TYPES: readonly DataType[] = [
  'string',
  'list',
  'number',
  'bool',
  'varlist',
  'date',
  'duration',
  'currency',
];

const NUMERIC: ReadonlySet<DataType> = new Set(['number', 'currency', 'duration']);

export function storedCellText(value: CellValue): string {
  if (value.k === 's') return value.v;
  if (value.k !== 'n' || value.u === 'date') return value.k === 'n' ? valueText(value) : valueToFormula(value);
  // Small numbers keep four digits that say something, not just four decimals.
  const size = Math.abs(fromBase(value.v, value.u));
  return valueToFormula(value, size > 0 && size < 0.1 ? 3 - Math.floor(Math.log10(size)) : 4);
}

const MEASURE = /^-?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?\s*(?:[a-z]+|[%°"'])?\.?$/i;
const COLOR = /^rgb\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*\)$/i;

export function storedCellValue(text: string): CellValue {
  const body = text.trim();
  if (!body) return textValue('');
  if (/^(?:true|false)$/i.test(body)) return boolValue(body.toLowerCase() === 'true');
  if (MEASURE.test(body)) {
    const measure = readMeasure(body);
    if (measure) return measure;
  }
  const color = COLOR.exec(body);
  if (color) return colorValue(rgbHex(Number(color[1]), Number(color[2]), Number(color[3])));
  if (/^".*"$/s.test(body) && body.length > 1) return textValue(body.slice(1, -1).replaceAll('""', '"'));
  return textValue(text);
}

function readMeasure(text: string): CellValue | undefined {
  try {
    const node = parseFormula(text);
    if (node.t === 'num') return numValue(node.v, node.u);
    return node.t === 'neg' && node.a.t === 'num' ? numValue(-node.a.v, node.a.u) : undefined;
  } catch {
    return undefined;
  }
}

export function dataFieldValue(field: DataField): CellValue {
  const text = field.value;
  if (NUMERIC.has(field.type)) return numericValue(text) ?? textValue(text);
  if (field.type === 'bool') return boolValue(isYes(text));
  if (field.type === 'date') {
    const serial = parseDateText(text);
    if (serial !== undefined) return numValue(Math.floor(serial * 1440 + 1e-6) / 1440, 'date');
  }
  return textValue(text);
}

const ISO_DAY = /^\d{4}-\d\d-\d\d/;
const DATE_PICTURE = /^[^@]*[dy][^@]*$/i;
const TRUTH = /^\s*(?:true|false|yes|no|[01])\s*$/i;
const PLAIN_FRACTION = /^\s*-?\d+\.\d+\s*$/;

/** What people read of a field of shape data: its value in the field's own format, with the signs of their region. */
export function shownData(field: DataField): string {
  const { type, value, format } = field;
  // Those of lists are their choices.
  if (!value.trim() || type === 'list' || type === 'varlist' || type === 'bool') return value;
  if (!format && NUMERIC.has(type)) return PLAIN_FRACTION.test(value) ? withDecimalSign(value) : value;
  if (!format) return MOMENT.test(value) ? shownMoment(value) : value;
  // A table's dates may be in fields for texts.
  if (type === 'string' && ISO_DAY.test(value) && DATE_PICTURE.test(format))
    return shownValue(dataFieldValue({ ...field, type: 'date' }), format);
  if (!NUMERIC.has(type)) return shownValue(dataFieldValue(field), format);
  const number = readNumber(value);
  // Tables from text write shares as they are read.
  const share = format.includes('%') && value.includes('%') ? number / 100 : number;
  return Number.isNaN(number) ? value : shownValue(numValue(share), format);
}

function shownMoment(text: string): string {
  const serial = parseDateText(text);
  if (serial === undefined) return text;
  const date = serialDate(serial);
  return text.includes(':') ? `${dateText(date)} ${timeText(date)}` : dateText(date);
}

/** A number among other signs. Neither the point of "No.5" nor the 2 of "50 m2" is one of its own. */
const ONE_NUMBER = /^\D*?([+−-]?\s*(?:(?<!\p{L})[.,])?\d(?:[\d.,\s'’]*\d)?(?:e[+-]?\d+)?)(?:\D*\p{L}[23])?\D*$/iu;

/** The number in a text such as "$1,234.50", "5 EUR" or "21 °C", if it has just one; words alone, such as "TBD", are 0. */
function numericValue(text: string): CellValue | undefined {
  if (text && !/\d/.test(text)) return numValue(0);
  const whole = readNumber(text);
  const number = Number.isNaN(whole) ? readNumber(ONE_NUMBER.exec(text)?.[1] ?? '') : whole;
  return Number.isNaN(number) ? undefined : numValue(number);
}

/** What to say, before its text, of a value that a person can't give a field; nothing when it takes it. */
export function dataFieldRefusal({ type }: DataField, value: CellValue): string | undefined {
  if (value.k === 's' && !value.v.trim()) return undefined;
  if (type === 'bool')
    return value.k === 'n' || (value.k === 's' && TRUTH.test(value.v)) ? undefined : 'takes TRUE or FALSE, not';
  if (type === 'date') {
    const isDate = value.k === 'n' ? value.u === 'date' : value.k === 's' && parseDateText(value.v) !== undefined;
    return isDate ? undefined : 'takes a date, not';
  }
  if (!NUMERIC.has(type) || value.k === 'n') return undefined;
  return value.k === 's' && /\d/.test(value.v) && numericValue(value.v) ? undefined : 'takes a number, not';
}

/** What a value written into a field of shape data is stored as. */
export function dataFieldText(field: DataField, value: CellValue): string {
  if (field.type === 'bool') return truthOf(value) ? 'TRUE' : 'FALSE';
  if (field.type === 'date' && value.k === 'n' && value.u === 'date')
    return formatDate(value.v, Number.isInteger(value.v) ? 'yyyy-mm-dd' : 'yyyy-mm-dd hh:nn');
  if (NUMERIC.has(field.type) && value.k === 'n') return numberText(numberOf(value), 6);
  return storedCellText(value);
}
