import { dayOf, dayParts, isDay, isoDay, laterDay } from '../../../lib/days.ts';
import { clockMinutes, clockText, MINUTES_PER_DAY } from '../clock.ts';
import { expandRrule } from './recurrence.ts';

/** A moment by the clocks of some place. */
export interface WallTime {
  day: string;
  /** "hh:mm". */
  time: string;
}

/** By how many minutes the clocks of a place are ahead of UTC when they show a moment. */
export type Zone = (wall: WallTime) => number;

const MINUTE = 60_000;

const utcOf = ({ day, time }: WallTime): number => {
  const { year, month, date } = dayParts(day);
  return Date.UTC(year, month, date, 0, clockMinutes(time));
};

const wallAt = (utc: number): WallTime => ({
  day: isoDay(Math.floor(utc / MINUTE / MINUTES_PER_DAY)),
  time: clockText(new Date(utc).getUTCHours() * 60 + new Date(utc).getUTCMinutes()),
});

/** What the clocks here show at a moment of UTC. */
export function localTime(utc: number): WallTime {
  const here = new Date(utc);
  return {
    day: dayOf(here.getFullYear(), here.getMonth(), here.getDate()),
    time: clockText(here.getHours() * 60 + here.getMinutes()),
  };
}

/** The moment of UTC at which the clocks of a zone show something. */
export const instantIn = (zone: Zone, wall: WallTime): number => utcOf(wall) - zone(wall) * MINUTE;

/** What the clocks of a zone show at a moment of UTC. */
export function timeIn(zone: Zone, utc: number): WallTime {
  const near = wallAt(utc + zone(wallAt(utc)) * MINUTE);
  return wallAt(utc + zone(near) * MINUTE);
}

/** A zone that the web engine knows by its name, such as "Europe/Berlin". */
function knownZone(name: string): Zone | undefined {
  let clock: Intl.DateTimeFormat;
  try {
    clock = new Intl.DateTimeFormat('en-US', {
      timeZone: name,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
    });
  } catch {
    return undefined;
  }
  const aheadAt = (utc: number) => {
    const parts = Object.fromEntries(clock.formatToParts(utc).map(({ type, value }) => [type, Number(value)]));
    const { year, month, day, hour, minute } = parts as Record<'year' | 'month' | 'day' | 'hour' | 'minute', number>;
    return Math.round((Date.UTC(year, month - 1, day, hour, minute) - utc) / MINUTE);
  };
  // Thousands of meetings are held at the same few hours, and to ask takes long.
  const known = new Map<number, number>();
  return wall => {
    const shown = utcOf(wall);
    let ahead = known.get(shown);
    if (ahead === undefined) {
      ahead = aheadAt(shown - aheadAt(shown) * MINUTE);
      known.set(shown, ahead);
    }
    return ahead;
  };
}

/** A change of the clocks as a file describes it. */
interface Change {
  day: string;
  time: string;
  rule: string | undefined;
  from: number;
  to: number;
}

const minutesAhead = (text: string): number => {
  const [, sign, hours = 0, minutes = 0] = /^([+-])(\d\d)(\d\d)/.exec(text.trim()) ?? [];
  return (sign === '-' ? -1 : 1) * (+hours * 60 + +minutes);
};

function changesIn(component: string): Change[] {
  return [...component.matchAll(/^BEGIN:(STANDARD|DAYLIGHT)\s*$(.*?)^END:\1/gims)].flatMap(([, , body = '']) => {
    const textOf = (name: string) => new RegExp(`^${name}[^:\\n]*:(.*)$`, 'im').exec(body)?.[1]?.trim();
    const [, year, month, date, hour, minute] = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)/.exec(textOf('DTSTART') ?? '') ?? [];
    const day = `${year}-${month}-${date}`;
    if (!isDay(day)) return [];
    const [from, to] = ['TZOFFSETFROM', 'TZOFFSETTO'].map(name => minutesAhead(textOf(name) ?? '')) as [number, number];
    return { day, time: `${hour}:${minute}`, rule: textOf('RRULE'), from, to };
  });
}

/** A zone whose changes a file lists. */
function describedZone(changes: readonly Change[]): Zone {
  const ofYear = new Map<number, { at: string; to: number }[]>();
  /** All changes of a year and the one before it, the latest first. */
  const around = (year: number) => {
    const known = ofYear.get(year);
    if (known) return known;
    const [first, last] = [dayOf(year - 1, 0), dayOf(year, 11, 31)];
    const found = changes.flatMap(({ day, time, rule, to }) => {
      const from = laterDay(day, first);
      const days = rule === undefined ? [day] : expandRrule(from, rule, last);
      return days.map(on => ({ at: `${on} ${time}`, to }));
    });
    found.sort((a, b) => (a.at < b.at ? 1 : -1));
    ofYear.set(year, found);
    return found;
  };
  return ({ day, time }) => {
    const past = around(dayParts(day).year).find(({ at }) => at <= `${day} ${time}`);
    return past ? past.to : changes[0]!.from;
  };
}

/** Finds the zones that a calendar file names: the web engine's own, else as the file describes them. */
export function zonesOf(text: string): (name: string) => Zone | undefined {
  const described = new Map<string, Change[]>();
  for (const [component] of text.matchAll(/^BEGIN:VTIMEZONE\s*$.*?^END:VTIMEZONE/gims)) {
    const name = /^TZID[^:\n]*:(.*)$/im.exec(component)?.[1]?.trim();
    if (name) described.set(name, changesIn(component));
  }
  const found = new Map<string, Zone | undefined>();
  return name => {
    if (!found.has(name)) {
      const changes = described.get(name);
      found.set(name, knownZone(name) ?? (changes?.length ? describedZone(changes) : undefined));
    }
    return found.get(name);
  };
}
