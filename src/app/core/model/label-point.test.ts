/*
 * Checks that the text of a curved or bowed line sits by default on the flattened curve, not on
 * the stored route points.
 */
import { expect, test } from 'vitest';
import { distanceToPolyline } from '../geometry/polyline.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { labelPoint, labelWay } from './label-point.ts';

test('the text of a curved or bowed line stands on the line as it is drawn', () => {
  const curved = line('a', 'b', { conn: { route: 'curved', dynamic: true } });
  const { shapes } = drawing({ a: box(1, 1), b: box(5, 4), curved, bowed: line([0, 0], [4, 0], { arc: 1 }) }).pages[0]!;
  expect(shapes.curved!.route!.length).toBeGreaterThan(2);
  expect(distanceToPolyline(labelPoint(shapes.curved!), labelWay(shapes.curved!))).toBeLessThan(1e-6);
  expect(distanceToPolyline(labelPoint(shapes.curved!), shapes.curved!.route!)).toBeGreaterThan(0.2);
  expect(labelPoint(shapes.bowed!).x).toBeCloseTo(2, 2);
  // Arc 1 on a chord of 4 puts both control points at 1.34, so the middle is 0.75 * 1.34 = 1.005.
  expect(Math.abs(labelPoint(shapes.bowed!).y)).toBeCloseTo(1, 1);
});
