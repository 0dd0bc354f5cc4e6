/*
 * Edits boxes whose height follows their text and checks the height that results, first after a
 * change of theme, then over a chain of edits to one box in which each starts from the page that
 * the last one left.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Page, Shape } from '../types/index.ts';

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
    draft.theme = { id: 'blueprint', variant: 0 };
  });
  expect(shapes.follows!.h).toBeGreaterThan(before.follows!.h + 0.1);
  // `own` names its font, so the theme doesn't change its height, and it has to stay the very same
  // object.
  expect(shapes.own).toBe(before.own);
});

test('the height that was drawn, pulled or typed is the least of a box that follows its text', () => {
  const more = textOf('the quick brown fox jumps over the lazy dog '.repeat(12));
  const doc = drawing({
    drawn: box(3, 3, 3, 2, { text: textOf('Remarks'), beh: { isTextBox: true, textAutoHeight: true, leastHeight: 2 } }),
  });
  const top = (page: Page) => page.shapes.drawn!.y - page.shapes.drawn!.h / 2;
  const next = (recipe: (shape: Shape) => unknown) => {
    const page = edit(doc, (_, { shapes }) => void recipe(shapes.drawn!));
    doc.pages[0] = page;
    return page.shapes.drawn!.h;
  };
  expect(next(shape => Object.assign(shape, { text: textOf('Other remarks') }))).toBe(2);
  expect(next(shape => Object.assign(shape, { w: 1, text: more }))).toBeGreaterThan(3);
  // The box grows downwards: its middle moves by half the growth, so the top stays at 3 - 2 / 2 =
  // 2.
  expect(top(doc.pages[0]!)).toBeCloseTo(2);
  expect(next(shape => Object.assign(shape, { text: textOf('Remarks') }))).toBe(2);
  expect(next(shape => Object.assign(shape, { h: 2.6 }))).toBe(2.6);
  // 0.1 is below the least height of 2.6 and replaces it, but the text needs about 0.33 and the
  // larger of the two counts.
  expect(next(shape => Object.assign(shape, { h: 0.1 }))).toBeCloseTo(0.33, 1);
  expect(next(shape => Object.assign(shape, { h: 1 }))).toBe(1);
  // "Resize shape to fit text" off and on.
  expect(next(shape => Object.assign(shape, { beh: { ...shape.beh, textAutoHeight: false } }))).toBe(1);
  // Switching the fitting on again drops the least height of 1 that was noted before, so only the
  // text counts.
  expect(next(shape => Object.assign(shape, { beh: { ...shape.beh, textAutoHeight: true } }))).toBeLessThan(0.4);
});
