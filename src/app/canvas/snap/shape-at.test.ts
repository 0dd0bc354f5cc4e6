/*
 * Checks on small drawings, and on masters from the catalogue, which shape a press at a page point
 * means and what the end of a connector is glued to there. Several tests ask both shapeAt and
 * findGlueTarget about the same point, since a click and a connector should agree on the shape.
 * Boxes are given by their middle and size, and what is listed later in a drawing lies in front,
 * so the order of the entries is part of each case.
 */
import { expect, onTestFinished, test } from 'vitest';
import { allStencils, builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Doc, Point, Shape, Style } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { endRules } from '../../core/registries/rules.ts';
import { findGlueTarget } from './glue-target.ts';
import { shapeAt } from './shape-at.ts';

const UNFILLED: Style = { fill: { type: 'none' } };
/**
 * Without a fill one looks through it, so only its line and the text in its middle count as the
 * frame itself.
 */
const frame = (x: number, y: number, w: number, h: number) =>
  box(x, y, w, h, { style: UNFILLED, text: { paras: [{ runs: [{ t: 'Frame' }] }] } });

/**
 * Gives the glue alone, with a reach of 0.1. With points off, connection points are left out and
 * the answer names just a shape.
 */
const glueAt = (doc: Doc, [x, y]: readonly [number, number], exclude: string[] = [], points = true) =>
  findGlueTarget(doc, doc.pages[0]!, { x, y }, 0.1, new Set(exclude), { points, shapes: true })?.glue;

/**
 * The frame covers 1 to 7 both ways. The task lies wholly within it, while "wide" runs from 1.5 to
 * 8.5 and so sticks out on the right. The paper holds the frame entirely, which is why an empty
 * place in the frame doesn't fall through to it.
 */
const around = drawing({
  paper: box(5, 4, 10, 8),
  task: box(2, 2),
  wide: box(5, 5, 7, 0.5),
  wire: line([1, 3], [9, 3]),
  frame: frame(4, 4, 6, 6),
  inner: frame(2, 5, 1, 2.5),
  note: box(8.5, 2, 1, 1, { style: { ...UNFILLED, line: { pattern: 0 } } }),
});

test.each([
  ['the step that it surrounds', [2.2, 2.2], 'task'],
  ['what reaches out of it', [6, 5.1], 'wide'],
  ['a line that passes under it', [6, 3.02], 'wire'],
  ['a frame within it', [2.3, 6], 'inner'],
  ['itself at its line', [7, 6], 'frame'],
  ['itself at its text', [4, 4], 'frame'],
  ['itself where it stands on paper alone', [5, 6.5], 'frame'],
  ['what is behind it outside', [8, 6], 'paper'],
  ['what is behind it beside a text without a line', [7.98, 2], 'paper'],
] as const)('a press in a frame without a fill means %s', (_, [x, y], id) => {
  const meant = shapeAt(around, around.pages[0]!, { x, y });
  expect(meant?.id).toBe(id);
  // A line is left out here, as the check is for glue to the whole of a shape.
  if (meant!.kind !== 'line') expect(glueAt(around, [x, y], [], false)).toEqual({ shape: id });
});

test('a small shape is taken anywhere though a line is near, and a line beside it, on paper and on what it crosses', () => {
  // The line runs 0.05 from the middle of the device, which is only 0.2 wide: a line that is
  // merely near must yield to it. The lane is a container and so mere ground, which doesn't take
  // the place from a line.
  const doc = drawing({
    lane: box(5, 5, 8, 8, { cont: { kind: 'container', members: [] } }),
    device: box(2, 2, 0.2, 0.2),
    big: box(6, 2, 2, 2),
    passing: line([1, 2.05], [9, 2.05]),
  });
  const taken = [
    [2, 2],
    [2, 1.93],
    [2.5, 2.01],
    [6, 2.04],
    [6, 2.4],
  ].map(([x, y]) => shapeAt(doc, doc.pages[0]!, { x: x!, y: y! })?.id);
  expect(taken).toEqual(['device', 'device', 'passing', 'passing', 'big']);
});

test('a dot in which lines end is taken in its middle, and a line where it has left the dot', () => {
  // The wire begins in the middle of the dot, which spans 2.9 to 3.1. At 3.08 the pointer is right
  // on the wire but still in the dot, so the dot wins; 3.3 is outside.
  const doc = drawing({
    dot: box(3, 2, 0.2, 0.2, { conns: [{ x: 0.5, y: 0.5, dir: null }] }),
    part: box(6, 2),
    wire: line({ shape: 'dot', point: 0 }, 'part'),
  });
  const taken = [3, 3.08, 3.3].map(x => shapeAt(doc, doc.pages[0]!, { x, y: 2 })?.id);
  expect(taken).toEqual(['dot', 'dot', 'wire']);
});

test('of two lines that are close the one under the pointer is taken, also where the other one lies in front', () => {
  // The long line passes through (5, 3), just 0.04 from the short one in front of it. A near touch
  // in front must give way to a direct hit behind.
  const doc = drawing({
    long: line([1, 2], [9, 4], { conn: { route: 'straight' } }),
    short: line([4.9, 3.04], [5.1, 3.04]),
  });
  const taken = [3, 3.04].map(y => shapeAt(doc, doc.pages[0]!, { x: 5, y })?.id);
  expect(taken).toEqual(['long', 'short']);
});

