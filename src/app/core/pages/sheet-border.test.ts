/*
 * Lays a sheet border on drafts of a self-sizing page and checks both the place it gets and the
 * page size that is left. Each row carries the page, the border's size, the expected place and the
 * expected page fields. The place escapes from the update callback through a variable, since only
 * the draft can be laid on.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { update } from '../update.ts';
import { layBorder, type Placed } from './sheet-border.ts';

const print = (paper: string, w: number, h: number, landscape: boolean) =>
  ({ paper, w, h, landscape, fit: 'actual', margins: 0.25 }) satisfies Page['print'];
const A4 = { w: 11.693, h: 8.268, print: print('A4', 8.268, 11.693, true) };
const GROWN = { w: 8.5, h: 22, autoBase: { x: 0, y: 0, w: 8.5, h: 11 }, print: print('Letter', 8.5, 11, false) };

test.each<[string, Partial<Page>, [w: number, h: number], Placed, Partial<Page>]>([
  ['lies on a page of its size', A4, [11.69, 8.27], { x: 5.8465, y: 4.134, w: 11.693, h: 8.268 }, { w: 11.693 }],
  ['brings its paper to a smaller page', A4, [17, 11], { x: 8.5, y: 5.5, w: 17, h: 11 }, { w: 17, h: 11 }],
  ['turns the sheets of a page', GROWN, [11, 8.5], { x: 5.5, y: 4.25, w: 11, h: 8.5 }, { w: 11, h: 25.5 }],
  ['lies on the sheet under it', GROWN, [8.5, 11], { x: 4.25, y: 16.5, w: 8.5, h: 11 }, { w: 8.5, h: 22 }],
])('the border of a sheet %s', (_, page, [w, h], placed, size) => {
  const doc = drawing({ a: box(4, 1), ...(page === GROWN && { b: box(4, 20) }) }, { ...page, autoSize: true });
  let at: Placed | undefined;
  const next = update(doc, draft => {
    // At y 15 the 8.5 wide border hits the second sheet: (15 - 5.5) / 11 rounds to 1, which gives
    // the middle 5.5 + 11 = 16.5.
    at = layBorder(draft, draft.pages[0]!, { w, h }, { x: 5, y: page === GROWN && w < 11 ? 15 : 5 });
  });
  for (const key of ['x', 'y', 'w', 'h'] as const) expect(at![key]).toBeCloseTo(placed[key], 3);
  expect(next.pages[0]).toMatchObject(size);
});
