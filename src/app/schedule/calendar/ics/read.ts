import { fmtDateAs } from '../../../generators/business/date-format.ts';
import { addDays, dayOf, dayParts, daysBetween, isDay, laterDay, todayIso } from '../../../lib/days.ts';
import { clockMinutes, clockText, MINUTES_PER_DAY } from '../clock.ts';
import { endlessPace, expandRrule, HORIZON } from './recurrence.ts';
import { instantIn, localTime, timeIn, type Zone, zonesOf } from './zones.ts';

export interface IcsEvent {
  start: string;
  /** Not before the start; the last day. */
  end: string;
  /** Times of day, unless it lasts whole days. */
  from?: string;
  to?: string;
  allDay: boolean;
  subject: string;
  location?: string;
}

interface Property {
  /** With the semicolons before each. */
  params: string;
  value: string;
}

/** A VEVENT as it stands in the file: the last of each property, and all dates of those that may come again. */
interface Component {
  properties: Map<string, Property>;
  lists: { name: string; property: Property }[];
  zoneOf: ZoneOf;
}

/** The zone that the parameters of a value name. */
type ZoneOf = (params: string) => Zone | undefined;

const plainText = (text: string): string =>
  text.replace(/\\([nN,;\\])/g, (_, sign: string) => (sign.toLowerCase() === 'n' ? '\n' : sign));

/** Name, parameters, in which quotes may hide colons, and value. */
const LINE = /^([\w-]+)((?:;(?:"[^"]*"|[^":])*)?):(.*)$/s;

function componentsOf(text: string): Component[] {
  const found: Component[] = [];
  const zones = zonesOf(text);
  const zoneOf: ZoneOf = params => {
    const [, quoted, bare] = /;TZID=(?:"([^"]*)"|([^;]*))/i.exec(params) ?? [];
    const name = quoted ?? bare;
    return name ? zones(name) : undefined;
  };
  let current: Component | undefined;
  /** Components within the event, such as alarms. */
  let inner = 0;
  for (const line of text.replace(/\r?\n[ \t]/g, '').split(/\r?\n/)) {
    if (!current) {
      if (/^BEGIN:VEVENT\s*$/i.test(line)) current = { properties: new Map(), lists: [], zoneOf };
    } else if (/^BEGIN:/i.test(line)) inner++;
    else if (/^END:VEVENT\s*$/i.test(line) || (inner === 0 && /^END:/i.test(line))) {
      found.push(current);
      current = undefined;
      inner = 0;
    } else if (/^END:/i.test(line)) inner--;
    else if (inner === 0) {
      const [, name, params = '', value = ''] = LINE.exec(line) ?? [];
      if (!name) continue;
      const property = { params, value };
      const key = name.toUpperCase();
      if (key === 'EXDATE' || key === 'RDATE') current.lists.push({ name: key, property });
      else current.properties.set(key, property);
    }
  }
  return found;
}

/** Of any unit of a duration: days beyond the calendar have no name. */
const LONGEST = 100_000;

interface Moment {
  day: string;
  /** Missing for a date alone. */
  time?: string;
}

/** The parts of a date with or without a time. */
const DATE = /^(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(\d\d)?(Z)?)?$/i;

/** The day that a file writes, wherever it is that day. */
function writtenDay(value: string): string | undefined {
  const day = DATE.exec(value.trim())?.slice(1, 4).join('-');
  return isDay(day) ? day : undefined;
}

const UTC: Zone = () => 0;

/** What a value means here, on its own day or so many days after it. */
function momentOf(value: string, params: string, zoneOf: ZoneOf, later = 0): Moment | undefined {
  const named = writtenDay(value);
  if (!named) return undefined;
  const [hours, minutes, , zulu] = DATE.exec(value.trim())!.slice(4);
  const day = later === 0 ? named : addDays(named, later);
  if (hours === undefined || /;VALUE=DATE(?!-)/i.test(params)) return { day };
  if (+hours > 23 || +minutes! > 59) return undefined;
  const written = { day, time: `${hours}:${minutes}` };
  const zone = zulu ? UTC : zoneOf(params);
  return zone ? localTime(instantIn(zone, written)) : written;
}

const rawText = ({ properties }: Component, name: string): string => properties.get(name)?.value ?? '';

const momentIn = ({ properties, zoneOf }: Component, name: string, later?: number): Moment | undefined => {
  const { value = '', params = '' } = properties.get(name) ?? {};
  return momentOf(value, params, zoneOf, later);
};

/** The moment that is so long after another, by the clock on the wall: `P1D`, `PT1H30M`, `P2W`. */
function momentAfter({ day, time }: Moment, duration = ''): Moment | undefined {
  const given = /^\s*\+?P(?:(\d+)W)?(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:\d+S)?)?\s*$/i.exec(duration);
  if (!given) return undefined;
  const [weeks, days, hours, minutes] = [1, 2, 3, 4].map(part => Math.min(+(given[part] ?? 0), LONGEST));
  const clock = clockMinutes(time ?? '') + hours! * 60 + minutes!;
  const until = addDays(day, weeks! * 7 + days! + Math.floor(clock / MINUTES_PER_DAY));
  return { day: until, ...(time !== undefined && { time: clockText(clock % MINUTES_PER_DAY) }) };
}

