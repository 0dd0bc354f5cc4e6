/*
 * Puts masters into connectors of small drawings with dropMaster and checks where the new shape,
 * its neighbours and the lines end up. Each drop test loads a drawing into the shared store with
 * open, drops, and reads the result back from store.docPage, store.primary or store.sel, so open
 * has to come before the drop. A box is given by its centre and measures 1 by 0.75 unless told
 * otherwise, and y grows downwards. The line that was dropped on keeps its id and becomes the
 * piece before the new shape; the piece after it is a new connector, which others finds.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { makeRoute } from '../../core/connectors/route/route.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Container, Point } from '../../core/types/index.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { dropMaster } from './drop-master.ts';
import { open } from './testing/mouse.ts';

/**
 * Corners of a connector's route as pairs rounded to three decimals, so that they can be compared
 * exactly without tripping over floating-point remainders.
 */
const route = (id: string) => store.docPage.shapes[id]!.route!.map(({ x, y }) => [x, y].map(v => Number(v.toFixed(3))));
/**
 * Connectors other than the given one, in the order in which the page holds them. Where the
 * drawing had a single line, the first entry is the piece that the drop added.
 */
const others = (id: string) => Object.values(store.docPage.shapes).filter(shape => shape.conn && shape.id !== id);

test.each([
  ['fits exactly', 0.75, 1.75],
  ['all but fits', 0.8, 1.7],
])('a step that %s between two others gets a readable piece of line on both sides', (_, h, y) => {
  // The free space between a and b is just h: a ends at 1.375 and b begins at 1.375 + h. A step
  // 0.75 high therefore leaves 0 or 0.05 for both lines together, and room has to be made in
  // either case.
  open(drawing({ a: box(2, 1), b: box(2, 1.75 + h), l: line('a', 'b') }));
  dropMaster({ ...builtinMaster('basic.rectangle')!, w: 1, h: 0.75 }, { x: 2, y }, 'l');
  for (const way of [route('l'), route(others('l')[0]!.id)]) {
    expect(way).toHaveLength(2);
    // Measured from first to last point downwards, so a piece that ran upwards would give a
    // negative length and fail.
    expect(way[1]![1]! - way[0]![1]!).toBeCloseTo(0.5);
  }
});

test('a part that is too long for the leg of a bent line gets room there', () => {
  // Points 0 to 3 of a box are the middles of its top, left, bottom and right sides. This line
  // leaves a to the right at y 2, turns at x 4 and enters b from above at 3.125, which makes the
  // upright leg 1.125 long.
  open(drawing({ a: box(2, 2), b: box(4, 3.5), l: line({ shape: 'a', point: 3 }, { shape: 'b', point: 0 }) }));
  dropMaster(builtinMaster('el.fuse')!, { x: 4, y: 2.6 }, 'l');
  const { angle, y } = store.primary!;
  // b goes down by 0.875, so its top is at 4 and the leg runs from 2 to 4. The fuse stands in the
  // middle of that, at 3, turned to follow the leg.
  expect([angle, y, store.docPage.shapes.b!.y]).toEqual([270, 3, 4.375]);
  // The corner stays in the piece before the fuse, hence three points there and two in the
  // straight rest.
  expect([route('l').length, others('l')[0]!.route!.length]).toEqual([3, 2]);
});

test('a part that just fits into a wire moves nothing aside', () => {
  const style = { line: { endArrow: 0 } };
  open(drawing({ a: box(1, 2), b: box(3.2, 2), l: line('a', 'b', { style }) }));
  // The wire runs from 1.5 to 2.7. The drop at 2.3 is off its middle, but the fuse is centred at
  // 2.1, which is what lets it fit while b stays at 3.2.
  dropMaster(builtinMaster('el.fuse')!, { x: 2.3, y: 2 }, 'l');
  expect([store.primary!.x, store.docPage.shapes.b!.x]).toEqual([expect.closeTo(2.1), 3.2]);
});

test('what stands beside a step that gets room goes with it, however large it is', () => {
  const large = box(6, 3.5, 1, 2);
  open(drawing({ a: box(2, 2), b: box(4, 3.5), c: large, l: line('a', { shape: 'b', point: 0 }), m: line('b', 'c') }));
  dropMaster(builtinMaster('el.fuse')!, { x: 4, y: 2.6 }, 'l');
  const { b, c } = store.docPage.shapes;
  // b and c began level at 3.5 and both move by 0.875, so the line between them stays level
  // although c is 2 high.
  expect([b!.y, c!.y]).toEqual([4.375, 4.375]);
});

