/*
 * Lays out small drawings with network buses and checks where the devices tapped by each bus end
 * up. Each test builds a document, passes it through a helper that applies a layout style to a
 * draft, and reads positions from the resulting page. One scenario runs under several styles and
 * is laid out twice; the other has two buses sharing a device.
 */
import { expect, test } from 'vitest';
import { rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { layoutShapes } from './layout-shapes.ts';

const layout = (doc: Doc, style: string): Page =>
  edit(doc, (draft, page) => {
    // Must hold on a repeated layout too, even when no shape has to move.
    expect(layoutShapes(draft, page, style)).toBe(true);
  });

/** A mark for buses that higher floors declare. */
const bus = (...devices: string[]): Partial<Shape> => ({
  sol: { netBus: true } as unknown as NonNullable<Shape['sol']>,
  controls: devices.map((shape, i) => ({ name: `Row_${i + 1}`, x: i, y: 0, glue: { shape } })),
});

const STYLES = ['flow-tb', 'flow-lr', 'tree-bt', 'compact-tb', 'radial', 'circular', 'grid'];

test.each(STYLES)('devices of a network bus stand at both its sides, in reach of straight taps: %s', style => {
  const doc = drawing({
    lan: box(6, 6, 2, 0.3, bus('a', 'b', 'c', 'd')),
    ...{ a: box(1, 1), b: box(2, 1), c: box(3, 1), d: box(4, 1, 1, 1.5), pc: box(9, 1), other: box(9, 3) },
    ...{ toPc: line('d', 'pc'), toOther: line('d', 'other') },
  });
  const page = layout(doc, style);
  // The bus goes last, because it is picked up again from the end.
  const boxes = ['a', 'b', 'c', 'd', 'pc', 'other', 'lan'].map(id => shapeBounds(page, page.shapes[id]!));
  for (const [i, one] of boxes.entries()) expect(boxes.slice(i + 1).some(box => rectsIntersect(one, box))).toBe(false);
  const lan = boxes.at(-1)!;
  const devices = ['a', 'b', 'c', 'd'].map(id => page.shapes[id]!);
  for (const { x } of devices) expect(lan.x < x && x < lan.x + lan.w).toBe(true);
  // All four start above the bus; with floor(4 / 2) = ceil(4 / 2) = 2, exactly two may stay there.
  expect(devices.filter(({ y }) => y < page.shapes.lan!.y)).toHaveLength(2);
  // Laid out again, all stay.
  const again = layout({ ...doc, pages: [page] }, style);
  for (const { id, x, y } of devices)
    expect([again.shapes[id]!.x, again.shapes[id]!.y]).toEqual([x, y].map(n => expect.closeTo(n)));
});

test('a router at two buses stands between them', () => {
  const doc = drawing({
    ...{ one: box(3, 1, 3, 0.3, bus('a', 'router')), two: box(8, 2, 3, 0.3, bus('router', 'b', 'c')) },
    ...{ a: box(1, 5), b: box(2, 5), c: box(3, 5), router: box(4, 5) },
  });
  // The shared router joins both buses into one segment and takes the middle row. That counts
  // towards balance: `a` goes before `one`, while `b` and `c` both go behind `two`.
  const { a, b, c, one, two, router } = layout(doc, 'flow-tb').shapes;
  const order = [a, one, router, two, b].map(shape => shape!.y);
  expect(order).toEqual(order.toSorted((p, q) => p - q));
  expect(c!.y).toBeCloseTo(b!.y);
});
