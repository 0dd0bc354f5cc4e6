/*
 * Checks on a real drawing that the arrows around a shape keep clear of what a press there could
 * also mean: connectors, names and the handles of a selected neighbour.
 */
import { expect, test } from 'vitest';
import { pointInRect } from '../../core/geometry/rect.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { toPage } from '../../core/view/viewport.ts';
import '../../render/outside-texts.ts';
import { shapeAt } from '../snap/shape-at.ts';
import { open } from '../tools/testing/mouse.ts';
import { arrowsAround, GAP } from './arrow-places.ts';
import { boxPlaces } from './box-places.ts';

/**
 * With the last argument false, an arrow without a free place is left out, so a missing direction
 * shows up in the tests.
 */
const around = (id: string) => arrowsAround(store.docPage, store.docPage.shapes[id]!, () => GAP, false);

test.each([0.4, 0.66, 1, 2])('arrows leave the lines and the name of a shape to the pointer at zoom %d', zoom => {
  const name = { text: textOf('Mail'), textBlock: { x: 0, y: 0.8, w: 1, h: 0.2 } };
  open(
    drawing({ a: box(3, 3, 1, 0.75, name), b: box(4.5, 3), c: box(3, 1.5), yes: line('a', 'b'), no: line('c', 'a') }),
  );
  store.zoom = zoom;
  const arrows = around('a');
  expect(arrows.map(({ dir }) => dir)).toEqual(['up', 'right', 'down', 'left']);
  // Corners are in canvas pixels and shapeAt wants page points. Undefined means that a corner hits
  // nothing, neither a line nor the shape with its name.
  const met = arrows.flatMap(({ corners }) => corners.map(p => shapeAt(store.doc, store.docPage, toPage(p))?.id));
  expect(met.filter(id => id !== undefined)).toEqual([]);
});

test('arrows leave the handles of the shape that is selected beside them free', () => {
  open(drawing({ a: box(3, 3), b: box(3, 4.3) }));
  store.select(['b']);
  const handle = boxPlaces(store.docPage, store.selShapes).turn![1];
  const down = around('a').find(({ dir }) => dir === 'down')!;
  // The corners after the tip are the base at plus and minus HALF, which for a downward arrow are
  // right and left.
  const [tip, right, left] = down.corners;
  expect(pointInRect({ x: left.x, y: left.y, w: right.x - left.x, h: tip.y - left.y }, handle, 4)).toBe(false);
});