test('numbers on steps that move on go with them, and so do rings drawn around them by hand', () => {
  // A shape with ink, centred on b and larger than it on all sides; no connector ties the two
  // together.
  const ring = box(2, 2.5, 1.6, 1.2, { sol: { ink: { pen: 'red', pts: [] } } });
  const steps = { a: box(2, 1), b: box(2, 2.5), c: box(2, 4), ab: line('a', 'b'), bc: line('b', 'c') };
  // The number lies within the upper left part of c, 0.2 above its centre, and is tied to it by
  // position alone.
  open(drawing({ ...steps, ring, number: box(1.7, 3.8, 0.2, 0.2) }));
  dropMaster({ ...builtinMaster('basic.rectangle')!, w: 1, h: 0.75 }, { x: 2, y: 1.75 }, 'ab');
  const { b, c, ring: around, number } = store.docPage.shapes;
  expect(b!.y).toBeGreaterThan(2.6);
  // Distances to the step that each belongs to are compared, not places, so the test doesn't
  // depend on how far the steps move.
  expect([around!.y - b!.y, number!.y - c!.y]).toEqual([expect.closeTo(0), expect.closeTo(-0.2)]);
});

// The last value is the expected angle. A line from right to left expects none, like one from left
// to right: the part isn't turned round for it, only the order in which its ends are used may
// differ.
test.each<[string, [number, number], [number, number], number | undefined]>([
  ['level', [1, 1], [7, 1], undefined],
  ['from right to left', [7, 1], [1, 1], undefined],
  ['downwards', [1, 1], [1, 7], 270],
  ['upwards', [1, 7], [1, 1], 90],
])('a part with two ends is joined at them in a line that runs %s, and turns with it', (_, from, to, angle) => {
  open(drawing({ a: box(...from), b: box(...to), l: line('a', 'b') }));
  // Slightly off the line in both directions, as a drop by hand would be: for the first case
  // (4.02, 1.02) on a line at y 1.
  const middle = { x: (from[0] + to[0]) / 2 + 0.02, y: (from[1] + to[1]) / 2 + 0.02 };
  dropMaster(builtinMaster('el.fuse')!, middle, 'l');
  const [fuse] = store.sel;
  const second = others('l')[0]!;
  const points = [store.docPage.shapes.l!.conn!.end!, second.conn!.begin!];
  expect(points.map(({ shape }) => shape)).toEqual([fuse, fuse]);
  // Sorted because either end may come first; what counts is that the two pieces take different
  // ends.
  expect(points.map(({ point }) => point).sort()).toEqual([0, 1]);
  expect([route('l').length, second.route!.length]).toEqual([2, 2]);
  expect(store.docPage.shapes[fuse!]!.angle).toBe(angle);
});

test.each<[string, string, [number, number], Point]>([
  ['pidv.check', 'to the right', [7, 4], { x: 1, y: 0 }],
  ['pidv.check', 'to the left', [1, 4], { x: -1, y: 0 }],
  ['pidv.strainer', 'up', [4, 1], { x: 0, y: -1 }],
  ['fluid.check', 'to the right', [7, 4], { x: 1, y: 0 }],
  ['fluid.check', 'down', [4, 7], { x: 0, y: 1 }],
])('a %s lets through what flows %s in its pipe', (master, _, to, way) => {
  // a is the mirror image of b about (4, 4), so the pipe always passes straight through the drop
  // point: with b at (4, 1), a is at (4, 7) and the flow goes up.
  open(drawing({ a: box(8 - to[0], 8 - to[1]), b: box(...to), l: line('a', 'b') }));
  dropMaster(builtinMaster(master)!, { x: 4, y: 4 }, 'l');
  const valve = store.primary!;
  // The connection point on the outlet side differs between the stencils: 0 for fluid.check, 1 for
  // the pidv ones. The inlet is then 1 - outlet.
  const outlet = master === 'fluid.check' ? 0 : 1;
  // The direction of the outlet must agree with the flow, which shows that the valve was turned
  // the right way round and not just laid along the pipe.
  expect(connPoints(store.doc, store.docPage, valve)[outlet]!.dir).toEqual({
    x: expect.closeTo(way.x),
    y: expect.closeTo(way.y),
  });
  expect(store.docPage.shapes.l!.conn!.end!.point).toBe(1 - outlet);
  expect(others('l')[0]!.conn!.begin!.point).toBe(outlet);
  expect([route('l').length, route(others('l')[0]!.id).length]).toEqual([2, 2]);
});

