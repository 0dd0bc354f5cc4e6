/*
 * Checks that calendar entries and their calendar stay in step: places follow dates, and a drag, a
 * pulled side, typed text or a data value changes the record. `sample` builds a page with a
 * calendar and its entries, `edit` runs a recipe and gives back the resulting page, and `shown`
 * and `days` turn that page into short strings to compare. The document from `sample` stays as it
 * was, so several edits in a test can start from the same state, while `resumed` chains them.
 * `follow.ts` and `on-days.ts` are imported without names, for what loading them sets up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { addPage } from '../../core/pages/page-list.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { rotateShapes } from '../../core/pages/turn.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import type { CalendarRecord } from '../../generators/business/calendar-layout.ts';
import { dayOf } from '../../lib/days.ts';
import { boxWithin } from '../place-in.ts';
import './follow.ts';
import { layoutCalendar } from './layout.ts';
import './on-days.ts';
import { addAppt, addCalendar, addEvt } from './new-shapes.ts';
import type { CalendarKind } from './record.ts';

// Fixes today as March 10, 2027, at noon, and holds back timers until a test advances them, which
// the checks of toasts rely on.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 2, 10, 12) }));
afterEach(() => void vi.useRealTimers());

/**
 * Four values make an appointment: subject, day, start and end time. Three make an event: subject,
 * first day and last day.
 */
type Item = [subject: string, ...when: string[]];

/** March 2027 begins on a Monday; its cells are an inch wide and the weeks 1.04 inches high, below 0.8 inches. */
const MONTH: CalendarRecord = { year: 2027, month: 2 };

/** A calendar of 7 by 6 inches at (0.5, 0.5) with appointments (a day and two times) and events (two days) in March. */
function sample(items: Item[], kind: CalendarKind = 'month', record = MONTH) {
  const doc = drawing({}, { w: 20, h: 10 });
  const page = doc.pages[0]!;
  const cal = addCalendar(doc, page, kind, record, { x: 0.5, y: 0.5, w: 7, h: 6 }).id;
  // Days past 31 run on into the next month, so 34 is April 3 and 40 is April 9. That is how tests
  // get entries which March doesn't show.
  const day = (date = '') => dayOf(2027, 2, +date);
  const ids = items.map(([subject, date, from, to]) =>
    to
      ? addAppt(doc, page, { cal, date: day(date), from: from!, to, subject }).id
      : addEvt(doc, page, { cal, start: day(date), end: day(from), subject }).id,
  );
  // The entries were put straight into the page, so the layout has to run once before their places
  // mean anything.
  layoutCalendar(doc, page, cal);
  return { doc, cal, ids };
}

/** What a calendar shows: each shape with its text, the cell that it begins in and how many it covers. */
function shown(page: Page, cal: string): string[] {
  // Continuation rows of an event carry `evtOf` and are listed as well. The order is that of the
  // shapes on the page, not that of the days.
  return Object.values(page.shapes)
    .filter(({ sol, hidden }) => !hidden && (sol?.appt?.cal === cal || sol?.evt?.cal === cal || sol?.evtOf))
    .map(shape => {
      const { x, y, w } = boxWithin(page, page.shapes[cal]!, shape);
      // Reads as row, column and days covered. March 5, a Friday in the first week, gives 0:5+1
      // with weeks that begin on Sunday.
      return `${plainTextOf(shape)} ${Math.floor((y - 0.8) / 1.04)}:${Math.floor(x)}+${Math.round(w)}`;
    });
}

/**
 * Leaves out the year: an appointment gives "03-05 14:30 15:00" and an event "03-05 03-09".
 */
const days = (page: Page, id: string): string => {
  const { appt, evt } = page.shapes[id]!.sol!;
  return (appt ? [appt.date.slice(5), appt.from, appt.to] : [evt!.start.slice(5), evt!.end.slice(5)]).join(' ');
};

const move =
  (id: string, dx: number, dy: number): Recipe =>
  (_, page) =>
    moveShapes(page, [id], dx, dy);

