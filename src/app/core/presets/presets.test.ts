/*
 * Checks the preset shapes from their formulas up to the dragging of their handles. Formulas are
 * tried on tiny made-up shapes, drawings on the real table, partly by sweeping all of its names
 * and collecting those that fail, so that a failure lists the shapes concerned. The drag tests run
 * the drawing backwards: they take a handle's position for known adjust values and expect the
 * search to find these values again.
 */
import { describe, expect, test } from 'vitest';
import { spanAt } from '../geometry/coverage.ts';
import { flattenPath, pathBounds } from '../geometry/path.ts';
import { distanceToPolyline } from '../geometry/polyline.ts';
import { pointDistance } from '../geometry/rect.ts';
import { presetDefaults, presetGeometry } from './geometry.ts';
import { presetGuides } from './guides.ts';
import { dragPresetHandle } from './handle.ts';
import type { PresetShape } from './shape.ts';
import { PRESET_SHAPES } from './shapes.generated.ts';

const shape = (given: Partial<PresetShape>): PresetShape => ({ av: [], gd: [], ah: [], cxn: [], paths: [], ...given });

const RIGHT_ANGLE = 5_400_000;

// The shape is 2 by 1, so in the last row `ss` is 1, `wd8` is 0.25 and `3cd4` is 270 * 60000. A
// zero divisor counts as 1e-12, which gives 1e12 instead of infinity, and an unknown operator
// gives 0.
test.each([
  ['*/ 6 4 3', 8],
  ['*/ 1 1 0', 1e12],
  ['+- 5 4 3', 6],
  ['+/ 5 4 3', 3],
  ['?: 0 2 3', 3],
  ['?: 1 2 3', 2],
  ['at2 0 1', RIGHT_ANGLE],
  ['cat2 10 3 4', 6],
  ['sat2 10 3 4', 8],
  [`sin 2 ${RIGHT_ANGLE}`, 2],
  ['mod 2 3 6', 7],
  ['pin 0 60000 50000', 50000],
  ['pin 0 -5 50000', 0],
  ['sqrt -4', 0],
  ['what 1 2 3', 0],
  ['+- ss wd8 3cd4', 1.25 - 16_200_000],
])('the formula %s gives %d', (formula, result) => {
  expect(presetGuides(shape({ gd: [['x', formula]] }), 2, 1)({})('x')).toBeCloseTo(result, 5);
});

test('given adjust values replace defaults, never guides, and later guides replace earlier ones', () => {
  // Steps run in order: `x` becomes 5 from the given `adj`, `w` changes from the width 2 to 7,
  // then `x` is 5 + 7 - 0 = 12. The given `x` of 100 is ignored because a guide's step has no
  // adjust name.
  const guides: PresetShape['gd'] = [
    ['x', 'val adj'],
    ['w', 'val 7'],
    ['x', '+- x w 0'],
  ];
  const value = presetGuides(shape({ av: [['adj', 'val 1']], gd: guides }), 2, 1)({ adj: 5, x: 100 });
  expect(value('x')).toBe(12);
  expect(presetDefaults('bevel')).toEqual({ adj: 12500 });
  // `toString` is inherited by every plain object, so a lookup without the own-property check
  // would find a function here.
  expect(presetDefaults('toString')).toEqual({});
});

