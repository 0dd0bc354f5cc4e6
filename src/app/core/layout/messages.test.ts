/*
 * Arranges two joined objects in three directions, then has moveMessages carry the message along,
 * given the page as it was before to compare with.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { layoutShapes } from './layout-shapes.ts';
import { moveMessages } from './messages.ts';

test.each([
  ['flow-lr', 0],
  ['flow-tb', 270],
  ['flow-rl', 180],
])('a message between two objects stands beside their line, and points its way: %s', (style, angle) => {
  // The line runs at y 2, so the message starts 0.2 away from its middle; the same distance is
  // expected after the line has turned.
  const message = box(4, 1.8, 1, 0.2, { master: 'uml.com.message' });
  const before = drawing({ a: box(2, 2), b: box(6, 2), l: line('a', 'b'), message });
  const arranged = edit(before, (doc, page) => void layoutShapes(doc, page, style));
  const page = edit({ ...before, pages: [arranged] }, (_, draft) => moveMessages(draft, before.pages[0]!));
  const { a, b, message: there } = page.shapes;
  const [x, y] = [(a!.x + b!.x) / 2, (a!.y + b!.y) / 2];
  expect(Math.hypot(there!.x - x, there!.y - y)).toBeCloseTo(0.2);
  expect(there!.angle ?? 0).toBe(angle);
  // It has room between the two.
  expect(Math.max(Math.abs(a!.x - b!.x) - 1, Math.abs(a!.y - b!.y) - 0.75)).toBeGreaterThan(1.2);
});