/**
 * Puts an edited page back into a document, so that the next edit starts from its result.
 */
const resumed = (doc: Doc, page: Page): Doc => ({ ...doc, pages: [page] });

test('appointments stand in their day below the events of the week; events go on in the next row', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '14:30', '15:00'],
    ['Trip', '5', '9'],
    ['Fair', '4', '6'],
    ['Later', '40', '41'],
  ]);
  const page = doc.pages[0]!;
  // The trip from the 5th to the 9th covers Friday and Saturday, then Sunday to Tuesday in the
  // next row. The entry on April 9 is hidden and so isn't listed.
  expect(shown(page, cal)).toEqual(['2:30 PM Call 0:5+1', 'Trip 0:5+2', 'Fair 0:4+3', 'Trip 1:0+3']);
  const y = (id: string) => boxWithin(page, page.shapes[cal]!, page.shapes[id]!).y - 0.8;
  // From top to bottom stand the fair, which starts first, then the trip, and the call below both
  // events.
  expect([2, 1, 0].map(i => y(ids[i]!).toFixed(2))).toEqual(['0.24', '0.43', '0.61']);
});

test('long subjects go on in further lines as far as their day has room, more of them with larger letters', () => {
  const long = 'Inspection of the cooling plant with the insurer';
  const busy = ['8', '9', '10', '11'].map((hour): Item => [long, '6', `${hour.padStart(2, '0')}:00`, '12:00']);
  const { doc, ids } = sample([[long, '5', '08:00', '09:00'], ['Call', '5', '10:00', '11:00'], ...busy]);
  const { shapes } = doc.pages[0]!;
  const heights = ids.map(id => Number(shapes[id]!.h.toFixed(2)));
  // The 5th holds two entries, so the long subject can wrap to 0.54 inches. The 6th holds four,
  // and each of them is kept to one line of 0.17.
  expect(heights).toEqual([0.54, 0.17, 0.17, 0.17, 0.17, 0.17]);
  expect(ids.map(id => shapes[id]!.beh?.oneLine)).toEqual([undefined, ...Array(5).fill('only')]);
  const [first, second] = ids.map(id => shapes[id]!);
  // `y` is the middle of a shape, so half the height leads to its edges. The wrapped entry must
  // not run into the one below.
  expect(second!.y - second!.h / 2).toBeGreaterThan(first!.y + first!.h / 2);

  const two = sample([
    [long, '5', '08:00', '09:00'],
    [long, '5', '10:00', '11:00'],
    ['Call', '6', '08:00', '09:00'],
  ]);
  const heightsIn = ({ shapes }: Page) => two.ids.map(id => Number(shapes[id]!.h.toFixed(2)));
  // With two long subjects on one day the earlier one gets the extra lines, and the later stays at
  // one.
  expect(heightsIn(two.doc.pages[0]!)).toEqual([0.54, 0.17, 0.17]);
  const larger = edit(two.doc, (_, page) => {
    page.shapes[two.ids[2]!]!.style!.char!.size = 12;
  });
  expect(heightsIn(larger)).toEqual([0.54, 0.17, 0.35]);
});

test('what is written into the data of an entry moves and renames it', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '14:30', '15:00'],
    ['Fair', '4', '6'],
  ]);
  const write = (values: Record<string, string>) => (_: Doc, page: Page) => {
    // Writes the same values into both entries and leaves fields whose key isn't named as they
    // are.
    for (const id of ids) for (const field of page.shapes[id]!.data!) field.value = values[field.key] ?? field.value;
  };
  const page = edit(doc, write({ Subject: 'Visit', StartDate: '2027-03-09 10:00', EndDate: '2027-03-09 11:00' }));
  expect(shown(page, cal)).toEqual(['10:00 AM Visit 1:2+1', 'Visit 1:2+1']);
  // The event takes only the day from a value that also has a time. Its old end, the 6th, would
  // lie before the new start, so it ends on the 9th too.
  expect(ids.map(id => days(page, id))).toEqual(['03-09 10:00 11:00', '03-09 03-09']);
  const ended = edit(resumed(doc, page), write({ EndDate: '2027-03-10 11:30' }));
  // An appointment has a single date, so a new end day moves all of it to the 10th. The event just
  // becomes longer.
  expect(ids.map(id => days(ended, id))).toEqual(['03-10 10:00 11:30', '03-09 03-10']);
  const before = edit(resumed(doc, page), write({ EndDate: '2027-03-08' }));
  // An end without a time keeps the times of the appointment. For the event an end before the
  // start pulls the start along.
  expect(ids.map(id => days(before, id))).toEqual(['03-08 10:00 11:00', '03-08 03-08']);
  const again = edit(resumed(doc, page), write({ StartDate: 'soon' }));
  // A value that can't be read as a date is replaced by what the record says.
  expect(again.shapes[ids[0]!]!.data).toEqual(page.shapes[ids[0]!]!.data);
});

