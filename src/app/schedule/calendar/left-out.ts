import { dayParts } from '../../lib/days.ts';
import { monthName } from '../../lib/region.ts';

const MOST_NAMED = 3;

function dayName(day: string, withYear: boolean): string {
  const { year, month, date } = dayParts(day);
  return `${monthName(month)} ${date}${withYear ? `, ${year}` : ''}`;
}

/** What to tell the user about entries that their days have no room for; `full` has how many, by day. */
export function leftOutNote(full: ReadonlyMap<string, number>): string | undefined {
  const days = [...full].sort(([a], [b]) => (a < b ? -1 : 1));
  const [first] = days;
  if (!first) return undefined;
  const isInOneYear = first[0].slice(0, 4) === days.at(-1)![0].slice(0, 4);
  const nameOf = (day: string) => dayName(day, !isInOneYear);
  if (days.length === 1) {
    const [day, count] = first;
    return count === 1
      ? `There is no room for 1 more entry on ${nameOf(day)}: it is hidden.`
      : `There is no room for ${count} more entries on ${nameOf(day)}: they are hidden.`;
  }
  const named = days.slice(0, MOST_NAMED).map(([day, count]) => `${count} on ${nameOf(day)}`);
  const others = days.length - named.length;
  const more = others > 0 ? `; and more on ${others} other ${others === 1 ? 'day' : 'days'}` : '';
  return `There is no room for all entries. Hidden: ${named.join('; ')}${more}.`;
}

/** What to tell the user about entries that were given days which their calendar doesn't show. */
export function outsideNote(entries: readonly { subject?: string; day: string }[]): string | undefined {
  const [first] = entries;
  if (!first) return undefined;
  if (entries.length > 1) return `${entries.length} entries are hidden: their calendar doesn't show these days.`;
  const name = first.subject ? `"${first.subject}"` : 'The entry';
  return `${name} is hidden: its calendar doesn't show ${dayName(first.day, true)}.`;
}
