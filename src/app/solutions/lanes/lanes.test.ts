/*
 * Drives lane charts through the store as a user would and checks the page that comes out. Each
 * test starts from the 'cff' template, changes it by commands, drags, drops or store.exec, and
 * then looks shapes up by their text to compare boxes, lanes and data fields. The imports without
 * names are there for their side effects. State lives in the one shared store, so the hook before
 * the tests sets a new document each time, and after each test the page must have no faults.
 * Lengths are written out as numbers and follow from the template: lanes 2.3 high and 10 wide, a
 * title bar and lane names of 0.4.
 */
import { beforeEach, expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { store } from '../../core/store/store.ts';
import { box } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Shape } from '../../core/types/index.ts';
import { laneMaster } from './new-chart.ts';
import '../../library/stencils/index.ts';
import '../../shell/edit/index.ts';
import '../../shell/families/containers.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { enabled, run } from '../../ui/commands.ts';
import { freePlace } from '../../ui/view-area.ts';
import './index.ts';

/**
 * Runs are joined without a gap and paragraphs with a space, so text that is styled in pieces is
 * still found as one string. A shape without text gives ''.
 */
const textIn = ({ text }: Shape) => text?.paras.map(({ runs }) => runs.map(({ t }) => t).join('')).join(' ') ?? '';
/**
 * A function and not a constant, so that each use reads the page as the last command left it.
 */
const page = () => store.docPage;
/**
 * The first shape whose whole text matches. The mark at the end only quiets the type check: when
 * nothing matches the result is undefined, which some tests expect of a chart or a membership that
 * is gone.
 */
const named = (text: string) => Object.values(page().shapes).find(shape => textIn(shape) === text)!;
/**
 * 'Choose another item' also lies in a lane but is not in this list, so checks that go over the
 * list leave it out.
 */
const STEPS = ['Place order', 'Check order', 'In stock?', 'Ship order', 'Receive order'];
/**
 * Left, top, width and height from shapeBounds. The x and y of a shape itself are its middle, so
 * the two must not be mixed.
 */
const boxOf = (text: string) => {
  const { x, y, w, h } = shapeBounds(page(), named(text));
  // Rounding to thousandths lets sums such as 1 + 2.3 be compared with toEqual, without the last
  // digits of floating point getting in the way.
  const r = (v: number) => Math.round(v * 1000) / 1000;
  return [r(x), r(y), r(w), r(h)];
};
/**
 * Sorted by height on the page, so this tells the order only while lanes are rows. The sort works
 * on the new array from map and leaves the members in the store as they are.
 */
const lanes = () =>
  named('Order Process')
    .cont!.members.map(id => page().shapes[id]!)
    .sort((a, b) => a.y - b.y)
    .map(textIn);
/**
 * Keyed by label, so where two fields share a label the later one wins. A shape without data gives
 * an empty object.
 */
const dataOf = (text: string) => Object.fromEntries((named(text).data ?? []).map(({ label, value }) => [label, value]));
/** As a drag does it: shown while it goes on, then made a step. */
const drag = (text: string, dx: number, dy: number) => {
  // The id is taken once, before anything moves, because a lookup by text in a preview would
  // depend on what the preview has done.
  const { id } = named(text);
  store.preview((_, page) => moveShapes(page, [id], dx / 2, dy / 2));
  // The whole distance again, not the second half: each preview starts from the page before the
  // drag. With dx = 2 the previews get 1 and then 2, and the shape ends 2 further on, not 3.
  store.preview((_, page) => moveShapes(page, [id], dx, dy));
  store.commitPreview('Move');
};

/** Two phases, and a separator that was let go between the steps of the second one. */
const threePhases = () => {
  // The two commands leave phases from 0.9 to 5.87 and from 5.87 to 10.5. The separator dropped at
  // 8.185, the middle of the second, halves it into two of 2.315.
  for (let i = 0; i < 2; i++) run('cffAddPhase');
  dropMaster(builtinMaster('cff.separator')!, { x: 8.185, y: 4 });
  // The dropped shape is the selected one. It comes with the text 'Phase', and needs one of its
  // own since the tests find phases by their text.
  const { id } = store.primary!;
  store.exec('Text', (_, page) => {
    page.shapes[id]!.text = textOf('Phase 3');
  });
};

beforeEach(() => {
  // A new document for each test, so no test sees the shapes or the undo steps of the one before.
  store.setDoc(makeFromTemplate(templateById('cff'), 'us', 0));
  // Vitest runs a function that beforeEach returns after the test, so every test also ends with
  // this check of the page it leaves behind.
  return () => expect(faults(page())).toEqual([]);
});

test('a lane takes the place where it is let go, and its steps go along', () => {
  expect([lanes(), boxOf('Sales')]).toEqual([
    ['Customer', 'Sales', 'Fulfillment'],
    [0.5, 3.3, 10, 2.3],
  ]);
  const [x, y] = boxOf('Check order');
  // This puts the top of Sales at 3.3 - 2.6 = 0.7, above that of Customer at 1, so it becomes the
  // first lane and settles at 1. The 0.3 to the side is dropped.
  drag('Sales', 0.3, -2.6);
  expect(lanes()).toEqual(['Sales', 'Customer', 'Fulfillment']);
  // The step moves by what its lane really moved, 3.3 - 1 = 2.3, and not by the 2.6 of the drag.
  expect([boxOf('Sales'), boxOf('Check order').slice(0, 2)]).toEqual([
    [0.5, 1, 10, 2.3],
    [x, expect.closeTo(y! - 2.3)],
  ]);
  // Previews leave nothing to undo; only the commit makes a step.
  expect(store.undoLabels()).toEqual(['Move']);
});

test('a step that is dropped in another lane keeps the connectors that were shown on the way', () => {
  const routes = () => Object.values(page().shapes).map(({ route }) => route);
  const { id } = named('Check order');
  // At its end the hand rests a moment.
  for (const i of [...Array(15).keys(), 15, 15, 15, 15, 15, 15]) {
    // The offset grows to 1.5 across and 1.695 down, and is then shown five more times unchanged.
    // Routes must not depend on how many previews came before.
    store.preview((_, page) => moveShapes(page, [id], 0.1 * i, 0.113 * i));
  }
  // Read before the commit, so that the comparison below is between what was last shown and what
  // was kept.
  const shown = routes();
  store.commitPreview('Move');
  // Makes sure that the step did change lanes; otherwise equal routes would prove little.
  expect(dataOf('Check order').Function).toBe('Fulfillment');
  expect(routes()).toEqual(shown);
});

