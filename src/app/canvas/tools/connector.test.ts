/*
 * Draws connectors with simulated mouse gestures on small drawings, then reads from the store what
 * came of them: the shapes at both ends, the master, the arrow or the route. The shared setup
 * opens three boxes and picks the Connector tool. Tests that need other shapes open their own
 * drawing first, and those that draw in it pick the tool again.
 */
import { beforeEach, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import '../../generators/index.ts';
import { shapeAt } from '../snap/shape-at.ts';
import { dynamicConnector } from './connector-master.ts';
import { dropMaster } from './drop-master.ts';
import { click, drag, open } from './testing/mouse.ts';

beforeEach(() => {
  open(drawing({ a: box(2, 2), b: box(5, 2), c: box(5, 5) }));
  store.setTool('connector');
});

/**
 * Gives a pair of shape ids for each connector on the page, beginning first; undefined stands for
 * an end that is glued to nothing.
 */
const joined = () =>
  Object.values(store.docPage.shapes).flatMap(({ conn }) => (conn ? [[conn.begin?.shape, conn.end?.shape]] : []));

test('with the Connector tool a click on one shape and a click on the next connect them', () => {
  click([2, 2]);
  expect([store.sel, joined()]).toEqual([['a'], []]);
  click([5, 2]);
  expect(joined()).toEqual([['a', 'b']]);
  expect(store.undoLabels()).toEqual(['Connector']);

  // The next two clicks are for another connector.
  click([5, 5]);
  click([2, 2]);
  expect(joined()).toEqual([
    ['a', 'b'],
    ['c', 'a'],
  ]);
});

test('clicks beside the shapes, twice on one, or after something else was selected connect nothing', () => {
  click([2, 2]);
  click([2, 2]);
  click([8, 8]);
  click([5, 2]);
  // The click on b is remembered with the selection array of that moment. This call replaces the
  // selection, so the click on c finds no valid first click and only starts anew.
  store.select(['a']);
  click([5, 5]);
  expect(joined()).toEqual([]);
});

// An arrow of undefined means that the connector's own style sets none; 0 is written into it by a
// template with plain lines.
test.each([
  ['flowchart', undefined],
  ['electrical', 0],
])('connectors in a drawing of the kind %s end as there is usual', (template, arrow) => {
  open({ ...drawing({ a: box(2, 2), b: box(5, 2) }), template });
  store.setTool('connector');
  click([2, 2]);
  click([5, 2]);
  expect(store.selShapes.map(({ conn, style }) => [conn?.end?.shape, style?.line?.endArrow])).toEqual([['b', arrow]]);
  // Dropped instead of drawn, the connector joins nothing, yet it takes its arrow from the
  // template in the same way.
  dropMaster(dynamicConnector(), { x: 5, y: 5 });
  expect(store.selShapes.map(({ conn, style }) => [conn?.end, style?.line?.endArrow])).toEqual([[undefined, arrow]]);
});

// The template's plain lines give way only if both shapes are of a trade that uses arrows. One
// `net.server` is therefore enough to keep the arrow at 0, even beside a flowchart step.
test.each([
  ['flow.process', 'flow.decision', undefined],
  ['uml.seq.lifeline', 'uml.seq.lifeline', undefined],
  ['net.server', 'flow.process', 0],
  ['basic.square', 'basic.circle', 0],
])('in a drawing that began as a network %s and %s are joined as is usual among them', (a, b, arrow) => {
  open({ ...drawing({ a: box(2, 2, 1, 1, { master: a }), b: box(5, 2, 1, 1, { master: b }) }), template: 'network' });
  store.setTool('connector');
  click([2, 2]);
  click([5, 2]);
  expect(store.selShapes.map(({ style }) => style?.line?.endArrow)).toEqual([arrow]);
});

test.each([
  ['uml.dep.node', [2, 3], [6, 3], ['a', 'b']],
  ['uml.st.composite', [2, 3], [6, 3], ['a', 'b']],
  ['bpmn.expandedSub', [2, 3], [6, 3], ['a', 'b']],
  ['cff.swimlane', [2, 3], [6, 3], [undefined, undefined]],
  // On the paper of one of them, and from a step in it.
  ['uml.dep.node', [1.5, 3], [2.5, 3.5], [undefined, undefined]],
  ['uml.dep.node', [2, 2], [2.5, 3.5], ['step', undefined]],
  ['uml.dep.node', [2, 2], [6, 3], ['step', 'b']],
] as const)('in containers %s, a connector from %j to %j leads from and to %j', (master, from, to, ends) => {
  const { cont } = builtinMaster(master)!;
  const holding = (members: string[]) => ({ master, cont: { kind: 'container' as const, ...cont, members } });
  // Container a is 3 by 3 around (2, 3), so it covers x from 0.5 to 3.5 and y from 1.5 to 4.5. The
  // step at (2, 2) and the point (2.5, 3.5) lie in it, while b begins at x = 4.5. An end that
  // stays within a is on its paper and isn't glued to it.
  const a = box(2, 3, 3, 3, holding(['step']));
  open(drawing({ a, b: box(6, 3, 3, 3, holding([])), step: box(2, 2, 0.8, 0.5, { memberOf: 'a' }) }));
  store.setTool('connector');
  drag([from, to]);
  expect(joined()).toEqual([ends]);
});

test('a connector that was let go a little beside a shape, and so snapped onto its outline, is glued to it', () => {
  open(drawing({ a: box(2, 2), b: box(6, 3, 2, 4) }));
  store.setTool('connector');
  // The near side of b is at x = 6 - 1 = 5, so the pointer stops 0.04 outside it.
  drag([
    [2, 2],
    [4.96, 2],
  ]);
  expect(joined()).toEqual([['a', 'b']]);
  // Half an inch away is out of reach, so this end stays free. The first connector is still on the
  // page, which is why the second pair is checked.
  drag([
    [2, 2],
    [4.5, 2],
  ]);
  expect(joined()[1]).toEqual(['a', undefined]);
});

test('a fragment of a sequence is taken in its empty middle', () => {
  const frame = {
    master: 'uml.seq.alt',
    geom: builtinMaster('uml.seq.alt')!.geom,
    style: { fill: { type: 'none' } },
  } as const;
  // The frame covers x from 1 to 5 and y from 2.8 to 5.2. The point below is well inside, away
  // from the outline, where a shape without fill could easily be missed.
  open(drawing({ frame: box(3, 4, 4, 2.4, frame) }));
  expect(shapeAt(store.doc, store.docPage, { x: 3.5, y: 4.5 })?.id).toBe('frame');
});

test('a connector that is drawn onto another one ends on it and leads away from it square, and the other stays', () => {
  // The x of 3.03 tells the pipe apart from a grid position nearby: an end at exactly 3.03 can't
  // have come from rounding to the grid.
  open(drawing({ a: box(3.03, 1), c: box(3.03, 6), b: box(6, 2), pipe: line('a', 'c') }));
  const before = store.docPage.shapes.pipe!.route;
  store.setTool('connector');
  drag([
    [6, 2],
    [3.06, 4.02],
  ]);
  const { pipe, ...others } = store.docPage.shapes;
  // The new connector was added last. Its last two route points share their y, so it meets the
  // upright pipe at a right angle.
  const [corner, end] = Object.values(others).at(-1)!.route!.slice(-2);
  expect(end!.x).toBeCloseTo(3.03, 6);
  expect(corner!.y).toBeCloseTo(end!.y, 6);
  expect(pipe!.route).toEqual(before);
});

test('a connector begins where it would end: on the grid, or on another one', () => {
  open(drawing({ a: box(3.03, 1), c: box(3.03, 6), pipe: line('a', 'c') }));
  const drawn = (from: readonly [number, number], to: readonly [number, number]) => {
    store.setTool('connector');
    drag([from, to]);
    return store.selShapes[0]!.route!;
  };
  // Two route points mean a straight line without a corner.
  expect(drawn([6.03, 4.02], [8.98, 4.02])).toHaveLength(2);
  expect(drawn([3.06, 4.02], [8.98, 4.52])[0]!.x).toBeCloseTo(3.03, 6);
  // The ends are near the edges of different boxes.
  open(drawing({ a: box(7.52, 1), c: box(7.48, 7) }));
  // The boxes are 1 wide, so their left edges are at 7.02 and 6.98. Ends that snap to different
  // edges are 0.04 apart, which is below the 0.05 that counts as slanted, so the end takes the x
  // of the beginning.
  expect(new Set(drawn([6.97, 5], [7.03, 3]).map(({ x }) => x)).size).toBe(1);
  // Without snapping it is where it was drawn.
  const { view } = store;
  // With snapping on, the 0.03 between the y of 5.017 and 5.047 would be levelled out.
  store.set('view', { ...view, snap: false });
  expect(drawn([2.013, 5.017], [5, 5.047]).at(-1)!.y).toBeCloseTo(5.047, 6);
  // The store outlives a single test, so the view is put back for those that follow.
  store.set('view', view);
});

test('between the pools of a business process the Connector tool draws messages', () => {
  const pool = (y: number, members: string[]) =>
    box(5, y, 8, 2, { master: 'bpmn.pool', cont: { kind: 'swimlane', members } });
  const task = (x: number, y: number, memberOf: string) => box(x, y, 1, 0.75, { master: 'bpmn.task', memberOf });
  const shapes = {
    seller: pool(2, ['a', 'b']),
    buyer: pool(5, ['c']),
    ...{ a: task(3, 2, 'seller'), b: task(6, 2, 'seller'), c: task(6, 5, 'buyer') },
  };
  open(drawing(shapes));
  store.setTool('connector');
  drag([
    [3, 2],
    [6, 2],
  ]);
  // Tasks a and b share the seller's pool and keep the plain connector; c is a member of the
  // buyer's pool, so this one crosses between pools and becomes a message.
  drag([
    [6, 2],
    [6, 5],
  ]);
  const lines = Object.values(store.docPage.shapes).filter(({ conn }) => conn);
  expect(lines.map(({ master }) => master)).toEqual(['conn.dynamic', 'bpmn.messageFlow']);
});

// The shapes at the ends decide the master, not the tool: a note counts at either end, and a pair
// without a special relation, such as event and function, keeps the plain connector.
test.each([
  ['bpmn.task', 'bpmn.dataObject', 'bpmn.association'],
  ['flow.annotation', 'flow.process', 'bpmn.association'],
  ['uml.class', 'uml.note', 'bpmn.association'],
  ['epc.orgUnit', 'epc.function', 'epc.assign'],
  ['epc.event', 'epc.function', 'conn.dynamic'],
])('from %s to %s the Connector tool draws %s', (from, to, master) => {
  open(drawing({ a: box(3, 2, 1, 0.75, { master: from }), b: box(6, 2, 1, 0.75, { master: to }) }));
  store.setTool('connector');
  drag([
    [3, 2],
    [6, 2],
  ]);
  expect(Object.values(store.docPage.shapes).find(({ conn }) => conn)?.master).toBe(master);
});

// The box is 1 by 0.75 around (2, 2), so (2.5, 2) and (2, 2.375) lie on two different sides. The
// first way joins them directly; the second begins in the middle and may end on its own shape only
// because it went out to x = 3.5. The third neither leaves the box nor reaches another side, so
// its end stays free.
test.each<[string, [number, number][], (string | undefined)[][]]>([
  [
    'from one side to another',
    [
      [2.5, 2],
      [2, 2.375],
    ],
    [['a', 'a']],
  ],
  [
    'back to its shape after it had left that',
    [
      [2, 2],
      [3.5, 2],
      [3.5, 3.5],
      [2, 2.375],
    ],
    [['a', 'a']],
  ],
  [
    'on within its shape',
    [
      [2.5, 2],
      [2.3, 2.1],
    ],
    [['a', undefined]],
  ],
])('a connector that is drawn %s', (_, way, ends) => {
  open(drawing({ a: box(2, 2) }));
  store.setTool('connector');
  drag(way);
  expect(joined()).toEqual(ends);
});
