/*
 * Checks schedule against small charts written as short strings. A chart is built from text,
 * scheduled in place, and its tasks are read back as pairs of days that stand next to the expected
 * ones. On the way each such chart is scheduled a second time, so a case also fails when its
 * result isn't stable. Larger charts and random ones take the same path, while loops are judged by
 * the links that schedule gives back.
 */
import { expect, test } from 'vitest';
import { random } from '../../core/testing/random.ts';
import { deepCopy } from '../../core/update.ts';
import type { GanttDef, GanttLink, GanttTask, LinkType } from './definition.ts';
import { linksReach } from './links.ts';
import { defaultOpts, newGanttDef, sampleGanttDef } from './new-chart.ts';
import { schedule } from './schedule.ts';

/**
 * Tasks from 1, each with its days in January 2027 (the 4th is a Monday): "4-5" two days, "7" a milestone, ">4-5" one
 * level down, "7-8@7" held at the 7th by the user. Links: "1-2" or "1-2FF+1".
 */
function chart(tasks: string, links = ''): GanttDef {
  // Two digits are needed because schedule compares dates as text: "2027-01-9" would come after
  // "2027-01-12".
  const day = (date: string) => `2027-01-${date.padStart(2, '0')}`;
  return {
    v: 2,
    next: 1,
    tasks: tasks.split(' ').map((text, i): GanttTask => {
      // A lone day makes a milestone, so "4" and "4-4" differ: the second is a task of one day.
      // Text that doesn't match throws here.
      const [, levels, start, finish, held] = /^(>*)(\d+)(?:-(\d+))?(?:@(\d+))?$/.exec(text)!;
      return {
        id: i + 1,
        name: `${i + 1}`,
        start: day(start!),
        finish: day(finish ?? start!),
        pct: 0,
        level: levels!.length,
        ...(!finish && { ms: true }),
        ...(held && { snet: day(held) }),
      };
    }),
    links: (links.match(/\S+/g) ?? []).map((text): GanttLink => {
      // A lag is read only after a type: "1-2FS-2" gives [1, 2, 'FS', -2], and "1-2FF" gets lag 0
      // from the empty rest.
      const [, from, to, type, lag] = /^(\d+)-(\d+)([A-Z]*)(.*)$/.exec(text)!;
      return type ? [+from!, +to!, type as LinkType, +lag!] : [+from!, +to!];
    }),
    cols: [],
    opts: defaultOpts('2027-01-04'),
  };
}

/**
 * The month is dropped, so expected days have to stay within January.
 */
const dates = ({ tasks }: GanttDef) =>
  tasks.map(({ start, finish }) => `${+start.slice(8)}-${+finish.slice(8)}`).join(' ');

/** Schedules twice: the second time nothing may move. */
function scheduled(def: GanttDef): GanttDef {
  // This changes the chart itself, so the copy has to be taken afterwards; comparing whole charts
  // also catches links, levels or flags that change on the second run.
  schedule(def);
  const again = deepCopy(def);
  schedule(again);
  expect(again).toEqual(def);
  return def;
}

// Columns are name, tasks, links and expected days. Summaries move by work days: with task 1
// ending on the 5th, the subtasks 4-4 and 6-7 both go two work days on, to 6-6 and 8-11, over the
// weekend of the 9th. In the last row the repeated pair, the link of 2 to itself and the one to
// the unknown task 9 are dropped.
test.each([
  ['follows the day after, over a weekend', '4-8 4-5', '1-2', '4-8 11-12'],
  ['follows a milestone on its day', '6 4-5', '1-2', '6-6 6-7'],
  ['follows a milestone at the end of a week on the next one', '4-8 4 4-5', '1-2 2-3', '4-8 8-8 11-12'],
  ['follows milestones that stand where a task ends', '4-8 4 4 4-5', '1-2 2-3 3-4', '4-8 8-8 8-8 11-12'],
  ['follows a milestone that the user moved to a day', '4-8 4@12 4-5', '1-2 2-3', '4-8 12-12 12-13'],
  ['may overlap with a negative lag', '4-7 11-11', '1-2FS-2', '4-7 6-6'],
  ['waits whole days for a part of one', '4-5 4-5', '1-2FS+0.5', '4-5 7-8'],
  ['starts with another', '5-8 11-11', '1-2SS+1', '5-8 6-6'],
  ['ends with another, from before', '4-12 4-6', '1-2FF', '4-12 8-12'],
  ['ends with another, from behind', '4-12 14-18', '1-2FF', '4-12 8-12'],
  ['ends before another starts', '13-14 4-5', '1-2SF', '13-14 11-12'],
  ['ends before the weekend after which another starts', '18-19 4-5', '1-2SF', '18-19 14-15'],
  ['is not pulled before a start that the user set', '4-4 7-8@7', '1-2', '4-4 7-8'],
  ['goes by the links and not by the list', '4-4 4-4 4-4', '3-1 2-3', '6-6 4-4 5-5'],
  ['moves a summary with its subtasks', '4-5 4-7 >4-4 >6-7', '1-2', '4-5 6-11 6-6 8-11'],
  ['pulls a summary back', '4-5 18-21 >18-18 >20-21', '1-2', '4-5 6-11 6-6 8-11'],
  ['holds chains within a linked summary', '4-5 4-7 >4-4 >4-4', '1-2 3-4', '4-5 6-7 6-6 7-7'],
  ['starts no earlier than its linked summary', '4-7 4-5 >4-4 4-4', '1-2 4-3', '4-7 8-8 8-8 4-4'],
  ['ends a summary with another task', '4-15 4-7 >4-4 >6-7', '1-2FF', '4-15 12-15 12-12 14-15'],
  ['follows the last subtask of a summary', '4-4 >4-4 >4-12 4-4', '1-4', '4-12 4-4 4-12 13-13'],
  ['keeps the first of two links', '4-4 4-4', '1-2 1-2FS+5 2-2 1-9', '4-4 5-5'],
])('a linked task %s', (_, tasks, links, expected) => {
  expect(dates(scheduled(chart(tasks, links)))).toEqual(expected);
});

