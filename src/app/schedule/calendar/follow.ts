import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { companionRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { addDays, daysBetween, earlierDay } from '../../lib/days.ts';
import { goneAmong } from '../gone.ts';
import { boxWithin, isAtRest, isSame } from '../place-in.ts';
import { arrange, eventBars } from './arrange.ts';
import { clockMinutes, clockText, MINUTES_PER_DAY, splitTime } from './clock.ts';
import { movedTo, setAppointment, setEvent } from './entry.ts';
import { calendarAt, calendarPointDate, dayWidth, minuteAt, placeInCalendar } from './grid.ts';
import { CalendarWork } from './layout.ts';
import { leftOutNote, outsideNote } from './left-out.ts';
import {
  calendarIdOf,
  calendarOf,
  calendarParts,
  calKind,
  entryOf,
  isAppointment,
  isContinuation,
  isEntry,
  takesEntries,
} from './record.ts';

const SHORTEST = 15;

/** The point of an entry that says on which day it lies, in its own box: in the middle of its first day. */
function gripOf(shape: Shape, calendar: Shape): Point {
  return { x: Math.min(shape.w, dayWidth(calendar)) / 2, y: isAppointment(shape) ? 0.02 : shape.h / 2 };
}

const MOMENT = /^(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d))?$/;

type Written = Record<string, string | undefined>;

/** The fields of shape data that an edit gave other values, by key; nothing when it gave none, or changed the entry itself. */
function writtenData({ data = [], sol }: Shape, was: Shape): Written | undefined {
  if (data === was.data || !isEqual(sol, was.sol)) return undefined;
  const old = new Map(was.data?.map(({ key, value }) => [key, value]));
  const fields = data.filter(({ key, value }) => old.has(key) && old.get(key) !== value);
  return fields.length > 0 ? Object.fromEntries(fields.map(({ key, value }) => [key, value])) : undefined;
}

/** Brings entries to their days after an edit, or their days to where the edit has put them. */
class Follow extends CalendarWork {
  /** To lay out. */
  private readonly calendars = new Set<string>();
  /** Those that show something else now, or stand elsewhere. */
  private readonly others = new Set<string>();
  /** Entries that have their days. */
  private readonly settled = new Set<string>();
  /** First and last days of what was put somewhere. */
  private readonly filled: [from: string, to: string][] = [];

  constructor(
    doc: Doc,
    private readonly before: Page,
    draft: Page,
    changed: Set<string>,
    private readonly base: Page,
    private readonly isGoingOn: boolean,
  ) {
    super(doc, draft, changed, [...calendarParts(before), ...changed]);
  }

  run(gone: readonly string[]): void {
    const edited = [...this.parts].filter(id => this.changed.has(id));
    for (const id of edited) {
      if (!takesEntries(this.get(id)) || this.isSteady(id)) continue;
      this.calendars.add(id);
      this.others.add(id);
    }
    for (const id of gone) this.followDeleted(id);
    const rows = edited.filter(id => isContinuation(this.get(id)));
    for (const id of edited) if (isEntry(this.get(id)) && !rows.includes(id)) this.followEntry(id);
    for (const id of rows) this.followEntry(id);

    const full = new Map<string, number>();
    for (const id of this.calendars) {
      for (const [day, count] of this.layout(id)) {
        if (this.filled.some(([from, to]) => from <= day && day <= to)) full.set(day, count);
      }
    }
    this.keepEqual(this.before);
    const note = this.isGoingOn ? undefined : (outsideNote(this.outside()) ?? leftOutNote(full));
    if (note) setTimeout(() => store.showToast(note));
  }

  /** Entries whose days their calendar doesn't show, since they were given these, or it has other ones now. */
  private outside(): { subject?: string; day: string }[] {
    const left = [...this.parts].filter(
      id => this.others.has(calendarIdOf(this.get(id)) ?? '') && isEntry(this.get(id)),
    );
    return [...new Set([...this.settled, ...left])].flatMap(id => {
      const { sol } = this.get(id)!;
      const calendar = this.get(sol!.appt?.cal ?? sol!.evt?.cal);
      const isSeen = this.before.shapes[id]?.hidden !== true && left.includes(id);
      if (!calendar || isContinuation(this.get(id)) || (!isSeen && isEqual(this.before.shapes[id]?.sol, sol)))
        return [];
      const { start, end, subject } = sol!.evt ?? { ...sol!.appt!, start: sol!.appt!.date, end: sol!.appt!.date };
      return eventBars(calendar, { start, end }).length > 0 ? [] : { subject, day: start };
    });
  }

  private isSteady(id: string): boolean {
    const [was, now] = [this.before.shapes[id], this.get(id)!];
    return isEqual(was?.sol?.cal, now.sol!.cal) && isEqual(was?.geom, now.geom) && isAtRest(this.before, this.page, id);
  }

