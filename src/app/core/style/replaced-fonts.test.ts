/*
 * Checks that namedFonts gathers theme, run and bullet fonts of several pages into one sorted
 * list.
 */
import { expect, test } from 'vitest';
import { placeBasic } from '../masters/place.ts';
import { newDoc, newPage } from '../model/create.ts';
import { update } from '../update.ts';
import { namedFonts } from './replaced-fonts.ts';

test('a drawing names the fonts of its texts, bullets and pages', () => {
  const doc = update(newDoc(), draft => {
    const page = newPage(draft, 'Second', { theme: { id: 'mono' } });
    draft.pages.push(page);
    const shape = placeBasic(draft, draft.pages[0]!, 'rect', 1, 1, 1, 1);
    shape.text = { paras: [{ runs: [{ t: 'a', s: { font: 'Courier New' } }], s: { bulletFont: 'Times New Roman' } }] };
  });
  // Two names are written on the shape; the others come from the pages' themes, which count even
  // without shapes.
  expect(namedFonts(doc)).toEqual(['Arial', 'Calibri', 'Courier New', 'Times New Roman']);
});
