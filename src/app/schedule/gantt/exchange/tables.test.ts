/*
 * Checks how tables become charts, mostly from short texts split at semicolons. `read` parses such
 * a text, and `shown` reduces the tasks to lines that are easy to compare. One test goes the other
 * way first, saving a chart with `tasksTable` and reading it back. Others run `schedule` or
 * `layoutOf` on an imported chart, to see that its links and scale hold up in use.
 */
import { expect, test } from 'vitest';
import { todayIso } from '../../../lib/days.ts';
import { parseDelimited } from '../../../lib/tables/delimited.ts';
import type { GanttDef } from '../definition.ts';
import { layoutOf } from '../layout.ts';
import { sampleGanttDef } from '../new-chart.ts';
import { schedule } from '../schedule.ts';
import { tasksFromTable } from './read-table.ts';
import { tasksTable } from './tasks-table.ts';

/**
 * Fills in the defaults, so a task without a level equals one of level 0.
 */
const tasksIn = ({ tasks }: GanttDef) =>
  tasks.map(({ name, start, finish, pct, level = 0, ms = false, res = '', notes = '' }) => ({
    name,
    start,
    finish,
    pct,
    level,
    ms,
    res,
    notes,
  }));

test('a chart that is saved as a table and read again has the same tasks, dates and links', () => {
  const chart = sampleGanttDef('2027-01-04');
  chart.links[1] = [3, 5, 'SS', 2.5];
  // The changed link may move tasks, so the dates have to settle before they are saved and
  // compared.
  schedule(chart);
  chart.tasks[4]!.notes = 'First line\nsecond line';
  chart.cols.push({ key: 'u3', title: 'Cost', w: 1, type: 'num', hidden: true });
  chart.tasks[5]!.u = { u3: '120' };
  const again = tasksFromTable(tasksTable(chart))!;
  expect(tasksIn(again)).toEqual(tasksIn(chart));
  expect(again.links).toEqual(chart.links);
  expect(again.cols.map(({ title, type }) => [title, type])).toContainEqual(['Cost', 'num']);
  // Reading numbers the columns it doesn't know from u1, so the key u3 isn't kept.
  expect(again.tasks[5]!.u).toEqual({ u1: '120' });
});

test('a task stays where it is in a linked phase that begins with another one', () => {
  // "Train" has no link of its own. It has to stay on the 11th, although its phase waits for
  // "Lease" and begins on the 7th with "Pack".
  const plan = read(`ID;Task;Level;Start;Finish;Predecessors
    1;Lease;1;1/4/27;1/6/27;
    2;Move;1;1/7/27;1/13/27;1
    3;Pack;2;1/7/27;1/8/27;1
    4;Train;2;1/11/27;1/13/27;`)!;
  expect(plan.tasks.map(({ start }) => start.slice(8))).toEqual(['04', '07', '07', '11']);
});

/**
 * Tests above can use this constant too, as their bodies run after the whole module is loaded.
 */
const read = (text: string, notes: string[] = []) => tasksFromTable(parseDelimited(text, ';'), notes);
const shown = (def: GanttDef | null) =>
  def?.tasks.map(({ name, start, finish, pct }) => `${name} ${start} ${finish} ${pct}`);

test('a column of answers is no number, and one of names no finish', () => {
  const plan = read('#;Task;No;Fin;Start;Predecessors\n7;A;yes;Mary;1/5/27;\n8;B;no;Tom;1/6/27;7')!;
  expect(plan.cols.slice(-2).map(({ title }) => title)).toEqual(['No', 'Fin']);
  // The 7 is found in the column of ids; there is no seventh row.
  expect(plan.links).toHaveLength(1);
});