  /** What still shows an event in further rows; it may not name it any more. */
  private rowsOf(event: string): string[] {
    return calendarParts(this.before).filter(id => this.before.shapes[id]!.sol?.evtOf === event && this.get(id));
  }

  private followDeleted(id: string): void {
    const was = this.before.shapes[id]!;
    if (calKind(was)) {
      // Nobody would find its hidden entries again.
      const isLost = (part: string) => calendarIdOf(this.before.shapes[part]) === id && this.get(part)?.hidden;
      const lost = [...this.parts].filter(isLost);
      this.remove(lost.flatMap(entry => [entry, ...this.rowsOf(entry)]));
      return;
    }
    const entry = entryOf(this.before, was);
    const calendar = calendarIdOf(entry);
    if (!entry || !calendar) return;
    const isUntouched = [entry.id, calendar].every(other => this.before.shapes[other] === this.base.shapes[other]);
    // Rows that an event has no more are gone as well.
    if (isContinuation(was) && !isUntouched) return;
    this.remove([entry.id, ...this.rowsOf(entry.id)].filter(other => this.get(other)));
    this.calendars.add(calendar);
  }

  private followEntry(id: string): void {
    const shape = this.get(id);
    const was = this.before.shapes[id];
    const shown = shape && entryOf(this.page, shape);
    if (!shape || !shown || this.settled.has(shown.id)) return;
    const row = shape.sol?.seg ?? 0;
    const entry = !was && this.isSecond(shape) ? this.asEvent(id, shown) : shown;
    const calendar = this.get(calendarIdOf(entry));
    if (!calendar || !takesEntries(calendar)) {
      const isMoved = !was || (isSame(was.w, shape.w) && !isAtRest(this.before, this.page, id));
      if (isMoved && !shape.hidden && !this.isGoingOn) this.move(entry, this.get(id)!, row);
      return;
    }
    this.calendars.add(calendar.id);
    if (this.others.has(calendar.id)) return;
    if (was) {
      const written = writtenData(shape, was);
      this.takeOverLook(entry, shape, was);
      if (shape.id === entry.id && written) this.takeOverData(entry.id, written);
    }
    const old = this.before.shapes[entry.id]?.sol;
    const isGiven = old && !(isEqual(old.appt, entry.sol!.appt) && isEqual(old.evt, entry.sol!.evt));
    if (isGiven || shape.hidden) this.fill(entry.id);
    else if (!was) {
      const place = arrange(calendar, this.entriesOf(calendar.id)).places.get(entry.id)?.[row];
      const { x, y } = boxWithin(this.page, calendar, shape);
      if (!place || !isSame(x, place.x) || !isSame(y, place.y)) this.move(entry, this.get(id)!, row, calendar);
    } else if (!isAtRest(this.before, this.page, id)) {
      if (isSame(was.w, shape.w) && isSame(was.h, shape.h)) this.move(entry, shape, row, calendar, was);
      else this.stretch(entry, shape, row, calendar, was);
    }
  }

  /** Whether another shape shows the same row of an event. */
  private isSecond({ id, sol }: Shape): boolean {
    if (sol?.evtOf === undefined) return false;
    return calendarParts(this.before).some(other => {
      const own = other === id ? undefined : this.get(other)?.sol;
      return own?.evtOf === sol.evtOf && own?.seg === sol.seg;
    });
  }

  /** A copy of one row of an event is an event like it. */
  private asEvent(id: string, event: Shape): Shape {
    const copy = this.edit(id);
    copy.sol = { evt: deepCopy(event.sol!.evt!) };
    if (event.data) copy.data = deepCopy(event.data);
    return copy;
  }

  /** What the user writes on an entry or how it looks then, on whichever of its rows. */
  private takeOverLook(entry: Shape, shape: Shape, was: Shape): void {
    if (shape.id !== entry.id) {
      for (const key of ['style', 'quick', 'text'] as const) {
        if (!isEqual(shape[key], was[key])) Object.assign(this.edit(entry.id), { [key]: deepCopy(shape[key]) });
      }
    }
    const text = plainTextOf(shape);
    if (text === plainTextOf(was)) return;
    const { appt } = entry.sol!;
    if (!appt) {
      setEvent(this.edit(entry.id), { subject: text.trim() });
      return;
    }
    const { time = appt.from, rest } = splitTime(text.trim());
    setAppointment(this.edit(entry.id), { subject: rest, ...(time !== appt.from && movedTo(appt, time)) });
  }

  /** What the user writes into the data of an entry; what can't be read there says again what is so. */
  private takeOverData(id: string, { Subject: subject, Location: place, StartDate, EndDate }: Written): void {
    const { appt, evt } = this.get(id)!.sol!;
    const [start, end] = [StartDate, EndDate].map(text => MOMENT.exec(text ?? ''));
    const change = {
      ...(subject !== undefined && { subject: subject.trim() }),
      ...(place !== undefined && { location: place.trim() || undefined }),
    };
    if (appt) {
      const times = { ...(start?.[2] && movedTo(appt, start[2])), ...(end?.[2] && { to: end[2] }) };
      const day = start ?? end;
      setAppointment(this.edit(id), { ...change, ...(day && { date: day[1]! }), ...times });
    } else {
      const first = start?.[1] ?? (end && earlierDay(end[1]!, evt!.start));
      setEvent(this.edit(id), { ...change, ...(first && { start: first }), ...(end && { end: end[1]! }) });
    }
    this.fill(id);
  }

