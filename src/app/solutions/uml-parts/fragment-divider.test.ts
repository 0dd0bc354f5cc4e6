/*
 * Pulls the handle of a fragment's divider with the mouse and checks the share of the height that
 * is stored.
 */
import { expect, test } from 'vitest';
import { drag, open } from '../../canvas/tools/testing/mouse.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import './fragment-divider.tsx';

// The box reaches from 1 to 3, so 2.5 gives 1.5 / 2 = 0.75, and 9 stops 0.1 above the lower edge,
// at 0.95.
test.each([
  ['alt', 2.5, 0.75],
  ['alt', 9, 0.95],
  ['loop', 2.5, undefined],
])('the line between the operands of the fragment "%s" is pulled to %s', (op, y, split) => {
  open(drawing({ choice: box(3, 2, 4, 2, { sol: { frag: { op } } }) }));
  store.select(['choice']);
  drag(
    [
      [2, 2],
      [2, y],
    ],
    undefined,
    { handle: 'fragmentDivider' },
  );
  expect(store.docPage.shapes.choice!.sol!.frag!.split).toEqual(split);
});