test('what is dragged to another day gets its date and keeps its length', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '14:30', '15:00'],
    ['Trip', '5', '9'],
  ]);
  const [call, trip] = ids as [string, string];
  const dragged = (id: string, dx: number, dy: number) => days(edit(doc, move(id, dx, dy)), id);
  // One column to the left and one row down is six days later, from the 5th to the 11th.
  expect(dragged(call, -1.1, 1)).toBe('03-11 14:30 15:00');
  expect(dragged(call, 0.3, 0.1)).toBe('03-05 14:30 15:00');
  // Nine inches to the right is off the calendar, so the date stays.
  expect(dragged(call, 9, 0)).toBe('03-05 14:30 15:00');
  // Small shifts round to the nearest day: 0.2 of a column changes nothing, while 0.8 to the left
  // and a row down count as six days.
  expect(dragged(trip, -0.2, 0)).toBe('03-05 03-09');
  expect(dragged(trip, -0.8, 1.04)).toBe('03-11 03-15');
  // `seg` 1 is the row in which the trip goes on. Dragging it by one column shifts the whole event
  // by a day, not just this part.
  const next = Object.values(doc.pages[0]!.shapes).find(({ sol }) => sol?.seg === 1)!.id;
  const page = edit(doc, move(next, 1, 0));
  expect(days(page, trip)).toBe('03-06 03-10');
  expect(shown(page, cal)).toEqual(['2:30 PM Call 0:5+1', 'Trip 0:6+1', 'Trip 1:0+4']);
});

test('a pulled side moves that end of an event, another size is taken back', () => {
  const { doc, ids } = sample([['Trip', '9', '10']]);
  const [id] = ids as [string];
  const pulled = (by: number, side: 1 | -1, h = 0) =>
    edit(doc, (_, page) => {
      const { x, y, w, ...shape } = page.shapes[id]!;
      // The middle moves by half of the change, so the opposite side stays where it is. A negative
      // `by` with side -1 also widens the shape, to the left.
      resizeShape(page, page.shapes[id]!, w + by * side, shape.h + h, { x: x + by / 2, y });
    });
  expect(days(pulled(1.2, 1), id)).toBe('03-09 03-11');
  expect(days(pulled(-1, -1), id)).toBe('03-08 03-10');
  const back = pulled(0, 1, 1);
  // A new height means nothing for an event in a month, so dates and height come back unchanged.
  expect([days(back, id), back.shapes[id]!.h]).toEqual(['03-09 03-10', doc.pages[0]!.shapes[id]!.h]);
});

