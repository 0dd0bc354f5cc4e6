/*
 * Checks how far a text may run across its shape and when its letters shrink. The area helper
 * returns the left and right end of the text area in inches, for a diamond unless told otherwise.
 * The tests of shrinking lay out the text in that area and measure each line against the drawn
 * outline.
 */
import { expect, test } from 'vitest';
import { spanAt } from '../geometry/coverage.ts';
import { textOf } from '../model/rich-text.ts';
import { box, drawing } from '../testing/drawing.ts';
import { layoutText } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Master, Shape } from '../types/index.ts';
import { effectiveStyle } from './effective.ts';
import { shapeGeometry } from './geometry.ts';
import { textArea } from './text-area.ts';

/** From where to where the text of a shape of 2 by 1 inches may run; a letter is 6 points wide here. */
function area(text: string, more: Partial<Shape> = {}, master?: Master) {
  const doc = drawing({ a: box(2, 2, 2, 1, { geom: { t: 'preset', p: 'diamond' }, text: textOf(text), ...more }) });
  if (master) doc.masters[master.id] = master;
  const shape = doc.pages[0]!.shapes.a!;
  const { l, r } = textArea(doc, shape, effectiveStyle(doc, shape, themeOf(doc, doc.pages[0]!)));
  return [l, r].map(x => Math.round(x * 1000) / 1000);
}

test('a text has the room of its outline, and more for the sake of a long word', () => {
  // The diamond's own text rectangle is the middle half of the width of 2; the long word below
  // needs 16 × 6 + 8 = 104 points, or 1.444 inches about the centre.
  expect(area('to be or not to be')).toEqual([0.5, 1.5]);
  // 16 letters with 8 points of margins.
  expect(area('one misunderstanding')).toEqual([0.278, 1.722]);
  // Forty letters would need 248 points, about 3.4 inches, but the area ends at the box. A text
  // block of the shape's own is not widened at all.
  expect(area('w'.repeat(40))).toEqual([0, 2]);
  expect(area('w'.repeat(40), { textBlock: { x: 0.4, y: 0, w: 0.2, h: 1 } })).toEqual([0.8, 1.2]);
});

test('a text that crosses its outline has the room that there is at its height, unless the shape grows with it', () => {
  const question = 'to be or not to be, that is the question';
  expect(area(question)).toEqual([0.514, 1.486]);
  expect(area(question, { beh: { textAutoHeight: true } })).toEqual([0.5, 1.5]);
  expect(area(question, { geom: { t: 'preset', p: 'rect' } })).toEqual([0, 2]);
});

test.each([
  ['diamond', 'Is the budget approved?', 1, 0.75],
  ['chevron', 'Implementation', 1, 0.5],
  ['chevron', 'Is it approved?', 1, 0.5],
])('letters get a little smaller before they stand over a %s: "%s"', (p, text, w, h) => {
  const doc = drawing({ a: box(2, 2, w, h, { geom: { t: 'preset', p }, text: textOf(text) }) });
  const shape = doc.pages[0]!.shapes.a!;
  const style = effectiveStyle(doc, shape, themeOf(doc, doc.pages[0]!));
  const { l, t, r, b, less } = textArea(doc, shape, style);
  // The width goes from inches to points, less a margin of 4 on each side.
  const layout = layoutText(shape.text!, style.char, style.para, 72 * (r - l) - 8, 0, 'middle', { margin: 4, less });
  expect([less! > 0, less! <= 5]).toEqual([true, true]);
  const fills = shapeGeometry(doc, shape).paths.map(({ segs }) => segs);
  for (const line of layout.lines) {
    // Lines are placed in points from the middle of the area, so they are brought back to inches
    // before the outline is measured at their height.
    const y = (t + b) / 2 + line.y / 72;
    const [left, right] = spanAt(fills, (l + r) / 2, y)!;
    const start = l + (4 + line.x) / 72;
    expect([start > left - 0.02, start + line.w / 72 < right + 0.02]).toEqual([true, true]);
  }
  // A word broken over two lines would come back with a space in it, so this also shows that none
  // was cut.
  expect(layout.lines.flatMap(({ runs }) => runs.map(run => run.text.trim())).join(' ')).toBe(text);
});

test('a long word of a name that stands below is not cut either', () => {
  const master: Master = {
    id: 'm',
    name: 'M',
    kind: 'shape',
    w: 1,
    h: 1,
    geom: { t: 'none' },
    textRect: [0.25, 1, 0.75, 1.5],
  };
  // The rectangle's 0.25 to 0.75 of the width of 2 gives 0.5 to 1.5, and the room beside it lets
  // the long word widen that.
  expect(area('one two three four', { master: 'm' }, master)).toEqual([0.5, 1.5]);
  expect(area('one misunderstanding', { master: 'm' }, master)).toEqual([0.278, 1.722]);
});
