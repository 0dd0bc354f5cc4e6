/*
 * Checks that charts come back unchanged from Microsoft Project XML, and that files from elsewhere
 * are read with the dates, lags and holidays they mean. Round trips write with projectXml and read
 * with tasksFromProjectXml; several then run schedule or moveTask, because a wrong link or
 * constraint can go unnoticed until something moves. Other files are put together from bare fields
 * by the project and task helpers. The weekday sums rest on 4 January 2027 being a Monday.
 */
import { expect, test } from 'vitest';
import type { GanttTask } from '../definition.ts';
import { fmtDur, moveTask } from '../duration.ts';
import { sampleGanttDef } from '../new-chart.ts';
import { schedule } from '../schedule.ts';
import { ganttDn } from '../work-days.ts';
import { projectXml } from './project-xml.ts';
import { tasksFromProjectXml } from './read-project-xml.ts';

test('a chart that is saved as a project and read again has the same tasks, dates and links', () => {
  const chart = sampleGanttDef('2027-01-04');
  chart.links[1] = [3, 5, 'FF', 2];
  chart.links[2] = [5, 6, 'FS', 2, 'work'];
  schedule(chart);
  chart.tasks[4]!.name = 'Design <&> "build"\u0001';
  chart.tasks[4]!.notes = 'First line\nsecond line';
  const text = projectXml(chart, 'Plan & more');
  // Both links wait two days, but elapsed days count 14400 tenths of a minute and work days of
  // eight hours 4800, hence 28800 in format 8 and 9600 in format 7.
  expect(text).toContain('<LinkLag>28800</LinkLag><LagFormat>8</LagFormat>');
  expect(text).toContain('<LinkLag>9600</LinkLag><LagFormat>7</LagFormat>');
  expect(text).toContain('<Title>Plan &amp; more</Title>');
  const again = tasksFromProjectXml(text)!;
  // XML 1.0 can't hold the character U+0001, so the name comes back without it, while the escaped
  // signs return as they were.
  chart.tasks[4]!.name = 'Design <&> "build"';
  expect(again.tasks).toEqual(chart.tasks);
  expect(again.links).toEqual(chart.links);
});

test('tasks of a project follow their links, held only by constraints of the file', () => {
  const link = (uid: string) => `<PredecessorUID>${uid}</PredecessorUID>`;
  // Start and Finish are a day with an hour, as in "04T08", so that a task can end at noon and a
  // milestone can lie on the evening of a day.
  const at = (UID: string, Start: string, Finish: string, more = {}) =>
    task({
      UID,
      ID: UID,
      Name: UID,
      OutlineLevel: '1',
      Start: `2027-01-${Start}:00:00`,
      Finish: `2027-01-${Finish}:00:00`,
      ...more,
    });
  const text = project(
    at('1', '04T08', '08T17') +
      at('2', '08T17', '08T17', { Milestone: '1', PredecessorLink: link('1') }) +
      at('3', '11T08', '11T12', { PredecessorLink: link('2') }) +
      at('4', '11T13', '11T17', { PredecessorLink: link('3') }) +
      at('5', '12T08', '12T17', { PredecessorLink: link('4') }) +
      at('6', '14T08', '14T17', {
        PredecessorLink: link('5'),
        ConstraintType: '4',
        ConstraintDate: '2027-01-14T08:00:00',
      }),
  );
  const def = tasksFromProjectXml(text)!;
  const again = tasksFromProjectXml(projectXml(def, 'Again'))!;
  // The second plan has been through projectXml, so the day that two tasks share and the
  // constraint have to survive in the written file, too.
  for (const plan of [def, again]) {
    const starts = () => plan.tasks.map(({ start }) => Number(start.slice(8)));
    expect(starts()).toEqual([4, 8, 11, 11, 12, 14]);
    // The milestone follows task 1 to the evening of the 6th and task 3 begins on the 7th. Task 4
    // shares that day, since task 3 was over at noon in the file, and task 5 takes the 8th. Task 6
    // could begin sooner, but its constraint holds it on the 14th.
    plan.tasks[0]!.finish = '2027-01-06';
    schedule(plan);
    expect(starts()).toEqual([4, 6, 7, 7, 8, 14]);
  }
});

