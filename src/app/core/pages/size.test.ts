/*
 * Checks both ways of sizing a shape on small drawings inside an update. The first test stretches
 * a group directly and compares the sizes of its members and its refitted frame. The table then
 * types a width only, so that the height shows whether proportions were kept and an unchanged pair
 * shows that the width was refused.
 */
import { expect, test } from 'vitest';
import { box, drawing, group } from '../testing/drawing.ts';
import type { Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { resizeFreely, resizeShape } from './size.ts';

test('members that stand askew keep their form when their group is stretched, and its frame goes on fitting them', () => {
  const doc = drawing({
    diamond: box(1, 1, Math.SQRT2, Math.SQRT2, { angle: 45 }),
    square: box(3, 1, 2, 2),
    g: group(3, 3, 4, 2, ['diamond', 'square']),
  });
  // Factors of 2 and 1 differ, which is what makes the frame fit again. The diamond's centre goes
  // from x 1 to 2 and the square's right side from 4 to 8, so the width is 8 - (2 - √2).
  const { pages } = update(doc, ({ pages: [page] }) => resizeShape(page!, page!.shapes.g!, 8, 2, { x: 5, y: 3 }));
  const { diamond, square, g } = pages[0]!.shapes;
  const sizes = [diamond!, square!, g!].map(({ w, h }) => [w, h].map(side => Number(side.toFixed(4))));
  expect(sizes).toEqual([
    [2, 2],
    [4, 2],
    // From the diamond's left corner, which no longer reaches the edge, to the right side of the square.
    [6 + Number(Math.SQRT2.toFixed(4)), Number((2 * Math.SQRT2).toFixed(4))],
  ]);
});

// Typing 3 over 2 is a factor of 1.5, so kept proportions take the height from 1 to 1.5. With
// them, a protected height bars the width too.
test.each<[string, Partial<Shape>, [number, number]]>([
  ['nothing said', {}, [3, 1]],
  ['protected proportions', { prot: { aspect: true } }, [3, 1.5]],
  ['kept proportions', { beh: { keepAspect: true } }, [3, 1.5]],
  ['a picture', { kind: 'image', image: { asset: 'a' } }, [3, 1.5]],
  ['a picture that may be stretched', { kind: 'image', image: { asset: 'a' }, beh: { keepAspect: false } }, [3, 1]],
  ['a picture in a part of the shape', { image: { asset: 'a', box: { x: 0, y: 0, w: 0.5, h: 1 } } }, [3, 1]],
  ['kept proportions and a protected height', { beh: { keepAspect: true }, prot: { height: true } }, [2, 1]],
  ['a protected width', { prot: { width: true } }, [2, 1]],
  ['no other size', { beh: { noResize: true } }, [2, 1]],
])('a typed width heeds what a shape says of its size: %s', (_, more, expected) => {
  const doc = drawing({ a: box(2, 2, 2, 1, more) });
  const { w, h } = update(doc, ({ pages: [page] }) => resizeFreely(page!, page!.shapes.a!, { w: 3 })).pages[0]!.shapes
    .a!;
  expect([w, h]).toEqual(expected);
});