test('in a day calendar the place is the time; what overlaps stands side by side', () => {
  const items: Item[] = [
    ['A', '5', '09:00', '10:00'],
    ['B', '5', '09:30', '10:30'],
    ['C', '5', '10:00', '11:00'],
    ['D', '5', '11:00', '12:00'],
  ];
  const { doc, cal, ids } = sample(items, 'day', { date: '2027-03-05' });
  const page = doc.pages[0]!;
  const boxes = ids.map(id => boxWithin(page, page.shapes[cal]!, page.shapes[id]!));
  // C begins when A ends and so takes the left place again; only B stands beside them.
  expect(boxes.map(({ x }) => x === boxes[0]!.x)).toEqual([true, false, true, true]);
  // Widths are compared with that of D, which overlaps nothing: the other three are half as wide.
  expect(boxes.map(({ w }) => Math.round((boxes[3]!.w / w) * 10) / 10)).toEqual([2, 2, 2, 1]);
  // Ten hours on 5.25 inches.
  const dragged = edit(doc, move(ids[0]!, 0, 1.05));
  // An hour is 0.525 inches high, so 1.05 inches down are two hours.
  expect(days(dragged, ids[0]!)).toBe('03-05 11:00 12:00');
  // A shift to the side has no meaning in time, and the start and end stay.
  expect(days(edit(doc, move(ids[1]!, 0.5, 0)), ids[1]!)).toBe('03-05 09:30 10:30');
  const longer = edit(doc, (_, page) => {
    const { x, y, w, h } = page.shapes[ids[2]!]!;
    // The middle goes down by half of the added height, so the top stays and the end alone moves,
    // by one hour.
    resizeShape(page, page.shapes[ids[2]!]!, w, h + 0.525, { x, y: y + 0.2625 });
  });
  expect(days(longer, ids[2]!)).toBe('03-05 10:00 12:00');
});

test('what is typed is the subject, and a time before it the start', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '09:00', '10:00'],
    ['Trip', '5', '9'],
    ['Party', '6', '20:00', '23:59'],
  ]);
  const typed = (id: string, text: string) =>
    edit(doc, (_, page) => {
      page.shapes[id]!.text = textOf(text);
    });
  const page = typed(ids[0]!, '1:30 pm Lunch');
  // The typed time becomes the start, the length of one hour is kept, and the text is written anew
  // in the usual form.
  expect([days(page, ids[0]!), plainTextOf(page.shapes[ids[0]!])]).toEqual(['03-05 13:30 14:30', '1:30 PM Lunch']);
  // An end of 23:59 counts as midnight, so the party lasts four full hours and ends at 22:00.
  expect(days(typed(ids[2]!, '6:00 PM Party'), ids[2]!)).toBe('03-06 18:00 22:00');
  expect(plainTextOf(typed(ids[0]!, 'Lunch').shapes[ids[0]!])).toBe('9:00 AM Lunch');
  const next = Object.values(doc.pages[0]!.shapes).find(({ sol }) => sol?.seg === 1)!.id;
  // Text typed into the second row renames the whole event, and both rows show it.
  const renamed = shown(typed(next, 'Voyage'), cal).filter(text => !/Call|Party/.test(text));
  expect(renamed).toEqual(['Voyage 0:5+2', 'Voyage 1:0+3']);
});

test('a row of an event is deleted with all of it, hidden entries with their calendar', () => {
  const { doc, cal, ids } = sample([
    ['Trip', '5', '9'],
    ['Later', '35', '36'],
    ['Call', '5', '09:00', '10:00'],
  ]);
  const next = Object.values(doc.pages[0]!.shapes).find(({ sol }) => sol?.seg === 1)!.id;
  const remove =
    (id: string): Recipe =>
    (_, page) =>
      deleteShapes(page, [id]);
  // Either row takes the entire trip with it. The hidden event in April stays, because its
  // calendar is still there.
  const left = [cal, ids[1], ids[2]];
  expect(Object.keys(edit(doc, remove(next)).shapes)).toEqual(left);
  expect(Object.keys(edit(doc, remove(ids[0]!)).shapes)).toEqual(left);

  const page = edit(doc, remove(cal));
  // Deleting the calendar removes the hidden event, which nobody could reach any more, but leaves
  // the visible entries on the page.
  expect(Object.keys(page.shapes)).toEqual([ids[0], ids[2], next]);
  const joined = edit(resumed(doc, page), (doc, page) => {
    addCalendar(doc, page, 'month', MONTH, { x: 10, y: 0.5, w: 7, h: 6 });
  });
  const other = joined.root[0]!;
  // The call has lost its calendar and doesn't join the new one just because that is added; it has
  // to be dragged there.
  expect(joined.shapes[ids[2]!]!.sol!.appt!.cal).toBeUndefined();
  // The middle of the call goes from 6 to 14.5 inches, which is 4.5 inches into the calendar at 10
  // and so in its fifth column.
  expect(shown(edit(resumed(doc, joined), move(ids[2]!, 8.5, 0)), other)[0]).toBe('9:00 AM Call 0:4+1');
});