test('a door is taken by its swing, and a room also within a frame or under one that reaches over its wall', () => {
  // The zone spans 0.5 to 2.5 across the room's left wall at 1, so it isn't inside the room and a
  // press in it goes on to the room. The door is see-through too, but never gives way to the space
  // it opens into.
  const doc = drawing({
    room: box(3, 3, 4, 4, { sol: { space: true } }),
    door: box(4.6, 3, 1, 1, { style: UNFILLED, sol: { opening: 'door' } }),
    around: box(3, 3, 6, 6, { style: UNFILLED }),
    zone: box(1.5, 2, 2, 1, { style: UNFILLED }),
  });
  const taken = [
    [4.6, 3],
    [3, 4],
    [1.5, 2],
  ].map(([x, y]) => shapeAt(doc, doc.pages[0]!, { x: x!, y: y! })?.id);
  expect(taken).toEqual(['door', 'room', 'room']);
});

test('an end finds the frontmost connection point, then the shape under it', () => {
  // The two boxes overlap from 1 to 2, and the left edge of "b" at 1 runs through the middle of
  // "a".
  const doc = drawing({ a: box(1, 1, 2, 2), b: box(2, 1, 2, 2), inner: box(1, 1), g: group(6, 1, 2, 2, ['inner']) });
  const left = { shape: 'b', point: 1 };
  expect(glueAt(doc, [1.03, 1])).toEqual(left);
  expect(glueAt(doc, [1.5, 1.3])).toEqual({ shape: 'b' });
  expect(glueAt(doc, [1.5, 1.3], ['b'])).toEqual({ shape: 'a' });
  expect(glueAt(doc, [1.03, 1], [], false)).toEqual({ shape: 'b' });
  expect(glueAt(doc, [6, 1.2])).toEqual({ shape: 'inner' });
  expect(glueAt(doc, [9, 5])).toBeUndefined();
});

function placed(id: string): { doc: Doc; shape: Shape; middle: Point } {
  const doc = newDoc();
  const shape = placeMaster(doc, doc.pages[0]!, builtinMaster(id)!, 10, 10);
  return { doc, shape, middle: { x: 10, y: 10 } };
}

test('symbols of thin lines are taken anywhere in their boxes, and connected there', () => {
  const symbols = ['itil.Server', 'sym.Phone', 'uml.actor', 'vsm.fifo', 'pidv.check', 'plumb.tee'];
  const others = symbols.filter(id => {
    const { doc, shape, middle } = placed(id);
    // Nine places, out to four fifths of the way from the middle to each edge, so that gaps
    // between the thin lines are hit too.
    const places = [-0.4, 0, 0.4].flatMap(x => [-0.4, 0, 0.4].map(y => [10 + x * shape.w, 10 + y * shape.h] as const));
    const isTaken = ([x, y]: readonly [number, number]) => shapeAt(doc, doc.pages[0]!, { x, y }) === shape;
    return !places.every(isTaken) || glueAt(doc, [middle.x, middle.y], [], false)?.shape !== shape.id;
  });
  expect(others).toEqual([]);
});

test('every shape that a click in its middle selects takes a connector there, but for containers, lanes and spaces', () => {
  store.setDoc(newDoc());
  // Collects the ids of the masters that fail, so that a failure names them. One that isn't
  // selected at its middle doesn't count; those with a "cff" entry are skipped as well.
  const refusing = allStencils()
    .flatMap(({ masters }) => masters)
    .filter(({ kind, cont, sol }) => kind !== 'line' && !cont && !sol?.space && !(sol && 'cff' in sol))
    .filter(({ id }) => {
      const { doc, middle } = placed(id);
      return shapeAt(doc, doc.pages[0]!, middle) && !glueAt(doc, [middle.x, middle.y], [], false);
    });
  expect(refusing.map(({ id }) => id)).toEqual([]);
});

test('an end is offered no connection point at which its line may not end', () => {
  const isSignal = ({ master }: Shape) => master === 'signal';
  // At the valve a signal may end only at point 0, and other lines anywhere but there. Glue
  // without a point isn't point 0, so a pipe may still have the valve as a whole.
  endRules.push((_, line, { id }, point) => id !== 'valve' || isSignal(line) === (point === 0));
  // The rules are shared by the whole module, so this one has to go even when an expectation
  // fails. It is taken off the end, where it was pushed.
  onTestFinished(() => void endRules.pop());
  const doc = drawing({ valve: box(2, 2) });
  const pipe = line([0, 0], [1, 0])('pipe', doc.pages[0]!);
  const pointFor = (line: Shape) =>
    findGlueTarget(doc, doc.pages[0]!, { x: 2, y: 1.625 }, 0.1, new Set(), { points: true, shapes: true, line })?.glue;
  expect(pointFor({ ...pipe, master: 'signal' })).toEqual({ shape: 'valve', point: 0 });
  expect(pointFor(pipe)).toEqual({ shape: 'valve' });
});

test('an end that is put into a port of a group is in the port, on either side of the edge of its members', () => {
  const doc = drawing({ frame: box(1, 0.5, 2, 1), g: group(2, 2, 2, 1, ['frame']) });
  // The group spans 1 to 3 and 1.5 to 2.5, which puts the port at (1.4, 2.5), on the lower edge of
  // its member. The last place, 0.3 above it, is out of reach and goes to the member.
  doc.pages[0]!.shapes.g!.conns = [{ x: 0.2, y: 1 }];
  const places = [2.45, 2.5, 2.55, 2.2].map(y => glueAt(doc, [1.4, y]));
  expect(places).toEqual([...Array(3).fill({ shape: 'g', point: 0 }), { shape: 'frame' }]);
});
