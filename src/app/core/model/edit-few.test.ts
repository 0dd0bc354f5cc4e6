import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { editFew } from './edit-few.ts';
import { changedSince } from './found-on-page.ts';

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

test('it notes nothing when it changes more than shapes one by one', () => {
  expect(noted(page => Object.assign(page, { shapes: { a: page.shapes.a } }))).toBeUndefined();
  const moved = noted(({ shapes }, pages) => {
    shapes.a!.x++;
    pages.reverse();
  });
  expect(moved).toBeUndefined();
});
