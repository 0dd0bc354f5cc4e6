/*
 * Checks when the text beside a shape is looked up anew and how much room it blocks for a line.
 * Each test puts its own finder in the shared `slots.besideBounds`, which is emptied afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { slots } from '../../slots.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import type { Shape } from '../../types/index.ts';
import { textBeside, textsInWay } from './texts-in-way.ts';

afterEach(() => delete slots.besideBounds);

test('a shape that moves takes along what was found beside it; another text is looked at anew', () => {
  const look = vi.fn((_doc, _page, { x, y, w }: Shape) => ({ x, y: y + 1, w, h: 0.2 }));
  slots.besideBounds = look;
  const doc = drawing({ a: box(2, 2) });
  const page = doc.pages[0]!;
  const was = page.shapes.a!;
  const found = textBeside(doc, page, was)!;
  const asked = look.mock.calls.length;
  // A new record with the same id: what was kept for the old one is shifted by 3 and 1.
  const moved = { ...was, x: was.x + 3, y: was.y + 1 };
  expect(textBeside(doc, page, moved)).toEqual({ ...found, x: found.x + 3, y: found.y + 1 });
  expect(look).toHaveBeenCalledTimes(asked);
  textBeside(doc, page, { ...moved, text: { paras: [{ runs: [{ t: 'New' }] }] } });
  expect(look).toHaveBeenCalledTimes(asked + 1);
});

test('no connector is led between a device and its name', () => {
  const name = { x: 3.8, y: 3.6, w: 0.4, h: 0.2 };
  slots.besideBounds = (_, __, { id }) => (id === 'device' ? name : null);
  const doc = drawing({ a: box(1, 3), device: box(4, 3, 1, 1), b: box(7, 3), ab: line('a', 'b') });
  const page = doc.pages[0]!;
  const [found] = textsInWay(doc, page, page.shapes.ab!, { x: 0, y: 0, w: 8, h: 8 });
  // The device ends at 3 + 0.5 = 3.5. The name at 3.6 is less than 0.25 away, so its rectangle
  // starts at 3.5 and is 3.8 - 3.5 = 0.3 high.
  expect([found!.y, found!.h].map(length => length.toFixed(3))).toEqual(['3.500', '0.300']);
});
