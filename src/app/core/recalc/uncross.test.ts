/*
 * Four boxes stand in a column, and the test checks that the two connectors which skip a box run
 * on opposite sides.
 */
import { expect, test } from 'vitest';
import { pointsBounds } from '../geometry/rect.ts';
import { box, drawing, line } from '../testing/drawing.ts';

test('connectors that pass steps of a column one after the other do so on either side of it', () => {
  const { shapes } = drawing({
    a: box(4, 1),
    b: box(4, 2.5),
    c: box(4, 4),
    d: box(4, 5.5),
    ab: line('a', 'b'),
    bc: line('b', 'c'),
    cd: line('c', 'd'),
    ac: line('a', 'c'),
    bd: line('b', 'd'),
  }).pages[0]!;
  // The leftmost point of the route decides, not its ends.
  const isLeft = (id: string) => pointsBounds(shapes[id]!.route!).x < 3.5;
  expect(isLeft('ac')).toBe(!isLeft('bd'));
});
