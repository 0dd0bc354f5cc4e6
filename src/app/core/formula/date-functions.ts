/*
 * These formula functions make dates and take them apart, with a date held as a number of days
 * whose fraction is the time. Those that read a part go through a UTC date, so the time zone of
 * the machine doesn't change the result.
 */
import type { Call, FormulaFunction, FunctionTable } from './call.ts';
import { calendarSerial, dateSerial, parseDateText, serialUtc } from './dates.ts';
import type { CellValue } from './types.ts';
import { errorValue, numValue } from './value.ts';

const field =
  (read: (date: Date) => number): FormulaFunction =>
  call => {
    const value = read(serialUtc(call.number(0)));
    // A number that gives no valid date reads as NaN, which must not get into a cell as a number.
    return Number.isNaN(value) ? errorValue('#VALUE!') : numValue(value);
  };

/** A function that takes a date as a number or as text. */
const ofMoment =
  (pick: (serial: number) => number): FormulaFunction =>
  (call: Call): CellValue => {
    const value = call.values[0];
    const serial = value?.k === 'n' ? value.v : parseDateText(call.text(0));
    return serial === undefined ? errorValue('#VALUE!') : numValue(pick(serial), 'date');
  };

export const DATE_FUNCTIONS: FunctionTable = {
  NOW: call => numValue(dateSerial(call.context.now?.() ?? new Date()), 'date'),
  DATE: call => numValue(calendarSerial(call.number(0), call.number(1), call.number(2)), 'date'),
  // A time is its share of a day: 6 hours and 30 minutes give 23400 / 86400, about 0.27. Nothing
  // wraps, so 25 hours give more than 1.
  TIME: call => numValue((call.number(0) * 3600 + call.number(1) * 60 + call.number(2)) / 86400, 'date'),
  DATETIME: ofMoment(serial => serial),
  DATEVALUE: ofMoment(Math.floor),
  TIMEVALUE: ofMoment(serial => serial - Math.floor(serial)),
  YEAR: field(date => date.getUTCFullYear()),
  MONTH: field(date => date.getUTCMonth() + 1),
  DAY: field(date => date.getUTCDate()),
  HOUR: field(date => date.getUTCHours()),
  MINUTE: field(date => date.getUTCMinutes()),
  SECOND: field(date => date.getUTCSeconds()),
  WEEKDAY: field(date => date.getUTCDay()),
  DAYOFYEAR: field(date => {
    // The copy is needed because setUTCMonth changes its date in place. It keeps the time of day,
    // so whole days remain: 1 February gives 31 + 1 = 32.
    const first = new Date(date);
    first.setUTCMonth(0, 1);
    return Math.round((date.getTime() - first.getTime()) / 86_400_000) + 1;
  }),
};