test('entries stay in their days when the calendar is moved, turned, grouped or shows another month', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '09:00', '10:00'],
    ['Trip', '26', '34'],
  ]);
  const all = ['9:00 AM Call 0:5+1', 'Trip 3:5+2', 'Trip 4:0+4'];
  expect(shown(edit(doc, move(cal, 1, 1)), cal)).toEqual(all);
  // `boxWithin` measures along the axes of the calendar, so a turn by 30 degrees gives the same
  // cells.
  expect(
    shown(
      edit(doc, (_, page) => rotateShapes(page, [cal], 30)),
      cal,
    ),
  ).toEqual(all);
  const grouped = edit(doc, (doc, page) => void groupShapes(doc, page, [cal, ids[0]!]));
  // Grouping may change the order of the shapes, so the list is sorted before it is compared.
  expect(shown(grouped, cal).sort()).toEqual(all);
  expect(days(edit(resumed(doc, grouped), move(ids[0]!, 1, 0)), ids[0]!)).toBe('03-06 09:00 10:00');
  const april = edit(doc, (_, page) => void Object.assign(page.shapes[cal]!.sol!.cal!, { month: 3 }));
  // Of March 26 to April 3 the new month shows April 1 to 3, from Thursday on. The call in March
  // is hidden, not deleted.
  expect([shown(april, cal), april.shapes[ids[0]!]!.hidden]).toEqual([['Trip 0:4+3'], true]);
});

test('copies of a calendar and of its page have entries of their own; a copied entry takes the day on which it lies', () => {
  const { doc, cal, ids } = sample([
    ['Call', '5', '09:00', '10:00'],
    ['Trip', '5', '9'],
  ]);
  const all = ['9:00 AM Call 0:5+1', 'Trip 0:5+2', 'Trip 1:0+3'];
  // Each call of `copied` overwrites `copy`, so it has to be read before the next call.
  let [copy = ''] = [] as string[];
  const copied = (id: string, dx: number, dy: number) =>
    edit(doc, (doc, page) => {
      [copy = ''] = copyShapes(doc, page, page, [id], dx, dy);
    });
  const twice = copied(cal, 8, 0);
  const own = Object.values(twice.shapes).filter(({ sol }) => (sol?.appt ?? sol?.evt)?.cal === copy);
  expect(own.map(shape => plainTextOf(shape))).toEqual(['9:00 AM Call', 'Trip']);
  // Arguments are evaluated from left to right, so `copy` already names the new shape here. One
  // column and one row on from the 5th is the 13th.
  expect(days(copied(ids[0]!, 1, 1.04), copy)).toBe('03-13 09:00 10:00');
  const next = Object.values(doc.pages[0]!.shapes).find(({ sol }) => sol?.seg === 1)!.id;
  const more = copied(next, 1, 0);
  // Copying the second row copies the whole event, a day later, and the original keeps its dates.
  expect([days(more, copy), days(more, ids[1]!)]).toEqual(['03-06 03-10', '03-05 03-09']);

  store.setDoc(doc);
  store.execDoc('Duplicate', draft => void addPage(draft, null, { copyFrom: doc.pages[0]! }));
  const page = store.doc.pages.at(-1)!;
  expect(shown(page, page.root[0]!)).toEqual(all);
  // No shape of the new page may share an id with the old one.
  expect(Object.keys(page.shapes).some(id => doc.pages[0]!.shapes[id])).toBe(false);
});