const daysIn = ({ lists, zoneOf }: Component, wanted: string): string[] =>
  lists.flatMap(({ name, property: { value, params } }) =>
    name === wanted ? value.split(',').flatMap(part => momentOf(part, params, zoneOf)?.day ?? []) : [],
  );

type Times = Pick<IcsEvent, 'start' | 'end' | 'from' | 'to' | 'allDay'>;

/** When an event happens, or happens again so many days later by the file's own clock. */
function timesOf(component: Component, later?: number): Times | undefined {
  const start = momentIn(component, 'DTSTART', later);
  if (!start) return undefined;
  const until = momentIn(component, 'DTEND', later) ?? momentAfter(start, rawText(component, 'DURATION')) ?? start;
  // The end is the first moment that is over.
  const isOver = until.day > start.day && (start.time === undefined || until.time === '00:00');
  return {
    start: start.day,
    end: laterDay(start.day, isOver ? addDays(until.day, -1) : until.day),
    ...(start.time !== undefined && { from: start.time }),
    ...(until.time !== undefined && { to: until.time }),
    allDay: start.time === undefined,
  };
}

function eventOf(component: Component): IcsEvent | undefined {
  const times = timesOf(component);
  const text = (name: string) => plainText(rawText(component, name)).trim();
  const location = text('LOCATION');
  return times && { ...times, subject: text('SUMMARY') || 'Event', ...(location && { location }) };
}

/** The rule of a series with its last day as it is called where the series happens: files give that in UTC. */
function ruleOf(component: Component, { allDay }: IcsEvent): string | undefined {
  const rule = component.properties.get('RRULE')?.value;
  const zone = component.zoneOf(component.properties.get('DTSTART')?.params ?? '');
  if (allDay || /Z\s*$/i.test(rawText(component, 'DTSTART'))) return rule;
  return rule?.replace(/(UNTIL\s*=\s*)(\d{8}T\d+Z)/i, (all, name: string, until: string) => {
    const [, hours, minutes] = /T(\d\d)(\d\d)/i.exec(until) ?? [];
    const day = writtenDay(until);
    if (!day || minutes === undefined) return all;
    const instant = instantIn(UTC, { day, time: `${hours}:${minutes}` });
    const last = zone ? timeIn(zone, instant) : localTime(instant);
    return name + last.day.replaceAll('-', '');
  });
}

const isCancelled = ({ properties }: Component) => /^\s*CANCELLED\s*$/i.test(properties.get('STATUS')?.value ?? '');

/** So many days of series without an end are followed in all. */
const MOST_ENDLESS = 10_000;
const SHORTEST_REACH = 31;

/** For how many days from today rules without an end are followed. */
function reachOf(components: readonly Component[]): number {
  let perDay = 0;
  for (const { properties } of components) {
    const pace = endlessPace(properties.get('RRULE')?.value ?? '');
    if (pace) perDay += 1 / pace;
  }
  return Math.min(HORIZON, Math.max(SHORTEST_REACH, Math.floor(MOST_ENDLESS / perDay)));
}

/**
 * The events of an iCalendar file, one for each day on which they happen; rules without an end are followed for two years
 * from today, for a shorter time when there are very many. Single events of a series that were moved or cancelled don't
 * show at their old time. `notes` gets what the user should know.
 */
export function parseIcs(text: string, notes: string[] = []): IcsEvent[] {
  const components = componentsOf(text);
  const replaced = new Map<string, Set<string>>();
  const idOf = ({ properties }: Component) => properties.get('UID')?.value.trim() ?? '';
  for (const component of components) {
    const was = momentIn(component, 'RECURRENCE-ID');
    const id = idOf(component);
    if (was && id) replaced.set(id, (replaced.get(id) ?? new Set()).add(was.day));
  }
  const today = todayIso();
  const reach = reachOf(components);
  const horizon = addDays(today, reach);
  const since = reach < HORIZON ? today : undefined;
  if (since)
    notes.push(
      `There are very many series without an end: they are shown from today to ${fmtDateAs(horizon, 'mmmdy')}.`,
    );
  return components.flatMap(component => {
    const event = isCancelled(component) ? undefined : eventOf(component);
    if (!event) return [];
    const isSingle = component.properties.has('RECURRENCE-ID');
    const rule = isSingle ? undefined : ruleOf(component, event);
    const left = new Set([...daysIn(component, 'EXDATE'), ...((!isSingle && replaced.get(idOf(component))) || [])]);
    // A rule counts in the days of the file: in UTC they aren't everywhere those of the local calendar.
    const first = writtenDay(rawText(component, 'DTSTART'))!;
    // Of birthdays and the like nobody wants the years that are over.
    const isYearly = (endlessPace(rule ?? '') ?? 0) >= 365;
    const from = isYearly ? laterDay(since ?? '', dayOf(dayParts(today).year, 0)) : since;
    const regular = rule === undefined ? [first] : expandRrule(first, rule, laterDay(horizon, first), from);
    const distances = regular.map(day => daysBetween(first, day));
    distances.push(...daysIn(component, 'RDATE').map(day => daysBetween(event.start, day)));
    return [...new Set(distances)]
      .sort((a, b) => a - b)
      .map(later => ({ ...event, ...timesOf(component, later) }))
      .filter(({ start }) => !left.has(start));
  });
}
