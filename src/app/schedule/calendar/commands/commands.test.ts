/*
 * Runs the calendar commands against the real store and reads the outcome from the `sol` records
 * of the shapes, the selection, the toast and the dialog. The imports of the stencils and of the
 * calendar's index are there for their effects. Each test starts with a new document on a fixed
 * day, and within a test the steps build on one another, so their order matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dropMaster } from '../../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { newDoc } from '../../../core/model/create.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { store } from '../../../core/store/store.ts';
import { enabled, run } from '../../../ui/commands.ts';
import '../../../library/stencils/index.ts';
import '../index.ts';

beforeEach(() => {
  // Months count from 0 here: this is 10 March 2027.
  vi.useFakeTimers({ now: new Date(2027, 2, 10) });
  store.setDoc(newDoc());
  store.toast = null;
});
afterEach(() => void vi.useRealTimers());

/**
 * The default is worked out at each call, so `solOf()` follows the selection as commands change
 * it.
 */
const solOf = (id = store.sel[0]) => store.docPage.shapes[id!]!.sol!;

test('an appointment ends on its day and after its start', () => {
  run('calAddAppointment', { date: '2027-03-05' });
  // With no calendar on the page, nothing is added.
  expect(store.docPage.root).toEqual([]);
  // A year calendar takes no entries, so the command only leaves a message.
  run('insertCalendar', { kind: 'year' });
  run('calAddAppointment', { date: '2027-03-05' });
  expect(store.toast?.text).toBe('Insert a day, week or month calendar first.');
  run('insertCalendar', { kind: 'month' });
  run('calAddAppointment', { date: '2027-03-05', from: '23:30' });
  // An hour from 23:30 would reach into the next day, so the end stops at 23:59.
  expect(solOf().appt).toMatchObject({ from: '23:30', to: '23:59', subject: 'Appointment' });
  const [id] = store.sel;
  run('calItemSet', { id, appt: { from: '9:00', to: '08:00', cal: 'other' } });
  // `cal` isn't among the fields that the command passes on, so "other" has no effect, and "9:00"
  // gets its leading zero.
  expect(solOf().appt).toMatchObject({ from: '09:00', to: '09:30', cal: store.docPage.root[0] });
  run('calItemSet', { id, appt: { from: '20:00', to: '00:00' } });
  expect(solOf().appt).toMatchObject({ from: '20:00', to: '23:59' });
  run('calItemSet', { id, appt: { date: '2027-02-30' } });
  // February has no 30th, so the date stays as it was.
  expect(solOf().appt!.date).toBe('2027-03-05');
  run('calAddAppointment', { date: '2027-03-05', from: '20:00', to: '00:00' });
  expect(solOf().appt!.to).toBe('23:59');
});

test('an event stays selected when it is dragged by a row that it has no more', () => {
  run('insertCalendar', { kind: 'month' });
  // With weeks that begin on Sunday, Saturday the 6th stands in one row and the 7th and 8th in the
  // next. A day later, the 7th to the 9th need a single row, and the other is gone.
  run('calAddEvent', { start: '2027-03-06', end: '2027-03-08' });
  const [event] = store.sel;
  const row = Object.values(store.docPage.shapes).find(({ sol }) => sol?.evtOf === event)!;
  store.select([row.id]);
  store.preview((_, page) => moveShapes(page, [row.id], 2, 0));
  store.commitPreview('Move', [row.id]);
  expect(solOf(event).evt).toMatchObject({ start: '2027-03-07', end: '2027-03-09' });
  // The dragged row was selected, but the selection ends on the event itself, which outlives its
  // rows.
  expect(store.sel).toEqual([event]);
});

test('a calendar takes only what it can show', () => {
  run('insertCalendar', { kind: 'day', date: '2027-03-05' });
  expect(enabled('calMoonPhases')).toBe(false);
  run('calConfigure', {
    hourFrom: 12,
    hourTo: 11,
    year: 1500,
    end: '2027-03-01',
    start: '2027-03-04',
    titleText: 'Us',
  });
  run('calConfigure', { titleText: '', weekends: false });
  // 1500 lies outside the accepted years, so 2027 stays.
  expect(solOf().cal).toMatchObject({ hourFrom: 12, year: 2027, start: '2027-03-04', end: '2027-03-04' });
  // 11 isn't after 12, so `hourTo` falls back to the earlier record, which had none.
  expect(Object.keys(solOf().cal!)).not.toContain('hourTo');
  expect(Object.keys(solOf().cal!)).not.toContain('titleText');
});

test('what is dropped from the stencil on a day becomes an entry there, beside a calendar it stays a shape', () => {
  const drop = (master: string, x: number, y: number) => dropMaster(builtinMaster(`cal.${master}`)!, { x, y });
  drop('month', 5.5, 4.25);
  // Dropping the calendar takes one undo step, however much it sets up.
  expect([store.doc.solutions, store.dialog?.id, store.undoStack.length]).toEqual([['calendar'], 'calendar', 1]);
  // The sheet of 9 by 6.5 inches begins at (1, 1); the tenth is in the middle of its second week.
  drop('appointment', 5.5, 3.4);
  expect([solOf().appt, store.dialog?.id]).toMatchObject([{ date: '2027-03-10', from: '09:00' }, 'calAppointment']);
  drop('multiDay', 5.5, 3.4);
  expect(solOf().evt).toMatchObject({ start: '2027-03-10', end: '2027-03-12', subject: 'Trip' });
  // This point lies above and to the left of the sheet, which begins at (1, 1).
  drop('allDay', 0.5, 0.3);
  expect(store.primary!.sol).toBeUndefined();
});
