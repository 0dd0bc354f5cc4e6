/*
 * The tests check what connectors carry over from one step of a drag to the next, first on
 * ShownLines directly and then through the store's preview and commit.
 */
import { expect, test } from 'vitest';
import { isEqual } from '../equal.ts';
import { WorkPage } from '../model/work-page.ts';
import { moveShapes } from '../pages/move.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { ShownLines } from './shown-lines.ts';

test('a connector that found no better way looks again at once when it is taken to another shape', () => {
  const doc = drawing({ a: box(1, 1), b: box(4, 1), c: box(4, 3), ab: line('a', 'b') });
  const before = doc.pages[0]!;
  const { ab } = before.shapes;
  const draggedTo = (shape: string) => {
    const conn = { ...ab!.conn!, end: { shape } };
    const page = { ...before, shapes: { ...before.shapes, ab: { ...ab!, conn } } };
    // Steps are remembered by the `before` page, so every call has to pass the same object, and
    // only while the drag is going on.
    const edit = { before, changed: new Set(['ab']), others: new Set<string>(), how: { isGoingOn: true } };
    return new ShownLines(new WorkPage(doc, page, edit));
  };
  const first = draggedTo('b');
  first.rest('ab', 'elsewhere');
  // Without keep the rest would stay in this instance, and the next one would not find it.
  first.keep([]);
  expect(draggedTo('b').isResting('ab', 'elsewhere')).toBe(true);
  expect(draggedTo('c').isResting('ab', 'elsewhere')).toBe(false);
});

test('a connector stays as it was shown last, wherever its shape is let go', () => {
  const doc = drawing({ a: box(4, 4), b: box(6.5, 4), ab: line('a', 'b') });
  const jumps: number[] = [];
  for (let last = 11; last <= 16; last++) {
    const store = new EditorStore();
    store.setDoc(doc);
    for (let step = 1; step <= last; step++) store.preview((_, page) => moveShapes(page, ['b'], -step / 8, step / 8));
    const shown = store.docPage.shapes.ab!.route;
    store.commitPreview('Move');
    // Collecting the steps shows at which of the six places the commit laid the line differently
    // from the last preview.
    if (!isEqual(store.docPage.shapes.ab!.route, shown, 1e-6)) jumps.push(last);
  }
  expect(jumps).toEqual([]);
});