test('connectors between steps go round the names of the lanes', () => {
  const [from, to] = [named('Place order').id, named('Check order').id];
  const line = Object.values(page().shapes).find(({ conn }) => conn?.begin?.shape === from)!;
  store.exec('Glue', (_, page) => {
    // The step now stands close to the names of the lanes, and both ends of the line are glued to
    // the same point number, so the line has to bend on its way.
    page.shapes[to]!.x = 1.6;
    const conn = page.shapes[line.id]!.conn!;
    [conn.begin, conn.end] = [
      { shape: from, point: 3 },
      { shape: to, point: 3 },
    ];
  });
  const way = pageRoutePoints(page(), page().shapes[line.id]!);
  // More than two points means that there are bends, so the check below is not made on a straight
  // line.
  expect(way.length).toBeGreaterThan(2);
  // Lanes begin at 0.5 and their names take 0.4, so whatever is at 0.9 or less would run through
  // the names.
  for (const { x } of way) expect(x).toBeGreaterThan(0.9);
});

test.each([true, false])('connectors between steps stay within their chart at its top, with a title: %s', hasTitle => {
  if (!hasTitle) run('cffTitleBar');
  const [from, to] = [named('Place order').id, named('Receive order').id];
  // Read after the title bar was switched, because without it the lanes may begin elsewhere.
  const [, top] = boxOf('Customer') as [number, number];
  store.exec('Glue', (doc, page) => {
    // The y of a shape is its middle, so half its height is added to leave exactly 0.2 between the
    // top of the lane and the top of the step.
    for (const [i, id] of [from, to].entries())
      Object.assign(page.shapes[id]!, { x: 2 + 5 * i, y: top + 0.2 + page.shapes[id]!.h / 2 });
    const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
    const [begin, end] = [from, to].map(shape => ({ shape, point: 0 }));
    line.conn = { ...line.conn!, route: 'rightAngle', dynamic: true, begin, end };
    // The ids that the callback gives back become the selection, which is how store.primary is the
    // new line further down.
    return [line.id];
  });
  const way = pageRoutePoints(page(), store.primary!);
  expect(way.length).toBeGreaterThan(2);
  // The line leaves and arrives at the tops of the steps, so it has to find its way within those
  // 0.2.
  for (const { y } of way) expect(y).toBeGreaterThan(top);
});

test('no connector lies on the line between two lanes, or on another one beside it', () => {
  const link = (from: string, to: string) =>
    store.exec('Connect', (doc, page) => {
      const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
      // The line begins at point 2 of the first step and ends at point 0 of the second.
      const [begin, end] = [from, to].map((text, i) => ({ shape: named(text).id, point: i ? 0 : 2 }));
      line.conn = { ...line.conn!, route: 'rightAngle', dynamic: true, begin, end };
      return [line.id];
    });
  // Without the template's own connectors, the two lines drawn below have only each other and the
  // edge of the lane to keep away from.
  store.exec('Clear', (_, page) => {
    const lines = page.root.filter(id => page.shapes[id]!.kind === 'line');
    deleteShapes(page, lines);
  });
  const levels = [
    ['Place order', 'In stock?'],
    ['Receive order', 'Check order'],
  ].map(([from, to]) => {
    link(from!, to!);
    const way = pageRoutePoints(page(), store.primary!);
    // The level of the first stretch that runs level: a point whose next one has the same y. At
    // the last point the next is undefined, which matches nothing.
    return way.find(({ y }, i) => y === way[i + 1]?.y)!.y;
  });
  // The top of Sales is the line between the first two lanes. Both stretches must keep more than
  // 0.08 from it and from each other.
  const edge = boxOf('Sales')[1]!;
  const [first, second] = levels as [number, number];
  for (const gap of [first - edge, second - edge, first - second]) expect(Math.abs(gap)).toBeGreaterThan(0.08);
});

test('a lane dragged out of its chart has one of its own, which is gone when the lane comes back', () => {
  drag('Sales', 0, 8);
  expect(lanes()).toEqual(['Customer', 'Fulfillment']);
  // The new chart is one lane of 2.3 and a title bar of 0.4, so 2.7 high. The step keeps Sales as
  // its function, as it went along.
  expect([boxOf('Title')[3], dataOf('Check order').Function]).toEqual([2.7, 'Sales']);
  drag('Sales', 0, 2);
  expect(boxOf('Title')[1]).toBe(boxOf('Sales')[1]! - 0.4);
  // 8 and 2 down and 11 up come to 1 above where the lane began, which still is between the other
  // two. Its own chart, now without lanes, must be gone.
  drag('Sales', 0, -11);
  expect([lanes(), named('Title')]).toEqual([['Customer', 'Sales', 'Fulfillment'], undefined]);
});

test('what is pulled at the edges of a chart goes to its lanes, and the steps stay', () => {
  // Sets a box with only the given sides changed, and checks at each pull that the step has not
  // moved.
  const pull = (text: string, change: Partial<Record<'x' | 'y' | 'w' | 'h', number>>) => {
    const before = boxOf('Check order');
    const [x, y, w, h] = boxOf(text) as [number, number, number, number];
    store.exec('Size', (_, page) => setBox(page, named(text).id, { x, y, w, h, ...change }));
    expect(boxOf('Check order')).toEqual(before);
  };
  // One more at the bottom goes to the last lane alone: 2.3 becomes 3.3.
  pull('Order Process', { h: 8.3 });
  expect([boxOf('Fulfillment'), boxOf('Order Process')[3]]).toEqual([[0.5, 5.6, 10, 3.3], 8.3]);
  // The top goes up by 0.4 while the bottom stays at 8.9, so the first lane takes the 0.4 and
  // Sales stays at 3.3.
  pull('Order Process', { y: 0.2, h: 8.7 });
  expect([boxOf('Customer'), boxOf('Sales')]).toEqual([
    [0.5, 0.6, 10, 2.7],
    [0.5, 3.3, 10, 2.3],
  ]);
  pull('Sales', { w: 12 });
  expect([boxOf('Order Process')[2], boxOf('Customer')[2]]).toEqual([12, 12]);
  // Not done with pull, which demands that the step stays: Customer loses 1, so Sales moves up
  // from 3.3 to 2.3 and the chart shrinks from 8.7 to 7.7.
  store.exec('Size', (_, page) => setBox(page, named('Customer').id, { x: 0.5, y: 0.6, w: 12, h: 1.7 }));
  expect([boxOf('Sales')[1], boxOf('Order Process')[3]]).toEqual([2.3, 7.7]);
});

