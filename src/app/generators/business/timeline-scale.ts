import { addDays, dayOf, dayParts, daysBetween, todayIso } from '../../lib/days.ts';
import { regionDates } from '../../lib/region.ts';
import { fmtDateAs, isDayFirst, knownDay } from './date-format.ts';

export type TimeScale = 'day' | 'week' | 'month' | 'quarter' | 'year';

/** What a timeline shows. */
export interface TimelineRecord {
  /** Days; the end is included. */
  start: string;
  end: string;
  scale?: 'auto' | TimeScale;
  /** The weekday that begins a week, 0 Sunday to 6 Saturday; Monday when absent. */
  weekStart?: number;
  /** 0 block, 1 arrow, 2 cylinder, 3 line, 4 ruler, 5 divided. */
  style?: number;
  /** False hides the days at the two ends. */
  showEnds?: boolean;
  endFmt?: string;
  /** False hides the marks between the ends. */
  showTicks?: boolean;
  showTickDates?: boolean;
  /** Code of the dates at the marks; chosen by the scale when absent. */
  tickFmt?: string;
  /** False: moving a marker leaves its dates alone. */
  autoUpdate?: boolean;
  showToday?: boolean;
}

/** What a new timeline says of its dates; nothing where they are written as in America. */
export function usualDates(): Pick<TimelineRecord, 'endFmt' | 'weekStart'> {
  const { order, firstWeekday } = regionDates();
  if (order === 'mdy') return {};
  return { endFmt: order === 'ymd' ? 'iso' : order, ...(firstWeekday !== 1 && { weekStart: firstWeekday }) };
}

/** The form in which markers of a timeline write their dates unless told otherwise. */
export const markerDateForm = ({ endFmt }: Pick<TimelineRecord, 'endFmt'>): string =>
  isDayFirst(endFmt) ? 'dmy' : endFmt === 'iso' ? endFmt : 'mdy';

export type Period = Pick<TimelineRecord, 'start' | 'end'>;

export const defaultPeriod = (): Period => ({ start: todayIso(), end: addDays(todayIso(), 180) });

const spanOf = ({ start, end }: Period) => daysBetween(knownDay(start), knownDay(end));

/** How far along its timeline a day lies: 0 at the start, 1 at the end, and beyond them outside. */
export function timelineFraction(period: Period, day: string): number {
  const span = spanOf(period);
  return span > 0 ? daysBetween(knownDay(period.start), knownDay(day)) / span : 0;
}

/** The longest span in days for each scale. */
const SPANS: [scale: TimeScale, days: number][] = [
  ['day', 21],
  ['week', 120],
  ['month', 800],
  ['quarter', 2200],
];

/** So many days can have marks of their own; more would be a solid block. */
const MOST_DAYS = 5000;

export function timelineScale(record: Period & Pick<TimelineRecord, 'scale'>): TimeScale {
  const span = spanOf(record);
  const { scale = 'auto' } = record;
  if (scale !== 'auto' && (scale !== 'day' || span <= MOST_DAYS)) return scale;
  return SPANS.find(([, days]) => span <= days)?.[0] ?? 'year';
}

export interface TimelineTick {
  day: string;
  label: string;
  /** A longer mark. */
  major: boolean;
}

/** The marks of a period: the days on which its units begin. */
export function timelineTicks(record: Period & Partial<TimelineRecord>): TimelineTick[] {
  const [start, end] = [knownDay(record.start), knownDay(record.end)];
  const { weekStart = 1, tickFmt } = record;
  const scale = timelineScale(record);
  const ticks: TimelineTick[] = [];
  let day = unitStart(start, scale, weekStart);
  while (day <= end && ticks.length < MOST_DAYS) {
    if (day >= start) {
      const label = tickFmt
        ? fmtDateAs(day, tickFmt)
        : tickText(day, scale, ticks.length === 0, isDayFirst(record.endFmt));
      ticks.push({ day, label, major: isMajor(day, scale, weekStart) });
    }
    day = nextUnit(day, scale);
  }
  return ticks;
}

function unitStart(day: string, scale: TimeScale, weekStart: number): string {
  const { year, month, weekday } = dayParts(day);
  switch (scale) {
    case 'week':
      return addDays(day, -((weekday - weekStart + 7) % 7));
    case 'month':
      return dayOf(year, month);
    case 'quarter':
      return dayOf(year, month - (month % 3));
    case 'year':
      return dayOf(year, 0);
    default:
      return day;
  }
}

function nextUnit(day: string, scale: TimeScale): string {
  const { year, month } = dayParts(day);
  switch (scale) {
    case 'week':
      return addDays(day, 7);
    case 'month':
      return dayOf(year, month + 1);
    case 'quarter':
      return dayOf(year, month + 3);
    case 'year':
      return dayOf(year + 1, 0);
    default:
      return addDays(day, 1);
  }
}

function tickText(day: string, scale: TimeScale, isFirst: boolean, dayFirst: boolean): string {
  switch (scale) {
    case 'week':
      return fmtDateAs(day, dayFirst ? 'dm' : 'md');
    case 'month':
      // Each year is named once, at its January or where the timeline begins.
      return isFirst || dayParts(day).month === 0 ? fmtDateAs(day, 'mmmy') : fmtDateAs(day, 'mmmd').slice(0, 3);
    case 'quarter':
      return fmtDateAs(day, 'q');
    case 'year':
      return fmtDateAs(day, 'y');
    default:
      return fmtDateAs(day, dayFirst ? 'dmmm' : 'mmmd');
  }
}

function isMajor(day: string, scale: TimeScale, weekStart: number): boolean {
  const { month, date, weekday } = dayParts(day);
  if (scale === 'day') return weekday === weekStart;
  if (scale === 'week') return date <= 7;
  return scale !== 'month' || month === 0;
}