test('a task goes on waiting ten work days when the one before takes a week longer', () => {
  // With eight hours a day, a work day has 4800 tenths of a minute, so 48000 are ten work days:
  // from Monday the 8th to Friday the 19th, after which "Build" starts on Monday the 22nd.
  const waits = '<PredecessorUID>1</PredecessorUID><LinkLag>48000</LinkLag><LagFormat>7</LagFormat>';
  const day = { OutlineLevel: '1', Duration: 'PT40H0M0S' };
  const def = tasksFromProjectXml(
    project(
      task({ UID: '1', ID: '1', Name: 'Pour', Start: '2027-02-01T08:00:00', Finish: '2027-02-05T17:00:00', ...day }) +
        task({
          UID: '2',
          ID: '2',
          Name: 'Build',
          Start: '2027-02-22T08:00:00',
          Finish: '2027-02-26T17:00:00',
          PredecessorLink: waits,
          ...day,
        }),
    ),
  )!;
  expect(def.tasks[1]).toMatchObject({ start: '2027-02-22' });
  // The ten days now run from 15 to 26 February, which puts the start on Monday, 1 March; the task
  // keeps its five days and ends on Friday.
  def.tasks[0]!.finish = '2027-02-12';
  schedule(def);
  expect(def.tasks[1]).toMatchObject({ start: '2027-03-01', finish: '2027-03-05' });
});

test('tasks over holidays keep their days, and the user hears that others will not know them', () => {
  const easter =
    '<TimePeriod><FromDate>2027-03-26T00:00:00</FromDate><ToDate>2027-03-29T23:59:00</ToDate></TimePeriod>';
  // The calendar has no UID and the project names none, unlike in the next test, so its holidays
  // aren't taken over into the chart.
  const exception = `<Exceptions><Exception>${easter}<DayWorking>0</DayWorking></Exception></Exceptions>`;
  const read = (Start: string, Finish: string) => {
    const fields = { UID: '1', ID: '1', Name: 'Paint', OutlineLevel: '1', Duration: 'PT40H0M0S', Start, Finish };
    const notes: string[] = [];
    const file = project(task(fields), `<Calendars><Calendar>${exception}</Calendar></Calendars>`);
    const def = tasksFromProjectXml(file, notes)!;
    const [paint] = def.tasks as [GanttTask];
    // From 24 March to 1 April there are seven weekdays, two of them holidays of the file. The
    // duration has to stay at the five days worked, and the finish at the date in the file.
    expect([fmtDur(def.opts, paint), paint.finish]).toEqual(['5d', Finish.slice(0, 10)]);
    expect(projectXml(def, 'Plan')).toContain('<Duration>PT40H0M0S</Duration>');
    moveTask(def.opts, paint, ganttDn('2027-06-07'));
    expect(paint.finish).toBe('2027-06-11');
    return notes;
  };
  // The calendar is the same in both calls; the message comes just for the task whose dates lie
  // over the holidays.
  expect(read('2027-03-24T08:00:00', '2027-04-01T17:00:00')).toEqual([
    "Holidays of the plan's calendar aren't known here.",
  ]);
  expect(read('2027-05-03T08:00:00', '2027-05-07T17:00:00')).toEqual([]);
});

test('tasks of a plan go on keeping off its holidays when they move, also after a way through another file', () => {
  const period =
    '<TimePeriod><FromDate>2027-03-26T00:00:00</FromDate><ToDate>2027-03-29T23:59:00</ToDate></TimePeriod>';
  const exception = `<Exceptions><Exception>${period}<Type>1</Type><DayWorking>0</DayWorking></Exception></Exceptions>`;
  // CalendarUID names this calendar as the project's own, so its exception becomes holidays of the
  // chart.
  const calendar = `<CalendarUID>3</CalendarUID><Calendars><Calendar><UID>3</UID>${exception}</Calendar></Calendars>`;
  const [Start, Finish] = ['2027-03-15T08:00:00', '2027-03-19T17:00:00'];
  const fields = { UID: '1', ID: '1', Name: 'Paint', OutlineLevel: '1', Duration: 'PT40H0M0S', Start, Finish };
  // Both reads add to the same list, so the one check below covers the file from elsewhere and the
  // one written here.
  const notes: string[] = [];
  const def = tasksFromProjectXml(project(task(fields), calendar), notes)!;
  const again = tasksFromProjectXml(projectXml(def, 'Plan'), notes)!;
  expect(notes).toEqual([]);
  for (const { opts, tasks } of [def, again]) {
    // Five work days from Wednesday the 24th skip Friday the 26th, the weekend and Monday the
    // 29th: 24, 25, 30, 31 March and 1 April.
    moveTask(opts, tasks[0]!, ganttDn('2027-03-24'));
    expect(tasks[0]!.finish).toBe('2027-04-01');
  }
});

