/*
 * Turns stored numbers into the text that a drawing shows for them. Fields, pictures and shape
 * data each set dates apart; other values are usually scaled by the factor of their unit, rounded,
 * and given its abbreviation where the format asks for it. Pictures that hold a format code and
 * shape data in unit 67 go back through the function for fields, so a change to a format there
 * shows in them too.
 */
import { datePictureText, dateText, serialToDate } from './dates.ts';
import { type Unit, unitOfCode } from './units.ts';

/** A number with at most four decimals; very large and very small ones with four digits. */
export function numText(x: number): string {
  if (!Number.isFinite(x)) return '';
  const size = Math.abs(x);
  // Four decimals would leave little of 0.00001234. Zero is let through, as it would read 0.000
  // here.
  if (x !== 0 && (size < 1e-4 || size >= 1e9)) return x.toPrecision(4);
  return x.toFixed(4).replace(/\.?0+$/, '');
}

/** The shortest text that reads back as the same number. */
export const numberText = (x: number) => String(x);

/** Rounded to so many decimals, and never a negative zero. */
export function toFixedText(x: number, decimals: number): string {
  // The minus goes only when nothing but zeros follows: -0.001 at two decimals gives 0.00, while
  // -0.01 keeps its sign.
  return x.toFixed(decimals).replace(/^-(?=0(\.0*)?$)/, '');
}

/** The nearest fraction whose denominator does not pass the limit, as "1 3/4". */
export function fractionText(x: number, limit: number): string {
  let whole = Math.floor(Math.abs(x));
  const rest = Math.abs(x) - whole;
  let numerator = 0;
  let denominator = 1;
  let error = rest;
  for (let c = 2; c <= limit; c++) {
    const n = Math.round(rest * c);
    const e = Math.abs(rest - n / c);
    // The margin keeps the smallest denominator among equals, so a rounding error can't turn 1/2
    // into 2/4.
    if (e < error - 1e-9) [numerator, denominator, error] = [n, c, e];
  }
  // For 1.99 the loop settles on 2/2, which is a whole: 1 becomes 2 and the fraction goes.
  if (numerator === denominator || (error > 0.5 / limit && Math.round(rest) === 1)) {
    whole++;
    numerator = 0;
  }
  const text = numerator ? `${whole ? `${whole} ` : ''}${numerator}/${denominator}` : String(whole);
  return x < 0 && (whole || numerator) ? `-${text}` : text;
}

/** Text fields in lower case for format 38 and in upper case for 39. */
export function applyFormatCase(text: string, format: number): string {
  if (format === 38) return text.toLowerCase();
  return format === 39 ? text.toUpperCase() : text;
}

const isShown = (value: number) => Number.isFinite(value) && (value === 0 || Math.abs(value) >= 1e-300);

const withUnit = (text: string, unit: Unit | undefined) => (unit ? text + (unit.tight ? '' : ' ') + unit.abbr : text);

/**
 * Formats 44 to 47 count as dates only in unit 40. That unit is shown as a date anyway, but a
 * format that isn't listed here is replaced by 200.
 */
const isDateFormat = (format: number, unitCode: number) =>
  (format >= 20 && format <= 36) ||
  (format >= 200 && format <= 221) ||
  (format >= 44 && format <= 47 && unitCode === 40);

function feetText(inches: number, decimals: number): string {
  let feet = Math.floor(Math.abs(inches) / 12);
  let rest = toFixedText(Math.abs(inches) - 12 * feet, decimals);
  // 143.8 inches leave 11.8 after 11 feet; rounded to 12 they make another foot, so the text is
  // 12' 0".
  if (Number(rest) >= 12) {
    feet++;
    rest = toFixedText(0, decimals);
  }
  return `${inches < 0 ? '-' : ''}${feet}' ${rest}"`;
}

