/*
 * Checks that a connector between close neighbours keeps its straight, two-point route when a
 * later edit adds another connector to one of them.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test.each([0.25, 0.4])('neighbours %s in apart stay joined straight when another connector arrives', gap => {
  // With a gap of 0.25, columns are 1.25 apart and rows 1.
  const place = (column: number, row: number) => box(1 + column * (1 + gap), 1 + row * (0.75 + gap));
  const shapes = { a: place(0, 0), b: place(1, 0), between: place(0, 1), beside: place(1, 1), c: place(1, 2) };
  const page = edit(drawing({ ...shapes, ab: line('a', 'b') }), (_, page) => {
    page.shapes.ca = line('c', 'a')('ca', page);
    page.root.push('ca');
  });
  expect(page.shapes.ab!.route).toHaveLength(2);
});