test('a subtask that was moved within a linked summary stays there, and comes back when the summary does', () => {
  const def = chart('4-5 6-8 >7-7@7 >8-8', '1-2');
  // The link would allow the 6th, one day back, but the start held at the 7th limits the shift to
  // 0.
  expect(dates(scheduled(def))).toBe('4-5 7-8 7-7 8-8');
  def.tasks[0]!.finish = '2027-01-12';
  expect(dates(scheduled(def))).toBe('4-12 13-14 13-13 14-14');
  def.tasks[0]!.finish = '2027-01-05';
  // Going back from the 13th, the link allows five work days and the held start only four, so both
  // subtasks return to where they were.
  expect(dates(scheduled(def))).toBe('4-5 7-8 7-7 8-8');
});

// The 9th is a Saturday: without links nothing is placed, so even a start on a weekend stays.
test('without links a task keeps its start and forgets who set it', () => {
  const def = scheduled(chart('9-10@9'));
  expect(def.tasks[0]).toEqual({ id: 1, name: '1', start: '2027-01-09', finish: '2027-01-10', pct: 0 });
});

test('a link from or to a summary counts for its subtasks: what closes a loop is left out and named', () => {
  const def = sampleGanttDef('2027-01-04');
  // Taken before the links are replaced, so linksReach below is asked about the sample's own
  // links.
  const before = deepCopy(def);
  // Every task linked with the next, summaries included.
  def.links = def.tasks.slice(1).map(({ id }) => [id - 1, id]);
  expect(linksReach(before, 2, 1)).toBe(true);
  expect(linksReach(before, 1, 2)).toBe(true);
  expect(linksReach(before, 7, 2)).toBe(false);
  expect(schedule(def)).toEqual([
    [1, 2],
    [4, 5],
  ]);
  expect(def.tasks.at(-1)!.finish).toBe(before.tasks.at(-1)!.finish);
  expect(schedule(chart('4-4 4-4 4-4', '1-2 2-3 3-1'))).toEqual([[3, 1]]);
});

test('summaries take dates, length and weighted progress from their subtasks; levels go one step deeper at most', () => {
  const def = chart('4 >>>5-5 >5-7 8-8');
  for (const [i, pct] of [0, 100, 20, 120].entries()) def.tasks[i]!.pct = pct;
  // Level 3 right below level 0 becomes 1. The subtasks last one and three days, so progress is (1
  // × 100 + 3 × 20) / 4 = 40, and 120 is cut to 100.
  expect(dates(scheduled(def))).toBe('5-7 5-5 5-7 8-8');
  expect(def.tasks.map(({ pct, level = 0 }) => [pct, level])).toEqual([
    [40, 0],
    [100, 1],
    [20, 1],
    [100, 0],
  ]);
  // Task 1 was written as a milestone, but a summary gets its length from its subtasks and loses
  // that mark.
  expect(def.tasks[0]!.ms).toBeUndefined();
});

test('a long chain is placed to its end at once, in whatever order its links are listed', () => {
  const def = newGanttDef({ start: '2027-01-04' });
  const count = 2000;
  def.tasks = Array.from({ length: count }, (_, i) => ({ ...def.tasks[0]!, id: i + 1 }));
  // Listed from the end: [1999, 2000] comes first and [1, 2] last, against the order in which the
  // tasks depend on each other.
  def.links = Array.from({ length: count - 1 }, (_, i) => [count - i - 1, count - i]);
  scheduled(def);
  // The last task starts 1999 work days after the first: 399 weeks and 4 days from Monday, 4
  // January 2027.
  expect(def.tasks.at(-1)!.start).toBe('2034-09-01');
});

// No dates are expected here; the check is the second run within scheduled.
test('whatever the links, tasks stand still once they are placed', () => {
  for (let seed = 1; seed <= 400; seed++) {
    const next = random(seed);
    const upTo = (count: number) => Math.floor(next() * count);
    const some = (count: number, make: () => string) => Array.from({ length: count }, make).join(' ');
    // Starts run from 1 to 20 and finishes reach 25 at most, so each date exists in January.
    const tasks = some(8, () => {
      const start = 1 + upTo(20);
      return `${'>'.repeat(upTo(3))}${start}${next() < 0.1 ? '' : `-${start + upTo(6)}`}${next() < 0.1 ? `@${start}` : ''}`;
    });
    // Links may repeat, close loops or join a task to itself, which schedule has to sort out
    // first. Lags lie between -0.5 and 0.5, so they try the rounding of parts of a day.
    const links = some(6, () => `${1 + upTo(8)}-${1 + upTo(8)}${['FS', 'SS', 'FF', 'SF'][upTo(4)]}${next() - 0.5}`);
    const def = chart(tasks, links);
    if (seed % 3 === 0) def.opts.durFmt = 'ed';
    scheduled(def);
  }
});