test('separators go with their chart and tell the steps their phase', () => {
  // As long as a chart has no separators, no phase is written on its steps.
  expect(dataOf('Check order')).not.toHaveProperty('Phase');
  threePhases();
  // Phases begin behind the names of the lanes at 0.9 and below the title bar at 1, and are as
  // high as three lanes: 3 × 2.3 = 6.9.
  expect([boxOf('Phase 1'), boxOf('Phase 2')[2], boxOf('Phase 3')]).toEqual([
    [0.9, 1, 4.97, 6.9],
    2.315,
    [8.185, 1, 2.315, 6.9],
  ]);
  const phases = () => ['Check order', 'Ship order', 'Receive order'].map(text => dataOf(text).Phase);
  expect(phases()).toEqual(['Phase 1', 'Phase 2', 'Phase 3']);
  drag('Order Process', 2, 1);
  expect([boxOf('Phase 1')[0], phases()]).toEqual([2.9, ['Phase 1', 'Phase 2', 'Phase 3']]);
  // A separator moves only along the lanes: the 3 downwards are ignored and its top stays at 2. It
  // is tied to its chart without being a member of it.
  drag('Phase 2', 0.1, 3);
  expect([named('Phase 2').memberOf, boxOf('Phase 2')[1]]).toEqual([undefined, 2]);
  drag('Ship order', 0, -2.3);
  expect(dataOf('Ship order').Function).toBe('Sales');
});

test('phases that stand edge to edge go on doing so', () => {
  run('cffAddPhase');
  store.select([named('Order Process').id]);
  run('flipH');
  // The chart reaches from 0.5 to 10.5, so the phase from 0.9 to 5.87 is mirrored to 5.13 up to
  // 10.1, and the names of the lanes take the last 0.4.
  expect(boxOf('Phase 1')).toEqual([5.13, 1, 4.97, 6.9]);
  // Two steps are taken back, the flip and the added phase, because threePhases counts on a chart
  // without any.
  store.undo();
  store.undo();
  threePhases();
  const size = (text: string, change: Partial<Record<'x' | 'w', number>>) => {
    const [x, y, w, h] = boxOf(text) as [number, number, number, number];
    store.exec('Size', (_, page) => setBox(page, named(text).id, { x, y, w, h, ...change }));
  };
  const edges = () =>
    ['Phase 1', 'Phase 2', 'Phase 3'].map(text => [boxOf(text)[0], boxOf(text)[0]! + boxOf(text)[2]!]);
  // Turns a row of borders into pairs that share their ends: 0.9, 5.87, 8.185 gives [0.9, 5.87]
  // and [5.87, 8.185]. A gap or an overlap between phases therefore fails the comparison.
  const lines = (...at: number[]) => at.slice(1).map((end, i) => [at[i], end].map(value => expect.closeTo(value!)));
  expect(edges()).toEqual(lines(0.9, 5.87, 8.185, 10.5));
  // Phase 1 now ends at 0.9 + 3 = 3.9, and Phase 2 has to begin there and so gets broader.
  size('Phase 1', { w: 3 });
  expect(edges()).toEqual(lines(0.9, 3.9, 8.185, 10.5));
  // It would run through a step there.
  size('Phase 3', { x: 7, w: 3.5 });
  expect(edges()).toEqual(lines(0.9, 3.9, 6.49, 10.5));
  store.undo();
  size('Phase 3', { x: 7.9, w: 2.6 });
  expect(edges()).toEqual(lines(0.9, 3.9, 7.9, 10.5));
  // What the chart gains at its end goes to the last phase; the borders before it stay.
  size('Order Process', { w: 12 });
  expect(edges()).toEqual(lines(0.9, 3.9, 7.9, 12.5));
  // The chart now ends at 7.5, before the border at 7.9, which moves back to 7.2 so that the last
  // phase keeps 0.3. At the other end the first phase begins at 0.2 + 0.4 = 0.6.
  size('Order Process', { x: 0.2, w: 7.3 });
  expect(edges()).toEqual(lines(0.6, 3.9, 7.2, 7.5));
});

test('a phase that is dragged over another one changes places with it, and takes its steps along in all lanes', () => {
  threePhases();
  const phases = () => STEPS.map(text => dataOf(text).Phase);
  const [was, before] = [phases(), page().shapes];
  // Both phases are 2.315 wide. A drag by 1 is less than half of that and must leave all shapes as
  // they were; the one by 1.4 further down is more, and they change places.
  drag('Phase 3', -1, 0);
  expect(page().shapes).toEqual(before);
  const [x, y] = boxOf('Receive order') as [number, number];
  drag('Phase 3', -1.4, 1);
  expect(boxOf('Phase 3')[0]).toBeLessThan(boxOf('Phase 2')[0]!);
  expect(boxOf('Phase 2')[0]! + boxOf('Phase 2')[2]!).toBeCloseTo(10.5);
  expect(phases()).toEqual(was);
  // The step goes left by the width of the phase that was passed. The drag also went 1 down, which
  // must not reach the steps.
  expect(boxOf('Receive order').slice(0, 2)).toEqual([expect.closeTo(x - boxOf('Phase 2')[2]!), y]);
});

test('separators on a chart without steps divide it evenly, whichever of the masters they come from', () => {
  // Shapes without a cff entry, so the chart and its lanes stay.
  const steps = page().root.filter(id => !page().shapes[id]!.sol?.cff);
  store.exec('Clear', (_, draft) => deleteShapes(draft, steps));
  // Two of the four are dropped at the same place, and one comes from the other master, which is
  // picked by its x of 9.
  for (const x of [3, 9, 5, 5]) dropMaster(builtinMaster(x === 9 ? 'cff.separatorV' : 'cff.separator')!, { x, y: 4 });
  const all = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
  // The lanes leave 10 - 0.4 = 9.6 behind their names, so four phases get 2.4 each. All have the
  // direction of the chart, whatever their master was.
  expect(all.map(({ w, sol }) => [w, sol!.dir])).toEqual(Array(4).fill([expect.closeTo(2.4), 'h']));
  // Four different places: the two that were dropped at 5 must not lie on each other.
  expect(new Set(all.map(({ x }) => x.toFixed(3))).size).toBe(4);
});

