/*
 * Moves a box that a line is glued to and checks where the pass after the edit writes its results.
 */
import { expect, test } from 'vitest';
import { asEdited } from '../model/edit-copy.ts';
import { editFew } from '../model/edit-few.ts';
import { placesOnPage } from '../model/places.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Doc } from '../types/index.ts';
import { followEdit } from './placing.ts';

const doc = drawing({ a: box(1, 1), b: box(5, 1), c: line('a', 'b') });
const lines = placesOnPage((page, ids) => [...ids].flatMap(id => (id === 'c' ? { id, r: page.shapes[id]! } : [])));

test('what follows from an edit is written in the copy that the edit has made, and the edit can be had again', () => {
  const edited = editFew(doc, ({ pages }) => void pages[0]!.shapes.b!.y++);
  // Cloned before the pass, because it writes into the shapes record of `edited` itself, and a
  // mere reference would change along with it.
  const [before, after] = [doc, edited].map(({ pages }) => structuredClone(pages[0]!.shapes));
  const reaches = ({ pages }: Doc) => lines(pages[0]!).near({ x: 3, y: 1.9, w: 0.1, h: 0.2 }).length > 0;
  // The same record is searched before and after the pass, so an answer kept from this first
  // search would fail the later one.
  expect(reaches(edited)).toBe(false);
  const shown = followEdit(doc, edited, { isGoingOn: true }).doc;
  expect(shown.pages[0]!.shapes).toBe(edited.pages[0]!.shapes);
  expect(shown.pages[0]!.shapes.c).toMatchObject({ end: { y: 2 } });
  expect(reaches(shown)).toBe(true);
  expect(asEdited(edited).pages[0]!.shapes).toEqual(after);
  expect(doc.pages[0]!.shapes).toEqual(before);
});