test('a task that no link places tells a planner when it starts', () => {
  const chart = sampleGanttDef('2027-01-04');
  chart.links = [[2, 4]];
  schedule(chart);
  // Thirteen characters take in the day and the hour. The last date has hour 17 rather than 8, as
  // a late task starts at the end of its day.
  const held = projectXml(chart, 'Plan').match(/(?<=<ConstraintDate>).{13}/g);
  expect(held).toEqual(['2027-01-04T08', '2027-01-07T08', '2027-01-13T08', '2027-01-22T08', '2027-01-28T17']);
});

test('a plan for other hours and more days of the week keeps them', () => {
  const chart = sampleGanttDef('2027-01-04');
  // An end at 24 is the edge case: the file says 23:59, which has to be read as 24 again.
  Object.assign(chart.opts, { workDays: [1, 2, 3, 4, 5, 6], hourFrom: 14, hourTo: 24 });
  schedule(chart);
  const { workDays, hourFrom, hourTo } = tasksFromProjectXml(projectXml(chart, 'Late'))!.opts;
  expect({ workDays, hourFrom, hourTo }).toEqual({ workDays: [1, 2, 3, 4, 5, 6], hourFrom: 14, hourTo: 24 });
});

/**
 * The table of the last test calls this helper and the next while the module loads, so both must
 * be declared above it. The tests further up call them in their callbacks, which run later.
 */
const project = (tasks: string, more = '') =>
  `<Project xmlns="http://schemas.microsoft.com/project">${more}<Tasks>${tasks}</Tasks></Project>`;
/**
 * Values go in unescaped, which lets a field such as PredecessorLink hold elements of its own.
 */
const task = (fields: Record<string, string>) =>
  `<Task>${Object.entries(fields)
    .map(([name, value]) => `<${name}>${value}</${name}>`)
    .join('')}</Task>`;

test('a project from elsewhere gives its tasks in their order', () => {
  const day = { Start: '2027-01-04T08:00:00', OutlineLevel: '1' };
  // The tasks are out of order on purpose: ID decides the order, not the place in the file or the
  // UID. The row with ID 0 at level 0 and the null one give no tasks. Sixteen hours make two days,
  // so "Second" ends on the 5th, and zero hours make a milestone.
  const def = tasksFromProjectXml(
    project(
      task({ UID: '7', ID: '2', Name: 'Second', Duration: 'PT16H0M0S', ...day }) +
        task({ UID: '0', ID: '0', Name: 'The project', Start: day.Start, OutlineLevel: '0' }) +
        task({ UID: '9', ID: '3', Name: 'Done', Duration: 'PT0H0M0S', ...day }) +
        task({ UID: '4', ID: '1', Name: 'First', Finish: '2027-01-06T17:00:00', ...day }) +
        task({ UID: '5', ID: '4', IsNull: '1' }),
    ),
  )!;
  expect(def.tasks.map(({ name, finish, ms }) => [name, finish, ms])).toEqual([
    ['First', '2027-01-06', undefined],
    ['Second', '2027-01-05', undefined],
    ['Done', '2027-01-04', true],
  ]);
});

// In the last row the lag is a share of the first task's length: minus 50 percent of its three
// days, 4 to 6 January, is -1.5 work days. Lags in elapsed days come back without "work".
test.each([
  ['9600', '7', [1, 2, 'FS', 2, 'work']],
  ['14400', '8', [1, 2, 'FS', 1]],
  ['-14400', '40', [1, 2, 'FS', -1]],
  ['-50', '19', [1, 2, 'FS', -1.5, 'work']],
])('a lag of %s in unit %s', (lag, unit, link) => {
  const day = { Start: '2027-01-04T08:00:00', OutlineLevel: '1' };
  const waits = `<PredecessorUID>1</PredecessorUID><LinkLag>${lag}</LinkLag><LagFormat>${unit}</LagFormat>`;
  const def = tasksFromProjectXml(
    project(
      task({ UID: '1', ID: '1', Name: 'First', Finish: '2027-01-06T17:00:00', ...day }) +
        task({ UID: '2', ID: '2', Name: 'Second', PredecessorLink: waits, ...day }),
    ),
  );
  expect(def?.links).toEqual([link]);
});

test.each([
  ['no XML', 'Task;Start'],
  ['another file', '<html/>'],
  ['nothing but the project itself', project(task({ ID: '0', Name: 'A', Start: '2027-01-04', OutlineLevel: '0' }))],
])('%s gives no chart', (_, text) => {
  expect(tasksFromProjectXml(text)).toBeNull();
});