test('a lane that lies exactly on its neighbour has changed places with it', () => {
  // Lanes are 2.3 high, so this lands exactly on Sales and neither is above the other. The tie
  // must count as a change of places in both directions, or the way back would do nothing.
  drag('Customer', 0, 2.3);
  expect(lanes()).toEqual(['Sales', 'Customer', 'Fulfillment']);
  drag('Customer', 0, -2.3);
  expect(lanes()).toEqual(['Customer', 'Sales', 'Fulfillment']);
});

test('a chart that is made lower takes room from all lanes, and none from their steps', () => {
  const lower = (h: number) => {
    const [x, y, w] = boxOf('Order Process') as [number, number, number];
    store.exec('Size', (_, draft) => setBox(draft, named('Order Process').id, { x, y, w, h }));
    expectStepsInLanes();
  };
  // 5.8 less the title bar leaves 5.4, which is 1.8 for each of the three lanes, so all of them
  // gave up about 0.5.
  lower(5.8);
  const heights = ['Customer', 'Sales', 'Fulfillment'].map(text => boxOf(text)[3]!);
  expect([Math.min(...heights) > 1.7, Math.max(...heights) < 1.9]).toEqual([true, true]);
  // Less than the steps need. The chart stops at the height that still holds them, which is why
  // the steps are checked within lower.
  lower(1);
  expect(boxOf('Order Process')[3]).toBeGreaterThan(3);
});

test('a step that is let go across the edge of a lane stands in the lane that it is over', () => {
  drag('Ship order', 0, -0.8);
  const lane = boxOf('Fulfillment');
  expect(dataOf('Ship order').Function).toBe('Fulfillment');
  // The step is pushed in until 0.1 is left between it and the edge of the lane.
  expect(boxOf('Ship order')[1]).toBeCloseTo(lane[1]! + 0.1);
});

test('steps that are let go on others beyond the edge of their lane have room of their own there', () => {
  drag('Choose another item', 0, 0.4);
  const [from, onto] = [named('In stock?'), named('Choose another item')];
  const ids = [from.id, named('Check order').id];
  // The middles end up onto.h - 0.15 apart, so two steps of equal height would overlap by 0.15.
  // Both steps move by the same distance.
  store.exec('Move', (_, draft) => moveShapes(draft, ids, 0, onto.y + onto.h - 0.15 - from.y));
  expect(ids.map(id => page().shapes[id]!.memberOf)).toEqual([onto.memberOf, onto.memberOf]);
  const [box, other] = [boxOf('In stock?'), boxOf('Choose another item')];
  // The one that was let go on the other must end up wholly below it.
  expect(box[1]).toBeGreaterThanOrEqual(other[1]! + other[3]!);
  expectStepsInLanes();
});

test('columns begin at the edge of their chart, and beside the phases once it has some', () => {
  run('cffRotateLabels');
  run('cffOrientation', 'v');
  const lead = () => boxOf('Customer')[0]! - boxOf('Order Process')[0]!;
  expect(lead()).toBe(0);
  run('cffAddPhase');
  // The names of the phases take a strip of 0.4 at the left of a chart with columns, and the first
  // column begins behind it.
  expect(lead()).toBeCloseTo(0.4);
  expectStepsInLanes();
});

test('a further phase is empty, and the others keep their steps', () => {
  for (let i = 0; i < 2; i++) run('cffAddPhase');
  const phases = () => STEPS.map(text => dataOf(text).Phase);
  const was = phases();
  // The new phase comes right behind the selected one, so the order on the page is Phase 1, Phase
  // 3, Phase 2, as in the list below.
  store.select([named('Phase 1').id]);
  run('cffAddPhase');
  const [first, next, last] = ['Phase 1', 'Phase 3', 'Phase 2'].map(boxOf) as [number[], number[], number[]];
  const [, , width] = boxOf('Order Process') as [number, number, number];
  // The width of the chart is read afresh and not taken to be 10, since the new phase may make it
  // longer.
  expect([first[0], next[0]! + next[2]!, last[0]! + last[2]!]).toEqual([0.9, last[0], 0.5 + width]);
  expect(first[0]! + first[2]!).toBeCloseTo(next[0]!);
  expect(phases()).toEqual(was);
  // The new phase has room but no steps, so its name must not turn up in any data field.
  expect(Object.values(page().shapes).some(({ data }) => data?.some(({ value }) => value === 'Phase 3'))).toBe(false);
});

test('however narrow a phase is, a further separator cuts no step', () => {
  run('cffAddPhase');
  // Seven more, each made right behind Phase 1, where the room gets smaller every time; with the
  // first that makes eight.
  for (let i = 1; i < 8; i++) {
    store.select([named('Phase 1').id]);
    run('cffAddPhase');
  }
  const phases = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
  // The x of a separator is its middle, so this is where its phase ends. A step is cut if such an
  // end lies strictly between its sides.
  const ends = phases.map(({ x, w }) => x + w / 2);
  const cut = STEPS.filter(step => {
    const [x, , w] = boxOf(step) as [number, number, number];
    return ends.some(end => x < end && end < x + w);
  });
  expect([phases.length, Math.min(...phases.map(({ w }) => w)) > 0.25, cut]).toEqual([8, true, []]);
});

test('the phase before a deleted one takes its room, or the next one', () => {
  for (let i = 0; i < 3; i++) run('cffAddPhase');
  const remove = (text: string) => store.exec('Delete', (_, page) => deleteShapes(page, [named(text).id]));
  const [start, end] = [boxOf('Phase 1')[0]!, boxOf('Phase 3')[0]!];
  remove('Phase 2');
  expect([boxOf('Phase 1')[0], boxOf('Phase 1')[0]! + boxOf('Phase 1')[2]!]).toEqual([start, end]);
  // There is no phase before this one any more, so the next one takes its room and begins where it
  // began.
  remove('Phase 1');
  expect([boxOf('Phase 3')[0], dataOf('Check order').Phase]).toEqual([start, 'Phase 3']);
});