test('a step that is dropped on a small kink stands between the two, and pushes neither away', () => {
  open(drawing({ a: box(2, 2), b: box(6, 2.2), l: line('a', 'b'), c: box(4, 4) }));
  // Makes sure of the starting point: b is only 0.2 lower than a, yet the line has two corners
  // between them.
  expect(route('l')).toHaveLength(4);
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 0.75 }, { x: 4, y: 2.1 }, 'l');
  const { b, c } = store.docPage.shapes;
  // The space from 2.5 to 5.5 is ample for a step 1 wide, so neither b nor the unconnected c below
  // may move.
  expect([b!.x, b!.y, c!.y, store.primary!.x]).toEqual([6, 2.2, 4, 4]);
});

/** Shapes of a page that lie on each other. */
function covering(): string[] {
  const { docPage: page } = store;
  // Only this kind is compared. The rectangle of a group contains its own members and would
  // otherwise count as covering them.
  const shapes = Object.values(page.shapes).filter(({ kind }) => kind === 'shape');
  const boxes = shapes.map(shape => shapeBounds(page, shape));
  // Looks at each pair once. The slice begins at i + 1, so its index j belongs to boxes[i + 1 +
  // j]: for i = 1 and j = 0 that is boxes[2]. An empty array adds nothing to the flattened result.
  return shapes.flatMap((a, i) =>
    shapes
      .slice(i + 1)
      .flatMap((b, j) => (rectsIntersect(boxes[i]!, boxes[i + 1 + j]!, -1e-6) ? `${a.id} ${b.id}` : [])),
  );
}

test.each<[string, Parameters<typeof drawing>[0], Point]>([
  ['between two rows', { a: box(5, 1), b: box(1.5, 2.2), beside: box(3.3, 2.2), above: box(3, 1) }, { x: 3, y: 1.6 }],
  ['close beside a step', { a: box(3, 1), b: box(3, 6), beside: box(2.1, 3.5) }, { x: 3, y: 3.5 }],
  [
    'in a group of two close to each other',
    { a: box(0.5, 0.375), b: box(1.9, 0.375), g: group(3, 2, 2.4, 0.75, ['a', 'b']), beside: box(5, 2) },
    { x: 3, y: 2 },
  ],
])('a step that is dropped on a line %s covers no other, nor do those that make room', (_, shapes, at) => {
  open(drawing({ ...shapes, l: line('a', 'b'), m: line('b', 'beside') }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 0.75 }, at, 'l');
  expect(covering()).toEqual([]);
  // dropMaster runs as one step of the store, so a single undo has to take back the new shape, the
  // split line and all moves. What remains are the given shapes and the lines l and m.
  store.undo();
  expect(Object.keys(store.docPage.shapes)).toHaveLength(Object.keys(shapes).length + 2);
});

test('a container below steps that make room moves on as a whole, and covers none of them', () => {
  const cont: Container = { kind: 'container', members: ['c', 'd'], autoResize: 'expand' };
  const members = { c: box(1.5, 4, 1, 0.75, { memberOf: 'sub' }), d: box(3.5, 4, 1, 0.75, { memberOf: 'sub' }) };
  open(drawing({ sub: box(2.5, 4, 4, 1.5, { cont }), ...members, a: box(2, 1), b: box(2, 2.5), l: line('a', 'b') }));
  // Heights of the members relative to their container, taken before and after the drop; they stay
  // equal only if container and members move by the same amount.
  const ways = () => ['c', 'd'].map(id => store.docPage.shapes[id]!.y - store.docPage.shapes.sub!.y);
  const before = ways();
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 1.5 }, { x: 2, y: 1.7 }, 'l');
  const [sub, b] = ['sub', 'b'].map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  // With b beyond 3.5 its lower edge is beyond 3.875, while the container began at 3.25. Without
  // moving on it would be covered.
  expect([b!.y > 3.5, rectsIntersect(sub!, b!), ways()]).toEqual([true, false, before.map(way => expect.closeTo(way))]);
});

