/*
 * Checks the plan masters as they come out of the catalogue: figures inside their boxes, real
 * sizes at a known scale, and places for text and connectors. The import without names is there
 * for its effects alone, and has to stay although nothing refers to it.
 */
import { expect, test } from 'vitest';
import { allStencils, builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { pathBounds } from '../../../core/geometry/path.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { newDoc } from '../../../core/model/create.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { longestWord, textArea } from '../../../core/style/text-area.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { Master } from '../../../core/types/index.ts';
import '../index.ts';

const master = (id: string) => builtinMaster(id) as Master;

test('figures stay in their boxes, so that they can be aligned and none is cut off at the edge of a page', () => {
  const plans = allStencils().filter(({ category }) => category === 'Maps and Floor Plans');
  const outside = plans
    .flatMap(({ masters }) => masters)
    .filter(({ geom }) => {
      // Only stored paths can be measured here. Presets and generated shapes yield an empty list
      // and so pass unchecked.
      const boxes = geom.t === 'path' ? geom.paths.map(({ segs }) => pathBounds(segs)!) : [];
      // Bounds are fractions of the box, and the smallest of the four margins decides. A figure
      // may stick out by 3 percent: a left edge at -0.02 passes, one at -0.05 fails.
      return boxes.some(({ x, y, w, h }) => Math.min(x, y, 1 - x - w, 1 - y - h) < -0.03);
    });
  // Comparing IDs instead of a count makes a failure name the masters at fault.
  expect(outside.map(({ id }) => id)).toEqual([]);
});

test.each([
  ['home.queen', 60, 80, 48],
  ['core.stairs', 42, 132, 48],
  ['garden.patio', 144, 120, 120],
  ['sport.basketball', 94 * 12, 50 * 12, 120],
])('%s is %d by %d inches large, at a scale of 1:%d', (id, w, h, scale) => {
  // Sizes are stored in page inches, so multiplying by the scale gives back the real ones, up to
  // rounding in the division.
  const { w: width, h: height } = master(id);
  expect([width * scale, height * scale]).toEqual([expect.closeTo(w, 9), expect.closeTo(h, 9)]);
});

test.each([
  ['in the middle when that is free', 'cab.base', undefined],
  ['beside the line that goes through the middle', 'core.elevator', [0, 0.5]],
  ['on the corner piece, not in the corner that it leaves free', 'bath.cornerCounter', [0, 25 / 72]],
  ['below what has no room', 'elec.duplex', [1, 3]],
  ['on the desk, not where the chair goes', 'fp.cubicle', [0, 1 / 3]],
])('text stands %s (%s)', (_place, id, rows) => {
  // The order is left, top, right, bottom, as fractions of the box. `rows` limits the top and
  // bottom; values from 1 up, as for `elec.duplex`, lie below the box.
  const rect = master(id).textRect as number[] | undefined;
  if (!rows) expect(rect).toBeUndefined();
  else expect([rect![1]! >= rows[0]!, rect![3]! <= rows[1]!]).toEqual([true, true]);
});

test('connectors end on the figure, also where it leaves a side of its box free', () => {
  const [top, right, bottom, left] = master('cab.corner').conns as { x: number; y: number }[];
  // The bottom point sits at 24/36 and not at 1, since the lower part of the box is free there.
  expect([top!.y, right!.x, bottom!.y, left!.x]).toEqual([0, 1, expect.closeTo(24 / 36, 9), 0]);
  expect(master('cab.base').conns).toBeUndefined();
});

test('the name of who sits on a chair is whole, and reads across the page however the chair is turned', () => {
  const doc = newDoc();
  const [page] = doc.pages;
  for (const angle of [0, 90, 180]) {
    const chair = placeMaster(doc, page!, master('fp.chair'), 4, 4, { text: 'Friederike' });
    chair.angle = angle;
    const style = effectiveStyle(doc, chair, themeOf(doc, page!));
    const { l, r } = textArea(doc, chair, style);
    expect(r - l).toBeGreaterThanOrEqual(longestWord(chair, style) - 1e-9);
    expect(chair.beh?.upright).toBe(true);
  }
});