describe('geometry', () => {
  test.each([
    [2, 1],
    [0.5, 3],
    [0, 0],
  ])('every preset shape draws finite paths around its box of %d by %d', (w, h) => {
    const wrong = Object.keys(PRESET_SHAPES).filter(name => {
      const { paths, text, cxn } = presetGeometry(name, w, h, {})!;
      const bounds = paths.map(path => pathBounds(path.segs));
      const near = 1.5 * Math.max(w, h, 0.01);
      // The bounds are compared inside a negation so that NaN, for which every comparison is
      // false, counts as wrong too.
      return (
        bounds.some(b => !b || !(b.x > -near && b.y > -near && b.x + b.w < w + near && b.y + b.h < h + near)) ||
        ![...Object.values(text), ...cxn.flatMap(Object.values)].every(Number.isFinite) ||
        text.l > text.r + 1e-9 ||
        text.t > text.b + 1e-9
      );
    });
    expect(wrong).toEqual([]);
  });

  test('a full turn ends where it began, and an arc without a radius draws nothing', () => {
    const circle = presetGeometry('ellipse', 2, 1, {})!.paths[0]!;
    expect(pathBounds(circle.segs)).toEqual({
      x: expect.closeTo(0, 3),
      y: expect.closeTo(0, 3),
      w: expect.closeTo(2, 3),
      h: expect.closeTo(1, 3),
    });
    // With both radii zero each corner arc yields no segments, which leaves one move, three lines
    // and the closing.
    const outline = presetGeometry('roundRect', 2, 1, { adj: 0 })!.paths[0]!;
    expect(outline.segs.map(([type]) => type)).toEqual([0, 1, 1, 1, 3]);
  });

  test('an arc with one flat radius is a line', () => {
    // Here just one radius is zero. Such an arc must still carry the pen to its far end, or the
    // outline would miss these corners.
    const lidless = flattenPath(presetGeometry('can', 2, 1, { adj: 0 })!.paths[0]!.segs)[0]!;
    for (const corner of [
      { x: 2, y: 0 },
      { x: 0, y: 1 },
    ]) {
      expect(Math.min(...lidless.pts.map(p => pointDistance(p, corner)))).toBeLessThan(1e-6);
    }
  });

  test('angles of arcs are directions from the centre', () => {
    // From the right to 45 degrees down of a flat ellipse: the end lies on the diagonal.
    const { paths } = presetGeometry('arc', 4, 2, { adj1: 0, adj2: RIGHT_ANGLE / 2 })!;
    // The centre is (2, 1) and the radii are 2 and 1. Direction 45° becomes the parameter atan2(2,
    // 1), about 63.4°, which ends 0.894 right of and below the centre; 45° taken as the parameter
    // would end at 1.414 and 0.707.
    const end = flattenPath(paths[1]!.segs)[0]!.pts.at(-1)!;
    expect(end.x - 2).toBeCloseTo(end.y - 1, 6);
  });

  test('arcs on a grid of their own meet however the box is stretched', () => {
    // Angles hold on the path's own grid. If they were applied after the uneven scaling to 4 by 1,
    // the arcs would end elsewhere and the outline would not meet.
    const cloud = flattenPath(presetGeometry('cloud', 4, 1, {})!.paths[0]!.segs)[0]!.pts;
    expect(pointDistance(cloud[0]!, cloud.at(-1)!)).toBeLessThan(0.02);
  });

  test('every connection site lies on its shape or in its middle', () => {
    const astray = Object.keys(PRESET_SHAPES).filter(name => {
      const { paths, cxn } = presetGeometry(name, 2, 1.5, {})!;
      // The first point is repeated at the end so that a site on the closing edge has a line to
      // lie on.
      const lines = paths.flatMap(path => flattenPath(path.segs)).map(line => [...line.pts, line.pts[0]!]);
      return cxn.some(site => {
        const distances = [
          pointDistance(site, { x: 1, y: 0.75 }),
          ...lines.map(line => distanceToPolyline(site, line)),
        ];
        return Math.min(...distances) > 0.05;
      });
    });
    expect(astray).toEqual([]);
  });

  test('no connection site looks into its shape', () => {
    const inwards = Object.keys(PRESET_SHAPES).filter(name => {
      const { paths, cxn } = presetGeometry(name, 2, 1.4, {})!;
      const filled = paths.filter(({ fill }) => fill !== 'none').map(({ segs }) => segs);
      return cxn.some(({ ang, x, y }) => {
        const [dx, dy] = [0.03 * Math.cos((ang * Math.PI) / 180), 0.03 * Math.sin((ang * Math.PI) / 180)];
        // A site fails when a step of 0.03 inches along its direction lands on the fill and the
        // same step back does not. Sites with fill on both sides pass.
        return spanAt(filled, x + dx, y + dy) && !spanAt(filled, x - dx, y - dy);
      });
    });
    expect(inwards).toEqual([]);
  });

  // For a box of 1 inch, text counts as on paper when the fill around its middle leaves less than
  // 0.8 * 0.5 = 0.4 inches. The third column serves the test's title alone.
  test.each<[string, boolean, string]>([
    ['rect', false, 'the whole box'],
    ['triangle', false, 'lower than the middle'],
    ['frame', true, 'within'],
    ['donut', true, 'in the hole'],
    ['squareTabs', true, 'between the tabs'],
    ['noSmoking', true, 'wider than the bar'],
    ['actionButtonHome', false, 'on the picture'],
  ])('the text of %s is known to stand on paper: %s (%s)', (name, onPaper) => {
    const { text, ...geometry } = presetGeometry(name, 1, 1, {})!;
    expect(geometry.onPaper).toBe(onPaper);
    expect(text.l >= 0 && text.r <= 1 && text.l < text.r).toBe(true);
  });

  test('a path on a grid of its own is scaled to the box', () => {
    expect(presetGeometry('chartPlus', 2, 1, {})!.paths[0]!.segs.slice(0, 2)).toEqual([
      [0, 1, 0],
      [1, 1, 1],
    ]);
  });

  test('the accent of a callout is one line', () => {
    const { paths } = presetGeometry('accentCallout1', 2, 1, { adj2: 50000 })!;
    expect(flattenPath(paths[1]!.segs).map(line => line.pts)).toEqual([
      [
        { x: 1, y: 0 },
        { x: 1, y: 1 },
      ],
    ]);
  });
});

