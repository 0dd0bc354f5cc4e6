/*
 * Checks that interfaces and ports take their place at the sides of a component, whether they are
 * dropped on its arrows or moved there.
 */
import { expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../library/stencils/index.ts';
import './facing.ts';

test('interfaces and ports that are dropped on the arrow beside a component stand at that side, without a connector', () => {
  store.setDoc(scene());
  for (const master of ['provided', 'required', 'port']) autoConnect('shop', 'left', `uml.cmp.${master}`);
  const added = store.docPage.root.slice(2).map(id => store.docPage.shapes[id]!);
  // The left side is at 3. An interface stands half its width of 0.7 outside, at 2.65, and a port
  // on the edge itself. The first takes the middle, the next ones go 0.4 above and below it.
  expect(added.map(({ kind, x, y, flipX = false }) => [kind, x, y, flipX])).toEqual([
    ['shape', expect.closeTo(2.65), 3, true],
    ['shape', expect.closeTo(2.65), expect.closeTo(2.6), true],
    ['shape', expect.closeTo(3), expect.closeTo(3.4), false],
  ]);
});

/** A component of 2 by 1 inches, and an interface far from it that faces right. */
const scene = () =>
  drawing({
    shop: box(4, 3, 2, 1, { master: 'uml.cmp.component' }),
    ball: box(9, 7, 0.7, 0.24, { master: 'uml.cmp.provided' }),
  });

// The point is where the centre is put. At 2.8 the ball reaches 0.15 into the component and is
// pushed out to 2.65; at 1 nothing is near, and it keeps facing right.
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
  // Both ends are compared, at half the height of 0.24, since the stem alone wouldn't show which
  // way the head points.
  const ends = [0, 0.7].map(along => apply(matrix, { x: along, y: 0.12 }));
  expect(ends).toEqual([stem, head].map(([x, y]) => ({ x: expect.closeTo(x), y: expect.closeTo(y) })));
});
