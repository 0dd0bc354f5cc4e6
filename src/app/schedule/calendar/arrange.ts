import type { Rect, Shape } from '../../core/types/index.ts';
import { dayViewLayout, monthLayout, weekLayout } from '../../generators/business/calendar-layout.ts';
import { measuredWidth } from '../../generators/text-width.ts';
import { addDays, daysBetween } from '../../lib/days.ts';
import { clockMinutes } from './clock.ts';
import { type Appointment, appointmentLabel, type CalendarEvent, calendarOf, calKind } from './record.ts';

const GAP = 0.02;
/** Between an entry and the lines of its cell. */
const SIDE = 0.03;
/** What the number of a day takes at the top of its cell. */
const NUMBER_H = 0.24;
const SHORTEST = 15;
/** Points of the usual letters of an entry, and lines that one takes at most. */
const TEXT_SIZE = 7;
const MOST_LINES = 3;

/** The part of an event that stands in one row of a calendar; columns from 0. */
export interface EventBar {
  row: number;
  from: number;
  to: number;
  /** Its first day. */
  date: string;
}

/** The days that a calendar shows, from the first on; `lead` cells are empty before that. */
interface Span {
  first: string;
  count: number;
  lead?: number;
}

function spanOf(calendar: Shape): Span {
  const { w, h } = calendar;
  const cal = calendarOf(calendar);
  const kind = calKind(calendar);
  if (kind === 'month') {
    const { first, days, lead } = monthLayout(cal, w, h);
    return { first, count: days, lead };
  }
  if (kind === 'day') return { first: dayViewLayout(cal, w, h).date, count: 1 };
  const { start, n } = weekLayout(cal, w, h);
  return { first: start, count: n };
}

/** The rows of a calendar that an event covers. */
export function eventBars(
  calendar: Shape,
  { start, end }: Pick<CalendarEvent, 'start' | 'end'>,
  { first, count, lead }: Span = spanOf(calendar),
): EventBar[] {
  const from = Math.max(0, daysBetween(first, start));
  const to = Math.min(count - 1, daysBetween(first, end));
  if (!(from <= to)) return [];
  if (lead === undefined) return [{ row: 0, from, to, date: addDays(first, from) }];
  const bars: EventBar[] = [];
  for (let day = from; day <= to; ) {
    const row = Math.floor((lead + day) / 7);
    const last = Math.min(to, row * 7 + 6 - lead);
    bars.push({ row, from: (lead + day) % 7, to: (lead + last) % 7, date: addDays(first, day) });
    day = last + 1;
  }
  return bars;
}

export interface Entries {
  /** `size` is that of their letters, in points. */
  appointments: readonly (Appointment & { id: string; size?: number })[];
  events: readonly (CalendarEvent & { id: string })[];
}

/** A place in the box of a calendar. */
export interface EntryPlace extends Rect {
  /** There is room for more than one line. */
  wraps?: boolean;
}

export interface Arrangement {
  /** Places in the calendar's box: one for an appointment, one for each row of an event; nothing for what isn't shown. */
  places: Map<string, (EntryPlace | undefined)[]>;
  /** How many entries there is no room for, by day. */
  full: Map<string, number>;
}

const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

const inOrder = (entries: Entries) => ({
  appointments: [...entries.appointments].sort(
    (a, b) => byText(a.date, b.date) || clockMinutes(a.from) - clockMinutes(b.from),
  ),
  events: [...entries.events].sort((a, b) => byText(a.start, b.start) || byText(b.end, a.end)),
});

/** Gives each bar the first lane of its row that is free on its days; gives the number of lanes by row. */
function inLanes(bars: readonly EventBar[]): { laneOf: Map<EventBar, number>; lanes: number[] } {
  const laneOf = new Map<EventBar, number>();
  const rows: EventBar[][][] = [];
  for (const bar of bars) {
    rows[bar.row] ??= [];
    const lanes = rows[bar.row]!;
    const isFree = (lane: EventBar[]) => lane.every(other => other.to < bar.from || other.from > bar.to);
    const free = lanes.findIndex(isFree);
    const lane = free < 0 ? lanes.push([]) - 1 : free;
    lanes[lane]!.push(bar);
    laneOf.set(bar, lane);
  }
  return { laneOf, lanes: Array.from(rows, lanes => lanes?.length ?? 0) };
}