test('a separator that is dropped onto a phase divides it there', () => {
  for (let i = 0; i < 2; i++) run('cffAddPhase');
  const [x, , w] = boxOf('Phase 1') as [number, number, number];
  const { x: stepX, w: stepW } = named('Place order');
  // 3.4 lies inside Phase 1, which reaches from 0.9 to 5.87. The left part stays Phase 1, and the
  // dropped one takes the rest up to the old end.
  dropMaster(builtinMaster('cff.separator')!, { x: 3.4, y: 3 });
  const [first, dropped] = [boxOf('Phase 1'), boxOf('Phase')] as [number[], number[]];
  expect([first[0], first[0]! + first[2]!, dropped[0]! + dropped[2]!]).toEqual([
    x,
    expect.closeTo(dropped[0]!),
    expect.closeTo(x + w),
  ]);
  // The border stands to the right of the step, so it was not put through it.
  expect(dropped[0]).toBeGreaterThan(stepX + stepW / 2);
});

test('dropped separators stand where they were let go, and the one at the last step ends with the chart', () => {
  const lines = [4.4, 6.3, 9.6].map(x => {
    dropMaster(builtinMaster('cff.separator')!, { x, y: 4 });
    const { x: middle, w } = store.primary!;
    // The line that is seen is the far edge of the phase, so half the width is added to the
    // middle.
    return middle + w / 2;
  });
  // The first two lines may be off by up to 0.2, room enough to get past a step. The one at 9.6
  // goes all the way to the end of the chart at 10.5.
  expect(lines.map((line, i) => Math.abs(line - [4.4, 6.3, 10.5][i]!) < 0.2)).toEqual([true, true, true]);
  // A new document, because the drop near the end has to be tried on a chart that has no phases
  // yet.
  store.setDoc(makeFromTemplate(templateById('cff'), 'us', 0));
  dropMaster(builtinMaster('cff.separator')!, { x: 10.4, y: 4 });
  expect(store.primary!.x + store.primary!.w / 2).toBeCloseTo(10.5);
});

test('phases leave the names of the lanes free, on whichever side these stand', () => {
  for (let i = 0; i < 2; i++) run('cffAddPhase');
  run('cffDirection', 'reverse');
  run('cffRotateLabels');
  const [x, , w] = boxOf('Phase 2');
  const lane = boxOf('Sales');
  // With the direction reversed the names stand on the right, so the last phase ends where they
  // begin.
  expect(x! + w!).toBeCloseTo(lane[0]! + lane[2]! - named('Sales').cont!.headingSize!);
  run('cffRotateLabels');
  // Here x and w were read while the labels were turned; turning them back must leave both as they
  // are.
  expect(boxOf('Phase 2')).toEqual([x, 1, w, 6.9]);
});

test('a copied chart is whole and by itself; a copied separator joins the chart on which it lies', () => {
  run('cffAddPhase');
  const count = Object.keys(page().shapes).length;
  store.select([named('Phase 1').id]);
  run('duplicate');
  const [copy] = store.selShapes;
  // The copy belongs to the chart by the frame id in its sol, not as a member.
  expect(copy!.sol!.frame).toBe(named('Order Process').id);
  store.undo();
  store.select([named('Order Process').id]);
  run('duplicate');
  // Every shape was copied once, yet only the new chart is selected.
  expect([store.sel.length, Object.keys(page().shapes).length]).toEqual([1, 2 * count]);
  const [frame] = store.selShapes;
  const own = Object.values(page().shapes).filter(({ sol }) => sol?.frame === frame!.id);
  // One separator names the new chart as its frame, and three lanes are its members, so the copy
  // shares no parts with the first chart.
  expect([own.length, frame!.cont!.members.length]).toEqual([1, 3]);
});

test('lanes are deleted with their shapes or without, and a chart with all of its parts', () => {
  store.select([named('Sales').id]);
  run('delete');
  // Deleting a lane with steps only opens a question. The tests answer by running the command with
  // the props of the dialog and a choice for the members.
  expect(store.dialog).toEqual({ id: 'cffDeleteLane', props: { ids: [named('Sales').id], count: 2 } });
  run('cffDeleteLanes', { ...store.dialog!.props, members: false });
  // The steps lie in the lane that moved under them.
  expect([lanes(), dataOf('Check order').Function]).toEqual([['Customer', 'Fulfillment'], 'Fulfillment']);
  store.undo();
  store.select([named('Fulfillment').id]);
  run('delete');
  run('cffDeleteLanes', { ...store.dialog!.props, members: true });
  // The chart loses one lane: 7.3 - 2.3 = 5.
  expect([boxOf('Sales'), boxOf('Order Process')[3]]).toEqual([[0.5, 3.3, 10, 2.3], 5]);
  store.undo();
  run('cffAddPhase');
  store.select([named('Order Process').id]);
  run('delete');
  // The five steps in STEPS and 'Choose another item'.
  expect(store.dialog!.props.count).toBe(6);
  run('cffDeleteLanes', { ...store.dialog!.props, members: true });
  expect(page().shapes).toEqual({});
});

test('steps that are kept without their lane stand behind the chart when others move to their place', () => {
  run('cffDeleteLanes', { ids: [named('Customer').id], members: false });
  const [, top, , height] = boxOf('Order Process') as [number, number, number, number];
  // With the first lane gone the others move up, and the step that would then lie under a strange
  // lane is put below the chart.
  expect([lanes(), boxOf('Place order')[1]! > top + height]).toEqual([['Sales', 'Fulfillment'], true]);
  expect(boxOf('In stock?')[1]).toBeLessThan(top + height);
});

test('a step that was kept without its lane belongs to the one that is pulled over it', () => {
  run('cffDeleteLanes', { ids: [named('Fulfillment').id], members: false });
  expect(named('Ship order').memberOf).toBeUndefined();
  const widen = (lane: string, by: number) =>
    store.exec('Pull', (_, page) => {
      const { id } = named(lane);
      const box = shapeBounds(page, page.shapes[id]!);
      setBox(page, id, { ...box, h: box.h + by });
    });
  // Fulfillment was 2.3 high, so Sales now covers just the room in which its step was left.
  widen('Sales', 2.3);
  expect([named('Ship order').memberOf, dataOf('Ship order').Function]).toEqual([named('Sales').id, 'Sales']);
  const [, y] = boxOf('Ship order');
  widen('Customer', 1);
  // A lane above that grows by 1 pushes Sales down, and the step goes with it because it is a
  // member now.
  expect(boxOf('Ship order')[1]).toBeCloseTo(y! + 1);
});

