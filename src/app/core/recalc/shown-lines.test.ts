/*
 * Checks that what a connector notes in one step of a drag, here that it rests, still holds in a
 * later step only while it leads to the same shape.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../testing/drawing.ts';
import { ShownLines } from './shown-lines.ts';
import { WorkPage } from './work-page.ts';

test('a connector that found no better way looks again at once when it is taken to another shape', () => {
  const doc = drawing({ a: box(1, 1), b: box(4, 1), c: box(4, 3), ab: line('a', 'b') });
  const before = doc.pages[0]!;
  const { ab } = before.shapes;
  const draggedTo = (shape: string) => {
    const conn = { ...ab!.conn!, end: { shape } };
    const page = { ...before, shapes: { ...before.shapes, ab: { ...ab!, conn } } };
    // The steps share `before` but get a ShownLines of their own, so what `first` keeps has to
    // outlive it.
    const edit = { before, changed: new Set(['ab']), others: new Set<string>(), how: { isGoingOn: true } };
    return new ShownLines(new WorkPage(doc, page, edit));
  };
  const first = draggedTo('b');
  first.rest('ab', 'elsewhere');
  first.keep([]);
  expect(draggedTo('b').isResting('ab', 'elsewhere')).toBe(true);
  expect(draggedTo('c').isResting('ab', 'elsewhere')).toBe(false);
});
