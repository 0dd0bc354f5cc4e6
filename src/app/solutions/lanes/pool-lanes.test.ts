/*
 * Checks that pools, their lanes and the steps in them fit together after an edit of any of them.
 * Each test builds a drawing, runs a recipe on it through edit and compares the boxes that come
 * out, so what is tested is the recipe together with the hooks that follow it. The drawings give
 * the middle of a shape, while shapeBounds and setBox work with its upper left corner.
 */
import { expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Recipe } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import './index.ts';
import { setBox } from '../../core/layout/set-box.ts';

/** A pool of two lanes, the second of which is divided again, and a step in each. */
const pools = (more: Parameters<typeof drawing>[0] = {}) => {
  // Takes the upper edge and height of a lane, and each lane ends at 9 on the right. A lane within
  // another begins 0.4 further in, which leaves its parent's heading free and keeps it shorter
  // than the parent, as lanesOf demands.
  const lane = (y: number, h: number, members: string[], left = 1.4, memberOf = 'pool') =>
    box(left + (9 - left) / 2, y + h / 2, 9 - left, h, {
      master: 'bpmn.pool',
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', members },
      ...(memberOf && { memberOf }),
    });
  return drawing({
    pool: lane(1, 4, ['one', 'two'], 1, ''),
    one: lane(1, 2, ['a']),
    two: lane(3, 2, ['top', 'bottom']),
    top: lane(3, 1, ['b'], 1.8, 'two'),
    bottom: lane(4, 1, [], 1.8, 'two'),
    a: box(4, 2, 1, 0.5, { memberOf: 'one' }),
    b: box(4, 3.5, 1, 0.5, { memberOf: 'top' }),
    ...more,
  });
};

const resize =
  (id: string, change: Partial<Rect>): Recipe =>
  (_, page) =>
    setBox(page, id, { ...shapeBounds(page, page.shapes[id]!), ...change });

test.each<[string, Recipe, string]>([
  [
    'a pool pulled at its corner',
    resize('pool', { w: 10, h: 5 }),
    '1 1 10 5, 1.4 1 9.6 2, 1.4 3 9.6 3, 1.8 3 9.2 1, 1.8 4 9.2 2',
  ],
  [
    'a pool pulled at its upper edge',
    resize('pool', { y: 0.5, h: 4.5 }),
    '1 0.5 8 4.5, 1.4 0.5 7.6 2.5, 1.4 3 7.6 2, 1.8 3 7.2 1, 1.8 4 7.2 1',
  ],
  [
    'a lane made wider',
    resize('one', { h: 2.5 }),
    '1 1 8 4.5, 1.4 1 7.6 2.5, 1.4 3.5 7.6 2, 1.8 3.5 7.2 1, 1.8 4.5 7.2 1',
  ],
  [
    'a lane in a lane made wider',
    resize('top', { h: 1.5 }),
    '1 1 8 4.5, 1.4 1 7.6 2, 1.4 3 7.6 2.5, 1.8 3 7.2 1.5, 1.8 4.5 7.2 1',
  ],
  [
    'a pool that is moved',
    (_, page) => moveShapes(page, ['pool'], 1, 0),
    '2 1 8 4, 2.4 1 7.6 2, 2.4 3 7.6 2, 2.8 3 7.2 1, 2.8 4 7.2 1',
  ],
  [
    'a pool whose first lane is dragged down',
    (_, page) => moveShapes(page, ['one'], 0.5, 1.2),
    '1 1 8 4, 1.4 3 7.6 2, 1.4 1 7.6 2, 1.8 1 7.2 1, 1.8 2 7.2 1',
  ],
  [
    'a pool whose last lane is dragged far over its upper edge',
    (_, page) => moveShapes(page, ['two'], 0, -3.7),
    '1 1 8 4, 1.4 3 7.6 2, 1.4 1 7.6 2, 1.8 1 7.2 1, 1.8 2 7.2 1',
  ],
])('%s and its lanes stay whole', (_, recipe, boxes) => {
  const page = edit(pools(), recipe);
  const shown = ['pool', 'one', 'two', 'top', 'bottom'].map(id => {
    const { x, y, w, h } = shapeBounds(page, page.shapes[id]!);
    return [x, y, w, h].map(value => Math.round(value * 1000) / 1000).join(' ');
  });
  expect(shown.join(', ')).toBe(boxes);
  // Each step stays where it is in its lane.
  const { a, one, b, top } = page.shapes;
  expect(b!.y - (top!.y - top!.h / 2)).toBeCloseTo(0.5);
  expect(a!.x - (one!.x - one!.w / 2)).toBeCloseTo(2.6);
  expect(b!.x - (top!.x - top!.w / 2)).toBeCloseTo(2.2);
});

