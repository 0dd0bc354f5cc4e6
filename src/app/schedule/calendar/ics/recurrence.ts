import { addDays, dayOf, dayParts, daysBetween, isDay, laterDay } from '../../../lib/days.ts';

/** The weekdays as calendar files write them, from Sunday. */
const ICS_WEEKDAYS = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];

const MOST_DATES = 1000;
/** How many days a rule without an end is followed. */
export const HORIZON = 731;
const LAST_DAY = '9999-12-31';

interface Rule {
  freq: string;
  interval: number;
  count: number;
  until?: string;
  byDay: { weekday: number; nth: number }[];
  byMonthDay: number[];
  byMonth: number[];
  /** Which days of each round count, from 1, or from its end by negative numbers; all when there are none. */
  bySetPos: number[];
}

function readRule(text: string): Rule {
  const parts = new Map(
    text.split(';').flatMap(part => {
      const [name = '', value = ''] = part.split('=').map(side => side.trim().toUpperCase());
      return name && value ? [[name, value] as const] : [];
    }),
  );
  const numbers = (name: string, isSound: (value: number) => boolean) =>
    (parts.get(name) ?? '').split(',').map(Number).filter(isSound);
  const until = /^(\d{4})(\d\d)(\d\d)/
    .exec(parts.get('UNTIL') ?? '')
    ?.slice(1)
    .join('-');
  const byDay = (parts.get('BYDAY') ?? '').split(',').flatMap(entry => {
    const [, nth = 0, name = ''] = /^([+-]?\d+)?([A-Z]{2})$/.exec(entry.trim()) ?? [];
    const weekday = ICS_WEEKDAYS.indexOf(name);
    return weekday < 0 ? [] : { weekday, nth: Number(nth) };
  });
  return {
    freq: parts.get('FREQ') ?? '',
    interval: Math.max(1, Math.trunc(Number(parts.get('INTERVAL'))) || 1),
    count: Math.min(MOST_DATES, Math.max(0, Math.trunc(Number(parts.get('COUNT'))) || 0)),
    ...(isDay(until) && { until }),
    byDay,
    byMonthDay: numbers('BYMONTHDAY', value => Number.isInteger(value) && value !== 0 && Math.abs(value) <= 31),
    bySetPos: numbers('BYSETPOS', value => Number.isInteger(value) && value !== 0),
    byMonth: numbers('BYMONTH', value => Number.isInteger(value) && value >= 1 && value <= 12),
  };
}

/** The days of a month on which a monthly or yearly rule falls. */
function daysOfMonth({ byDay, byMonthDay }: Rule, year: number, month: number, startDate: number): string[] {
  const length = dayParts(dayOf(year, month + 1, 0)).date;
  const first = dayParts(dayOf(year, month)).weekday;
  const weekdays = new Set(
    byDay.flatMap(({ weekday, nth }) => {
      const all: number[] = [];
      for (let date = 1 + ((weekday - first + 7) % 7); date <= length; date += 7) all.push(date);
      return nth === 0 ? all : (all.at(nth > 0 ? nth - 1 : nth) ?? []);
    }),
  );
  const monthDays = byMonthDay.map(date => (date < 0 ? length + 1 + date : date));
  const dates = byMonthDay.length
    ? monthDays.filter(date => byDay.length === 0 || weekdays.has(date))
    : byDay.length
      ? [...weekdays]
      : [startDate];
  return [...new Set(dates)]
    .filter(date => date >= 1 && date <= length)
    .sort((a, b) => a - b)
    .map(date => dayOf(year, month, date));
}

/** The first round of a rule that has so many days each which reaches a day; earlier ones are passed over at once. */
const roundAt = (start: string, day: string, length: number): number =>
  Math.max(0, Math.floor(daysBetween(start, day) / length));

/**
 * The days that a rule may fall on, in order, and the day by which each round of it has begun; rounds that are over
 * before `since` may be missing.
 */
function* candidates(rule: Rule, start: string, since: string): Iterable<{ round: string; days: string[] }> {
  const { freq, interval, byDay, byMonth } = rule;
  const { year, month, date, weekday } = dayParts(start);
  const isOnDay = (day: string) => byDay.length === 0 || byDay.some(({ weekday }) => weekday === dayParts(day).weekday);
  if (freq === 'DAILY') {
    const first = roundAt(start, since, interval);
    for (let i = first; i < first + 40_000; i++) {
      const day = addDays(start, i * interval);
      yield { round: day, days: isOnDay(day) ? [day] : [] };
    }
  } else if (freq === 'WEEKLY') {
    const sinceMonday = (weekday: number) => (weekday + 6) % 7;
    const monday = addDays(start, -sinceMonday(weekday));
    const places = [
      ...new Set(byDay.length ? byDay.map(({ weekday }) => sinceMonday(weekday)) : [sinceMonday(weekday)]),
    ];
    places.sort((a, b) => a - b);
    const first = roundAt(monday, since, 7 * interval);
    for (let i = first; i < first + 6000; i++) {
      const round = addDays(monday, 7 * i * interval);
      yield { round, days: places.map(place => addDays(round, place)) };
    }
  } else if (freq === 'MONTHLY') {
    for (let i = 0; i < 2400; i++) {
      const round = dayOf(year, month + i * interval);
      const { year: y, month: m } = dayParts(round);
      yield { round, days: daysOfMonth(rule, y, m, date) };
    }
  } else {
    const months = byMonth.length ? byMonth.map(value => value - 1) : [month];
    for (let i = 0; i < 200; i++) {
      const y = year + i * interval;
      yield { round: dayOf(y, 0), days: months.flatMap(m => daysOfMonth(rule, y, m, date)) };
    }
  }
}

/** The days of a round that its rule picks by their places. */
function picked(days: readonly string[], { bySetPos }: Rule): readonly string[] {
  if (bySetPos.length === 0) return days;
  const places = new Set(bySetPos.map(place => (place < 0 ? days.length + place : place - 1)));
  return days.toSorted().filter((_, i) => places.has(i));
}

/** How many days pass on average between those of a rule without an end; nothing for a rule that has one. */
export function endlessPace(text: string): number | undefined {
  const { freq, interval, count, until, byDay } = readRule(text);
  const length = { DAILY: 1, WEEKLY: 7 / Math.max(1, byDay.length), MONTHLY: 30, YEARLY: 365 }[freq];
  return count || until ? undefined : length && length * interval;
}

/**
 * The days of a recurrence rule, in order; the start is among them only when the rule falls on it. With a
 * horizon all of them: a rule without an end is followed to that day. Else a rule is followed to its 1,000th day, and for two
 * years when it has no end. Days before `since` are left out of a rule without a count.
 */
export function expandRrule(start: string, text: string, horizon?: string, since = start): string[] {
  const rule = readRule(text);
  const { freq, count, until, byMonth } = rule;
  if (!['DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY'].includes(freq)) return [start];
  const last = until ?? (count ? LAST_DAY : (horizon ?? addDays(start, HORIZON)));
  const most = count || (horizon === undefined ? MOST_DATES : Infinity);
  const found: string[] = [];
  const first = count ? start : laterDay(start, since);
  for (const { round, days } of candidates(rule, start, first)) {
    if (round > last) return found;
    for (const day of picked(days, rule)) {
      if (day < first) continue;
      if (day > last) return found;
      if (freq !== 'YEARLY' && byMonth.length && !byMonth.includes(dayParts(day).month + 1)) continue;
      found.push(day);
      if (found.length >= most) return found;
    }
  }
  return found;
}