  /** Notes that an entry was put on its days. */
  private fill(id: string): void {
    const { appt, evt } = this.get(id)!.sol!;
    this.settled.add(id);
    this.filled.push(appt ? [appt.date, appt.date] : [evt!.start, evt!.end]);
  }

  /** Gives an entry the day on which one of its rows lies now; beside every calendar it keeps its own. */
  private move(entry: Shape, shape: Shape, row: number, home?: Shape, was?: Shape): void {
    const grip = gripOf(shape, home ?? shape);
    const point = apply(worldMatrix(this.page, shape), grip);
    const target = calendarAt(this.page, point) ?? home;
    const place = target && placeInCalendar(this.page, target, point);
    if (!target || !place) return;
    const { appt, evt } = entry.sol!;
    const old =
      was && home === target
        ? placeInCalendar(this.before, this.before.shapes[home.id]!, apply(worldMatrix(this.before, was), grip))
        : undefined;
    if (appt) {
      const isOtherTime = place.from !== undefined && place.from !== old?.from;
      if (old?.date === place.date && !isOtherTime) return;
      const times = isOtherTime ? movedTo(appt, place.from!) : {};
      setAppointment(this.edit(entry.id), { cal: target.id, date: place.date, ...times });
    } else {
      const first = (home && eventBars(home, evt!)[row]?.date) ?? evt!.start;
      const by = daysBetween(first, place.date);
      if (by === 0 && home === target) return;
      const days = { start: addDays(evt!.start, by), end: addDays(evt!.end, by) };
      setEvent(this.edit(entry.id), { cal: target.id, ...days });
    }
    this.calendars.add(target.id);
    this.fill(entry.id);
  }

  /** Moves the end of an entry whose side was pulled; any other size is taken back. */
  private stretch(entry: Shape, shape: Shape, row: number, calendar: Shape, was: Shape): void {
    const old = boxWithin(this.before, this.before.shapes[calendar.id]!, was);
    const now = boxWithin(this.page, calendar, shape);
    const isPulled = (near: number, far: number) => !isSame(near, 0) !== !isSame(far, 0);
    const [left, right] = [now.x - old.x, now.x + now.w - old.x - old.w];
    const [top, bottom] = [now.y - old.y, now.y + now.h - old.y - old.h];
    const { appt, evt } = entry.sol!;
    if (appt) {
      if (calKind(calendar) !== 'day' || !isPulled(top, bottom)) return;
      const [from, to] = [appt.from, appt.to].map(clockMinutes) as [number, number];
      const times = isSame(top, 0)
        ? { to: clockText(clamp(minuteAt(calendar, now.y + now.h), from + SHORTEST, MINUTES_PER_DAY - 1)) }
        : { from: clockText(clamp(minuteAt(calendar, now.y), 0, Math.max(0, to - SHORTEST))) };
      setAppointment(this.edit(entry.id), times);
    } else {
      const bar = eventBars(calendar, evt!)[row];
      if (!bar || !isPulled(left, right)) return;
      const { w, h } = calendar;
      const half = dayWidth(calendar) / 2;
      const x = clamp(isSame(left, 0) ? now.x + now.w - half : now.x + half, 0.01, w - 0.01);
      const at = { x, y: old.y + old.h / 2 };
      const day = calendarPointDate(calendarOf(calendar), calKind(calendar)!, w, h, at)?.date;
      const end = addDays(bar.date, bar.to - bar.from);
      if (!day || day === (isSame(left, 0) ? end : bar.date)) return;
      if (isSame(left, 0)) setEvent(this.edit(entry.id), { end: day });
      else setEvent(this.edit(entry.id), { start: earlierDay(day, evt!.end) });
    }
    this.fill(entry.id);
  }
}

// Moved, turned, copied or brought to the front, a calendar takes along what is in it.
companionRules.push((page, shape) => {
  if (!takesEntries(shape)) return [];
  const now = plain(page);
  return Object.keys(now.shapes).filter(id => calendarIdOf(entryOf(now, now.shapes[id])) === shape.id);
});

recalcHooks.add(({ doc, before, page, changed, base, isGoingOn }) => {
  if (!before) return;
  const gone = goneAmong(calendarParts, before, base, changed);
  const isPart = (id: string) => isEntry(base.shapes[id]) || calKind(base.shapes[id]) !== undefined;
  if (gone.length > 0 || [...changed].some(isPart)) new Follow(doc, before, page, changed, base, isGoingOn).run(gone);
});
