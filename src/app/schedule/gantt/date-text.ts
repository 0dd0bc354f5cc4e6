import { dayNumber, dayParts, daysBetween } from '../../lib/days.ts';
import { readDay } from '../../lib/read-days.ts';
import { asHeading, dayFirstSign, monthName, regionDates } from '../../lib/region.ts';
import type { DateFormat, GanttOptions } from './definition.ts';

type Dated = Pick<GanttOptions, 'dateFmt'>;

const FORMS: Record<DateFormat, (year: number, month: number, date: number) => string> = {
  mdy: (year, month, date) => `${month + 1}/${date}/${year}`,
  dmy: (year, month, date) => [date, month + 1, year].join(dayFirstSign()),
  ymd: (year, month, date) => [year, month + 1, date].map(part => String(part).padStart(2, '0')).join('-'),
  mmmd: (year, month, date) => `${asHeading(monthName(month, 'short'))} ${date}, ${year}`,
};

/** A day as the chart shows it. */
export function fmtDate({ dateFmt }: Dated, day: string): string {
  const { year, month, date } = dayParts(day);
  return FORMS[dateFmt](year, month, date);
}

/**
 * The day number that a typed date means; nothing when it can't be read. Without a year it is this year's, or the one
 * nearest to a day that is given.
 */
export function parseDate({ dateFmt }: Dated, text: string, near?: string): number | null {
  const bare = text.trim();
  const iso = dayNumber(bare);
  if (!Number.isNaN(iso)) return iso;
  const dayFirst = dateFmt === 'dmy' || (dateFmt !== 'mdy' && regionDates().dayFirst);
  const read = (year?: number) => readDay(bare, dayFirst, year);
  if (near === undefined) {
    const day = read();
    return day === undefined ? null : dayNumber(day);
  }
  const { year } = dayParts(near);
  const distance = (day: string) => Math.abs(daysBetween(near, day));
  const days = [year, year - 1, year + 1].flatMap(missing => read(missing) ?? []);
  const [nearest] = days.sort((a, b) => distance(a) - distance(b));
  return nearest === undefined ? null : dayNumber(nearest);
}
