import { expect, test } from 'vitest';
import { box, drawing, group } from '../testing/drawing.ts';
import { update } from '../update.ts';
import { resizeShape } from './size.ts';

test('members that stand askew keep their form when their group is stretched, and its frame goes on fitting them', () => {
  const doc = drawing({
    diamond: box(1, 1, Math.SQRT2, Math.SQRT2, { angle: 45 }),
    square: box(3, 1, 2, 2),
    g: group(3, 3, 4, 2, ['diamond', 'square']),
  });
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
