/*
 * Follows edits to their settled state, first through Edit, then through the store, and last on a
 * bare WorkPage. The tests share one drawing, two boxes joined by a connector, so none may change
 * it in place. What they guard is that earlier pages keep their shapes and search results while
 * later ones move on.
 */
import { expect, test } from 'vitest';
import { Edit } from '../recalc/edit.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Doc } from '../types/index.ts';
import { idsOfKind } from './found-on-page.ts';
import { indexOf } from './page-index.ts';
import { placesOnPage } from './places.ts';
import { textOf } from './rich-text.ts';
import { WorkPage } from './work-page.ts';

const doc = drawing({ a: box(1, 1), b: box(5, 1), c: line('a', 'b') });
/**
 * Holds only the connector c, with its own record as the rectangle, so a hit can come from nothing
 * else.
 */
const lines = placesOnPage((page, ids) => [...ids].flatMap(id => (id === 'c' ? { id, r: page.shapes[id]! } : [])));

test('what follows from an edit that goes on follows anew in the end', () => {
  const edit = new Edit(doc, ({ pages }) => void pages[0]!.shapes.b!.y++);
  const before = structuredClone(doc);
  const reaches = ({ pages }: Doc) => lines(pages[0]!).near({ x: 3, y: 1.9, w: 0.1, h: 0.2 }).length > 0;
  expect(reaches(doc)).toBe(false);
  const shown = edit.followed({ isGoingOn: true }).doc;
  expect(shown.pages[0]!.shapes.c).toMatchObject({ end: { y: 2 } });
  expect(reaches(shown)).toBe(true);
  // Following once more without isGoingOn must start from the edit again and reach the same
  // result.
  expect(edit.followed().doc).toEqual(shown);
  expect(doc).toEqual(before);
});

test('connectors of a drawing that was built in place are found where they run', () => {
  const { lines } = indexOf(doc.pages[0]!);
  const isFound = (x: number) => lines.near({ x, y: 1, w: 0.1, h: 0.1 }).length > 0;
  expect([1, 3].map(isFound)).toEqual([false, true]);
});

test('what follows from the next edit leaves the drawing before it alone', () => {
  const words = { text: textOf('some words that need more than a line'), beh: { textAutoHeight: true } };
  const saved = drawing({ a: box(1, 1), b: box(5, 5, 1, 1, words) });
  // Its letters were larger where it was drawn.
  saved.pages[0]!.shapes.b!.h = 3;
  const store = new EditorStore();
  store.setDoc(saved);
  store.exec('Move', (_, page) => void page.shapes.a!.y++);
  store.execDoc('Theme', doc => void Object.assign(doc, { theme: { ...doc.theme, id: 'sandstone' } }));
  expect(store.docPage.shapes.b!.h).toBeLessThan(2);
  // This takes back only the theme, so the height of 3 has to return: settling b anew may not have
  // written into the older record.
  store.undo();
  expect(store.docPage.shapes.b!.h).toBe(3);
});

test('a drag that ends where it began leaves alone what followed from the edit before', () => {
  const store = new EditorStore();
  store.setDoc(drawing({ a: box(1, 1), note: box(1, 3, 1, 1, { callout: { target: 'a' } }) }));
  store.exec('Move', (_, page) => void page.shapes.a!.x++);
  const moved = store.doc;
  expect(store.docPage.shapes.note!.x).toBe(2);
  store.preview((_, page) => void page.shapes.a!.x++);
  // An empty step puts a back to x 2, where the first move left it, so the commit must keep the
  // same document object.
  store.preview(() => {});
  store.commitPreview('Move');
  expect(store.doc).toBe(moved);
});

test('who searches a page while shapes settle is told what is true at that moment', () => {
  const [page] = doc.pages as [Doc['pages'][0]];
  const work = new WorkPage(doc, page, { before: page, changed: new Set(), others: new Set() });
  const callouts = idsOfKind(({ callout }) => callout !== undefined);
  const places = placesOnPage((on, ids) => [...ids].flatMap(id => (id === 'a' ? { id, r: on.shapes[id]! } : [])));
  const found = (on = work.page) => [
    callouts(on),
    places(on)
      .near({ x: 8, y: 1, w: 1, h: 1 })
      .map(({ id }) => id),
  ];
  work.put('b', { y: 2 });
  expect(found()).toEqual([[], []]);
  // This page has been searched, so the next put has to turn to a new one and leave its shape a
  // and its answers alone.
  const then = work.page;
  work.put('a', { x: 8, callout: { target: 'b' } });
  expect(found()).toEqual([['a'], ['a']]);
  expect([then.shapes.a, ...found(then)]).toEqual([page.shapes.a, [], []]);
});
