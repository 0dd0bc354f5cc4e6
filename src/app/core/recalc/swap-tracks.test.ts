/*
 * Routes four wires between two columns of pins, with the chip in different places around the
 * header, and checks the routes for crossings.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Point } from '../types/index.ts';
import { areCrossing, legsOf } from './legs.ts';

/**
 * Spreads pins evenly down the right side (x 1) or the left (x 0), with `dir` pointing outwards:
 * four sit at 0.125, 0.375, 0.625 and 0.875 of the height.
 */
const pins = (count: number, x: 0 | 1) =>
  Array.from({ length: count }, (_, i) => ({ x, y: (i + 0.5) / count, dir: { x: x ? 1 : -1, y: 0 } }));

test.each<[string, Point]>([
  ['below it', { x: 5, y: 5 }],
  ['to its lower left', { x: 2.5, y: 4.5 }],
  ['to its lower right', { x: 8, y: 4 }],
  ['to its upper right', { x: 8, y: 1.2 }],
])('wires from a row of pins to the pins of a chip %s do not cross', (_, { x, y }) => {
  const wires = [0, 1, 2, 3].map(point => [
    `w${point}`,
    line({ shape: 'header', point }, { shape: 'chip', point }, { conn: { route: 'rightAngle', dynamic: true } }),
  ]);
  const { shapes } = drawing({
    header: box(5, 2.5, 0.24, 0.8, { conns: pins(4, 1) }),
    chip: box(x, y, 1.2, 1, { conns: pins(4, 0) }),
    ...Object.fromEntries(wires),
  }).pages[0]!;
  const legs = [0, 1, 2, 3].flatMap(i => legsOf(shapes[`w${i}`]!, shapes[`w${i}`]!.route!));
  // Slicing from i + 1 takes a pair of legs once, and legs of the same wire are not compared.
  expect(legs.flatMap((a, i) => legs.slice(i + 1).filter(b => a.line !== b.line && areCrossing(a, b)))).toEqual([]);
});