test('a socket that makes room for a component takes its ball along, and what that is joined to', () => {
  const own = (x: number, master: string) => box(x, 3, 0.7, 0.3, { master: `uml.cmp.${master}` });
  // Centres 0.6 apart at a width of 0.7, so the two overlap by 0.1. No line joins them; their
  // position makes them a pair.
  const parts = { socket: own(4, 'required'), ball: own(4.6, 'provided') };
  open(drawing({ a: box(2, 3), ...parts, b: box(6.5, 3), l: line('a', 'socket'), m: line('ball', 'b') }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1.5, h: 0.75 }, { x: 3, y: 3 }, 'l');
  const { socket, ball, b } = store.docPage.shapes;
  // The distances 0.6 and 2.5 are those of the drawing: socket, ball and the b that hangs on the
  // ball move as one.
  expect([socket!.x > 4.5, ball!.x - socket!.x, b!.x - socket!.x]).toEqual([
    true,
    expect.closeTo(0.6),
    expect.closeTo(2.5),
  ]);
});

test('what moves on for a step touches nothing that stands behind it', () => {
  open(drawing({ a: box(1, 2), b: box(3, 2), archive: box(5, 2), l: line('a', 'b') }));
  dropMaster(builtinMaster('basic.rectangle')!, { x: 2, y: 2 }, 'l');
  const { b, archive } = store.docPage.shapes;
  expect(b!.x).toBeGreaterThan(3.5);
  // Both are 1 wide, so more than 1.2 between the centres means a gap of more than 0.2. The
  // archive has no line to b and still has to give way.
  expect(archive!.x - b!.x).toBeGreaterThan(1.2);
});

test('a device that is put below another leaves room for the names below both', () => {
  // The text block starts at 1.05 in a box 1 high, which puts the name just below the shape and
  // outside its own bounds.
  const named = (words: string) => ({ text: textOf(words), textBlock: { x: 0, y: 1.05, w: 1, h: 0.4 } });
  const [mail, web] = [named('Mail'), named('Web')];
  open(drawing({ a: box(2, 1, 1, 1, mail), b: box(2, 2.8, 1, 1, web), c: box(2, 4.4, 1, 1), l: line('a', 'b') }));
  dropMaster({ ...builtinMaster('basic.rectangle')!, ...web, text: 'Wall', w: 1, h: 1 }, { x: 2, y: 1.9 }, 'l');
  const ids = ['a', store.sel[0]!, 'b', 'c'];
  const boxes = ids.map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  // Shapes without a name outside, such as c, fall back to their own rectangle.
  const names = ids.map((id, i) => besideBounds(store.doc, store.docPage, store.docPage.shapes[id]!) ?? boxes[i]!);
  // Space from the lower edge of each name to the top of the next shape: slice(1) shifts the list,
  // so next is boxes[i + 1] beside names[i].
  const air = boxes.slice(1).map((next, i) => next.y - names[i]!.y - names[i]!.h);
  expect(Math.min(...air)).toBeGreaterThan(0.2);
});

test('a step that is put into a line covers no name of an icon above that', () => {
  const name = { text: textOf('Mail'), textBlock: { x: 0, y: 1.05, w: 1, h: 0.3 } };
  // The icon spans 1.4 to 2.4 and its name 2.45 to 2.75. A step centred on the line at y 3 reaches
  // the name as soon as it is more than 0.5 high.
  open(drawing({ a: box(1, 3), b: box(5, 3), icon: box(3, 1.9, 1, 1, name), l: line('a', 'b') }));
  dropMaster(builtinMaster('basic.rectangle')!, { x: 3, y: 3 }, 'l');
  const { docPage: page, doc, primary } = store;
  expect(rectsIntersect(shapeBounds(page, primary!), besideBounds(doc, page, page.shapes.icon!)!)).toBe(false);
});

test('a valve that fits into its pipe moves nothing, wherever in it that was dropped', () => {
  open(drawing({ a: box(1, 2), b: box(2.9, 2), l: line('a', 'b') }));
  dropMaster(builtinMaster('pidv.gate')!, { x: 1.8, y: 2 }, 'l');
  // The pipe is free from 1.5 to 2.4, and the valve goes to the middle at 1.95 instead of staying
  // at the 1.8 where it was dropped.
  expect([store.primary!.x, store.docPage.shapes.b!.x]).toEqual([expect.closeTo(1.95), 2.9]);
});

