import { type DayParts, dayNumber, dayParts, isoDay, todayIso } from '../../lib/days.ts';
import { asHeading, dayFirstSign, monthName, weekdayName } from '../../lib/region.ts';

/** How timelines can write a day, by code, in the order in which the codes are offered. */
const FORMS: Record<string, (parts: DayParts, day: string) => string> = {
  mdy: ({ year, month, date }) => `${month + 1}/${date}/${year}`,
  md: ({ month, date }) => `${month + 1}/${date}`,
  mmmd: ({ month, date }) => `${monthAbbr(month)} ${date}`,
  mmmdy: ({ year, month, date }) => `${monthAbbr(month)} ${date}, ${year}`,
  mmmy: ({ year, month }) => `${monthAbbr(month)} ${year}`,
  mmmm: ({ month }) => asHeading(monthName(month)),
  dmy: ({ year, month, date }) => [date, month + 1, year].join(dayFirstSign()),
  dm: ({ month, date }) => [date, month + 1].join(dayFirstSign()),
  dmmm: ({ month, date }) => `${date} ${monthAbbr(month)}`,
  iso: (_, day) => day,
  long: ({ year, month, date, weekday }) => `${asHeading(weekdayName(weekday))}, ${monthName(month)} ${date}, ${year}`,
  y: ({ year }) => String(year),
  q: ({ year, month }) => `Q${Math.floor(month / 3) + 1} ${year}`,
};

const monthAbbr = (month: number) => monthName(month, 'short');

export const TL_DATE_FORMATS: readonly string[] = Object.keys(FORMS);

/** Whether a form names the day before the month. */
export const isDayFirst = (code: string | undefined): boolean => code !== undefined && /^dm/.test(code);

/** The day that a text names; today when it names none. */
export function knownDay(text: unknown): string {
  const number = typeof text === 'string' ? dayNumber(text) : Number.NaN;
  return Number.isNaN(number) ? todayIso() : isoDay(number);
}

/** A day in one of the forms of `TL_DATE_FORMATS`; an unreadable one is shown as today. */
export function fmtDateAs(text: string, code = 'mdy'): string {
  const form = Object.hasOwn(FORMS, code) ? FORMS[code]! : FORMS.mdy!;
  const day = knownDay(text);
  return form(dayParts(day), day);
}
