import { textWidth } from '../../generators/text-width.ts';
import { dayNumber, dayOf, dayParts } from '../../lib/days.ts';
import { asHeading, monthName, weekdayName } from '../../lib/region.ts';
import type { DateFormat, GanttOptions, TimescaleUnit } from './definition.ts';
import { ganttIso, weekdayOf } from './work-days.ts';

export const TIMESCALE_RANK: Readonly<Record<TimescaleUnit, number>> = {
  days: 0,
  weeks: 1,
  months: 2,
  quarters: 3,
  years: 4,
};

export const TIMESCALE_UNITS: readonly (readonly [TimescaleUnit, string])[] = [
  ['years', 'Years'],
  ['quarters', 'Quarters'],
  ['months', 'Months'],
  ['weeks', 'Weeks'],
  ['days', 'Days'],
];

/** Inches that a minor unit is wide at first. */
export const MINOR_UNIT_W: Readonly<Record<TimescaleUnit, number>> = {
  days: 0.25,
  weeks: 0.55,
  months: 0.75,
  quarters: 0.9,
  years: 1,
};

const MONTHS_IN: Partial<Record<TimescaleUnit, number>> = { months: 1, quarters: 3, years: 12 };

/** Year, month from 0 and day of the month. */
export function dnToYmd(day: number): { y: number; m: number; d: number } {
  const { year, month, date } = dayParts(ganttIso(day));
  return { y: year, m: month, d: date };
}

/** A month or day out of range rolls over. */
export const ymdToDn = (year: number, month: number, date = 1): number => dayNumber(dayOf(year, month, date));

/** The first day of the unit that a day lies in. */
export function unitStart(day: number, unit: TimescaleUnit, weekStart: number): number {
  if (unit === 'days') return day;
  if (unit === 'weeks') return day - ((weekdayOf(day) - weekStart + 7) % 7);
  const { y, m } = dnToYmd(day);
  return ymdToDn(y, m - (m % MONTHS_IN[unit]!));
}

/** The first day of the unit after one that starts on the day. */
export function nextUnit(day: number, unit: TimescaleUnit): number {
  if (unit === 'days') return day + 1;
  if (unit === 'weeks') return day + 7;
  const { y, m } = dnToYmd(day);
  return ymdToDn(y, m + MONTHS_IN[unit]!);
}

/** The first day of the unit before one that starts on the day. */
export const prevUnit = (day: number, unit: TimescaleUnit, weekStart: number): number =>
  unitStart(day - 1, unit, weekStart);

type LabelOptions = Pick<GanttOptions, 'major' | 'dateFmt'>;

export const labelWidth = textWidth;

/** A day with its year, without it, and in numbers, in the order in which the chart writes dates. */
function dayLabels(day: number, dateFmt: DateFormat): [string, string, string] {
  const { y, m, d } = dnToYmd(day);
  const month = monthName(m, 'short');
  if (dateFmt === 'dmy') return [`${d} ${month} ${y}`, `${d} ${month}`, `${d}/${m + 1}`];
  return [dateFmt === 'ymd' ? ganttIso(day) : `${month} ${d}, ${y}`, `${month} ${d}`, `${m + 1}/${d}`];
}

/** The texts that may label a unit, longest first. */
function labels(day: number, unit: TimescaleUnit, isMajor: boolean, { major, dateFmt }: LabelOptions): string[] {
  const { y, m, d } = dnToYmd(day);
  const [full, withoutYear, numbers] = dayLabels(day, dateFmt);
  const [name, short] = [asHeading(monthName(m)), asHeading(monthName(m, 'short'))];
  const quarter = `Q${Math.floor(m / 3) + 1}`;
  switch (unit) {
    case 'years':
      return [String(y), `'${String(y).slice(-2)}`];
    case 'quarters':
      return isMajor ? [`Quarter ${quarter[1]}, ${y}`, `${quarter} ${y}`, quarter] : [quarter];
    case 'months':
      return isMajor
        ? [`${name} ${y}`, `${short} ${y}`, short, asHeading(monthName(m, 'narrow'))]
        : [name, short, asHeading(monthName(m, 'narrow'))];
    case 'weeks':
      return isMajor ? [full, withoutYear, numbers] : [numbers, String(d)];
    default:
      if (isMajor) return [full, withoutYear, String(d)];
      return [major === 'weeks' ? weekdayName(weekdayOf(day), 'narrow') : String(d)];
  }
}

/** The longest text that fits over a unit of the timescale that starts on the day; else the shortest. */
export function timescaleLabel(
  day: number,
  unit: TimescaleUnit,
  isMajor: boolean,
  opts: LabelOptions,
  width: number,
): string {
  const texts = labels(day, unit, isMajor, opts);
  return texts.find(text => labelWidth(text) <= width) ?? texts.at(-1)!;
}
