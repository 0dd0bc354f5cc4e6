/*
 * Feeds hand-made ways to falseJoins and checks which pairs of shapes seem joined though no line
 * leads from one to the other. The shapes all lie at the origin, as only their ids and the given
 * ways count.
 */
import { expect, test } from 'vitest';
import { line } from '../../testing/drawing.ts';
import type { Page, Shape } from '../../types/index.ts';
import { type Course, falseJoins } from './false-joins.ts';

const SHAPES = Object.fromEntries(['a', 'b', 'c', 'd'].map(id => [id, { id, x: 0, y: 0 } as Shape]));

const course = (from: string, to: string, ...places: [number, number][]): Course => ({
  line: line(from, to)(from + to, { shapes: SHAPES } as Page),
  way: places.map(([x, y]) => ({ x, y })),
});

// In the first case b turns twice to reach d, and just as often to go back along the bar to c. In
// the second it would turn up, left and down to get there, which is harder than its own way.
test.each<[string, Course[], string[]]>([
  [
    'two stems above a bar and two branches below it join all four',
    [
      course('a', 'c', [1, 1], [1, 2], [1.2, 2], [1.2, 3]),
      course('a', 'd', [1, 1], [1, 2], [2.5, 2], [2.5, 3]),
      course('b', 'd', [2.3, 1], [2.3, 2], [2.5, 2], [2.5, 3]),
    ],
    ['b c'],
  ],
  [
    'a stem that meets the last leg only',
    [
      course('a', 'c', [1, 1], [1, 2], [1.2, 2], [1.2, 3]),
      course('a', 'd', [1, 1], [1, 2], [2.5, 2], [2.5, 3]),
      course('b', 'd', [3.5, 2.4], [2.5, 2.4], [2.5, 3]),
    ],
    [],
  ],
  [
    'one source with two targets',
    [course('a', 'c', [1, 1], [1, 2], [0.2, 2], [0.2, 3]), course('a', 'd', [1, 1], [1, 2], [2.5, 2], [2.5, 3])],
    [],
  ],
])('%s', (_, courses, joined) => {
  const at = (shape: string) =>
    courses.filter(({ line }) => [line.conn!.begin, line.conn!.end].some(end => end!.shape === shape));
  const joins = courses.flatMap(course => falseJoins(course, at));
  // All three courses of the first case find the same pair, hence the set.
  expect([...new Set(joins.map(({ from, to }) => `${from} ${to}`))]).toEqual(joined);
});
