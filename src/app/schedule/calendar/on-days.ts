import { applyChange } from '../../core/cells/cell.ts';
import { isEqual } from '../../core/equal.ts';
import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { addReference } from '../../core/registries/references.ts';
import { companionRules } from '../../core/registries/rules.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { weekLayout } from '../../generators/business/calendar-layout.ts';
import { daysBetween } from '../../lib/days.ts';
import { PageWork } from '../page-work.ts';
import { boxWithin, placeIn } from '../place-in.ts';
import { calendarPointDate, monthCell } from './grid.ts';
import { calendarOf, calendarParts, calKind, isEntry, takesEntries } from './record.ts';

/** Where something stands in the cell of a day: its middle, in shares of the cell. */
interface OnDay {
  date: string;
  x: number;
  y: number;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Of a symbol: the day of a calendar that it was put on, while that calendar shows other days. */
    onDay?: OnDay & { cal: string };
  }
}

addReference({ at: 'sol.onDay.cal', stays: true });

/** What is so much larger than a day is about several. */
const LARGEST = 1.2;

/** The cell of a day in the box of a month or week. */
function cellOf(calendar: Shape, date: string): Rect | null {
  const { w, h } = calendar;
  const cal = calendarOf(calendar);
  if (calKind(calendar) === 'month') return monthCell(cal, w, h, date);
  const { start, n, cw, top } = weekLayout(cal, w, h);
  const column = daysBetween(start, date);
  return column >= 0 && column < n ? { x: column * cw, y: top, w: cw, h: h - top } : null;
}

const hasCells = (shape: Shape | undefined): shape is Shape => calKind(shape) === 'month' || calKind(shape) === 'week';

/** The symbols and notes that stand on single days of a calendar, in front of it, by their ids. */
function onDays(page: Page, calendar: Shape): Map<string, OnDay> {
  const found = new Map<string, OnDay>();
  const order = calendar.parent === undefined ? page.root : (page.shapes[calendar.parent]?.children ?? []);
  for (const id of order.slice(order.indexOf(calendar.id) + 1)) {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line' || shape.kind === 'guide' || shape.hidden) continue;
    if (isEntry(shape) || calKind(shape) || shape.cont) continue;
    const box = boxWithin(page, calendar, shape);
    const middle = centerOf(box);
    if (!pointInRect({ x: 0, y: 0, w: calendar.w, h: calendar.h }, middle)) continue;
    const day = calendarPointDate(calendarOf(calendar), calKind(calendar)!, calendar.w, calendar.h, middle);
    const cell = day && cellOf(calendar, day.date);
    if (!cell || box.w > LARGEST * cell.w || box.h > LARGEST * cell.h || !pointInRect(cell, middle)) continue;
    found.set(id, { date: day.date, x: (middle.x - cell.x) / cell.w, y: (middle.y - cell.y) / cell.h });
  }
  return found;
}

/** Brings what stands on days of a calendar that has changed to these days again; what has none there waits for it, hidden. */
class OnTheirDays extends PageWork {
  follow(before: Page, calendar: Shape): void {
    const waiting = Object.values(this.page.shapes).flatMap(({ id, sol }): [string, OnDay][] =>
      sol?.onDay?.cal === calendar.id ? [[id, sol.onDay]] : [],
    );
    for (const [id, place] of [...onDays(before, before.shapes[calendar.id]!), ...waiting]) {
      const shape = this.get(id);
      // Whoever moves a symbol in the same edit means another place.
      if (!shape || (!waiting.some(([other]) => other === id) && this.changed.has(id))) continue;
      const cell = cellOf(calendar, place.date);
      if (!cell) {
        const own = this.edit(id);
        own.hidden = true;
        own.sol = { ...own.sol, onDay: { ...place, cal: calendar.id } };
        continue;
      }
      const { w, h } = shape;
      const box = { x: cell.x + place.x * cell.w - w / 2, y: cell.y + place.y * cell.h - h / 2, w, h };
      const { angle, flipX, flipY } = shape;
      // Only its place is the calendar's.
      if (placeIn(this.page, calendar, shape, box, () => this.edit(id)))
        applyChange(this.edit(id), { angle, flipX, flipY });
      if (shape.sol?.onDay) this.show(id);
    }
    this.keepEqual(before);
  }

  show(id: string): void {
    const own = this.edit(id);
    delete own.hidden;
    delete own.sol!.onDay;
  }
}

const layoutFields = ({ w, h, sol, geom }: Shape) => [w, h, sol?.cal, geom];

recalcHooks.add(({ before, page, changed, base }) => {
  if (!before) return;
  const calendars = calendarParts(before).filter(id => hasCells(before.shapes[id]));
  const others = calendars.filter(
    id =>
      changed.has(id) &&
      hasCells(base.shapes[id]) &&
      !isEqual(layoutFields(before.shapes[id]!), layoutFields(base.shapes[id]!)),
  );
  const gone = calendars.filter(id => !base.shapes[id]);
  if (others.length === 0 && gone.length === 0) return;
  const work = new OnTheirDays(page, changed);
  for (const id of others) work.follow(before, work.get(id)!);
  for (const { id, sol } of Object.values(base.shapes)) if (sol?.onDay && gone.includes(sol.onDay.cal)) work.show(id);
});

companionRules.push((page, shape) =>
  takesEntries(shape) && hasCells(shape) ? [...onDays(plain(page), shape).keys()] : [],
);