describe('dragging a handle', () => {
  const handleAt = (name: string, adjusts: Record<string, number>, index: number) =>
    presetGeometry(name, 2, 1, adjusts)!.handles[index]!.pos;

  test.each([
    ['wedgeRectCallout', 0, { adj1: 35000, adj2: 140000 }],
    ['wedgeRectCallout', 0, { adj1: -900_000, adj2: 1_400_000 }],
    ['borderCallout2', 2, { adj5: 700_000, adj6: -640_000 }],
    ['roundRect', 0, { adj: 30000 }],
    ['star32', 0, { adj: 49000 }],
    ['rightArrow', 1, { adj1: 50000, adj2: 120000 }],
    ['blockArc', 1, { adj2: 8_000_000, adj3: 25000 }],
    ['pie', 0, { adj1: RIGHT_ANGLE / 3, adj2: 16_200_000 }],
  ])('finds the adjust values that put it at the pointer: %s', (name, index, wanted) => {
    // The search starts from the defaults, not from the wanted values. For an angle, the tolerance
    // of 50 is less than a thousandth of a degree.
    const moved = dragPresetHandle(name, 2, 1, {}, index, handleAt(name, wanted, index)) as Record<string, number>;
    for (const [adjust, value] of Object.entries(wanted)) expect(Math.abs(moved[adjust]! - value)).toBeLessThan(50);
  });

  test('to where it is changes nothing, nor does a handle that is not there', () => {
    const given = { adj1: 30000 };
    const here = handleAt('rightArrow', given, 1);
    // The current value gives way only to a strictly smaller error, so it comes back exactly, with
    // the default of `adj2` filled in. For a missing handle the very same object is returned,
    // without defaults.
    expect(dragPresetHandle('rightArrow', 2, 1, given, 1, here)).toEqual({ adj1: 30000, adj2: 50000 });
    expect(dragPresetHandle('rightArrow', 2, 1, given, 9, here)).toBe(given);
  });

  test('stops at the limits', () => {
    // The targets lie far outside the box on either side. The scan includes both ends of the
    // range, so the limits themselves can win.
    expect(dragPresetHandle('roundRect', 2, 1, {}, 0, { x: 9, y: 0 }).adj).toBeCloseTo(50000, 0);
    expect(dragPresetHandle('roundRect', 2, 1, {}, 0, { x: -9, y: 0 }).adj).toBeCloseTo(0, 0);
  });
});
