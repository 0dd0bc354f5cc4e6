/*
 * Checks spline sampling against a curve worked out by hand, then its speed on a very long spline.
 */
import { expect, test } from 'vitest';
import { sampleNurbs } from './nurbs.ts';

const scale = { width: 2, height: 1, masterX: 1, masterY: 1 };
const [start, end] = [
  { x: 0, y: 0 },
  { x: 2, y: 0 },
];

test('a spline runs between its control points and ends exactly', () => {
  const bezier = sampleNurbs('NURBS(1, 3, 0, 0, 0,1,0,1, 1,1,0,1)', start, end, { a: 0, b: 1, c: 0, d: 1 }, scale);
  expect(bezier).toHaveLength(32);
  // Sample 16 of 32 lies at t = 0.5; the inner points scale to (0, 1) and (2, 1), so y = (3 + 3) /
  // 8.
  expect(bezier[15]).toEqual({ x: 1, y: 0.75 });
  expect(bezier.at(-1)).toEqual(end);
  expect(sampleNurbs('else', start, end, { a: 0, b: 1, c: 0, d: 1 }, scale)).toEqual([end]);
});

test('long splines take no longer for each point', () => {
  // Stays just below the cap: 8 * 12,002 = 96,016 of at most 100,000 samples.
  const count = 12_000;
  const knots = Array.from({ length: count }, (_, i) => `${i},1,${i},1`);
  const long = `NURBS(${count + 1},3,1,1,${knots.join()})`;
  const began = performance.now();
  expect(sampleNurbs(long, start, end, { a: count, b: 1, c: 0, d: 1 }, scale)).toHaveLength(8 * (count + 2));
  expect(performance.now() - began).toBeLessThan(5000);
});
