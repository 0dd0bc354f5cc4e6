import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import type { Doc, Page } from '../types/index.ts';
import { editFew } from './edit-few.ts';
import { changedSince } from './found-on-page.ts';
import { layersOf } from './laid-over.ts';

const [first] = drawing({ a: box(1, 1), b: box(3, 1), c: box(5, 1), d: box(7, 1) }).pages;
const base = { ...drawing({}), pages: [first!, { ...first!, id: 'other' }] };

const noted = (recipe: (page: Page, pages: Page[]) => void) => {
  const { pages } = editFew(base, draft => recipe(draft.pages[0]!, draft.pages));
  return changedSince(first!, pages.find(({ id }) => id === first!.id)!);
};

test('an edit notes the shapes that it touched, in the order of the page', () => {
  const touched = noted(({ shapes }) => {
    shapes.new = { ...shapes.a!, id: 'new' };
    shapes.c!.x++;
    delete shapes.b;
  });
  expect(touched).toEqual(['b', 'c', 'new']);
});

test('it notes nothing when it gives a page other shapes all at once', () => {
  expect(noted(page => Object.assign(page, { shapes: { a: page.shapes.a } }))).toBeUndefined();
});

test('it finds the page again that it put elsewhere', () => {
  const touched = noted(({ shapes }, pages) => {
    shapes.a!.x++;
    pages.reverse();
  });
  expect(touched).toEqual(['a']);
});

test('all shapes are copied only for many new records, and never changed in place', () => {
  const many = Object.fromEntries(Array.from({ length: 300 }, (_, i) => [`s${i}`, box(i, 1)]));
  const doc = drawing(many);
  const before = structuredClone(doc);
  const edited = (from: Doc, count: number) =>
    editFew(from, ({ pages }) => {
      for (let i = 0; i < count; i++) pages[0]!.shapes[`s${i}`]!.y++;
    });
  const shapesOf = ({ pages }: Doc) => pages[0]!.shapes;
  const few = edited(edited(doc, 1), 2);
  expect(layersOf(shapesOf(few)).below).toBe(shapesOf(doc));
  expect(Object.values(shapesOf(few)).map(({ y }) => y)).toEqual([3, 2, ...Array.from({ length: 298 }, () => 1)]);
  const more = edited(few, 200);
  expect(layersOf(shapesOf(more)).below).toBe(shapesOf(more));
  expect([0, 1, 199, 200].map(i => shapesOf(more)[`s${i}`]!.y)).toEqual([4, 3, 2, 1]);
  expect(shapesOf(few).s0!.y).toBe(3);
  expect(doc).toEqual(before);
});
