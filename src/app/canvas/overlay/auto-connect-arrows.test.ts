/*
 * Checks where the quick shapes are offered around a box of 100 by 60 pixels, in the open and near
 * the edges of the canvas.
 */
import { expect, test } from 'vitest';
import { setViewport } from '../../core/view/viewport.ts';
import { offerPlace } from './auto-connect-arrows.tsx';

const box = (left: number, top: number) => ({ left, top, right: left + 100, bottom: top + 60 });

// At 800 by 600 the farthest place is 658, 554. In the corner, 808 beside the box is too far, so x
// becomes 680 - 28 - 128 = 524.
test.each([
  ['down', box(300, 200), 'in the open', { x: 350, y: 296 }],
  ['down', box(300, 510), 'at the lower edge', { x: 428, y: 554 }],
  ['down', box(680, 510), 'in the corner', { x: 524, y: 554 }],
  ['right', box(680, 200), 'at the right edge', { x: 658, y: 288 }],
  ['left', box(20, 200), 'at the left edge', { x: 14, y: 288 }],
] as const)('shapes offered at the arrow %s of %j, %s, stay in sight and off the shape', (dir, shape, _, place) => {
  setViewport(800, 600);
  expect(offerPlace(shape, dir)).toEqual(place);
});
