import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test('a line between two rows turns where it did when its shape is nudged, whatever stands near by', () => {
  const shapes = { a: box(2, 1, 1, 0.6), b: box(2.8, 5, 1, 0.6), beside: box(4.75, 4.75, 1, 0.6) };
  const doc = drawing({ ...shapes, ab: line('a', 'b') });
  const turnOf = ({ route }: { route?: readonly { y: number }[] }) => route![1]!.y;
  const moved = edit(doc, (_, page) => moveShapes(page, ['a'], 0.2, 0));
  expect(turnOf(moved.shapes.ab!)).toBeCloseTo(turnOf(doc.pages[0]!.shapes.ab!), 6);
});
