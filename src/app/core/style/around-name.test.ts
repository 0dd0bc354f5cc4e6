/*
 * Checks where connectors from below meet a shape whose name stands under it. Each test builds a
 * bare shape in a new document and reads the connection points that `shapeGeometry` gives, as
 * shares of the shape's size.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import type { Shape } from '../types/index.ts';
import { shapeGeometry } from './shape-geometry.ts';

const bottomOf = (more: Partial<Shape>) => {
  const shape: Shape = { id: 's1', kind: 'shape', name: '', x: 1, y: 1, w: 1, h: 1, ...more };
  return shapeGeometry(newDoc(), shape).cxn[2]!.y;
};

test('connectors from below end at a name that stands there', () => {
  const geom: Shape['geom'] = { t: 'icon', vb: [24, 24], els: [{ d: 'M4 4H20' }] };
  const style: Shape['style'] = { char: { size: 10 } };
  const below = (text?: string) => bottomOf({ geom, style, ...(text && { text: textOf(text) }) });
  // The shape is 1 inch high, so y = 1 + (4 margin + 12 line + 1 gap) / 72 = 1.236; a second line
  // of 12 points makes it 1.403.
  expect([below(), below('Mail'), below('Mail\n10.0.0.7')]).toEqual([
    1,
    expect.closeTo(1.236, 3),
    expect.closeTo(1.403, 3),
  ]);
  // 18 letters of 5 points are too wide for an inch.
  expect(below('Continuity of mail')).toBe(below('Continuity\nof mail'));
  expect(bottomOf({ text: textOf('inside') })).toBe(1);
  // Points that the shape brings itself keep their place, even with a name below.
  const conns = [0, 0, 1].map(y => ({ x: 0.5, y, dir: { x: 0, y: 1 } }));
  expect(bottomOf({ geom, text: textOf('own points stay'), conns })).toBe(1);
});

test('from below lines reach a circle at the middle of its name only', () => {
  const { cxn } = shapeGeometry(newDoc(), {
    ...{ id: 's1', kind: 'shape', name: '', x: 1, y: 1, w: 0.4, h: 0.4 },
    geom: { t: 'preset', p: 'ellipse' },
    text: textOf('Done'),
    textBlock: { x: -0.5, y: 1, w: 2, h: 0.7, angle: 0 },
  });
  expect(cxn.filter(({ dir }) => dir && dir.y > 0.5).map(({ x, y }) => [x, y > 1])).toEqual([[0.5, true]]);
});