test('a lane that is pulled over half a step takes all of it in, and its chart gets as high', () => {
  const lane = shapeBounds(store.docPage, named('Fulfillment'));
  const bottom = lane.y + lane.h;
  store.exec('Draw', (_, page) => {
    // The middle is 0.5 below the lane, so the step reaches from 0.125 to 0.875 below it. A pull
    // by 0.6 covers more than half of it.
    page.shapes.loose = box(3, bottom + 0.5, 1, 0.75)('loose', page);
    page.root.push('loose');
  });
  store.exec('Pull', (_, page) => setBox(page, named('Fulfillment').id, { ...lane, h: lane.h + 0.6 }));
  const ends = ['Fulfillment', 'Order Process'].map(name => {
    const { y, h } = shapeBounds(store.docPage, named(name));
    return y + h - bottom;
  });
  expect(store.docPage.shapes.loose!.memberOf).toBe(named('Fulfillment').id);
  // The lane goes on to the end of the step at 0.875 and 0.1 beyond it, and the chart grows by the
  // same 0.975.
  expect(ends).toEqual([expect.closeTo(0.975), expect.closeTo(0.975)]);
});

test('steps below a chart move on when it grows over them and has no free place for each', () => {
  run('cffDeleteLanes', { ids: [named('Fulfillment').id], members: false });
  const end = () => shapeBounds(page(), named('Order Process')).y + shapeBounds(page(), named('Order Process')).h;
  store.exec('Move', (_, page) => {
    page.shapes[named('Check order').id]!.x = named('Ship order').x + 0.5;
  });
  const gap = boxOf('Ship order')[1]! - end();
  store.select([named('Customer').id]);
  run('cffAddLane');
  expect(named('Ship order').memberOf).toBeUndefined();
  // The step stays outside and keeps its distance from the chart, but not more than 0.5.
  expect(boxOf('Ship order')[1]! - end()).toBeCloseTo(Math.min(gap, 0.5));
});

test('turning a chart twice gives it back as it was', () => {
  run('cffAddPhase');
  const before = page().shapes;
  // The id stands beside each box, so a changed order of the shapes fails as well as a changed
  // place.
  const places = () => Object.values(page().shapes).map(shape => [shape.id, ...boxOf(textIn(shape)).slice(0, 4)]);
  const was = places();
  run('cffOrientation', 'v');
  // The sides are changed about: 7.3 across is 0.4 for the names of the phases and three columns
  // of 2.3. Sales, the second, begins at 0.5 + 0.4 + 2.3 = 3.2.
  expect([boxOf('Order Process'), boxOf('Sales')]).toEqual([
    [0.5, 0.6, 7.3, 10],
    [3.2, 1, 2.3, 9.6],
  ]);
  expect(dataOf('Check order')).toMatchObject({ Function: 'Sales', Phase: 'Phase 1' });
  run('cffOrientation', 'h');
  expect(places()).toEqual(was);
  expect(Object.keys(page().shapes)).toEqual(Object.keys(before));
  for (const id of ['cffTitleBar', 'cffRotateLabels']) {
    run(id);
    // Each command must change something first, or getting the old places back would prove
    // nothing.
    expect(places(), id).not.toEqual(was);
    run(id);
    expect(places(), id).toEqual(was);
  }
  run('cffOrientation', 'v');
  run('cffAddPhase');
  // Measured from the top of a lane, so that the title bar may move the whole chart without
  // changing the result.
  const fromLane = () => ['Phase 1', 'Phase 2'].map(text => boxOf(text)[1]! - boxOf('Sales')[1]!);
  const [first, second] = fromLane();
  run('cffTitleBar');
  expect(fromLane()).toEqual([expect.closeTo(first!), expect.closeTo(second!)]);
});

test('steps in the middle of a row, below the names of its phases, stand in the middle of the column that it becomes', () => {
  run('cffAddPhase');
  const middles = () =>
    ['Place order', 'Customer'].map(text => shapeBounds(page(), named(text))).map(b => b.x + b.w / 2);
  const [, y] = boxOf('Customer');
  // The names of the phases take 0.3 at the top of the row, so the middle of what is left is (2.3
  // + 0.3) / 2 = 1.3 below its edge. The current middle of the step is taken off to get the
  // distance.
  drag('Place order', 0, y! + (2.3 + 0.3) / 2 - (boxOf('Place order')[1]! + boxOf('Place order')[3]! / 2));
  run('cffOrientation', 'v');
  const [step, lane] = middles();
  expect(step).toBeCloseTo(lane!);
});

test('steps that stood one below the other in a column have room beside each other in a row, as high as they are', () => {
  run('cffOrientation', 'v');
  const [x, y] = boxOf('Place order');
  // Two more steps below the first in the same column, 0.9 apart, so that three stand one below
  // the other.
  for (const i of [1, 2]) dropMaster(builtinMaster('flow.process')!, { x: x! + 0.5, y: y! + 0.4 + 0.9 * i });
  const column = named('Place order').memberOf;
  const { id } = named('Check order');
  // 3 is more than the 2.3 of a lane, so the row must get higher to hold this step.
  store.exec('Size', (_, page) => resizeShape(page, page.shapes[id]!, 1, 3));
  run('cffOrientation', 'h');
  const row = page()
    .shapes[column!]!.cont!.members.map(id => shapeBounds(page(), page().shapes[id]!))
    .sort((a, b) => a.x - b.x);
  // row starts one before the slice, so row[i] is the left neighbour of box. Each pair needs at
  // least 0.15 between them.
  expect(row.slice(1).map((box, i) => box.x >= row[i]!.x + row[i]!.w + 0.15)).toEqual(row.slice(1).map(() => true));
  const high = named('Check order');
  const lane = shapeBounds(page(), page().shapes[high.memberOf!]!);
  expect(rectInside(shapeBounds(page(), high), lane)).toBe(true);
});

test('neither a chart nor a lane leans: they stay, with their steps, while other shapes turn', () => {
  store.select([named('Sales').id]);
  expect(enabled('rotateRight')).toBe(false);
  run('selectAll');
  expect(enabled('rotateRight')).toBe(false);
  dropMaster(builtinMaster('flow.decision')!, { x: 20, y: 4 });
  const [beside] = store.sel;
  const before = page().shapes;
  store.select(page().root);
  // One shape that can turn is enough to allow the command, even with a chart in the selection.
  expect(enabled('rotateRight')).toBe(true);
  run('rotateRight');
  // Compares the objects themselves: a shape that was not written to stays the same object, so
  // this lists exactly what the command changed.
  const turned = Object.keys(before).filter(id => page().shapes[id] !== before[id]);
  expect(turned).toEqual([beside]);
});

