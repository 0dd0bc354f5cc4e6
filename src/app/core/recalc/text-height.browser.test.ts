import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test('a box that follows its text is as high as the font of a new theme needs', () => {
  // Half of these lines fill the box to its last point in the first font.
  const text = textOf('the quick brown fox jumps over the lazy dog '.repeat(12));
  const auto = { text, beh: { textAutoHeight: true } };
  const doc = drawing({
    follows: box(3, 3, 3, 1, auto),
    own: box(7, 3, 3, 1, { ...auto, style: { char: { font: 'Calibri' } } }),
  });
  const before = doc.pages[0]!.shapes;
  const { shapes } = edit(doc, draft => {
    draft.theme = { id: 'harbor', variant: 0 };
  });
  expect(shapes.follows!.h).toBeGreaterThan(before.follows!.h + 0.1);
  expect(shapes.own).toBe(before.own);
});
