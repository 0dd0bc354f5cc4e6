/*
 * Checks which sides connectors take once all of a page are laid, where the order of laying alone
 * could give a worse result. Each test reads the finished shapes of a drawing and compares sides,
 * starting points or the number of corners, not whole routes.
 */
import { expect, test } from 'vitest';
import { pointsBounds } from '../../geometry/rect.ts';
import { textOf } from '../../model/rich-text.ts';
import { box, drawing, line } from '../../testing/drawing.ts';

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
  // A single point left of x = 3.5 makes a route a left one. Which of the two goes left is open,
  // as long as the other doesn't.
  const isLeft = (id: string) => pointsBounds(shapes[id]!.route!).x < 3.5;
  expect(isLeft('ac')).toBe(!isLeft('bd'));
});

test('two answers leave a decision by different sides, whichever of them was drawn first', () => {
  const answer = (text: string) => ({ text: textOf(text) });
  const { shapes } = drawing({
    a: box(1, 2, 1.4, 0.9),
    b: box(2.8, 2),
    question: box(4.7, 2, 1.4, 0.9),
    c: box(6.5, 2),
    d: box(8.1, 2),
    // It arrives from above.
    over: line('a', 'question', answer('Yes')),
    yes: line('question', 'd', answer('Yes')),
    no: line('question', 'c', answer('No')),
    bq: line('b', 'question'),
    cd: line('c', 'd'),
  }).pages[0]!;
  expect(shapes.yes!.begin).not.toEqual(shapes.no!.begin);
});

test('neighbours are joined straight, also where another connector was led to that side at first', () => {
  const diamond = { geom: { t: 'preset' as const, p: 'diamond' } };
  const { shapes } = drawing({
    far: box(7.2, 1.2),
    above: box(1.2, 2.7, 1, 0.45),
    pay: box(1.2, 4.3, 1, 0.75, diamond),
    close: box(3.2, 4.3, 1, 0.75, diamond),
    next: line('pay', 'close'),
    back: line('far', 'pay'),
  }).pages[0]!;
  // Two points are one straight leg, which is possible since both diamonds have the same height
  // and y.
  expect(shapes.next!.route).toHaveLength(2);
});