test('a chart that is made smaller as a group keeps its lanes below its title', () => {
  run('selectAll');
  run('group');
  store.exec('Size', (_, page) => {
    const group = page.shapes[store.sel[0]!]!;
    resizeShape(page, group, group.w / 2, group.h / 4);
  });
  const [frame, lane] = [named('Order Process'), named('Customer')];
  // The title bar follows the height, 0.4 / 4 = 0.1, and the names of the lanes follow the width,
  // 0.4 / 2 = 0.2.
  expect([frame.sol!.titleBar, lane.cont!.headingSize]).toEqual([0.1, 0.2]);
  expect(boxOf('Customer')[1]).toBeCloseTo(boxOf('Order Process')[1]! + 0.1);
});

test('only a new chart can be begun on a page without one', () => {
  const can = () => ['cffAddLane', 'cffAddPhase', 'cffOrientation', 'laneStyle'].map(enabled);
  expect(can()).toEqual([true, true, true, true]);
  store.setDoc(makeFromTemplate(templateById('blank')));
  expect(can()).toEqual([true, false, false, false]);
});

test('lanes are added beside the selected one, at a place, or as a new chart', () => {
  store.select([named('Customer').id]);
  run('cffAddLane');
  expect(lanes()).toEqual(['Customer', 'Function', 'Sales', 'Fulfillment']);
  store.undo();
  const frame = named('Order Process').id;
  run('cffInsertLaneAt', { frame, index: 0 });
  expect(lanes()[0]).toBe('Function');
  store.undo();
  // An index beyond the last lane counts as the end.
  run('cffInsertLaneAt', { frame, index: 9 });
  expect(lanes().at(-1)).toBe('Function');
  expect(boxOf('Order Process')[3]).toBe(9.6);
});

test('a new lane joins the chart that it touches, or that leaves no room for a title bar of its own', () => {
  const add = (y: number) =>
    store.exec('Add', (doc, page) => [placeMaster(doc, page, laneMaster(false), 5.5, y, { h: 2, text: 'New' }).id]);
  // The lane is 2 high and y is its middle. At 8.9 it begins at 7.9, where the chart ends; at 9.2
  // it leaves 0.3, less than a title bar of 0.4.
  for (const at of [8.9, 9.2]) {
    add(at);
    expect(lanes()).toEqual(['Customer', 'Sales', 'Fulfillment', 'New']);
    store.undo();
  }
  // Now 0.7 is free, so the lane gets a chart of its own, 2 + 0.4 high.
  add(9.6);
  expect([lanes().length, boxOf('Title')[3]]).toEqual([3, 2.4]);
});

test('a lane without a place, as by a double-click on its master, comes behind the last one', () => {
  const master = laneMaster(false);
  dropMaster(master, freePlace(master));
  expect([lanes(), boxOf('Function')]).toEqual([
    ['Customer', 'Sales', 'Fulfillment', 'Function'],
    [0.5, 7.9, 10, 2.3],
  ]);
});

test('a lane that is dropped between others is as high as they are, and looks like them', () => {
  run('cffRotateLabels');
  const before = store.undoLabels().length;
  // 3.3 is the border between Customer and Sales.
  dropMaster(laneMaster(false), { x: 5, y: 3.3 });
  expect(lanes()).toEqual(['Customer', 'Function', 'Sales', 'Fulfillment']);
  expect([boxOf('Function')[3], boxOf('Order Process')[3]]).toEqual([2.3, 9.6]);
  expect(named('Function').cont!.headingSize).toBe(named('Sales').cont!.headingSize);
  // Making room and taking on the looks of the neighbours belong to the drop, so one undo takes it
  // all back.
  expect(store.undoLabels()).toHaveLength(before + 1);
});

test('a step dropped between others in a lane moves those after it on, and the lane gets longer', () => {
  const homeOf = (text: string) => named(text).memberOf;
  const before = ['Check order', 'In stock?', 'Receive order'].map(homeOf);
  const { id } = Object.values(page().shapes).find(
    ({ conn }) => conn?.begin?.shape === named('Check order').id && conn.end?.shape === named('In stock?').id,
  )!;
  // The id of a connector as the third argument puts the step into that line. At a width of 3 it
  // does not fit between the two steps, so what follows has to move.
  dropMaster({ ...builtinMaster('flow.process')!, w: 3 }, { x: 4.2, y: 4.45 }, id);
  const [dropped] = store.selShapes;
  expect(['Check order', 'In stock?', 'Receive order'].map(homeOf)).toEqual(before);
  expect(dropped!.memberOf).toBe(before[0]);
  const [from, to] = [boxOf('Check order'), boxOf('In stock?')];
  // Half of the width of 3, from the middle to either side.
  expect(dropped!.x - 1.5).toBeGreaterThan(from[0]! + from[2]!);
  expect(dropped!.x + 1.5).toBeLessThan(to[0]!);
  const last = boxOf('Receive order');
  expect(boxOf('Order Process')[0]! + boxOf('Order Process')[2]!).toBeGreaterThan(last[0]! + last[2]!);
  expect(store.undoLabels()).toEqual(['Drop Process']);
});

/**
 * Declared below tests that use it, which works because tests run only after the whole module has
 * been read. A step that has lost its lane fails here too.
 */
const expectStepsInLanes = () => {
  for (const step of STEPS.map(named)) {
    expect(rectInside(shapeBounds(page(), step), shapeBounds(page(), page().shapes[step.memberOf!]!))).toBe(true);
  }
};

/**
 * The direction counts: a line from the second step to the first is not found.
 */
const linkBetween = (from: string, to: string) =>
  Object.values(page().shapes).find(
    ({ conn }) => conn?.begin?.shape === named(from).id && conn.end?.shape === named(to).id,
  )!;

test('phases get longer for a step that is put into a line, and keep the others', () => {
  for (let i = 0; i < 3; i++) run('cffAddPhase');
  const phases = () => STEPS.map(text => dataOf(text).Phase);
  const was = phases();
  const { x, y } = named('In stock?');
  dropMaster(
    { ...builtinMaster('flow.process')!, w: 2.5 },
    { x: x - 0.9, y },
    linkBetween('Check order', 'In stock?').id,
  );
  // The new step is in Phase 1, and no other step has changed its phase.
  expect([...phases(), store.primary!.data!.find(({ key }) => key === 'Phase')!.value]).toEqual([...was, 'Phase 1']);
  const end = boxOf('Phase 1')[0]! + boxOf('Phase 1')[2]!;
  // Phase 1 ended at 5.87 and got longer, and Phase 2 still begins exactly where it ends.
  expect([boxOf('Phase 2')[0], end > 5.87]).toEqual([expect.closeTo(end), true]);
  expectStepsInLanes();
});

