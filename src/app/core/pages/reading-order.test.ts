/*
 * Checks the order in which shapes are read: the user's own list first, then drawing order, with
 * some connectors moved to the end.
 */
import { expect, test } from 'vitest';
import { newLayer } from '../model/create.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { shapesInReadingOrder } from './reading-order.ts';

test('a page is read as the user says, without what is hidden', () => {
  const away = { ...newLayer('Away'), visible: false };
  const [page] = drawing(
    { a: box(1, 1), b: box(3, 1, 1, 1, { layers: [away.id] }), c: box(5, 1, 1, 1, { hidden: true }), d: box(7, 1) },
    { layers: [away], readingOrder: ['d', 'gone', 'b', 'd'] },
  ).pages;
  // No shape is called 'gone', b and c are invisible, and d counts once; a, which isn't listed,
  // follows.
  expect(shapesInReadingOrder(page!)).toEqual(['d', 'a']);
});

test('connectors behind the shapes that they join are read after these, others where they were drawn', () => {
  const shapes = { a: box(1, 1), b: box(3, 1), c: box(5, 1), ab: line('a', 'b'), bc: line('b', 'c') };
  const [page] = drawing(shapes).pages;
  // ab comes before both its ends and goes last; bc comes after b and stays.
  expect(shapesInReadingOrder({ ...page!, root: ['ab', 'a', 'b', 'bc', 'c'] })).toEqual(['a', 'b', 'bc', 'c', 'ab']);
});