// The expected lines depend on the whole column. 13/1/2027 can only have the day first, so
// 5/1/2027 beside it is 5 January. A 1 is 100 percent beside 0.5, but 1 percent beside 50%. A row
// without start and finish takes the start of the row above.
test.each<[string, string, string[]]>([
  [
    'dates as people write them',
    'Task;Start;End\nA;Mon 1/5/27;1/6/2027 8:00 AM\nB;2027/01/07;',
    ['A 2027-01-05 2027-01-06 0', 'B 2027-01-07 2027-01-07 0'],
  ],
  ['the day first, as one date shows', 'Name;Begin;Due\nA;5/1/2027;13/1/2027', ['A 2027-01-05 2027-01-13 0']],
  [
    'durations and no finish',
    'Activity;Start;Days\nA;1/8/2027;2\nB;;1w',
    ['A 2027-01-08 2027-01-11 0', 'B 2027-01-08 2027-01-14 0'],
  ],
  [
    'nothing but the days on which tasks are due',
    'Task;Due;Duration;Milestone\nA;1/5/2020;;\nB;1/11/2027;3d;\nC;1/12/2027;;yes',
    ['A 2020-01-05 2020-01-05 0', 'B 2027-01-07 2027-01-11 0', 'C 2027-01-12 2027-01-12 0'],
  ],
  ['a list of milestones', 'Milestone;Date;Notes\nReady;1/5/2027;all', ['Ready 2027-01-05 2027-01-05 0']],
  [
    'tasks that are only due, also when they wait for others',
    'Task;Due date;Predecessors\nA;1/5/2027;\nB;1/20/2027;1',
    ['A 2027-01-05 2027-01-05 0', 'B 2027-01-20 2027-01-20 0'],
  ],
  [
    'a list of people below its tasks',
    'ID;Name;Begin date;Completion\n1;A;1/5/27;40\n;;;\nID;Name;Role;Mail\n1;Ada;Smith;',
    ['A 2027-01-05 2027-01-05 40'],
  ],
  [
    'shares of one',
    'Task;Start;Complete\nA;1/5/27;0.5\nB;;1\nC;;0',
    ['A 2027-01-05 2027-01-05 50', 'B 2027-01-05 2027-01-05 100', 'C 2027-01-05 2027-01-05 0'],
  ],
  [
    'a title and remarks above its header',
    'Plan 2027;;\nAll dates are drafts\n;;\nTask;Start\nA;1/5/27',
    ['A 2027-01-05 2027-01-05 0'],
  ],
  [
    'a header of one column, and a task named like one',
    'Task\nName\nStart',
    [`Name ${todayIso()} ${todayIso()} 0`, `Start ${todayIso()} ${todayIso()} 0`],
  ],
  [
    'percentages',
    'Task;Start;Complete\nA;1/5/27;50%\nB;;1\nC;;75',
    ['A 2027-01-05 2027-01-05 50', 'B 2027-01-05 2027-01-05 1', 'C 2027-01-05 2027-01-05 75'],
  ],
  [
    'German headings, dates and durations',
    'Nr.;Vorgangsname;Dauer;Anfang;Ende;Vorgänger;% Abgeschlossen\n1;A;2 Tage;Mon 04.01.27;;;50%\n2;B;1,5 Wochen;;;1EA+1 Tag;0%',
    ['A 2027-01-04 2027-01-05 50', 'B 2027-01-07 2027-01-18 0'],
  ],
  [
    'French headings, in which the day comes first',
    'N°;Nom de la tâche;Durée;DEBUT;Fin;Prédécesseurs;Jalon\n1;A;2 jours ?;04/01/2027;05/01/2027;;\n2;B;;08/01/2027;08/01/2027;1FD;Oui',
    ['A 2027-01-04 2027-01-05 0', 'B 2027-01-08 2027-01-08 0'],
  ],
])('a table with %s', (_, text, expected) => {
  // In the German case A ends on Tuesday the 5th, and a lag of one day puts B on Thursday the 7th.
  // Its 1.5 weeks are 7.5 work days, which touch eight and end on Monday the 18th.
  expect(shown(read(text))).toEqual(expected);
});

test('a table names earlier tasks by their ids or rows, with types and lags', () => {
  const links = (text: string) => read(text)!.links;
  // No row has the number 9, and the 3 in the third row is the task itself, so neither makes a
  // link.
  expect(links('Task;Predecessors\nA;\nB;1\nC;1FF+2d,2 SS - 1 day,9,3')).toEqual([
    [1, 2],
    [1, 3, 'FF', 2, 'work'],
    [2, 3, 'SS', -1, 'work'],
  ]);
  // "T-2" is an id here and not "T" with a lag of minus 2, because whole ids are tried first.
  expect(links('ID;Task;Depends on\nT-1;A;\nT-2;B;T-1\nT-3;C;T-2fs+1.5d')).toEqual([
    [1, 2],
    [2, 3, 'FS', 1.5, 'work'],
  ]);
  // Two weeks are 10 work days, while an elapsed month is 30 days of the calendar and has no
  // 'work' mark.
  expect(links('Task;Predecessors\nA;\nB;1FS+2 wks\nC;1SS-1 emon')).toEqual([
    [1, 2, 'FS', 10, 'work'],
    [1, 3, 'SS', -30],
  ]);
});

