/*
 * Checks how pools become lanes of others by dropping, by command and by dragging, and where the
 * steps end up, also when a lane is deleted. Importing the index module registers the hooks under
 * test, and all tests act on the shared store, which is filled anew before each. The numbers
 * follow from the start: a pool 1.75 high with its middle at 2 reaches from 1.125 to 2.875, and
 * the task in it from 1.625 to 2.375.
 */
import { beforeEach, expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './index.ts';
import { setBox } from '../../core/layout/set-box.ts';

beforeEach(() => {
  store.setDoc(drawing({}));
  drop('bpmn.pool', 2);
  drop('bpmn.task', 2);
});

/**
 * Declared after its use in beforeEach, which is fine as that callback runs only once the module
 * is loaded. The place is the middle of the shape.
 */
const drop = (id: string, y: number): void => dropMaster(builtinMaster(id)!, { x: 5, y });

/** Text, left edge, top and height of all pools and lanes, and where the step is. */
const shown = () => {
  const page = store.docPage;
  const shapes = page.root.map(id => page.shapes[id]!);
  const boxes = shapes.flatMap(shape => {
    if (!shape.cont) return [];
    const { x, y, h } = shapeBounds(page, shape);
    return [plainTextOf(shape), ...[x, y, h].map(value => Number(value.toFixed(3)))].join(' ');
  });
  const task = shapes.find(({ master }) => master === 'bpmn.task')!;
  // Boxes are sorted by their text, so lanes come before pools whatever their order on the page.
  // The last two entries are the text of the task's container and the number of undo steps.
  return [...boxes.sort(), plainTextOf(page.shapes[task.memberOf!]), store.undoLabels().length];
};

test('pools that are dropped on a pool become its lanes', () => {
  drop('bpmn.pool', 2.1);
  // Three drops make three undo steps: turning the pool into a lane adds none of its own.
  expect(shown()).toEqual(['Lane 1.4 1.125 1.75', 'Pool 1 1.125 1.75', 'Lane', 3]);
  // The lane cannot be divided here: the line would have to lie below the task, at 2.475 or more,
  // yet leave 1 inch above 2.875. So the new lane goes behind it and the pool grows to 3.5.
  drop('bpmn.pool', 2.5);
  expect(shown()).toEqual(['Lane 1.4 1.125 1.75', 'Lane 1.4 2.875 1.75', 'Pool 1 1.125 3.5', 'Lane', 4]);
  // The pool ends at 4.625 by now, so a drop at 6 misses it and stays a pool.
  drop('bpmn.pool', 6);
  expect(shown().slice(2, 4)).toEqual(['Pool 1 1.125 3.5', 'Pool 1 5.125 1.75']);
});

test('a pool and its lane make room for a step that is broader, and the next lane is as high', () => {
  drop('bpmn.pool', 2.1);
  drop('bpmn.expandedSub', 2);
  const [pool, lane] = store.docPage.root.map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  const step = shapeBounds(store.docPage, store.primary!);
  // The room of 0.1 above the step is the same as below it, which makes 2.2 for a step 2 high.
  expect([pool!.h, lane!.h, step.y - lane!.y]).toEqual([2.2, 2.2, 0.1].map(value => expect.closeTo(value)));
  drop('bpmn.pool', 2.9);
  expect(store.primary!.h).toBeCloseTo(2.2);
});

test('Insert Swimlane divides a pool, then adds lanes behind the selected one', () => {
  store.select([store.docPage.root[0]!]);
  run('cffAddLane');
  expect(shown()).toEqual(['Lane 1.4 1.125 1.75', 'Lane 1.4 2.875 1.75', 'Pool 1 1.125 3.5', 'Lane', 3]);
  const [first, last] = store.docPage.shapes[store.docPage.root[0]!]!.cont!.members as [string, string];
  store.select([first]);
  run('cffAddLane');
  // The y of a shape is its middle, not its top: the first lane begins at 1.125 and is 1.75 high,
  // which gives 2.
  const order = [first, store.primary!.id, last].map(id => store.docPage.shapes[id]!.y);
  expect(order).toEqual([2, 3.75, 5.5].map(y => expect.closeTo(y)));
  store.select([store.docPage.root[0]!]);
  run('cffAddLane');
  expect(store.primary!.h).toBeCloseTo(1.75);
});

test.each([
  ['inserted', () => run('cffAddLane')],
  ['dropped', () => drop('bpmn.pool', 2.1)],
])('steps at the beginning of a pool make way for the heading of its first lane, be it %s', (_, add) => {
  const { x } = store.docPage.shapes[store.docPage.root[0]!]!;
  const start = x - 4;
  dropMaster(builtinMaster('bpmn.start')!, { x: start + 0.7, y: 2 });
  const task = store.docPage.root[1]!;
  // May name event before its declaration, since it is first called after that.
  const apart = () => store.docPage.shapes[task]!.x - store.docPage.shapes[event]!.x;
  const event = store.primary!.id;
  const was = apart();
  store.select([store.docPage.root[0]!]);
  add();
  // The headings of the pool and of its lane take 0.4 each, and 0.1 stays free before the first
  // step.
  expect(shapeBounds(store.docPage, store.docPage.shapes[event]!).x).toBeCloseTo(start + 0.9);
  // All steps move by the same distance, not just the one that was in the way.
  expect(apart()).toBeCloseTo(was);
});

test('lanes that are dropped into a high pool divide it where they are let go, beside the steps', () => {
  const [pool] = store.docPage.root;
  // The top stays at 1.125, so the pool reaches down to 7.125 and has room to be divided.
  store.exec('Size', (_, page) => setBox(page, pool!, { ...shapeBounds(page, page.shapes[pool!]!), h: 6 }));
  drop('bpmn.pool', 2);
  drop('bpmn.pool', 4.2);
  drop('bpmn.pool', 6.2);
  const top = 1.125;
  // The second and third lane begin at the upper edge of the dropped pool, half its height above
  // the pointer: 4.2 - 0.875 = 3.325 and 6.2 - 0.875 = 5.325. Each lane ends where the next
  // begins, the last one with the pool.
  const edges = [top, 3.325, 5.325].map((y, i, all) => `Lane 1.4 ${y} ${((all[i + 1] ?? top + 6) - y).toFixed(3)}`);
  // Trailing zeros go, as shown() prints numbers without them: 2.200 becomes 2.2.
  expect(shown().slice(0, 5)).toEqual([...edges.map(text => text.replace(/\.?0+$/, '')), 'Pool 1 1.125 6', 'Lane']);
});

test('pools below one that gets a further lane make way with their steps', () => {
  drop('bpmn.pool', 4.5);
  drop('bpmn.task', 4.5);
  const step = store.primary!;
  const below = step.memberOf!;
  store.select([store.docPage.root[0]!]);
  run('cffAddLane');
  const { shapes } = store.docPage;
  const [pool, other] = [store.docPage.root[0]!, below].map(id => shapeBounds(store.docPage, shapes[id]!));
  expect(other!.y).toBeGreaterThan(pool!.y + pool!.h + 0.1);
  // Pool and step were dropped at the same height, so equal middles show that they moved together.
  expect(shapes[step.id]!.y - shapes[below]!.y).toBeCloseTo(0);
});

test('the step that comes next stays in its pool, which moves the one below aside', () => {
  // This pool begins at 2.875, right where the first one ends, so any growth of that has to push
  // it.
  drop('bpmn.pool', 3.75);
  const [pool, task, below] = store.docPage.root as [string, string, string];
  autoConnect(task, 'down');
  const { shapes } = store.docPage;
  expect(store.primary!.memberOf).toBe(pool);
  expect(Object.values(shapes).find(({ conn }) => conn)!.master).not.toBe('bpmn.messageFlow');
  const [upper, step, lower] = [pool, store.primary!.id, below].map(id => shapeBounds(store.docPage, shapes[id]!));
  expect(step!.y + step!.h).toBeLessThan(upper!.y + upper!.h);
  expect(lower!.y).toBeGreaterThanOrEqual(upper!.y + upper!.h);
});

test('a lane that is dragged onto another pool becomes a lane there, with its steps, and those of the pool get one', () => {
  store.select([store.docPage.root[0]!]);
  run('cffAddLane');
  drop('bpmn.task', 3.75);
  const [step, lane] = [store.primary!.id, store.primary!.memberOf!];
  drop('bpmn.pool', 6.5);
  const other = store.primary!.id;
  drop('bpmn.task', 6.5);
  const below = store.primary!.id;
  const boxOf = (id: string) => shapeBounds(store.docPage, store.docPage.shapes[id]!);
  const moveTo = (y: number) =>
    store.exec('Move', (_, page) => moveShapes(page, [lane], 0.1, y - shapeBounds(page, page.shapes[lane]!).y));
  // What counts is the middle of the dragged lane against that of the lane there, at 6.5: a top of
  // 5.3 puts it at 6.175 and so above, 6.2 at 7.075 and so below.
  for (const [isAbove, y] of [
    [true, 5.3],
    [false, 6.2],
  ] as const) {
    moveTo(y);
    const { shapes } = store.docPage;
    const home = shapes[below]!.memberOf!;
    const [upper, lower] = isAbove ? [lane, home] : [home, lane];
    expect([shapes[lane]!.memberOf, shapes[home]!.memberOf, shapes[step]!.memberOf]).toEqual([other, other, lane]);
    expect([boxOf(upper).y, boxOf(lower).y]).toEqual([boxOf(other).y, boxOf(upper).y + boxOf(upper).h]);
    // Each step keeps its place in its lane: a task 0.75 high in the middle of 1.75 leaves 0.5
    // above it.
    expect([step, below].map(id => boxOf(id).y - boxOf(shapes[id]!.memberOf!).y)).toEqual(
      [0.5, 0.5].map(y => expect.closeTo(y)),
    );
    expect(boxOf(other).h).toBeCloseTo(3.5);
    // Brings the lane back to its first pool for the second case.
    store.undo();
  }
});

test('steps that are kept without the only lane of a pool belong to that', () => {
  drop('bpmn.pool', 2.1);
  const [pool, task] = ['bpmn.pool', 'bpmn.task'].map(id =>
    store.docPage.root.find(one => store.docPage.shapes[one]!.master === id),
  );
  const undone = store.undoLabels().length;
  run('cffDeleteLanes', { ids: [store.docPage.shapes[task!]!.memberOf], members: false });
  // Deleting the lane and handing its step to the pool can be undone together.
  expect([store.docPage.shapes[task!]!.memberOf, store.undoLabels().length]).toEqual([pool, undone + 1]);
});

test('steps that are kept without their lane hide none of those that move up', () => {
  drop('bpmn.pool', 2.1);
  drop('bpmn.pool', 2.5);
  drop('bpmn.task', 3.75);
  const [upper, lower] = store.docPage.root.filter(id => store.docPage.shapes[id]!.master === 'bpmn.task');
  run('cffDeleteLanes', { ids: [store.docPage.shapes[upper!]!.memberOf!], members: false });
  const [kept, other] = [upper!, lower!].map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  // The lower task moves up by 1.75 to 1.625, just where the kept one was. That one goes below the
  // closed pool, which ends at 2.875, and keeps its distance of 0.5: 3.375.
  expect([other!.y, kept!.y]).toEqual([1.625, 3.375].map(y => expect.closeTo(y)));
});
