/*
 * Checks where a shape's text ends up on the page. A built-in master is placed on an empty
 * drawing, and the rectangle of its text is compared with the shape's bounds or with plain sizes.
 * The stencils are imported for their effect alone.
 */
import { expect, test } from 'vitest';
import '../library/stencils/index.ts';
import { builtinMaster } from '../core/catalogue/catalogue.ts';
import { rectInside } from '../core/geometry/rect.ts';
import { placeMaster } from '../core/masters/place.ts';
import { shapeBounds } from '../core/model/frame.ts';
import { textOf } from '../core/model/rich-text.ts';
import { drawing } from '../core/testing/drawing.ts';
import type { Shape } from '../core/types/index.ts';
import { update } from '../core/update.ts';
import { textOnPage } from './outside-texts.ts';

const textOn = (master: string, text: string, more: Partial<Shape> = {}) => {
  // Carried out of the callback, since the finished shape has to be looked up again in the
  // document that `update` returns.
  let id = '';
  const doc = update(drawing({}), (draft): void => {
    const shape = placeMaster(draft, draft.pages[0]!, builtinMaster(master)!, 4, 4);
    // `more` comes last, so its size and style win over those of the master.
    Object.assign(shape, { text: textOf(text) }, more);
    id = shape.id;
  });
  const page = doc.pages[0]!;
  return { text: textOnPage(doc, page, page.shapes[id]!)!, box: shapeBounds(page, page.shapes[id]!) };
};

test.each<[string, string, string, Partial<Shape>?]>([
  ['a question in a decision', 'flow.decision', 'Is it approved by purchasing?'],
  ['upright letters', 'flow.process', 'Warehouse North', { w: 0.4, h: 2, style: { block: { direction: 'vertical' } } }],
])('the place of %s is where one sees it: within the shape', (_, master, words, more) => {
  const { text, box } = textOn(master, words, more);
  expect(rectInside(text, box, 0.01)).toBe(true);
});

test('the place of a long name below a symbol is one line', () => {
  const { text } = textOn('itil.Server', 'applicationserver-frankfurt-07.example');
  // Low and wide together show that the name isn't wrapped to the width of the symbol.
  expect(text.h).toBeLessThan(0.2);
  expect(text.w).toBeGreaterThan(2);
});
