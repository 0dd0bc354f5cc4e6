/*
 * Follows one text box through a chain of edits: its width goes with its text until the width
 * itself is edited.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test('a text box that was made with a click is as wide as its text and the page, until somebody sizes it', () => {
  const beh = { isTextBox: true, textAutoHeight: true, textWidens: true };
  const doc = drawing({ title: box(2, 1, 1.5, 0.3, { beh }) });
  const { w: width } = doc.pages[0]!;
  const say = (text: string) => {
    doc.pages[0] = edit(doc, (_, { shapes }) => void Object.assign(shapes.title!, { text: textOf(text) }));
    return doc.pages[0].shapes.title!;
  };
  expect(say('Orders')).toMatchObject({ x: 2, w: 1.5 });
  // 41 letters of 6 points.
  const title = say('How our orders come in, and what they need');
  // 41 letters take 246 points; with two default margins of 4 and 1 point to spare that is 255, or
  // about 3.54 inches.
  expect(title.w).toBeCloseTo(3.6, 0);
  expect(title.h).toBeLessThan(0.35);
  const long = say('How our orders come in, and what they need. '.repeat(6));
  // At full width 0.1 inches stay free on both sides, which puts the middle of the box on that of
  // the page.
  expect([long.w, long.x]).toEqual([expect.closeTo(width - 0.2), expect.closeTo(width / 2)]);
  expect(long.h).toBeGreaterThan(0.4);
  // A new width with the same text removes `textWidens`, so later texts leave it at 3.
  doc.pages[0] = edit(doc, (_, { shapes }) => void Object.assign(shapes.title!, { w: 3 }));
  expect(say('How our orders come in, and what they need').w).toBe(3);
});