test('what stands far off on its own stays where it is when others make room for a step', () => {
  const l = line({ shape: 'a', point: 2 }, { shape: 'c', point: 3 });
  // The line runs down from a at x 2 and then right into c, passing b, which begins at 2.35. A
  // step 1.9 wide on that line reaches to 2.95, so b is in its way without being joined to it.
  const steps = { a: box(2, 1), b: box(2.85, 2.6), c: box(2.85, 3.9), d: box(5, 2.6), l, m: line('b', 'd') };
  open(drawing({ ...steps, note: box(8, 2.6), key: box(3, 8) }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1.9, h: 0.75 }, { x: 2, y: 2.6 }, 'l');
  const { b, note, key } = store.docPage.shapes;
  // The note is level with the step and the key is below it, but both are far enough away to keep
  // their places.
  expect([covering(), b!.x > 3, note!.x, key!.y]).toEqual([[], true, 8, 8]);
});

test.each([
  ['behind a step', 'b'],
  ['before it', 'a'],
  ['on both sides of it', 'ab'],
])('what is protected from being moved %s stays, and isn’t covered', (_, fixed) => {
  // Protects just the shapes whose ids occur in fixed; 'ab' names both.
  const at = (id: string, x: number) => box(x, 3, 1, 0.75, fixed.includes(id) ? { prot: { x: true, y: true } } : {});
  open(drawing({ a: at('a', 3), b: at('b', 5), l: line('a', 'b') }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 0.75 }, { x: 4, y: 3 }, 'l');
  const { a, b } = store.docPage.shapes;
  // The comparison works both ways: a protected shape must stay and one that isn't must move. With
  // both protected, the gap from 3.5 to 4.5 is exactly as wide as the step, and still nothing may
  // be covered.
  expect([a!.x === 3, b!.x === 5, covering()]).toEqual([fixed.includes('a'), fixed.includes('b'), []]);
});

test('a container that gets larger for a step covers nothing beside it', () => {
  const cont: Container = { kind: 'container', members: ['a', 'b'], autoResize: 'expand' };
  const inside = { memberOf: 'c' };
  const members = { a: box(2, 2, 1, 0.75, inside), b: box(5, 2, 1, 0.75, inside) };
  // The container ends at 2.7 and its neighbour begins at 2.825. Growing around a step 2 high uses
  // up those 0.125, so the neighbour has to move.
  open(drawing({ c: box(3.5, 2, 4.6, 1.4, { cont }), ...members, beside: box(3.5, 3.2), l: line('a', 'b') }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 2 }, { x: 3.5, y: 2 }, 'l');
  const [around, beside] = ['c', 'beside'].map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  expect([around!.h > 2, rectsIntersect(around!, beside!)]).toEqual([true, false]);
});

test('where the page ends to the left, what comes before a step moves on', () => {
  open(drawing({ a: box(2.5, 2), b: box(1, 2), l: line('a', 'b') }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 0.75 }, { x: 1.75, y: 2 }, 'l');
  const { a, b } = store.docPage.shapes;
  // The line runs leftwards with a gap of only 0.5 for a step 1 wide. b already begins at 0.5 and
  // keeps its place, so a, where the line starts, goes to the right instead.
  expect([b!.x, a!.x > 3.5, store.primary!.x > 2]).toEqual([1, true, true]);
});

test('a step in a branch to the left leaves the main line straight, pushes what is in the way, and shows the text', () => {
  const text = textOf('[ready to start]');
  const shapes = { top: box(8, 1), decision: box(8, 3), main: box(8, 5), next: box(6, 3), note: box(4.5, 3) };
  const lines = { a: line('top', 'decision'), b: line('decision', 'main'), l: line('decision', 'next', { text }) };
  open(drawing({ ...shapes, ...lines }));
  dropMaster({ ...builtinMaster('flow.process')!, w: 1, h: 0.75 }, { x: 7, y: 3 }, 'l');
  const { top, decision, main, next, note } = store.docPage.shapes;
  expect([top!.x, decision!.x, main!.x]).toEqual([8, 8, 8]);
  // note has no line, but next ends up left of 5 and thus reaches beyond 4.5, into the place where
  // note stood.
  expect([next!.x < 5, note!.x < 3.5]).toEqual([true, true]);
  const [from, to] = route('l');
  // The text stays with the first piece, which has to be longer than the original gap of 1 between
  // decision and next to show it.
  expect(from![0]! - to![0]!).toBeGreaterThan(1);
  // Three connectors remain besides l: a, b and the new piece. None of them may carry a copy of
  // the text.
  expect(others('l').map(({ text }) => text)).toEqual([undefined, undefined, undefined]);
});