test('a step that finds its place between two others across the line of its phase is held by that, which gets longer', () => {
  for (let i = 0; i < 3; i++) run('cffAddPhase');
  drag('Check order', 0.9, 0);
  drag('In stock?', 1.7, 0);
  const { y } = named('In stock?');
  dropMaster(builtinMaster('flow.process')!, { x: 5.5, y }, linkBetween('Check order', 'In stock?').id);
  const step = shapeBounds(page(), store.primary!);
  expect(step.x).toBeGreaterThan(boxOf('Check order')[0]! + 1.2);
  // The whole step lies before the border, so Phase 1 gave way and not the step.
  expect(step.x + step.w).toBeLessThan(boxOf('Phase 2')[0]!);
  expectStepsInLanes();
});

test('a step that is let go on the line between two phases stands in one of them, which makes room for it', () => {
  for (let i = 0; i < 3; i++) run('cffAddPhase');
  const edge = () => boxOf('Phase 2')[0]!;
  const drop = (x: number, y: number) => {
    dropMaster(builtinMaster('flow.process')!, { x, y });
    return shapeBounds(page(), store.primary!);
  };
  const was = edge();
  // Here there is room beside the border, so the step moves back and the border stays.
  expect(drop(was - 0.2, 7)).toMatchObject({ x: expect.closeTo(was - 1.15) });
  expect(edge()).toBe(was);
  // The first step now takes that room, so the same drop a little further on has to push the
  // border along.
  const next = drop(was - 0.1, 7);
  expect([next.x + next.w < edge(), edge() > was]).toEqual([true, true]);
  expect(dataOf('In stock?').Phase).toBe('Phase 1');
  expectStepsInLanes();
});

test('a step that is put into a line from lane to lane belongs to the one that it is over, which makes room', () => {
  const { id } = linkBetween('In stock?', 'Choose another item');
  const { x } = named('In stock?');
  // 3.2 is just above the border at 3.3, so the step belongs to Customer although half of it hangs
  // over Sales.
  dropMaster(builtinMaster('flow.process')!, { x, y: 3.2 }, id);
  const own = shapeBounds(page(), store.primary!);
  const above = boxOf('Choose another item');
  expect(own.y).toBeGreaterThan(above[1]! + above[3]! + 0.2);
  expect(own.y + own.h).toBeLessThan(boxOf('Customer')[1]! + boxOf('Customer')[3]!);
  expectStepsInLanes();
});

test('the next step beyond the end of a chart is in its lane', () => {
  for (const [from, way] of [
    ['Receive order', 'right'],
    ['Ship order', 'down'],
    ['Place order', 'left'],
  ] as const) {
    autoConnect(named(from).id, way, 'flow.process');
    const { memberOf, data } = store.primary!;
    expect([memberOf, data!.find(({ key }) => key === 'Function')!.value]).toEqual([
      named(from).memberOf,
      dataOf(from).Function,
    ]);
    const lane = page().shapes[memberOf!]!;
    expect(rectInside(shapeBounds(page(), store.primary!), shapeBounds(page(), lane))).toBe(true);
    // The way to the left leads towards the names of the lanes, which end at 0.9; the new step
    // must not cover them.
    expect(shapeBounds(page(), store.primary!).x).toBeGreaterThan(0.9);
  }
  expectStepsInLanes();
});

test('no connector lies on the line between two phases', () => {
  for (let i = 0; i < 2; i++) run('cffAddPhase');
  const [x, , w] = boxOf('Phase 1') as [number, number, number];
  const edge = x + w;
  store.exec('Move', (_, draft) => {
    // The steps stand equally far from the border, so a line that bent halfway between them would
    // run exactly along it.
    draft.shapes[named('Place order').id]!.x = edge - 1;
    draft.shapes[named('Check order').id]!.x = edge + 1;
  });
  const way = pageRoutePoints(page(), linkBetween('Place order', 'Check order'));
  for (const { x } of way) expect(Math.abs(x - edge)).toBeGreaterThan(0.03);
});

test('a lane that is fitted to its contents leaves room for the steps of the others', () => {
  store.select([named('Sales').id]);
  run('fitToContents');
  expectStepsInLanes();
  const { memberOf } = named('Sales');
  expect(boxOf('Sales')[2]).toBeLessThan(10);
  // All lanes of a chart share its length, so the chart takes on the new width of the fitted lane.
  expect(page().shapes[memberOf!]!.w).toBe(page().shapes[named('Sales').id]!.w);
});

test('a new layout keeps every step in its lane, and lanes get longer where they have to', () => {
  const homes = () => STEPS.map(text => named(text).memberOf);
  const before = homes();
  for (const spacing of [0.5, 3]) {
    // The wide spacing of 3 needs more than the 10 of the chart, so its lanes have to grow.
    store.exec('Layout', (doc, page) => void layoutShapes(doc, page, 'flow-tb', { spacing }), { arranges: true });
    expect(homes()).toEqual(before);
    expectStepsInLanes();
  }
  const ends = (texts: string[]) => texts.map(text => shapeBounds(page(), named(text))).map(({ x, w }) => x + w);
  const [end, last] = [ends(['Order Process']), ends(STEPS)].map(all => Math.max(...all));
  expect(last).toBeGreaterThan(15);
  // The chart ends 0.25 behind its last step, and its left edge has not moved.
  expect(end! - last!).toBeCloseTo(0.25);
  expect(boxOf('Order Process')[0]).toBe(0.5);
});

test('a lane gets broader for a step that needs more room, also when all letters of the chart get larger at once', () => {
  const LONG =
    'Check the order, its prices, the address and the terms of payment, then tell the customer when it will come';
  store.exec('Text', (_, page) => {
    page.shapes[named('Check order').id]!.text = textOf(LONG);
  });
  run('selectAll');
  for (let i = 0; i < 5; i++) {
    run('growFont');
    // Checked after every step of growth, since the lane has to keep up each time and not just at
    // the end.
    const [, y, , h] = boxOf(LONG);
    const [, top, , height] = boxOf('Sales');
    expect([y! >= top!, y! + h! <= top! + height!]).toEqual([true, true]);
  }
  // The step alone is now higher than the lane was at first, so the lane must have grown.
  expect(boxOf(LONG)[3]).toBeGreaterThan(2.3);
});
