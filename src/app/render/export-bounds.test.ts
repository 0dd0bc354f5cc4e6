/*
 * Checks that the bounds for exporting a selection take in what is drawn outside a shape's box,
 * and that the SVG of a page leaves out shapes that lie wholly beside it.
 */
import { expect, test } from 'vitest';
import { textOf } from '../core/model/rich-text.ts';
import { box, drawing, line } from '../core/testing/drawing.ts';
import type { Effects, LineStyle } from '../core/types/index.ts';
import { exportBounds, pageSvg } from './page-svg.tsx';

const long = textOf('A name that is much longer than its line');

test.each([
  ['the label of a connector', line([4, 1], [4, 3], { text: long }), { x: 3.5, right: 4.5 }],
  ['a road', line([4, 1], [4, 3], { sol: { road: { t: 0.8 } } }), { x: 3.6, right: 4.4 }],
  ['a roundabout', box(4, 2, 0.8, 0.8, { sol: { road: { kind: 'roundabout', t: 0.2 } } }), { x: 3.6, right: 4.4 }],
])('a picture of the selection has room for all of %s', (_, shape, { x, right }) => {
  const doc = drawing({ a: shape });
  const bounds = exportBounds(doc, doc.pages[0]!, { area: 'selection', ids: ['a'], margin: 0 });
  expect(bounds.x).toBeLessThanOrEqual(x);
  expect(bounds.x + bounds.w).toBeGreaterThanOrEqual(right);
  // Without this upper limit, a rectangle that is far too large would pass as well.
  expect(bounds.w).toBeLessThan(4);
});

// The box is centred on (4, 2), so its edges are at 4.5 and 2.5. Half of a 36 point line adds
// 0.25; a shadow of 36 and 18 points adds 0.5 and 0.25; the reflection adds a gap of 0.25 and a
// height of 0.5 below.
test.each<[string, Effects & LineStyle, number, number]>([
  ['a wide line', { weight: 36 }, 4.75, 2.75],
  ['a glow', { glow: { size: 24 } }, 5, 3],
  ['a shadow', { shadow: { type: 'outer', dx: 36, dy: 18 } }, 5, 2.75],
  ['a reflection', { reflection: { size: 0.5, distance: 18 } }, 4.6, 3.25],
])('a picture of the selection has room for %s', (_, { weight, ...effects }, right, bottom) => {
  // Rows without a weight get pattern 0, so that no line adds to the reach of the effect.
  const style = { line: { pattern: weight ? 1 : 0, weight }, effects };
  const doc = drawing({ a: box(4, 2, 1, 1, { style }) });
  const { x, y, w, h } = exportBounds(doc, doc.pages[0]!, { area: 'selection', ids: ['a'] });
  expect([x + w, y + h]).toEqual([right, bottom].map(side => expect.closeTo(side)));
});

test('a page leaves without what lies beside it', () => {
  // On a page 4 wide, `edge` spans 3.9 to 4.9 and still counts. The line of `label` is off the
  // page at 4.2, but its long text reaches back over the edge.
  const doc = drawing(
    {
      on: box(1, 1),
      edge: box(4.4, 1, 1, 1),
      label: line([4.2, 2], [4.2, 2.5], { text: long }),
      beside: box(6, 1, 1, 1, 'Notes'),
    },
    { w: 4, h: 3 },
  );
  const shown = pageSvg(doc, doc.pages[0]!).svg.matchAll(/data-sid="(\w+)"/g);
  expect(Array.from(shown, ([, id]) => id)).toEqual(['on', 'edge', 'label']);
});