test.each([
  ['a level leg', { x: 3, y: 1.06 }, { x: 3, y: 1 }],
  ['a corner', { x: 5.1, y: 1 }, { x: 5, y: 1 }],
])('a junction that is dropped on %s of a wire lies on it, and nothing makes room', (_, at, place) => {
  open(drawing({ a: box(1, 1), b: box(5, 2), l: line({ shape: 'a', point: 3 }, { shape: 'b', point: 0 }) }));
  dropMaster(builtinMaster('el.junction')!, at, 'l');
  expect(store.primary).toMatchObject(place);
  expect(store.docPage.shapes.b).toMatchObject({ x: 5, y: 2 });
  // The wire goes along y 1 to the corner at x 5 and then down, so each point of both pieces must
  // have one of these two coordinates. One that has neither would be off the old path.
  expect([...route('l'), ...route(others('l')[0]!.id)].filter(([x, y]) => x !== 5 && y !== 1)).toEqual([]);
});

// The count is of line ends at the junction. Two crossing wires are both split and give four; a
// wire that merely ends on the other adds one to the two ends of the split one.
test.each([
  ['cross', line('c', 'd'), 4],
  ['branch off', line('c', [3.02, 3]), 3],
])('a junction that is dropped where wires %s joins them all', (_, other, count) => {
  open(drawing({ a: box(1, 3), b: box(5, 3), c: box(3.02, 1), d: box(3.02, 5), l: line('a', 'b'), other }));
  const before = store.doc;
  dropMaster(builtinMaster('el.junction')!, { x: 3.05, y: 3.04 }, 'l');
  const { id, x, y } = store.primary!;
  // Snaps to the point that the wires share, not to the nearest point of l alone, which would keep
  // the x of 3.05.
  expect([x, y]).toEqual([expect.closeTo(3.02), expect.closeTo(3)]);
  const ends = Object.values(store.docPage.shapes).flatMap(({ conn }) => [conn?.begin?.shape, conn?.end?.shape]);
  expect(ends.filter(end => end === id)).toHaveLength(count);
  store.undo();
  // Compared by identity: undo has to bring back the very document from before, in one step.
  expect(store.doc).toBe(before);
});

test('what is put into a wire of a group belongs to the group', () => {
  const shapes = { a: box(0.5, 0.375), b: box(4.5, 0.375), l: line('a', 'b') };
  open(drawing({ ...shapes, g: group(3, 1, 5, 0.75, Object.keys(shapes)) }));
  const before = store.doc;
  dropMaster(builtinMaster('el.fuse')!, { x: 3, y: 1 }, 'l');
  const { g } = store.docPage.shapes;
  // The three children become five with the fuse and the second piece. The selection holds the
  // group, since dropMaster selects the outermost shape when the new one has a parent.
  expect([store.docPage.root, g!.children!.length, [...store.sel]]).toEqual([['g'], 5, ['g']]);
  // The group keeps its rectangle, because the fuse fits between a and b and nothing inside has to
  // move.
  expect(shapeBounds(store.docPage, g!)).toEqual({ x: 0.5, y: 0.625, w: 5, h: 0.75 });
  store.undo();
  expect(store.doc).toBe(before);
});

