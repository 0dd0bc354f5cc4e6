/*
 * Checks where a dialog moves, or that it stays, with one window and one place shown.
 */
import { expect, test } from 'vitest';
import { stepAside } from './step-aside.ts';

const WINDOW = { w: 1000, h: 800 };
const SHOWN = { x: 300, y: 200, w: 200, h: 100 };

// Below the place is 200 + 100 + 28 = 328; a dialog 500 high gets no lower than 292, so it goes
// right, to 528.
test.each([
  ['hides nothing', { x: 350, y: 350, w: 300, h: 300 }, null],
  ['lies over the place', { x: 350, y: 250, w: 300, h: 300 }, { x: 350, y: 328 }],
  ['has grown out of the window', { x: 350, y: 350, w: 300, h: 500 }, { x: 528, y: 292 }],
])('a dialog that %s', (_, box, place) => expect(stepAside(box, SHOWN, WINDOW)).toEqual(place));
