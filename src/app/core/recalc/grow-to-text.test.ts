/*
 * Checks how shapes and their letters give way to text that is typed into them or enlarged. The
 * tests build a small drawing, run a recipe through edit and look at the page that comes out.
 * Where letters matter, lettersOf lays the text out anew on that page and holds it against the
 * outline, which shows both how far the letters shrank and whether a line sticks out.
 */
import { expect, test } from 'vitest';
import { spanAt } from '../geometry/coverage.ts';
import { textOf } from '../model/rich-text.ts';
import { effectiveStyle } from '../style/effective.ts';
import { shapeGeometry } from '../style/geometry.ts';
import { textArea } from '../style/text-area.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { layoutText } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Page, Shape } from '../types/index.ts';

const TASK = 'Ask the customer for the missing parts by phone or e-mail, and note what they say';

/** By how many points the letters of a shape are smaller, and what part of its lines stands within the outline. */
function lettersOf(page: Page, shape: Shape): { less: number; isWithin: boolean } {
  const doc = { ...drawing({}), pages: [page] };
  const { char, para, block } = effectiveStyle(doc, shape, themeOf(doc, page));
  const { l, t, r, b, less = 0 } = textArea(doc, shape, { char, para, block });
  // Inches become points, 72 to the inch, less a margin of 4 on either side: an area 1 inch wide
  // leaves 64 points for the lines.
  const { lines } = layoutText(shape.text!, char, para, 72 * (r - l) - 8, 72 * (b - t) - 8, 'middle', {
    margin: 4,
    less,
  });
  const fills = shapeGeometry(doc, shape).paths.flatMap(({ fill, segs }) => (fill ? [segs] : []));
  // Four points stand for a line: its two ends, at y and at 0.7 of the ascent above it. Adding the
  // margin and dividing by 72 brings them back to the inches of the outline.
  const corners = lines.flatMap(({ x, y, w, ascent }) =>
    [y - 0.7 * ascent, y].flatMap(level => [x, x + w].map(at => ({ x: l + (4 + at) / 72, y: t + (4 + level) / 72 }))),
  );
  return { less, isWithin: corners.every(({ x, y }) => spanAt(fills, x, y)) };
}

const say =
  (text: string) =>
  (_: unknown, { shapes }: Page) => {
    shapes.a!.text = textOf(text);
  };

test.each([
  ['rect', 'higher'],
  ['roundRect', 'higher'],
  ['flowChartPredefinedProcess', 'higher'],
  ['flowChartDocument', 'higher'],
  ['diamond', 'larger'],
  ['ellipse', 'larger'],
  ['chevron', 'larger'],
  ['hexagon', 'larger'],
  ['flowChartTerminator', 'larger'],
])('a long text stands within a %s, in letters of two thirds of their size or more: that gets %s', (p, how) => {
  const doc = drawing({ a: box(3, 3, 1, 0.6, { geom: { t: 'preset', p } }) });
  const page = edit(doc, say(TASK));
  const shape = page.shapes.a!;
  const { less, isWithin } = lettersOf(page, shape);
  // Letters of 12 points may lose 4 at most, which leaves the 8 of two thirds.
  expect([less > 0, less <= 4, isWithin]).toEqual([true, true, true]);
  expect([shape.x, shape.y]).toEqual([3, 3]);
  // Where only the height may give, a width above 1 fails the test.
  expect([shape.w > 1, shape.h > 0.6]).toEqual([how === 'larger', true]);
});

test('a text that fits leaves its shape as it is, and letters give way before that grows', () => {
  const doc = drawing({ a: box(3, 3, 1.5, 0.75) });
  // Compares the whole shape, so that a change to another field than the text is noticed too.
  expect(edit(doc, say('Check the order')).shapes.a).toEqual({
    ...doc.pages[0]!.shapes.a,
    text: textOf('Check the order'),
  });
  const page = edit(doc, say('Ask the customer for the missing parts by phone or mail'));
  expect(page.shapes.a).toMatchObject({ w: 1.5, h: 0.75 });
  expect(lettersOf(page, page.shapes.a!)).toEqual({ less: expect.toSatisfy(less => less > 0), isWithin: true });
});

test.each<[string, Partial<Shape>]>([
  ['is locked', { prot: { width: true, height: true } }],
  ['a formula guards', { fx: { Width: 'GUARD(1)', Height: 'GUARD(0.6)' } }],
  ['a formula gives', { fx: { Width: '1', Height: 'Width*0.6' } }],
])('a shape whose size %s keeps it, with letters of half their size', (_, more) => {
  const doc = drawing({ a: box(3, 3, 1, 0.6, more) });
  // Twice the text, to drive the letters down to their limit: 6 of 12 points.
  const page = edit(doc, say(`${TASK}. ${TASK}.`));
  expect(page.shapes.a).toMatchObject({ w: 1, h: 0.6 });
  expect(lettersOf(page, page.shapes.a!).less).toBe(6);
});

test('a step with a number gets higher, too', () => {
  const doc = drawing({ a: box(3, 3, 1, 0.6, { sol: { numbered: '12' } }) });
  expect(edit(doc, say(`12 ${TASK}`)).shapes.a!.h).toBeGreaterThan(0.7);
});

test('who makes a shape too small for its text has it so, whatever is typed next', () => {
  const doc = drawing({ a: box(3, 3, 1, 0.6) });
  // Each result is the page that the next edit starts from. The shape grows, is set back to 0.6,
  // and is then too small before the last edit begins, so one more character doesn't make it grow.
  doc.pages[0] = edit(doc, say(TASK));
  doc.pages[0] = edit(doc, (_, { shapes }) => void Object.assign(shapes.a!, { h: 0.6 }));
  expect(edit(doc, say(`${TASK}!`)).shapes.a!.h).toBe(0.6);
});

test('shapes of one size whose letters get larger together stay of one size', () => {
  // Only the first text needs more height at 24 points; the short ones have to follow it. The box
  // named other has the same size but isn't edited, and so keeps its 1.1.
  const boxes = Object.fromEntries([TASK, 'Yes', 'No'].map((text, i) => [`s${i}`, box(2 + 2 * i, 3, 1.5, 1.1, text)]));
  const doc = drawing({ ...boxes, other: box(8, 3, 1.5, 1.1, 'Maybe') });
  const { shapes } = edit(doc, (_, { shapes }) => {
    for (const id of Object.keys(boxes)) shapes[id]!.style = { char: { size: 24 } };
  });
  const heights = Object.keys(boxes).map(id => shapes[id]!.h);
  expect(heights[0]).toBeGreaterThan(1.2);
  expect(new Set(heights).size).toBe(1);
  expect(shapes.other!.h).toBe(1.1);
});

test('a group goes on holding a member that grows', () => {
  // Positions are centres: 0.5 and 2 with widths of 1 span 0 to 1 and 1.5 to 2.5, which fills the
  // group exactly. When a grows, b has to move down with the middle of the group to stay level
  // with it.
  const doc = drawing({ a: box(0.5, 0.3, 1, 0.6), b: box(2, 0.3, 1, 0.6), all: group(4, 4, 2.5, 0.6, ['a', 'b']) });
  const { a, b, all } = edit(doc, say(TASK)).shapes;
  expect(all!.h).toBeCloseTo(a!.h);
  expect(b!.y).toBeCloseTo(a!.y);
  expect(all!.y).toBeCloseTo(4);
});