test.each([
  ['stays while the last wire is long enough', 6],
  ['goes along with all that is on it', 3.5],
])('when a rung of a ladder diagram needs room its rail %s', (_, at) => {
  const dot = (x: number, y: number) => box(x, y, 0.1, 0.1, { master: 'el.junction' });
  const part = (x: number, y: number) => box(x, y, 0.5, 0.5);
  const parts = { a: part(1, 2), b: part(2.5, 2), c: part(1, 4), top: dot(at, 2), low: dot(at, 4) };
  // Rung wires enter the junctions at point 0 and have no arrow, like the ones that a ladder
  // diagram is made of.
  const wire = (from: string, to: string) => line(from, { shape: to, point: 0 }, { style: { line: { endArrow: 0 } } });
  const wires = { l: line('a', 'b'), m: wire('b', 'top'), n: wire('c', 'low') };
  open(drawing({ ...parts, ...wires, rail: line([at, 1], [at, 5]), name: box(at, 0.8, 0.4, 0.3, 'L2') }));
  dropMaster(builtinMaster('el.fuse')!, { x: 1.75, y: 2 }, 'l');
  const { b, rail, top, low, name } = store.docPage.shapes;
  expect(b!.x).toBeGreaterThan(2.6);
  // With the rail at 6 the wire after b can simply become shorter. At 3.5 it is only 0.75 long, so
  // the rail has to move to the right.
  expect(rail!.begin!.x > at).toBe(at < 4);
  // Whether the rail moved or not, both junctions and the name above it must still be in line with
  // it, including the junction on the rung that wasn't touched.
  expect([top!.x, low!.x, name!.x]).toEqual(Array(3).fill(expect.closeTo(rail!.begin!.x)));
});

test.each([
  [0.16, 0.19],
  [-0.3, 0.1],
  [1, 0.15],
])('a wire turns level with a junction close to its pin, not behind it: %d, %d', (x, y) => {
  // x and y are offsets from the pin at the middle of the part's lower side, (2, 2.375). No drop
  // is needed here, as drawing lays the route itself.
  const doc = drawing({
    part: box(2, 2),
    dot: box(2 + x, 2.375 + y, 0.12, 0.12, { master: 'el.junction' }),
    wire: line({ shape: 'part', point: 2 }, { shape: 'dot', point: 0 }),
  });
  expect(doc.pages[0]!.shapes.wire!.route).toHaveLength(3);
});

test('the lines of a valve stay at its ports when it is flipped or turned', () => {
  open(drawing({ a: box(1, 1), b: box(1, 7), c: box(7, 1), d: box(7, 7) }));
  // Dropped without a connector, so the valve is simply placed and nothing is split.
  dropMaster(builtinMaster('fluid.dcv42leverspring')!, { x: 4, y: 4 });
  const [id] = store.sel as [string];
  store.exec('Lines', (_, page) => {
    // Gives each of the valve's four ports a line of its own, l0 to l3, to a box in one of the
    // corners; the loop below finds the line of a port by that number.
    for (const [point, to] of ['b', 'd', 'a', 'c'].entries()) {
      page.shapes[`l${point}`] = line({ shape: id, point }, to)(`l${point}`, page);
      page.root.push(`l${point}`);
    }
  });
  // The stances add up: the valve is still flipped when it is turned, and both when it is flipped
  // the other way.
  for (const stance of [{ flipX: true }, { angle: 90 }, { flipY: true }]) {
    store.exec('Turn', (_, page) => void Object.assign(page.shapes[id]!, stance));
    const ports = connPoints(store.doc, store.docPage, store.docPage.shapes[id]!);
    for (const [point, { p }] of ports.entries()) {
      const { begin } = store.docPage.shapes[`l${point}`]!;
      expect([begin!.x, begin!.y]).toEqual([expect.closeTo(p.x), expect.closeTo(p.y)]);
    }
  }
});

test.each([
  ['an outline in a part drawing', 'partAssembly', 'none'],
  ['filled elsewhere', 'basic', undefined],
])('a square from a stencil is %s', (_, template, fill) => {
  // The drawings differ in nothing but the template, so the difference in fill has to come from
  // it. Undefined means that the square has no fill type of its own.
  open({ ...drawing({}), template });
  dropMaster(builtinMaster('basic.rectangle')!, { x: 2, y: 2 });
  expect(store.primary!.style?.fill?.type).toBe(fill);
});

