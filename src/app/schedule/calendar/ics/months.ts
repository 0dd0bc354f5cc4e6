import { dayOf, dayParts, MONTH_NAMES, todayIso } from '../../../lib/days.ts';
import { ask } from '../../../ui/message.ts';
import type { IcsEvent } from './read.ts';

/** So many pages are made at most. */
const MOST_MONTHS = 36;

/** Months since the year 0. */
const monthOf = (day: string): number => {
  const { year, month } = dayParts(day);
  return year * 12 + month;
};

export const monthParts = (month: number) => ({ year: Math.floor(month / 12), month: month % 12 });

export function monthName(month: number): string {
  const parts = monthParts(month);
  return `${MONTH_NAMES[parts.month]} ${parts.year}`;
}

/** Whether an event touches a month. */
export const isInMonth = ({ start, end }: IcsEvent, month: number): boolean =>
  start < dayOf(0, month + 1) && end >= dayOf(0, month);

export interface Months {
  /** In order. */
  kept: number[];
  before: number[];
  after: number[];
}

/** The months that events touch; of too many, that of today and those after it first, and then the latest before. */
export function monthsOf(events: readonly IcsEvent[], today: string, most = MOST_MONTHS): Months {
  const all = new Set<number>();
  for (const { start, end } of events) {
    const first = monthOf(start);
    const last = Math.min(monthOf(end), first + MOST_MONTHS - 1);
    for (let month = first; month <= last; month++) all.add(month);
  }
  const months = [...all].sort((a, b) => a - b);
  const now = months.findIndex(month => month >= monthOf(today));
  const from = Math.max(0, Math.min(now < 0 ? months.length : now, months.length - most));
  return {
    kept: months.slice(from, from + most),
    before: months.slice(0, from),
    after: months.slice(from + most),
  };
}

const periodOf = (first: number, last: number): string =>
  first === last ? monthName(first) : `${monthName(first)} to ${monthName(last)}`;

/** More pages than these nobody expects of a calendar: a daily appointment without an end has 25 months. */
const USUAL_MONTHS = 12;

/** Asks how many months are to have a page where there are many; 0 when the user cancels. */
export async function askHowMany(events: readonly IcsEvent[]): Promise<number> {
  const { kept } = monthsOf(events, todayIso());
  if (kept.length <= USUAL_MONTHS) return kept.length;
  const detail = `The calendar has entries from ${periodOf(kept[0]!, kept.at(-1)!)}, and every month gets a page.`;
  const counts = [USUAL_MONTHS, kept.length, 0];
  const buttons = [`${USUAL_MONTHS} Months`, `All ${kept.length} Months`, 'Cancel'];
  return counts[await ask('How many months do you want to import?', detail, buttons)] ?? 0;
}

/** What to tell the user about months that were left out. */
export function leftOutMonths({ before, after }: Months): string | undefined {
  const name = (months: readonly number[], which: string) => {
    const [first, last] = [months[0], months.at(-1)];
    if (first === undefined) return [];
    return [`${months.length} ${which} ${months.length === 1 ? 'month' : 'months'} (${periodOf(first, last!)})`];
  };
  const parts = [...name(before, 'earlier'), ...name(after, 'later')];
  return parts.length > 0 ? `Left out: ${parts.join(' and ')}.` : undefined;
}
