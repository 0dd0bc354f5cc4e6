import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { uniqueShapeName } from '../../core/model/shape-name.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { dayViewLayout } from '../../generators/business/calendar-layout.ts';
import { PageWork } from '../page-work.ts';
import { placeIn } from '../place-in.ts';
import { type Arrangement, arrange, type Entries } from './arrange.ts';
import { clockMinutes } from './clock.ts';
import {
  calendarIdOf,
  calendarOf,
  calKind,
  ENTRY_BEHAVIOR,
  isAppointment,
  isContinuation,
  isEvent,
  takesEntries,
} from './record.ts';

/** What the further rows of an event look like: as the first. */
const LOOK = ['style', 'quick', 'text'] as const;

const CORNER: Rect = { x: 0, y: 0, w: 0.5, h: 0.12 };

/** Calendars of a draft page whose entries are laid out. */
export class CalendarWork extends PageWork {
  /** The calendars and entries among others. */
  protected readonly parts: Set<string>;

  constructor(
    private readonly doc: Doc,
    draft: Page,
    changed?: Set<string>,
    parts?: Iterable<string>,
  ) {
    super(draft, changed);
    this.parts = new Set(parts ?? Object.keys(this.page.shapes));
  }

  /** The appointments and events of a calendar. */
  protected entriesOf(calendar: string): Entries {
    const shapes = [...this.parts].flatMap(id => {
      const shape = this.get(id);
      return shape && calendarIdOf(shape) === calendar ? shape : [];
    });
    return {
      appointments: shapes
        .filter(isAppointment)
        .map(({ id, sol, style }) => ({ ...sol.appt, id, size: style?.char?.size })),
      events: shapes.filter(isEvent).map(({ id, sol }) => ({ ...sol.evt, id })),
    };
  }

  /** Puts the entries of a calendar where they belong; gives how many there is no room for, by day. */
  layout(id: string): Arrangement['full'] {
    if (!takesEntries(this.get(id))) return new Map();
    const entries = this.entriesOf(id);
    this.growHours(id, entries);
    const calendar = this.get(id)!;
    const { places, full } = arrange(calendar, entries);
    for (const { id } of entries.appointments) {
      const place = places.get(id)?.[0];
      this.put(calendar, id, place);
      const oneLine = place?.wraps ? undefined : ENTRY_BEHAVIOR.oneLine;
      const { beh = {} } = this.get(id)!;
      if (beh.oneLine !== oneLine) this.edit(id).beh = withFields(beh, { oneLine });
    }
    const rows = this.continuations();
    for (const { id } of entries.events) this.layoutEvent(calendar, id, places.get(id)!, rows.get(id));
    const unseen = full.size > 0 ? Object.fromEntries(full) : undefined;
    if (unseen && !isEqual(calendar.sol!.unseen, unseen)) this.edit(id).sol!.unseen = unseen;
    else if (!unseen && calendar.sol!.unseen) delete this.edit(id).sol!.unseen;
    return full;
  }

  /** Lets a day calendar show the hours of all its appointments. */
  private growHours(id: string, { appointments }: Entries): void {
    const calendar = this.get(id)!;
    if (calKind(calendar) !== 'day') return;
    const cal = calendarOf(calendar);
    const { date, from, to } = dayViewLayout(cal, calendar.w, calendar.h);
    const shown = appointments.filter(appointment => appointment.date === date);
    const hourFrom = Math.min(from, ...shown.map(({ from }) => Math.floor(clockMinutes(from) / 60)));
    const hourTo = Math.max(to, ...shown.map(({ to }) => Math.ceil(clockMinutes(to) / 60)));
    if (hourFrom < from || hourTo > to) this.edit(id).sol!.cal = { ...cal, hourFrom, hourTo };
  }

  /** The shapes that show events in further rows, by event and row. */
  private continuations(): Map<string, Map<number, Shape>> {
    const found = new Map<string, Map<number, Shape>>();
    for (const id of this.parts) {
      const shape = this.get(id);
      if (!isContinuation(shape)) continue;
      const { evtOf, seg = 1 } = shape.sol;
      found.set(evtOf, (found.get(evtOf) ?? new Map()).set(seg, shape));
    }
    return found;
  }

  private layoutEvent(
    calendar: Shape,
    id: string,
    bars: readonly (Rect | undefined)[],
    rows: Map<number, Shape> = new Map(),
  ): void {
    this.put(calendar, id, bars[0]);
    const event = this.get(id)!;
    for (let row = 1; row < bars.length; row++) {
      const shape = rows.get(row) ?? this.continued(event, row);
      rows.delete(row);
      for (const key of LOOK) {
        if (!isEqual(shape[key], event[key])) Object.assign(this.edit(shape.id), { [key]: deepCopy(event[key]) });
      }
      this.put(calendar, shape.id, bars[row]);
    }
    this.remove([...rows.values()].map(shape => shape.id));
  }

  private continued(event: Shape, seg: number): Shape {
    const { data: _data, comments: _comments, hidden: _hidden, ...rest } = event;
    const id = nextShapeId(this.doc);
    const shape = {
      ...deepCopy(rest),
      id,
      name: uniqueShapeName(this.page, event.name, id),
      sol: { evtOf: event.id, seg },
    };
    this.add(shape, event.id);
    this.parts.add(id);
    return shape;
  }

  /** Shows a shape at a place in a calendar; without one it is hidden in its corner, where no page grows for it. */
  private put(calendar: Shape, id: string, place: Rect | undefined): void {
    const { hidden = false } = this.get(id)!;
    if (hidden && place) delete this.edit(id).hidden;
    else if (!hidden && !place) this.edit(id).hidden = true;
    const { x, y, w, h } = place ?? CORNER;
    const box = { x, y, w: Math.max(0.05, w), h: Math.max(0.05, h) };
    placeIn(this.page, calendar, this.get(id)!, box, () => this.edit(id));
  }
}

/** Puts the entries of a calendar of a draft page where they belong; `changed` gets the ids of what that changes. */
export function layoutCalendar(doc: Doc, page: Page, id: string, changed?: Set<string>): Arrangement['full'] {
  return new CalendarWork(doc, page, changed).layout(id);
}
