import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { deleteShapes } from '../pages/delete.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { idsOfKind } from './found-on-page.ts';

const editor = () => {
  const store = new EditorStore();
  store.setDoc(drawing({ a: box(1, 1), b: box(3, 1, 1, 1, { hidden: true }), c: box(5, 1), far: box(9, 9) }));
  return store;
};

test('a page is searched again only when an edit concerns what was found', () => {
  const store = editor();
  let isSearched = false;
  const hidden = idsOfKind(({ id, hidden }) => {
    isSearched ||= id === 'far';
    return hidden === true;
  });
  const after = (recipe: (page: Page) => unknown) => {
    store.exec('Edit', (_, page) => void recipe(page));
    isSearched = false;
    return [hidden(store.docPage).join(), isSearched ? 'searched' : 'kept'];
  };
  expect(hidden(store.docPage)).toEqual(['b']);
  store.exec('Edit', (_, { shapes }) => void shapes.a!.x++);
  expect(after(({ shapes }) => Object.assign(shapes.a!, { x: 2 }))).toEqual(['b', 'kept']);
  expect(after(({ shapes }) => Object.assign(shapes.a!, { hidden: true }))).toEqual(['a,b', 'searched']);
  expect(after(page => deleteShapes(page, ['c']))).toEqual(['a,b', 'kept']);
  expect(after(page => deleteShapes(page, ['b']))).toEqual(['a', 'searched']);
  store.undo();
  expect(hidden(store.docPage)).toEqual(['a', 'b']);
});

test('pages that can no longer be had back by Undo are let go', async () => {
  setFlagsFromString('--expose-gc');
  const store = editor();
  store.settings = { ...store.settings, undoLevels: 1 };
  const pages: WeakRef<Page>[] = [];
  for (let i = 0; i < 5; i++) {
    store.exec('Move', (_, { shapes }) => void shapes.a!.x++);
    pages.push(new WeakRef(store.docPage));
  }
  await new Promise(done => setTimeout(done));
  runInNewContext('gc')();
  expect(pages.map(page => page.deref() !== undefined)).toEqual([false, false, false, true, true]);
});
