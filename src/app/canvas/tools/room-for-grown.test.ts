/*
 * Checks through whole edits that growing text pushes neighbours away only where it must. The bare
 * import of `room-for-grown.ts` fills the slot that makes the room.
 */
import { expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Shape } from '../../core/types/index.ts';
import './room-for-grown.ts';

test('what a shape would touch that grows with its text makes room, and what stands far off stays', () => {
  const doc = drawing({
    a: box(2, 1, 1, 0.6),
    next: box(2, 1.8, 1, 0.6),
    last: box(2, 2.6, 1, 0.6),
    aside: box(6, 1.8, 1, 0.6),
    to: line('a', 'next'),
  });
  const { shapes } = edit(doc, (_, page) => {
    page.shapes.a!.text = textOf(
      'Ask the customer for the missing parts by phone or e-mail, and note what they say. '.repeat(2),
    );
  });
  // Top and bottom of each box, as y is its middle. The gaps begin at 0.2, and the long text would
  // close the first one.
  const edges = ['a', 'next', 'last'].map(id => [shapes[id]!.y - shapes[id]!.h / 2, shapes[id]!.y + shapes[id]!.h / 2]);
  expect(shapes.a!.h).toBeGreaterThan(1);
  expect(edges[1]![0]! - edges[0]![1]!).toBeGreaterThan(0.1);
  expect(edges[2]![0]! - edges[1]![1]!).toBeGreaterThan(0.1);
  expect(shapes.aside!.y).toBe(1.8);
});

test('what stood right beside a shape makes room when that would cover it, and else stays', () => {
  const doc = drawing({
    a: box(2, 2, 1, 0.6, { geom: { t: 'preset', p: 'diamond' } }),
    next: box(3, 2, 1, 0.6),
    b: box(2, 6, 1, 0.6),
    after: box(3, 6, 1, 0.6),
  });
  const { shapes } = edit(doc, (_, page) => {
    for (const id of ['a', 'b'])
      page.shapes[id]!.text = textOf('Are all parts that the customer has ordered in stock? '.repeat(2));
  });
  const { a, b, next, after } = shapes as Record<string, Shape>;
  expect([a!.w > 1, b!.h > 0.6]).toEqual([true, true]);
  // Both met at x 2.5 before the edit, so a diamond that grows wider must push its neighbour to
  // the right, without changing its height on the page.
  expect(next!.x - next!.w / 2 - a!.x - a!.w / 2).toBeGreaterThanOrEqual(0);
  expect(next!.y).toBe(a!.y);
  // This box grows only downwards and upwards, so the neighbour that touches its side keeps x 3
  // and stays level with it.
  expect([after!.x, after!.y - b!.y]).toEqual([3, 0]);
});
