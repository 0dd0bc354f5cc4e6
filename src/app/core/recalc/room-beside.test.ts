/*
 * Checks how shapes around an automatically expanding container shift, join it or stay put when an
 * edit makes it grow. Each test loads a drawing into the shared store, runs one edit through it
 * and reads the settled page back as edges. Boxes are given by their centre, the expected edges as
 * left, top, right and bottom, in inches.
 */
import { afterEach, expect, test } from 'vitest';
import { shapeBounds } from '../model/frame.ts';
import { textOf } from '../model/rich-text.ts';
import { moveShapes } from '../pages/move.ts';
import { slots } from '../slots.ts';
import { store } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Shape } from '../types/index.ts';

/**
 * Membership is stated on both sides, so a shape listed in `members` also needs its own
 * `memberOf`. The margin of 0.25 is part of every expected container edge.
 */
const holds = (members: string[], memberOf?: string): Partial<Shape> => ({
  cont: { kind: 'container', members, heading: 'none', margin: 0.25, autoResize: 'expand' },
  ...(memberOf && { memberOf }),
});
const inside = (memberOf: string): Partial<Shape> => ({ memberOf });
// The slot is shared by all tests, so a name box left there would change the sizes in later ones.
afterEach(() => delete slots.besideBounds);

const edges = (id: string) => {
  const { x, y, w, h } = shapeBounds(store.docPage, store.docPage.shapes[id]!);
  return [x, y, x + w, y + h].map(edge => Math.round(edge * 100) / 100);
};

test('what stands beside a container that grows makes room, with all that it holds, and so outwards', () => {
  store.setDoc(
    drawing({
      region: box(3, 3.5, 4, 5, holds(['a', 'b'])),
      a: box(3, 2.25, 3, 2, holds(['one'], 'region')),
      b: box(3, 4.5, 3, 2, holds(['two'], 'region')),
      one: box(3, 2, 1, 0.5, inside('a')),
      two: box(3, 4.5, 1, 0.5, inside('b')),
      below: box(3, 6.4, 1, 0.5),
      far: box(8, 6.5, 1, 0.5),
      name: box(3, 6.8, 0.8, 0.2, { text: textOf('Name'), beh: { isTextBox: true } }),
      join: line('one', 'two'),
      new: box(8, 1, 1, 0.5),
    }),
  );
  const before = store.doc;
  store.exec('Move', (_, page) => moveShapes(page, ['new'], -4.5, 2.2));
  expect(store.docPage.shapes.new!.memberOf).toBe('a');
  expect(edges('a')).toEqual([1.5, 1.25, 4.5, 3.7]);
  // `new` ends at 3.45, so `a` reaches 3.7 with its margin; `b` keeps 0.15 of its former gap of
  // 0.25 and starts at 3.85.
  expect(edges('b')).toEqual([1.5, 3.85, 4.5, 5.85]);
  expect(edges('two')).toEqual([2.5, 4.6, 3.5, 5.1]);
  expect(edges('region')).toEqual([1, 1, 5, 6.1]);
  // `region` now ends at 6.1 and the gap was 0.15, hence 6.25. `name` keeps its smaller gap of
  // 0.05, while `far` is not in the same column.
  expect(edges('below')).toEqual([2.5, 6.25, 3.5, 6.75]);
  expect(edges('name')).toEqual([2.6, 6.8, 3.4, 7]);
  expect(edges('far')).toEqual([7.5, 6.25, 8.5, 6.75]);
  store.undo();
  // Identity, not equality: one undo takes back the move and all the room made for it.
  expect(store.doc).toBe(before);
});

test('what a container comes to cover as it grows belongs to it, where there is room', () => {
  const cont = holds(['one']);
  store.setDoc(
    drawing({ a: box(2, 2, 2, 2, cont), one: box(2, 2, 0.5, 0.5, inside('a')), by: box(2.3, 3.3, 0.3, 0.3) }),
  );
  // `one` also goes left, to end at 1.75, because `by` is only taken in where no member overlaps
  // it.
  store.exec('Size', (_, page) => Object.assign(page.shapes.one!, { y: 2.25, h: 3, x: 1.5 }));
  expect(store.docPage.shapes.by!.memberOf).toBe('a');
  expect(edges('by')).toEqual([2.15, 3.15, 2.45, 3.45]);
});

test('names below the members of a container lie in it and keep clear of the next one', () => {
  slots.besideBounds = (_, __, { id, x, y }) => (id === 'event' ? { x: x - 0.5, y: y + 0.25, w: 1, h: 0.4 } : null);
  store.setDoc(
    drawing({
      a: box(2, 2, 3, 2, holds(['event'])),
      event: box(2, 1.75, 0.5, 0.5, inside('a')),
      below: box(2, 3.75, 3, 1, holds([])),
    }),
  );
  expect(edges('a')).toEqual([0.5, 1, 3.5, 3]);
  store.exec('Move', (_, page) => moveShapes(page, ['event'], 0, 0.75));
  // The name ends at 2.5 + 0.25 + 0.4 = 3.15, and the margin makes that 3.4.
  expect(edges('a')).toEqual([0.5, 1, 3.5, 3.4]);
  expect(edges('below')).toEqual([0.5, 3.55, 3.5, 4.55]);
});

test('nothing makes room for a container that only gets back the size that it needs', () => {
  const shapes = { a: box(2, 2, 2, 2, holds(['one'])), one: box(2, 2, 1.5, 1.5, inside('a')), by: box(3.55, 2) };
  store.setDoc(drawing(shapes));
  // `one` forces the old width back, so the gap of 0.05 is not widened to 0.15.
  store.exec('Size', (_, page) => Object.assign(page.shapes.a!, { x: 1.5, w: 1 }));
  expect([edges('a'), edges('by')]).toEqual([
    [1, 1, 3, 3],
    [3.05, 1.63, 4.05, 2.38],
  ]);
});

test('what makes room above stays on a page of a fixed size', () => {
  const shapes = {
    above: box(2, 0.5, 1, 0.6),
    a: box(2, 2, 2, 2, holds(['one'])),
    one: box(2, 2, 1, 0.5, inside('a')),
  };
  store.setDoc(drawing(shapes, { autoSize: false }));
  // `a` would grow up to 0.6 and push `above` to -0.15, so `a` itself moves down by 0.15.
  store.exec('Size', (_, page) => Object.assign(page.shapes.one!, { y: 1.25, h: 0.8 }));
  expect([edges('above'), edges('a')]).toEqual([
    [1.5, 0, 2.5, 0.6],
    [1, 0.75, 3, 3.15],
  ]);
});
