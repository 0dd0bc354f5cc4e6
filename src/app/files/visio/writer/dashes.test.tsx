/*
 * Checks that a dashed line, open or closed, becomes one filled path.
 */
import { expect, test } from 'vitest';
import { svgText } from '../../../render/svg-text.ts';
import { dashesAsAreas } from './dashes.tsx';

// The square has sides of 1, so the dashes fall on its first and third side.
test.each([
  ['M0 0H4', 'M0 0.1L1 0.1L1 -0.1L0 -0.1ZM2 0.1L3 0.1L3 -0.1L2 -0.1Z'],
  ['M0 0H1V1H0Z', 'M0 0.1L1 0.1L1 -0.1L0 -0.1ZM1 0.9L0 0.9L0 1.1L1 1.1Z'],
])('dashes of a line become areas as wide as it: %s', (d, areas) => {
  const line = <path d={d} stroke="#ffffff" stroke-width={0.2} stroke-dasharray="1 1" />;
  expect(svgText(<g>{dashesAsAreas([line])}</g>)).toBe(`<g><path d="${areas}" fill="#ffffff" stroke="none"/></g>`);
});