test.each([
  ['that', 'sub'],
  ['a step in it', 'b'],
])('a step put into a sub-process makes it longer, and what comes behind %s moves on by as much', (_, from) => {
  const cont: Container = { kind: 'container', members: ['a', 'b', 'ab'], autoResize: 'expand' };
  const style = { char: { size: 9 } };
  const inside = { memberOf: 'sub', style, text: textOf('Pay') };
  open(
    drawing({
      sub: box(3, 2, 4, 2, { cont }),
      a: box(2, 2, 1, 0.75, inside),
      b: box(4, 2, 1, 0.75, inside),
      // Other programs write lines that are level by eye.
      ab: line({ shape: 'a', rel: { x: 1, y: 0.52 } }, 'b', { memberOf: 'sub' }),
      next: box(6, 2, 1, 0.75, { style, text: textOf('Ship') }),
      on: line(from, 'next'),
    }),
  );
  dropMaster(builtinMaster('bpmn.task')!, { x: 3, y: 2 }, 'ab');
  const { sub, b, next } = store.docPage.shapes;
  // The precision of 0 digits accepts any b within 0.5 of 5.25. The second value is the distance
  // from the right edge of the sub-process to next, which was 6 - 5 = 1 and has to remain so.
  expect([b!.x, next!.x - sub!.x - sub!.w / 2]).toEqual([expect.closeTo(5.25, 0), expect.closeTo(1)]);
  expect(shapeBounds(store.docPage, store.primary!).w).toBe(1);
  // The task takes the width and the letter size of the steps around it, 1 and 9.
  expect(store.primary!.style!.char!.size).toBe(9);
});

test.each<[string, (one: string, other: string) => ReturnType<typeof line>, string]>([
  ['to one shape', (one, other) => line({ shape: other, point: 3 }, { shape: one, point: 1 }), 'b>new c>new new>a'],
  ['from one shape', (one, other) => line({ shape: one, point: 3 }, { shape: other, point: 1 }), 'a>new new>b new>c'],
])('a step or valve on the way that two lines %s share is in the way of both', (_, join, joined) => {
  const isTo = joined.startsWith('b');
  // Puts a on the side where the two lines run together, so that the drop point between it and the
  // fork is on both.
  const [near, far] = isTo ? [7, 1] : [1, 7];
  for (const master of ['flow.process', 'pidv.gate']) {
    open(drawing({ a: box(near, 3), b: box(far, 2), c: box(far, 4), l: join('a', 'b'), m: join('a', 'c') }));
    dropMaster(builtinMaster(master)!, { x: isTo ? 5.5 : 2.5, y: 3 }, 'l');
    const [step] = store.sel;
    const lines = Object.values(store.docPage.shapes).flatMap(({ conn }) => (conn ? [[conn.begin, conn.end]] : []));
    // Writes each line as from>to with the new shape as 'new'. Three lines must be left: the
    // shared stretch becomes one, not two on top of each other.
    const ways = lines.map(ends => ends.map(end => (end!.shape === step ? 'new' : end!.shape)).join('>'));
    expect(ways.sort().join(' ')).toBe(joined);
    // Both come to one end of a valve, or go on from there.
    const shared = lines.flatMap(ends => (ends[isTo ? 1 : 0]!.shape === step ? [ends[isTo ? 1 : 0]!.point] : []));
    // A valve has fixed ends, so both lines must use the same one: 0 where they come in, 1 where
    // they go out. A process step leaves the point open.
    expect(shared).toEqual(Array(2).fill(master === 'pidv.gate' ? Number(!isTo) : undefined));
  }
});

test('a line that the lines of a new step drive away is back in its place once others have made room', () => {
  const doc = drawing({
    start: box(1.5, 0.9, 1, 0.45),
    stock: box(1.5, 6.7, 0.75, 0.9),
    enough: box(1.5, 8.15, 1, 0.75, { master: 'flow.decision', geom: { t: 'preset', p: 'diamond' } }),
    order: box(4.2, 8.15),
    price: box(6.9, 0.9),
    offer: box(6.9, 2.35),
    change: box(9.6, 3.8),
    check: line('stock', 'enough'),
    no: line('enough', 'order', { text: textOf('No') }),
    next: line('price', 'offer'),
    again: line('change', 'price'),
    yes: line('enough', 'price', { text: textOf('Yes') }),
  });
  const way = [
    [1.5, 8.525],
    [1.5, 8.725],
    [6.2, 8.725],
    [6.2, 0.9],
    [6.4, 0.9],
  ];
  // Replaces the route that drawing laid with this exact one, which climbs at x 6.2, close to the
  // left of price and offer, where the new step is about to be put.
  Object.assign(doc.pages[0]!.shapes.yes!, makeRoute(way.map(([x, y]) => ({ x: x!, y: y! }))));
  open(doc);
  dropMaster(builtinMaster('flow.preparation')!, { x: 6.9, y: 1.625 }, 'next');
  // Every corner has to be as before, so a detour taken while the shapes were still moving must
  // not remain.
  expect(route('yes')).toEqual(way);
});
