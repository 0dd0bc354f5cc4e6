/*
 * Checks that a text box without a width grows as somebody types, while the same text with a width
 * of 9 does not.
 */
import { expect, test } from 'vitest';
import { textShape } from './prim-shapes.ts';

test('when somebody writes more in a text of a CAD drawing, only one that had a width is wrapped', () => {
  const label = { x: 0, y: 0, h: 1, rot: 0, text: 'Bob', halign: 'left', valign: 'baseline' } as const;
  const made = [label, { ...label, width: 9 }].map(item => textShape(item, [1, 0, 0, -1, 0, 0], 1, '#000000'));
  expect(made.map(({ beh }) => beh?.textAutoWidth ?? false)).toEqual([true, false]);
});