test('what a day has no room for is hidden, and the user is told when something is put there', () => {
  const { doc, ids } = sample(Array.from({ length: 6 }, (_, i) => [`M${i}`, '5', `1${i}:00`, `1${i}:30`]));
  // The day has room for four entries, and the latest two are hidden.
  expect(ids.map(id => Boolean(doc.pages[0]!.shapes[id]!.hidden))).toEqual([false, false, false, false, true, true]);
  store.setDoc(doc);
  store.toast = null;
  store.exec('Rename', (_, page) => {
    page.shapes[ids[0]!]!.name = 'Other';
  });
  vi.advanceTimersByTime(1);
  // Two entries are hidden already, but a new name puts nothing into the day, so there is no
  // message.
  expect(store.toast).toBeNull();
  store.exec('Move', move(ids[0]!, 1, 0));
  vi.advanceTimersByTime(1);
  // The next day has room for the moved entry, so this stays quiet too.
  expect(store.toast).toBeNull();
  store.undo();
  store.exec('Add', (doc, page) => void addAppt(doc, page, { ...page.shapes[ids[0]!]!.sol!.appt!, from: '08:00' }));
  vi.advanceTimersByTime(1);
  // After the undo, the added entry makes seven on a day with room for four, which leaves three
  // hidden.
  expect(store.toast!.text).toBe('There is no room for 3 more entries on March 5: they are hidden.');
  store.exec('Date', (_, page) => void Object.assign(page.shapes[ids[0]!]!.sol!.appt!, { date: '2027-04-01' }));
  vi.advanceTimersByTime(1);
  expect(store.toast!.text).toBe('"M0" is hidden: its calendar doesn\'t show April 1, 2027.');
});

test('the hours of a day calendar grow for appointments outside them', () => {
  const items: Item[] = [
    ['Run', '10', '06:30', '07:00'],
    ['Dinner', '10', '19:30', '21:15'],
  ];
  const { doc, cal, ids } = sample(items, 'day', { date: '2027-03-10' });
  const page = doc.pages[0]!;
  // The hours widen to whole ones: 06:30 needs the hour from 6, and 21:15 the one up to 22.
  expect(page.shapes[cal]!.sol!.cal).toMatchObject({ hourFrom: 6, hourTo: 22 });
  for (const id of ids) {
    const { y, h } = boxWithin(page, page.shapes[cal]!, page.shapes[id]!);
    expect(y).toBeGreaterThan(0.5);
    expect(y + h).toBeLessThan(6);
  }
});

test('a symbol stays on its day when weeks begin on another one, the calendar is sized or moved, and waits while other months show', () => {
  const { doc, cal } = sample([]);
  // Thursday the 25th, in the fifth column from Sunday on.
  const at = { x: 0.5 + 4.5, y: 0.5 + 0.8 + 3.5 * 1.04 };
  // The star is a plain shape without a calendar record; just lying on the cell ties it to that
  // day.
  const first = edit(doc, (_, page) => {
    page.shapes.star = box(at.x, at.y, 0.3, 0.3, { angle: 30 })('star', page);
    page.root.push('star');
  });
  const configured = (page: Page, change: Partial<CalendarRecord>) =>
    edit(
      { ...doc, pages: [page] },
      (_, draft) => void Object.assign(draft.shapes[cal]!.sol!, { cal: { ...page.shapes[cal]!.sol!.cal, ...change } }),
    );
  // Rounds to hundredths of an inch and includes the angle, which has to survive every move.
  const place = ({ shapes: { star } }: Page) => [star!.hidden ?? false, Math.round(star!.x * 100) / 100, star!.angle];
  const mondays = configured(first, { weekStart: 1 });
  const april = configured(mondays, { month: 3 });
  const moved = edit({ ...doc, pages: [first] }, move(cal, 2, 0));
  // With weeks from Monday on, Thursday is one column further left, at 4. In April the star is
  // hidden where it was, and March brings it back to 5.
  expect([first, mondays, april, configured(april, { month: 2, weekStart: 0 }), moved].map(place)).toEqual([
    [false, 5, 30],
    [false, 4, 30],
    [true, 4, 30],
    [false, 5, 30],
    [false, 7, 30],
  ]);
});
