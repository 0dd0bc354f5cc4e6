/*
 * Checks the geometry helpers against values that can be worked out by hand, from matrices and
 * path text to arcs, flattening, polylines and rectangles. Most cases go through text, since
 * parsing a path and writing it again shows at once what became of each segment. Results of
 * trigonometry and curve fitting are compared with a tolerance, the others exactly.
 */
import { describe, expect, test } from 'vitest';
import type { Point } from '../types/index.ts';
import { arcThroughPoints, cubicAt } from './curves.ts';
import { apply, invertMatrix, multiplyMatrix, rotateMatrix, svgMatrix, translateMatrix } from './matrix.ts';
import { flattenPath, parsePath, pathBounds, segsToPath } from './path.ts';
import {
  dropRedundantPoints,
  nearestFraction,
  pointAtFraction,
  roundedPolylineSegs,
  segmentIntersection,
} from './polyline.ts';
import { rectsIntersect } from './rect.ts';

/**
 * Six decimals, because the cosine of 90 degrees comes out near 6e-17 and not as 0.
 */
const close = (p: Point, x: number, y: number) => {
  expect(p.x).toBeCloseTo(x, 6);
  expect(p.y).toBeCloseTo(y, 6);
};

test('matrices turn counter-clockwise, compose from the right and come back', () => {
  // With y pointing down, (0, -1) lies above the origin, so the turn from (1, 0) is
  // counter-clockwise on the screen.
  close(apply(rotateMatrix(90), { x: 1, y: 0 }), 0, -1);
  const M = multiplyMatrix(translateMatrix(3, 4), rotateMatrix(30));
  close(apply(invertMatrix(M), apply(M, { x: 5, y: -2 })), 5, -2);
  expect(svgMatrix([1, -0.0000001, 0, 1 / 3, 2, 0])).toBe('matrix(1 0 0 0.333333 2 0)');
});

describe('path data', () => {
  test.each([
    ['', ''],
    ['M0 0 10 0 10 10z', 'M0 0L10 0L10 10Z'],
    ['m1 1 2 0', 'M1 1L3 1'],
    ['M10-5l1.5.5', 'M10 -5L11.5 -4.5'],
    ['M0 0zl1 1', 'M0 0ZL1 1'],
    ['M0 0A5 5 0 105 5', 'M0 0A5 5 0 1 0 5 5'],
    ['M0 0A0 5 0 1 0 5 5', 'M0 0L5 5'],
    ['M0 0 Q 5 10 10 0 T 20 0', 'M0 0C3.3333 6.6667 6.6667 6.6667 10 0C13.3333 -6.6667 16.6667 -6.6667 20 0'],
    ['M0 0A5 5 0L2 2A5 5 0 1', 'M0 0L2 2'],
    ['M0 0C0 1 1 2 2 2S4 3 4 4', 'M0 0C0 1 1 2 2 2C3 2 4 3 4 4'],
  ])('%s', (data, same) => {
    // Both sides are parsed, so an expectation may itself be written with an arc.
    expect(segsToPath(parsePath(data))).toBe(segsToPath(parsePath(same)));
    // The writer emits only M, L, C and Z, so the literal text can be compared only where the
    // expectation keeps to these.
    if (!/[AQSTHV]/.test(same)) expect(segsToPath(parsePath(data))).toBe(same);
  });

  test('leads to no place that nobody can draw', () => {
    expect(
      segsToPath([
        [0, 0, Number.NaN],
        [1, 1e300, Number.NEGATIVE_INFINITY],
      ]),
    ).toBe('M0 0L100000 -100000');
  });

  test('the arc reaches its end and passes the bulge', () => {
    // With y pointing down, this half circle of radius 1 bulges up to -1; its cubics only come
    // close to that.
    expect(pathBounds(parsePath('M0 0A1 1 0 0 1 2 0'))).toMatchObject({ x: 0, w: 2, y: expect.closeTo(-1, 3) });
  });
});

test('an arc through three points passes the middle one', () => {
  const [first] = arcThroughPoints({ x: -1, y: 0 }, { x: 0, y: 1 }, { x: 1, y: 0 }, 0, 1);
  if (first?.[0] !== 2) throw new Error('no curve');
  close({ x: first[5], y: first[6] }, 0, 1);
  // Halfway along the quarter from (-1, 0) to (0, 1), x is minus the cosine of 45 degrees.
  expect(cubicAt(-1, first[1], first[3], first[5], 0.5)).toBeCloseTo(-Math.SQRT1_2, 3);
});

test('flattening closes without repeating and drops lone points', () => {
  expect(flattenPath(parsePath('M5 5M0 0L1 0L1 1ZL2 2'))).toEqual([
    {
      pts: [
        { x: 0, y: 0 },
        { x: 1, y: 0 },
        { x: 1, y: 1 },
      ],
      closed: true,
    },
    {
      pts: [
        { x: 0, y: 0 },
        { x: 2, y: 2 },
      ],
      closed: false,
    },
  ]);
  // The cap of 64 chords gives 65 points, the starting point included.
  expect(flattenPath(parsePath('M0 0C0 9999 9999 0 9999 9999'))[0]!.pts).toHaveLength(65);
});

test('polylines are measured, rounded and crossed', () => {
  const corner = [
    { x: 0, y: 0 },
    { x: 2, y: 0 },
    { x: 2, y: 2 },
  ];
  // The legs add up to 4, so 0.75 is 3 along: all of the first leg and 1 of the second.
  expect(pointAtFraction(corner, 0.75)).toEqual({ p: { x: 2, y: 1 }, dir: { x: 0, y: 1 }, seg: 1 });
  expect(nearestFraction(corner, { x: 3, y: 1 })).toBe(0.75);
  expect(nearestFraction([corner[0]!], corner[1]!)).toBe(0.5);
  // The radius 5 is cut to 1, half of a leg.
  expect(segsToPath(roundedPolylineSegs(corner, 5))).toMatch(/^M0 0L1 0C.* 2 1L2 2$/);
  expect(segmentIntersection(corner[0]!, corner[1]!, corner[1]!, corner[2]!)).toMatchObject({ t: 1, u: 0 });
  // Segments on one line overlap here but have no single crossing, hence null.
  expect(segmentIntersection(corner[0]!, corner[1]!, { x: 1, y: 0 }, { x: 3, y: 0 })).toBeNull();
  const back = [corner[0]!, corner[1]!, { x: 1, y: 0 }];
  expect(dropRedundantPoints([...back, { x: 0.5, y: 0 }])).toEqual([corner[0], corner[1], { x: 0.5, y: 0 }]);
});

test('rectangles that touch intersect only with a tolerance', () => {
  const [a, b] = [
    { x: 0, y: 0, w: 1, h: 1 },
    { x: 1, y: 0, w: 1, h: 1 },
  ];
  expect([rectsIntersect(a, b), rectsIntersect(a, b, 0.001)]).toEqual([false, true]);
});