test('lags of a table are days of the calendar where its dates say so', () => {
  // A ends on Friday the 8th. Four work days later B begins on the 15th, but four calendar days
  // lead to the 13th, so the given start decides how the lag is read.
  const waiting = (start: string) => read(`Task;Start;Duration;Predecessors\nA;1/4/27;5d;\nB;${start};1d;1FS+4d`)!;
  expect(waiting('1/15/27').links).toEqual([[1, 2, 'FS', 4, 'work']]);
  expect(waiting('1/13/27').links).toEqual([[1, 2, 'FS', 4]]);
});

test('tasks of a table follow when an earlier one gets shorter, but for one that starts later than its links ask', () => {
  const def = read(
    'Task;Start;Duration;Predecessors\nA;2027-01-11;5 days?;\nB;;2 days;1\nC;2027-01-20;1 day;2\nD;2027-01-25;1 day;3',
  )!;
  const starts = () => def.tasks.map(({ start }) => start.slice(5)).join(' ');
  expect(starts()).toBe('01-11 01-18 01-20 01-25');
  Object.assign(def.tasks[0]!, { start: '2027-01-04', finish: '2027-01-08' });
  schedule(def);
  // C moves up with B, from the 20th to the 13th. D stays on the 25th, as it already began later
  // than its link to C asked.
  expect(starts()).toBe('01-04 01-11 01-13 01-25');
});

test('two half days of a table are one day', () => {
  const def = read('Task;Start;Duration;Predecessors\nA;1/4/27;0.5 days;\nB;1/4/27;4 hrs;1\nC;1/5/27;2d;2')!;
  // B waits for A and still shares Monday with it, as both halves fit in one day; C follows on
  // Tuesday.
  expect(shown(def)).toEqual(['A 2027-01-04 2027-01-04 0', 'B 2027-01-04 2027-01-04 0', 'C 2027-01-05 2027-01-06 0']);
});

test('what a table can not give is told', () => {
  const notes: string[] = [];
  const def = read('Task;Start;Predecessors\nA;soon;2\nB;later;1', notes)!;
  expect(def.tasks[1]!.start).toBe(todayIso());
  expect(notes).toEqual(["2 dates couldn't be read.", `"B" can't wait for "A": the link would close a loop.`]);
  // `read` appends to the array, so it is emptied before the next table.
  notes.length = 0;
  read('Task;Predecessors\nA;\nB;1-FS=P0D,7\nC;1', notes);
  expect(notes).toEqual(["2 predecessors couldn't be read."]);
  notes.length = 0;
  read('Task;Start;Finish;Predecessors\nA;1/4/27;1/8/27;\nB;1/6/27;1/7/27;1\nC;1/8/27;1/8/27;2', notes);
  // B is to begin on the 6th, before A is over on the 8th. C fits the file's own dates, but is
  // pushed on when B moves, and so is the one more.
  expect(notes).toEqual([`"B" and 1 more can't begin as early as in the file: what must come first isn't over then.`]);
  expect(read('Start;Finish\n1/5/27;1/6/27')).toBeNull();
  expect(read('Task;Start\n;1/5/27')).toBeNull();
  expect(read('')).toBeNull();
});

test.each([
  ['two months', '2027-02-26', 'days'],
  ['half a year', '2027-06-25', 'weeks'],
  ['one year', '2027-12-31', 'months'],
  ['five years', '2031-12-31', 'quarters'],
])('an imported plan of %s can be read at one look', (_, finish, unit) => {
  // A single task spans the whole plan, so its finish alone decides which unit is chosen.
  const def = read(`Task;Start;Finish\nA;2027-01-04;${finish}`)!;
  expect(def.opts.minor).toBe(unit);
  expect(layoutOf(def).scaleW).toBeLessThanOrEqual(unit === 'quarters' ? 20 : 15);
});