/** What a numeric text field shows. */
export function fieldValueText(value: number, unitCode: number, format: number, drawingUnit = 65): string {
  if (!isShown(value)) return '';
  const asDate = isDateFormat(format, unitCode);
  if (asDate || unitCode === 40) return dateText(serialToDate(value), asDate ? format : 200);

  let unit = unitOfCode(unitCode, drawingUnit);
  if (unitCode >= 80 && unitCode <= 85) {
    if (format === 11) unit = { factor: 1, abbr: 'rad' };
    if (format === 12) unit = { factor: 180 / Math.PI, abbr: 'deg' };
  }
  const x = unit ? value * unit.factor : value;
  // Feet are worked out from the value in inches, not from x, which is scaled already. Format 10
  // gives no decimals, 13 one and 14 two.
  if ((format === 10 || format === 13 || format === 14) && (unit || unitCode === 67)) {
    return feetText(value, Math.max(0, format - 12));
  }
  if (format >= 15 && format <= 18) {
    const text = fractionText(x, format <= 16 ? 9 : 99);
    return format % 2 ? text : withUnit(text, unit);
  }
  // Formats 2 to 9 go in pairs: 4 and 5 both give one decimal, and the odd one adds the unit.
  const text = format >= 2 && format <= 9 ? toFixedText(x, (format >> 1) - 1) : numText(x);
  const unitShown = (format % 2 === 1 && format < 10) || format === 11 || format === 12 || format === 65535;
  return unitShown ? withUnit(text, unit) : text;
}

/** What a numeric field shows by a format picture, such as "{{0.00 u}}"; null when it is no picture. */
export function pictureText(value: number, unitCode: number, picture: string, drawingUnit = 65): string | null {
  const code = picture.match(/^\{<(\d+)>\}$/);
  if (code) return fieldValueText(value, unitCode, Number(code[1]), drawingUnit);
  const inner = picture.match(/^\{\{([\s\S]*)\}\}$/)?.[1];
  if (inner === undefined) return null;
  // A place for digits makes it a number; the letters of a date count only outside quotes.
  if (!/[#0]/.test(inner) && /[yMdHhms]/.test(inner.replace(/'[^']*'|"[^"]*"/g, ''))) {
    return datePictureText(serialToDate(value), inner);
  }

  const unit = unitOfCode(unitCode, drawingUnit);
  const x = unit ? value * unit.factor : inner.includes('%') ? value * 100 : value;
  // Both 0 and # count as fixed decimals, so 0.## shows a half as 0.50. Above 100 toFixed would
  // throw.
  const decimals = Math.min(inner.match(/[0#]\.([0#]+)/)?.[1]?.length ?? 0, 100);
  let digits = Math.abs(x).toFixed(decimals);
  if (/#,#|0,0/.test(inner)) digits = digits.replace(/^\d+/, whole => whole.replace(/\B(?=(\d{3})+$)/g, ','));
  // Comes after the grouping, whose pattern expects digits at the start, and only if a digit other
  // than zero is left.
  if (x < 0 && /[1-9]/.test(digits)) digits = `-${digits}`;

  const [, before = '', after = ''] = inner.match(/^([^0#]*)[0#][0#.,]*([\s\S]*)$/) ?? [];
  const unquoted = (text: string) => text.replace(/['"]/g, '');
  return unquoted(before) + digits + unquoted(after).replace(/\bu\b/, () => unit?.abbr ?? '');
}

/** The text of a numeric shape data value. */
export function dataValueText(value: number, unitCode: number, type: number, drawingUnit = 65): string {
  if (!isShown(value)) return '';
  if (type === 5 || unitCode === 40) {
    const date = serialToDate(value);
    // Without hours and minutes the date stands alone.
    return dateText(date, date.getUTCHours() || date.getUTCMinutes() ? 211 : 200);
  }
  if (type === 3) return value ? 'TRUE' : 'FALSE';
  if (type === 7 || unitCode === 111) return toFixedText(value, 2);
  if (unitCode === 67) return fieldValueText(value, 65, 10);
  const unit = unitOfCode(unitCode, drawingUnit);
  return unit ? withUnit(numText(value * unit.factor), unit) : numText(value);
}
