/*
 * Checks both halves of making room for a line's text: cutting a path at a given box, and deciding
 * from paper and style whether there is a box at all.
 */
import { expect, test } from 'vitest';
import { textOf } from '../core/model/rich-text.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { box, drawing, line } from '../core/testing/drawing.ts';
import type { Page, Shape } from '../core/types/index.ts';
import { renderContext } from './context.ts';
import { cutFor, labelGap } from './label-gap.ts';

test('a line is cut where its text stands, and nowhere else', () => {
  const way = [
    [0, 0, 0],
    [1, 4, 0],
    [1, 4, 4],
  ] as const;
  const cut = cutFor(
    { x: 1, y: -0.1, w: 1, h: 0.2 },
    way.map(seg => [...seg]),
  );
  // The box spans x 1 to 2, fractions 0.25 to 0.5 of the first stretch, so a new move starts at 2;
  // the second stretch misses it and simply continues.
  expect(cut).toEqual([
    [0, 0, 0],
    [1, 1, 0],
    [0, 2, 0],
    [1, 4, 0],
    [1, 4, 4],
  ]);
});

test.each<[string, Partial<Page>, Partial<Shape>, boolean]>([
  ['white paper', {}, {}, true],
  ['dark paper', { fill: '#202020' }, {}, false],
  ['a ground that the user has chosen', {}, { style: { block: { background: '#ffff00' } } }, false],
])('on %s', (_, page, more, isCut) => {
  const doc = drawing({ a: box(1, 1), b: box(5, 1), l: line('a', 'b', { text: textOf('Yes'), ...more }) }, page);
  const ctx = renderContext(doc, doc.pages[0]!);
  const { l } = doc.pages[0]!.shapes;
  // Only presence is compared, so the size of the gap is not covered here.
  expect(labelGap(ctx, l!, effectiveStyle(doc, l!, ctx.theme)) !== undefined).toBe(isCut);
});