/** Where the entries of a day, week or month calendar stand in it. */
export function arrange(calendar: Shape, entries: Entries): Arrangement {
  const { appointments, events } = inOrder(entries);
  const span = spanOf(calendar);
  const barsOf = new Map(events.map(event => [event.id, eventBars(calendar, event, span)]));
  const { laneOf, lanes } = inLanes([...barsOf.values()].flat());
  const isDay = calKind(calendar) === 'day';
  const grid = isDay ? undefined : gridOf(calendar);
  const places: Arrangement['places'] = new Map();
  const full = new Map<string, number>();
  const leaveOut = (date: string) => void full.set(date, (full.get(date) ?? 0) + 1);

  for (const [id, bars] of barsOf) {
    const rects = bars.map(bar => {
      const lane = laneOf.get(bar)!;
      if (!grid) return inBand(calendar, lane, lanes[0]!);
      const place = grid.place(bar.row, bar.from, bar.to, lane);
      if (!place) for (let col = bar.from; col <= bar.to; col++) leaveOut(addDays(bar.date, col - bar.from));
      return place;
    });
    places.set(id, rects);
  }
  if (!grid) {
    for (const [id, rect] of inHours(calendar, appointments)) places.set(id, [rect]);
    return { places, full };
  }
  const byDay = new Map<string, (typeof appointments)[number][]>();
  for (const one of appointments) byDay.set(one.date, [...(byDay.get(one.date) ?? []), one]);
  for (const [date, entries] of byDay) {
    const [cell] = eventBars(calendar, { start: date, end: date }, span);
    if (!cell) continue;
    let lane = lanes[cell.row] ?? 0;
    // Long subjects go on below as far as the day has room beside one line for each.
    let spare = grid.most - lane - entries.length;
    for (const entry of entries) {
      const { id } = entry;
      const whole = grid.linesFor(appointmentLabel(entry), entry.size);
      const lines = whole - 1 <= spare ? whole : 1;
      spare -= lines - 1;
      const place = grid.place(cell.row, cell.from, cell.to, lane, lines);
      lane += lines;
      if (place) places.set(id, [lines > 1 ? { ...place, wraps: true } : place]);
      else leaveOut(date);
    }
  }
  return { places, full };
}

/** Places in the cells of a month or week; a month has none for what would reach into the next row. */
function gridOf(calendar: Shape) {
  const { w, h } = calendar;
  const cal = calendarOf(calendar);
  const isMonth = calKind(calendar) === 'month';
  const { cw, top } = isMonth ? monthLayout(cal, w, h) : weekLayout(cal, w, h);
  const rowH = isMonth ? monthLayout(cal, w, h).rh : h;
  const barH = Math.min(0.2, Math.max(0.12, 0.16 * rowH));
  const start = isMonth ? NUMBER_H : 0.05;
  return {
    /** How many lines a day has room for. */
    most: Math.floor((rowH - (isMonth ? 0 : top) - start + GAP + 0.001) / (barH + GAP)),
    linesFor: (text: string, size = TEXT_SIZE) =>
      Math.min(MOST_LINES, Math.max(1, Math.ceil((1.1 * measuredWidth(text, size)) / (cw - 2 * SIDE - 0.08)))),
    place(row: number, from: number, to: number, lane: number, lines = 1): Rect | undefined {
      const y = start + lane * (barH + GAP);
      const height = lines * (barH + GAP) - GAP;
      if (isMonth && y + height > rowH + 0.001) return undefined;
      return {
        x: from * cw + SIDE,
        y: top + (isMonth ? row * rowH : 0) + y,
        w: (to - from + 1) * cw - 2 * SIDE,
        h: height,
      };
    },
  };
}

/** The place of an event beside others in the band of a day calendar. */
function inBand(calendar: Shape, lane: number, lanes: number): Rect {
  const { w, h } = calendar;
  const { titleH, bandH, timeW } = dayViewLayout(calendarOf(calendar), w, h);
  const each = (w - timeW - 2 * SIDE) / lanes;
  return { x: timeW + SIDE + lane * each, y: titleH + GAP, w: each - GAP, h: Math.max(0.1, bandH - 2 * GAP) };
}

interface Column {
  at: number;
  /** How many share the width. */
  of: number;
}

const endOf = ({ from, to }: Appointment): number => Math.max(clockMinutes(from) + SHORTEST, clockMinutes(to));

/** The columns of a day's sorted appointments: those that overlap, directly or through others, share the width. */
function inColumns(shown: Entries['appointments']): Column[] {
  /** When each column of those that overlap is free again. */
  let free: number[] = [];
  let together: Column[] = [];
  return shown.map(appointment => {
    const start = clockMinutes(appointment.from);
    if (free.every(end => end <= start)) [free, together] = [[], []];
    const found = free.findIndex(end => end <= start);
    const column = { at: found < 0 ? free.length : found, of: 0 };
    free[column.at] = endOf(appointment);
    together.push(column);
    for (const each of together) each.of = free.length;
    return column;
  });
}

/** The places of sorted appointments among the hours of a day, side by side where they overlap. */
function* inHours(calendar: Shape, appointments: Entries['appointments']): Iterable<[id: string, place: Rect]> {
  const { w, h } = calendar;
  const { date, from: first, timeW, top, hourH } = dayViewLayout(calendarOf(calendar), w, h);
  const shown = appointments.filter(appointment => appointment.date === date);
  const columns = inColumns(shown);
  const at = (minute: number) => top + ((minute - first * 60) / 60) * hourH;
  for (const [i, appointment] of shown.entries()) {
    const column = columns[i]!;
    const each = (w - timeW - 2 * SIDE) / column.of;
    const y = Math.max(top, at(clockMinutes(appointment.from)));
    const bottom = Math.min(h, at(endOf(appointment)));
    yield [
      appointment.id,
      { x: timeW + SIDE + column.at * each, y: y + 0.01, w: each - GAP, h: Math.max(0.12, bottom - y - 0.02) },
    ];
  }
}
