/*
 * Checks the distance between page breaks along each side of a page, starting from an upright A3
 * sheet that each row may override.
 */
import { expect, test } from 'vitest';
import type { PrintSetup } from '../types/index.ts';
import { pageBreakSteps } from './paper.ts';

const A3 = { paper: 'A3', w: 11.693, h: 16.535, landscape: false, margins: 0.5 };

// In the second row the width is covered and stays 11.693, while 30 exceeds 16.535, so the margins
// count: 16.535 - 2 * 0.5 = 15.535.
test.each<[string, number, number, Partial<PrintSetup>, number, number]>([
  ['in millimetres, as large as its paper', 297 / 25.4, 420 / 25.4, {}, 11.693, 420 / 25.4],
  ['as wide as its paper and higher', 11.693, 30, {}, 11.693, 15.535],
  ['that lies', 40, 11, { landscape: true }, 15.535, 11.693],
  ['that is fitted to one sheet', 40, 30, { fit: 'fit' }, 40, 30],
])('the breaks of a page %s', (_, w, h, print, across, down) => {
  const steps = pageBreakSteps({ w, h, print: { ...A3, ...print } });
  expect(steps).toEqual({ w: expect.closeTo(across, 3), h: expect.closeTo(down, 3) });
});
