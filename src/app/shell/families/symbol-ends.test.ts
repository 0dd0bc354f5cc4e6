/*
 * Checks that pipes stay straight and keep their direction of flow when the symbol between them is
 * changed into another one. Each test builds a drawing in the shared store, drops a symbol, runs
 * `changeShape` on it and compares the routes and glued ends of the lines. The selection left by
 * the drop tells which shape is the symbol.
 */
import { expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { ConnEnd } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './change-shape.ts';

/**
 * Rounded to six decimals, so that tiny differences from turning and moving don't fail an exact
 * comparison.
 */
const wayOf = (id: string) =>
  store.docPage.shapes[id]!.route!.map(({ x, y }) => [x, y].map(at => Number(at.toFixed(6))));

test.each<[string, string, 'pin' | 'whole', boolean]>([
  ['fluid.shutoff', 'fluid.check', 'pin', false],
  ['fluid.shutoff', 'fluid.check', 'pin', true],
  ['fluid.shutoff', 'fluid.filter', 'whole', false],
  ['pidv.control', 'pidv.controlMotor', 'pin', false],
])('a pipe leads on straight through a %s that becomes a %s, held at its %s', (from, into, held, isBack) => {
  store.setDoc(drawing({}));
  dropMaster(builtinMaster(from)!, { x: 4, y: 2 });
  const [valve] = store.sel as [string];
  // A line held at its `pin` names a connection point; one held at the `whole` names just the
  // shape.
  const end = (point: number): ConnEnd => (held === 'pin' ? { shape: valve, point } : { shape: valve });
  store.exec('Draw', (_, page) => {
    const { y } = page.shapes[valve]!;
    // The boxes are put at the height of the pipe, which for pidv.control is 0.11 off the symbol's
    // own y.
    const level = from === 'pidv.control' ? y + 0.11 : y;
    // Backwards, the pipe comes from the right box, so it enters at point 1 and leaves at point 0.
    const ends = isBack ? [1, 0] : [0, 1];
    const [left, right] = [box(1, level), box(7, level)];
    Object.assign(page.shapes, { left: left('left', page), right: right('right', page) });
    page.shapes.into = isBack ? line('right', end(ends[0]!))('into', page) : line('left', end(ends[0]!))('into', page);
    page.shapes.outOf = isBack
      ? line(end(ends[1]!), 'left')('outOf', page)
      : line(end(ends[1]!), 'right')('outOf', page);
    page.root.push('left', 'right', 'into', 'outOf');
  });
  const [before, after] = [wayOf('into'), wayOf('outOf')];
  store.select([valve]);
  run('changeShape', into);
  // Two points make a straight line: this confirms the start, so that the same check below says
  // something about the change.
  expect([before, after].map(way => way.length)).toEqual([2, 2]);
  // The far ends, at the boxes, must not have moved.
  expect([wayOf('into')[0], wayOf('outOf')[1]]).toEqual([before[0], after[1]]);
  expect([wayOf('into'), wayOf('outOf')].map(way => way.length)).toEqual([2, 2]);
  // The near ends must leave room for the symbol between them instead of meeting in its middle.
  expect(Math.abs(wayOf('into')[1]![0]! - wayOf('outOf')[0]![0]!)).toBeGreaterThan(0.2);
});

test.each([
  ['pidv.gate', 'pidv.check', 1],
  ['fluid.shutoff', 'fluid.check', 0],
])('a %s in a pipe from right to left becomes a %s that lets it flow', (from, into, outlet) => {
  store.setDoc(drawing({ a: box(7, 2), b: box(1, 2), l: line('a', 'b') }));
  // Dropped onto the line `l`, the symbol splits it in two, which the count of lines below
  // confirms.
  dropMaster(builtinMaster(from)!, { x: 4, y: 2 }, 'l');
  const [valve] = store.sel as [string];
  run('changeShape', into);
  const { doc, docPage } = store;
  // Flow runs from x = 7 to x = 1, so the outlet has to look left, with an x of -1.
  expect(connPoints(doc, docPage, docPage.shapes[valve]!)[outlet]!.dir!.x).toBeCloseTo(-1);
  const lines = Object.values(docPage.shapes).filter(({ kind }) => kind === 'line');
  expect(lines.map(({ route }) => route!.length)).toEqual([2, 2]);
  // The first line brings the flow and is held at the inlet, the second takes it on from the
  // outlet: points 0 and 1 for an outlet of 1.
  expect(lines.map(({ conn }) => [conn!.end, conn!.begin].find(end => end?.shape === valve)!.point)).toEqual([
    1 - outlet,
    outlet,
  ]);
});