test('the lanes of a pool close up when one is deleted or dragged out', () => {
  const boxes = (page: Page, ids: string[]) =>
    ids.map(id => {
      const { y, h } = shapeBounds(page, page.shapes[id]!);
      return [y, h];
    });
  // Without top, lane two shrinks to the height of bottom, and the pool loses the same 1.
  const deleted = edit(pools(), (_, page) => void deleteShapes(page, ['top', 'b']));
  expect(boxes(deleted, ['pool', 'one', 'two', 'bottom'])).toEqual([
    [1, 3],
    [1, 2],
    [3, 1],
    [3, 1],
  ]);
  // Moved by 6, the lane is clear of the pool, which ended at 5. One that still overlapped it
  // would be put back in.
  const dragged = edit(pools(), (_, page) => moveShapes(page, ['one'], 0, 6));
  expect(boxes(dragged, ['pool', 'two', 'bottom', 'one'])).toEqual([
    [1, 2],
    [1, 2],
    [2, 1],
    [7, 2],
  ]);
  expect(dragged.shapes.one!.memberOf).toBeUndefined();
});

test('a pool that is pulled over half a step takes all of it in', () => {
  const page = edit(pools({ c: box(4, 5.4, 1, 0.5) }), resize('pool', { h: 4.5 }));
  const bottoms = ['pool', 'two', 'bottom'].map(id => {
    const { y, h } = shapeBounds(page, page.shapes[id]!);
    return Math.round((y + h) * 1000) / 1000;
  });
  // The step reaches from 5.15 to 5.65, but the pool was pulled only to 5.5. The missing 0.15 and
  // 0.1 of air bring all three lower edges to 5.75, while the step keeps its place.
  expect([page.shapes.c!.memberOf, page.shapes.c!.y, ...bottoms]).toEqual(['bottom', 5.4, 5.75, 5.75, 5.75]);
});

test('several steps that grow at once have room in their lanes', () => {
  const grow = (y: number): Partial<Rect> => ({ y, h: 3 });
  const page = edit(pools(), (doc, page) => {
    resize('b', grow(2))(doc, page);
    resize('a', grow(0.5))(doc, page);
  });
  const places = ['pool', 'one', 'a', 'two', 'top', 'b', 'bottom'].map(id => {
    const { y, h } = shapeBounds(page, page.shapes[id]!);
    return [y, h].map(value => Math.round(value * 1000) / 1000).join(' ');
  });
  // Each lane needs 3 + 2 * 0.1 = 3.2. The second step to be handled must start from where the
  // first has already pushed its lane, so two begins at 1 + 3.2 = 4.2 and b at 4.3.
  expect(places).toEqual(['1 7.4', '1 3.2', '1.1 3', '4.2 4.2', '4.2 3.2', '4.3 3', '7.4 1']);
});

