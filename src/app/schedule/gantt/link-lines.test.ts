/*
 * Checks the lines of links as a whole chart draws them, where each has to make way for others,
 * for names and for the table. The tests build small charts, let partsOf place everything, and
 * then look at the corners of the routes or the side on which a name stands. They demand what a
 * reader needs, such as distance, and not exact routes, so the costs behind the choice can be
 * tuned without rewriting them.
 */
import { expect, test } from 'vitest';
import './bar-form.ts';
import type { GanttDef, GanttLink } from './definition.ts';
import { APART } from './link-ways.ts';
import { newGanttDef } from './new-chart.ts';
import { partsOf } from './parts.ts';

/** A chart of tasks in January, each with its first and last day, and who does it. */
function chart(tasks: [start: number, finish: number, res?: string][], links: GanttLink[]): GanttDef {
  // The new tasks have the ids 1, 2, 3 and so on, which the links below use, while rows count from
  // 0: task 2 is in row 1.
  const def = newGanttDef({ start: '2027-01-04', tasks: tasks.length });
  const day = (date: number) => `2027-01-${String(date).padStart(2, '0')}`;
  for (const [i, [start, finish, res]] of tasks.entries())
    Object.assign(def.tasks[i]!, { start: day(start), finish: day(finish), ...(res && { res }) });
  // Keeps every task in view, since links of tasks that aren't shown get no line.
  def.opts.to = '2027-01-31';
  return { ...def, links };
}

/**
 * `at` is the x of an upright leg and the y of a level one; `from` is never greater than `to`, so
 * overlaps can be measured without regard to direction.
 */
type Leg = [upright: boolean, at: number, from: number, to: number];

/** The straight parts of the line of each link. */
const linesOf = (def: GanttDef): { link: GanttLink; legs: Leg[] }[] =>
  [...partsOf(def).links].map(([link, { fields }]) => {
    const route = fields.route!;
    const legs = route.slice(1).map((b, i): Leg => {
      const a = route[i]!;
      return Math.abs(a.x - b.x) < 1e-6
        ? [true, a.x, Math.min(a.y, b.y), Math.max(a.y, b.y)]
        : [false, a.y, Math.min(a.x, b.x), Math.max(a.x, b.x)];
    });
    return { link, legs };
  });

test.each<[string, GanttDef]>([
  [
    'two that follow one task, and one that starts with the first of them',
    chart(
      [
        [4, 5],
        [6, 8],
        [6, 12],
        [6, 7],
      ],
      [
        [1, 2],
        [1, 4],
        [2, 3, 'SS', 0],
      ],
    ),
  ],
  [
    'ends that wait for ends, beside starts that wait for ends',
    chart(
      [
        [4, 8],
        [6, 8],
        [5, 8],
        [11, 12],
        [11, 15],
      ],
      [
        [1, 2, 'FF', 0],
        [3, 2, 'FF', 0],
        [1, 4],
        [3, 5],
      ],
    ),
  ],
])('lines of links are apart: %s', (_, def) => {
  const lines = linesOf(def);
  // Compares each pair of lines once. Two legs are too close when they run the same way, are less
  // than APART from each other and do so for more than 0.08 inches. Links from the same task are
  // let off, as they may leave it on one shared line.
  const close = lines.flatMap(({ link: a, legs }, i) =>
    lines.slice(i + 1).flatMap(({ link: b, legs: others }) =>
      legs.flatMap(([upright, at, from, to]) =>
        others
          .filter(leg => leg[0] === upright && Math.abs(leg[1] - at) < APART - 1e-6)
          .filter(leg => Math.min(to, leg[3]) - Math.max(from, leg[2]) > 0.08)
          .filter(() => a[0] !== b[0])
          .map(() => `${a} and ${b}`),
      ),
    ),
  );
  // An empty list rather than a count, so that a failure names the links that are too close.
  expect(close).toEqual([]);
});

test('a line passes beside the names of people where there is room', () => {
  const def = chart(
    [
      [4, 10],
      [4, 8, 'Jonas Weber'],
      [18, 20],
    ],
    [[1, 3]],
  );
  const { legs } = linesOf(def)[0]!;
  const { rows } = partsOf(def);
  const { x, w, middle } = rows[1]!.place!;
  // An upright leg that passes the middle of the row from 0.1 to 0.6 inches right of the bar,
  // where the name stands. The first task ends two days after this bar, at 0.5 inches, so going
  // straight down from its end would hit the name.
  const isThrough = ([upright, at, from, to]: Leg) =>
    upright && at > x + w + 0.1 && at < x + w + 0.6 && from < middle && middle < to;
  expect(legs.some(isThrough)).toBe(false);
});

test('a name stands on the other side of its bar when a line can only run through it, for as long as that is so', () => {
  const def = chart(
    [
      [13, 13],
      [10, 11, 'Jonas Weber'],
      [15, 18],
    ],
    [[1, 3]],
  );
  // The line leaves from the middle of the 13th, 1.5 days or 0.375 inches after the bar that ends
  // on the 11th, and so right through a name on its right.
  def.tasks[0]!.ms = true;
  const labels = (def: GanttDef, shown?: GanttDef) =>
    [...partsOf(def, shown).parts].find(({ key }) => key === 'b:2')!.fields.sol!.lbl;
  expect(labels(def)).toEqual({ l: 'Jonas Weber' });
  // Passing the earlier chart as the one shown proves that the name returns to the right once the
  // link is gone, and that the move isn't kept.
  expect(labels({ ...def, links: [] }, def)).toEqual({ r: 'Jonas Weber' });
});

test('links between tasks at the beginning of the timescale keep out of the table', () => {
  const def = chart(
    [
      [4, 4],
      [4, 8],
      [4, 6],
      [6, 8],
      [4, 5],
    ],
    [
      [1, 2, 'SS', 0],
      [2, 3, 'SS', 0],
      [3, 4, 'SS', 2],
      [4, 5, 'SS', -2],
      [5, 4, 'SF', 0],
    ],
  );
  def.tasks[0]!.ms = true;
  // Puts the 4th at the very edge of the timescale. Lines between starts usually first go left,
  // which here would lead into the table.
  def.opts.from = '2027-01-04';
  const { links, layout } = partsOf(def);
  const xs = [...links.values()].flatMap(({ fields }) => fields.route!.map(({ x }) => x));
  // The layout's x is where the table ends, so no corner of any line may be left of it.
  expect(Math.min(...xs)).toBeGreaterThanOrEqual(layout.x);
});
