import { expect, test } from 'vitest';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../library/stencils/index.ts';
import './facing.ts';

/** A component of 2 by 1 inches, and an interface far from it that faces right. */
const scene = () =>
  drawing({
    shop: box(4, 3, 2, 1, { master: 'uml.cmp.component' }),
    ball: box(9, 7, 0.7, 0.24, { master: 'uml.cmp.provided' }),
  });

test.each<[string, put: [x: number, y: number], stem: [x: number, y: number], head: [x: number, y: number]]>([
  ['to the right', [5.35, 3.2], [5, 3.2], [5.7, 3.2]],
  ['to the left', [2.65, 3], [3, 3], [2.3, 3]],
  ['a little into the left', [2.8, 3], [3, 3], [2.3, 3]],
  ['above', [4, 2.4], [4, 2.5], [4, 1.8]],
  ['below', [3.4, 3.6], [3.4, 3.5], [3.4, 4.2]],
  ['elsewhere', [1, 3], [0.65, 3], [1.35, 3]],
])('an interface turns its stem to the component where it is put: %s', (_, [x, y], stem, head) => {
  const { shapes, ...page } = edit(scene(), (_, { shapes }) => void Object.assign(shapes.ball!, { x, y }));
  const matrix = worldMatrix({ shapes, ...page }, shapes.ball!);
  const ends = [0, 0.7].map(along => apply(matrix, { x: along, y: 0.12 }));
  expect(ends).toEqual([stem, head].map(([x, y]) => ({ x: expect.closeTo(x), y: expect.closeTo(y) })));
});
