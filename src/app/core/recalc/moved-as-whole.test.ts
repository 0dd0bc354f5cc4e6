/*
 * Runs edits on a page of two boxes joined by a connector and checks which of them count as moving
 * all of it by one way, with page fields such as guides added where a case needs them.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { update } from '../update.ts';
import { isMovedAsWhole } from './moved-as-whole.ts';

const moveAll = (page: Page) => moveShapes(page, page.root, 1, 2);

test.each<[string, boolean, (page: Page) => void, Partial<Page>?]>([
  ['a page that moved', true, moveAll],
  ['one that moved away from a guide', false, moveAll, { guides: [{ id: 'g', vertical: true, pos: 3 }] }],
  ['one shape that stayed', false, page => moveShapes(page, ['a'], 1, 2)],
  ['one that went further', false, page => [page.root, ['a']].forEach(ids => void moveShapes(page, ids, 1, 2))],
  [
    'one that was renamed on the way',
    false,
    page => {
      moveAll(page);
      // Every shape still went the same way, so comparing positions alone would take this edit for
      // a plain move.
      page.shapes.a!.name = 'A';
    },
  ],
])('%s: moved as a whole is %s', (_, isWhole, recipe, fields = {}) => {
  const before = drawing({ a: box(1, 1), b: box(5, 1), c: line('a', 'b') }, fields).pages[0]!;
  expect(isMovedAsWhole(before, update(before, recipe))).toBe(isWhole);
});
