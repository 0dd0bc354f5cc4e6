/*
 * Pins down, in tables of cases, how colour numbers become colours and back, and which scale a
 * drawing gets on a page.
 */
import { expect, test } from 'vitest';
import { aciColor, nearestAci } from './colors.ts';
import { fitRatio, scaleFor } from './units.ts';

test.each([
  [1, '#ff0000'],
  [-1, '#ff0000'],
  [7, '#000000'],
  [10, '#ff0000'],
  [11, '#ff8080'],
  [12, '#a50000'],
  [13, '#a55353'],
  [20, '#ff4000'],
  [130, '#00ffff'],
  [170, '#0000ff'],
  [250, '#333333'],
  [255, '#ffffff'],
  [256, '#000000'],
])('colour %i is %s', (index, color) => {
  expect(aciColor(index)).toBe(color);
});

// Very light and very dark greys both become 7, and so does a text that is no hex colour.
test.each([
  ['#ff0000', 1],
  ['#808080', 8],
  ['#404040', 250],
  ['#e2e2e2', 9],
  ['#f8f8f8', 7],
  ['#101010', 7],
  ['red', 7],
])('%s is written as colour %i', (color, index) => {
  expect(nearestAci(color)).toBe(index);
});

// 25 inches into 10 needs at least 1:2.5; the result is the next usual scale, 4 for inches and 5
// for metric.
test.each([
  [5, 5, false, 1 / 2],
  [0.05, 0.05, false, 1],
  [25, 10, false, 4],
  [25, 10, true, 5],
  [350, 200, true, 50],
  [7, 5, true, 1],
  [1400, 900, true, 150],
  [2000, 10, false, 240],
  [2e7, 10, true, 2e6],
])('%f by %f inches fit into 10 by 10 (metric: %s) at 1:%f', (w, h, metric, ratio) => {
  expect(fitRatio(w, h, 10, 10, metric)).toBeCloseTo(ratio, 9);
});

// At 1:50 an inch of page is 50 inches, which is 50 / 12 = 4.1667 feet.
test.each([
  [48, 'in', { page: 0.25, drawing: 1, unit: 'ft' }],
  [50, 'ft', { page: 1, drawing: 4.166666667, unit: 'ft' }],
  [0.5, 'in', { page: 2, drawing: 1, unit: 'in' }],
  [100, 'mm', { page: 1, drawing: 2540, unit: 'mm' }],
  [100_000, 'km', { page: 1, drawing: 2540, unit: 'm' }],
  [1, 'm', undefined],
])('a page at 1:%f for a drawing in %s', (ratio, unit, scale) => {
  expect(scaleFor(ratio, unit)).toEqual(scale);
});