test('lanes make room for each other when a layout puts a step into one that has no room for it', () => {
  const doc = pools();
  // Set before the edit, so the step is already too high for its lane of 2 when the layout begins.
  doc.pages[0]!.shapes.a!.h = 2.4;
  const { shapes } = edit(doc, (draft, page) => layoutShapes(draft, page, 'flow-lr'));
  const boxes = ['one', 'two'].map(id => shapeBounds({ ...doc.pages[0]!, shapes }, shapes[id]!));
  expect(boxes[0]!.h).toBeGreaterThan(2.4);
  expect(boxes[1]!.y).toBeCloseTo(boxes[0]!.y + boxes[0]!.h);
});

// The boxes are those of pool, two, bottom, new and b. A lane grows by what the step lacks plus
// 0.1: below, the step ends at 5.15 instead of 5, which gives 0.25. Above, only what lane one
// holds moves in, and two is pushed down by 0.45. At the heading, steps in the other lanes move
// along too, so b goes from 3.5 to 4.
test.each([
  ['below', 'bottom', 7, 4.9, '1 1 8 4.25, 1.4 3 7.6 2.25, 1.8 4 7.2 1.25, 6.5 4.65 1 0.5, 3.5 3.25 1 0.5'],
  ['above', 'one', 7, 0.9, '1 1 8 4.45, 1.4 3.45 7.6 2, 1.8 4.45 7.2 1, 6.5 1.1 1 0.5, 3.5 3.7 1 0.5'],
  ['at its end', 'one', 9, 2, '1 1 8.6 4, 1.4 3 8.2 2, 1.8 4 7.8 1, 8.5 1.75 1 0.5, 3.5 3.25 1 0.5'],
  ['at its heading', 'one', 1.5, 2, '1 1 8.5 4, 1.4 3 8.1 2, 1.8 4 7.7 1, 1.5 1.75 1 0.5, 4 3.25 1 0.5'],
])('a pool gets larger for a new step that is put across its edge, %s', (_, memberOf, x, y, wanted) => {
  const page = edit(pools(), (_, page) => {
    page.shapes.new = { ...drawing({ new: box(x, y, 1, 0.5) }).pages[0]!.shapes.new!, memberOf };
    page.root.push('new');
    // Membership is kept on both sides, so the lane has to list the step that names it.
    page.shapes[memberOf]!.cont!.members.push('new');
  });
  const places = ['pool', 'two', 'bottom', 'new', 'b'].map(id => {
    const { x, y, w, h } = shapeBounds(page, page.shapes[id]!);
    return [x, y, w, h].map(value => Math.round(value * 1000) / 1000).join(' ');
  });
  expect(places.join(', ')).toBe(wanted);
});

test('a pool gets larger for a step that is dragged from one lane across the edge of another', () => {
  const page = edit(pools(), (_, page) => moveShapes(page, ['a'], 0, 2.9));
  const bottoms = ['pool', 'bottom', 'a'].map(id => {
    const { y, h } = shapeBounds(page, page.shapes[id]!);
    return y + h;
  });
  expect(page.shapes.a!.memberOf).toBe('bottom');
  // The step comes to end at 5.15, and 0.1 of air is added below it.
  expect(bottoms).toEqual([5.25, 5.25, 5.15].map(y => expect.closeTo(y)));
});

test('what stands behind a pool that gets broader moves on with all that it holds', () => {
  const doc = pools();
  const further = drawing({
    next: box(5, 6.3, 8, 2, {
      master: 'bpmn.pool',
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', members: ['c'] },
    }),
    c: box(4, 6.3, 1, 0.5, { memberOf: 'next' }),
  }).pages[0]!;
  Object.assign(doc.pages[0]!.shapes, further.shapes);
  doc.pages[0]!.root.push(...further.root);
  // The pool now ends at 6 instead of 5, so the next one moves by 1 from 5.3 and keeps its
  // distance of 0.3; its step goes from 6.05 to 7.05.
  const page = edit(doc, resize('bottom', { h: 2 }));
  const tops = ['pool', 'next', 'c'].map(id => shapeBounds(page, page.shapes[id]!).y);
  expect(tops).toEqual([1, 6.3, 7.05].map(top => expect.closeTo(top)));
});
