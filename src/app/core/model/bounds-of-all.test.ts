/*
 * Runs edits through a store one after another and compares the rectangle around the shapes after
 * each, so growing, shrinking, deleting and undoing are covered in turn.
 */
import { expect, test } from 'vitest';
import { deleteShapes } from '../pages/delete.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { boundsOfAll } from './bounds-of-all.ts';

test('the rectangle around all shapes follows each edit', () => {
  const store = new EditorStore();
  store.setDoc(
    drawing({
      a: box(1, 1, 1, 1),
      b: box(3, 3, 1, 1),
      c: box(6, 5, 1, 1),
      m: box(0.5, 0.5, 1, 1),
      g: group(3, 2, 1, 1, ['m']),
    }),
  );
  // Asking after each edit keeps a rectangle for the next one to start from.
  const after = (recipe: (page: Page) => unknown) => {
    store.exec('Edit', (_, page) => void recipe(page));
    const { x, y, w, h } = boundsOfAll(store.docPage)!;
    return [x, y, x + w, y + h];
  };
  const move = (id: string, x: number, y: number) => after(({ shapes }) => Object.assign(shapes[id]!, { x, y }));
  expect(move('b', 3, 4)).toEqual([0.5, 0.5, 6.5, 5.5]);
  expect(move('b', 3, 7)).toEqual([0.5, 0.5, 6.5, 7.5]);
  // Before this, b reached the top edge at 7 + 0.5 = 7.5, so the kept rectangle can't be reused
  // and c's 5.5 counts again.
  expect(move('b', 3, 3)).toEqual([0.5, 0.5, 6.5, 5.5]);
  expect(move('g', 0.5, 3)).toEqual([0, 0.5, 6.5, 5.5]);
  // c alone held the right and top edges; b now gives 3.5 for both.
  expect(after(page => deleteShapes(page, ['c']))).toEqual([0, 0.5, 3.5, 3.5]);
  store.undo();
  expect(boundsOfAll(store.docPage)).toEqual({ x: 0, y: 0.5, w: 6.5, h: 5 });
});
