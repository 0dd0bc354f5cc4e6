import { clockTime, hasHalfDays } from '../../lib/region.ts';

/** Times of day, written as "hh:mm". */

const CLOCK = /^(\d{1,2}):(\d\d)$/;

export const MINUTES_PER_DAY = 24 * 60;

export function isClockTime(text: unknown): text is string {
  const [, hours, minutes] = (typeof text === 'string' && CLOCK.exec(text)) || [];
  return hours !== undefined && +hours < 24 && +minutes! < 60;
}

/** Minutes since midnight. */
export function clockMinutes(text: string): number {
  const [, hours = 0, minutes = 0] = CLOCK.exec(text) ?? [];
  return +hours * 60 + +minutes;
}

export function clockText(minutes: number): string {
  const pad = (value: number) => String(value).padStart(2, '0');
  return `${pad(Math.floor(minutes / 60) % 24)}:${pad(minutes % 60)}`;
}

/** "14:30" as people here say it, such as "2:30 PM". */
export const shownClock = (text: string): string => clockTime(clockMinutes(text));

/** Parts a text that begins with a time, such as "2:30 PM Review" or "14:30 Review". */
export function splitTime(text: string): { time?: string; rest: string } {
  const [all = '', hours, minutes, half] = /^(\d{1,2}):(\d\d)(?:\s*([ap])\.?m\b\.?)?(?:\s+|$)/i.exec(text) ?? [];
  if (hours === undefined || +minutes! > 59 || (!half && hasHalfDays())) return { rest: text };
  if (half ? +hours < 1 || +hours > 12 : +hours > 23) return { rest: text };
  const hour = half ? (+hours % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : +hours;
  return { time: clockText(hour * 60 + +minutes!), rest: text.slice(all.length) };
}

/** The end of something that lasts so many minutes; it doesn't reach the next day. */
export const endAfter = (from: string, minutes: number): string =>
  clockText(Math.min(clockMinutes(from) + minutes, MINUTES_PER_DAY - 1));

/** When something ends on the day on which it begins: midnight is the end of that day. */
export const endWithinDay = (from: string, to: string): string => (to === '00:00' && from > to ? '23:59' : to);
