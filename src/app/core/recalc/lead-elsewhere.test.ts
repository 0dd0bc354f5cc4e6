/*
 * Draws four boxes in a square with five connectors, two of them along the diagonals, and checks
 * that no leg of the settled routes crosses another.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../model/bounds.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { areCrossing, legsOf } from './legs.ts';

test('lines that need not cross leave their shapes by other sides', () => {
  const shapes = { a: box(1.5, 1.2), b: box(3.9, 1.2), c: box(1.5, 3), d: box(3.9, 3) };
  const lines = { bc: line('b', 'c'), ab: line('a', 'b'), ca: line('c', 'a'), ad: line('a', 'd'), cd: line('c', 'd') };
  const page = drawing({ ...shapes, ...lines }).pages[0]!;
  const legs = Object.keys(lines).flatMap(id => legsOf(page.shapes[id]!, pageRoutePoints(page, page.shapes[id]!)));
  // Each leg is compared with later ones only, so a pair is tested once, and a failure lists the
  // legs that cross.
  expect(legs.filter((leg, i) => legs.slice(i + 1).some(other => areCrossing(leg, other)))).toEqual([]);
});
