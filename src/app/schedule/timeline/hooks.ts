/*
 * Hooks timelines and their dated markers into double-clicks, drops and shape menus. Loading the
 * module registers the three hooks; their callbacks open dialogs, name commands for menu items or
 * change the page through store.exec. Positions become dates in one way for both expanding and
 * adding: a point is taken into the timeline's own box, divided by its width and handed to
 * timelineDateAt as a fraction.
 */
import { intoBox } from '../../core/model/frame.ts';
import { dblClickHooks, dropHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem, Shape } from '../../core/types/index.ts';
import { DATE_SIZE } from '../../generators/business/timeline.ts';
import { menuPlace } from '../menu-place.ts';
import { useSolution } from '../new-shape.ts';
import { boxWithin } from '../place-in.ts';
import { typeOfItem } from './commands/look.ts';
import { dateOptions } from './date-options.ts';
import { timelineDateAt } from './marker-place.ts';
import { nearestTimeline } from './nearest.ts';
import { INTERVAL_TYPES, isDated, isTimeline, MILESTONE_TYPES, recordOf, TIMELINE_TYPES } from './record.ts';

dblClickHooks.add(shape => {
  if (isTimeline(shape)) {
    store.select([shape.id]);
    store.openDialog('timeline', { id: shape.id });
    return true;
  }
  if (!isDated(shape)) return undefined;
  store.select([shape.id]);
  configureMarker(shape);
  return true;
});

/**
 * Passing the id makes the dialog work on an existing marker; addOnDay opens the same dialog with
 * a date and no id.
 */
const configureMarker = ({ id, sol }: Shape): void =>
  store.openDialog('milestone', { kind: sol!.kind, tl: sol!.tl, id });

/** Makes a dropped timeline show at large what lies above or below it on another one. */
function expandAt(id: string): void {
  const dropped = store.docPage.shapes[id]!;
  const parent = nearestTimeline(store.docPage, dropped, Infinity);
  // Without a parent the dropped timeline keeps the sol it came with.
  if (!parent) return;
  const { x, w } = boxWithin(store.docPage, parent, dropped);
  // The parent's tickFmt stays behind, so the copied record does not carry it along with its new
  // scale.
  const { tickFmt: _, ...record } = recordOf(parent);
  // On a parent 10 wide, a box at x 2 with w 4 gives the fractions 0.2 and 0.6. A width of 0
  // counts as 1, which avoids dividing by zero.
  const [from, to] = [x, x + w].map(at => timelineDateAt(record, at / (parent.w || 1))) as [string, string];
  // When both ends fall on the same date, or come out reversed, the span stays empty and the
  // parent's own record is used unchanged.
  const span = from < to ? { start: from, end: to } : {};
  store.exec('Expanded Timeline', (_doc, page) => {
    const { expandMaster: _, ...sol } = dropped.sol!;
    page.shapes[id]!.sol = { ...sol, timeline: { ...record, ...span, scale: 'auto' }, expandOf: parent.id };
  });
}

dropHooks.add((id, master) => {
  if (!master.sol?.timeline) return;
  store.exec('Timeline', (doc, page) => {
    useSolution(doc, 'timeline');
    // The char group is replaced as a whole, while the other style groups of the shape stay.
    page.shapes[id]!.style = { ...page.shapes[id]!.style, char: { size: DATE_SIZE } };
  });
  // Runs after the command above has returned, because expandAt executes a command of its own.
  if (master.sol.expandMaster) expandAt(id);
});

const DATE_FORMATS = ['mdy', 'md', 'mmmd', 'mmmdy', 'mmmy', 'dmy', 'dm', 'dmmm', 'iso', 'long', 'q'];

const typeMenu = (shape: Shape, types: typeof TIMELINE_TYPES): MenuItem[] =>
  types.map(([arg, label]) => ({
    label,
    cmd: 'timelineType',
    arg,
    icon: '',
    checked: () => typeOfItem(shape) === arg,
  }));

const dateFormatMenu = (): MenuItem => ({
  label: 'Date Format',
  icon: 'calendar',
  sub: () => dateOptions(DATE_FORMATS).map(([arg, label]) => ({ label, cmd: 'timelineDateFormat', arg, icon: '' })),
});

/** Asks for a new marker at the day on which the menu was opened. */
function addOnDay(timeline: Shape, kind: 'milestone' | 'interval'): void {
  const point = menuPlace();
  // Without a menu point x stays undefined and the dialog gets no date. The next line tests for
  // undefined because 0, the timeline's left end, is a valid position.
  const x = point && intoBox(store.docPage, timeline, point).x;
  const date = x === undefined ? undefined : timelineDateAt(recordOf(timeline), x / (timeline.w || 1));
  store.openDialog('milestone', { kind, tl: timeline.id, date });
}

shapeMenuHooks.add((shape): MenuItem[] | undefined => {
  if (isTimeline(shape)) {
    return [
      { label: 'Configure Timeline...', icon: 'settings', cmd: 'timelineConfigure' },
      { label: 'Add Milestone', icon: 'flag', action: () => addOnDay(shape, 'milestone') },
      { label: 'Add Interval', icon: 'calendar', action: () => addOnDay(shape, 'interval') },
      { label: 'Today Marker', icon: 'calendarClock', cmd: 'timelineAddToday' },
      { label: 'Elapsed Time', icon: 'calendarRange', cmd: 'timelineAddElapsed' },
      { label: 'Expand Timeline', icon: 'expand', cmd: 'timelineExpand' },
      { label: 'Timeline Type', icon: 'timeline', sub: () => typeMenu(shape, TIMELINE_TYPES) },
      dateFormatMenu(),
    ];
  }
  if (!isDated(shape)) return undefined;
  const isInterval = shape.sol!.kind === 'interval';
  const name = isInterval ? 'Interval' : 'Milestone';
  // Show Date is checked unless showDate is exactly false, so a marker without the setting counts
  // as showing it.
  return [
    { label: `Configure ${name}...`, icon: 'settings', action: () => configureMarker(shape) },
    {
      label: `${name} Type`,
      icon: 'milestone',
      sub: () => typeMenu(shape, isInterval ? INTERVAL_TYPES : MILESTONE_TYPES),
    },
    dateFormatMenu(),
    { cmd: 'timelineShowDate', label: 'Show Date', checked: () => shape.sol!.showDate !== false },
    { cmd: 'timelineSync', label: 'Synchronize' },
    ...(isInterval ? [{ cmd: 'timelineExpand', label: 'Expand Timeline' }] : []),
  ];
});
