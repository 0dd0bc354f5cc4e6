/*
 * Checks where connectors run and end when several of them compete for the same room. Most tests
 * lay out boxes so that the plainest ways would coincide, then measure the routes or ends that
 * `drawing` gives; others go on to change the page with `edit` or add lines one by one through a
 * store, to see who makes way and who stays. Boxes are given by their centre and are 1 by 0.75
 * unless a size is named, and y grows downwards. Bounds such as 0.09 sit just below 0.1, the
 * distance at which lines settle beside each other.
 */
import { expect, test } from 'vitest';
import { pointDistance } from '../../geometry/rect.ts';
import { textOf } from '../../model/rich-text.ts';
import { moveShapes } from '../../pages/move.ts';
import { pairLines, pipes } from '../../registries/pair-lines.ts';
import { EditorStore } from '../../store/store.ts';
import { box, drawing, group, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page, Point, Shape } from '../../types/index.ts';

/** The height at which a connector crosses from one column to another. */
const levelOf = (page: Page, id: string) => page.shapes[id]!.route![1]!.y;

// Both lines go down from 1.3 to 2.7 and would cross over halfway, at 2. Their level stretches,
// from x 1 to 5 and from 3 to 7, would then lie on each other between 3 and 5.
test('connectors without a shape in common run side by side, and whoever moves makes way', () => {
  const doc = drawing({
    a: box(1, 1, 1, 0.6),
    b: box(3, 1, 1, 0.6),
    c: box(5, 3, 1, 0.6),
    d: box(7, 3, 1, 0.6),
    // They fill the rows, so that all lines cross between these.
    above: box(6, 1, 4, 0.6),
    below: box(2, 3, 4, 0.6),
    ac: line({ shape: 'a', point: 2 }, { shape: 'c', point: 0 }),
    bd: line({ shape: 'b', point: 2 }, { shape: 'd', point: 0 }),
  });
  const page = doc.pages[0]!;
  expect(Math.abs(levelOf(page, 'ac') - levelOf(page, 'bd'))).toBeGreaterThan(0.09);
  const moved = edit(doc, (_, page) => moveShapes(page, ['c'], 0.2, 0));
  // `toBe` compares identity: the line that nobody touched has to remain the very same object.
  // Rewriting it with equal values would fail too.
  expect(moved.shapes.bd).toBe(page.shapes.bd);
  expect(Math.abs(levelOf(moved, 'ac') - levelOf(moved, 'bd'))).toBeGreaterThan(0.09);
});

// Both lines begin at the same point of `top`, which makes them branches that may share their way
// up to where they part. Treating them as strangers would push their levels apart.
test('the branches of a tree turn on one level, whatever stands beside them', () => {
  const doc = drawing({
    top: box(4, 1, 1, 0.6),
    left: box(1.5, 3, 1, 0.6),
    right: box(6.5, 3, 1, 0.6),
    beside: box(7, 4, 1, 0.6),
    a: line({ shape: 'top', point: 2 }, { shape: 'left', point: 0 }),
    b: line({ shape: 'top', point: 2 }, { shape: 'right', point: 0 }),
  });
  expect(levelOf(doc.pages[0]!, 'a')).toBeCloseTo(levelOf(doc.pages[0]!, 'b'), 6);
});

// The four neighbours occupy one side of `own` each, so that the loop finds no side free for
// itself.
test('where all sides of a shape are taken, a loop begins and ends beside the other connectors', () => {
  const shapes = { own: box(4, 3, 1.6, 0.9), n: box(4, 1), e: box(7, 3), s: box(4, 5), w: box(1, 3) };
  const lines = { in: line('n', 'own'), out: line('own', 's'), back: line('e', 'own'), on: line('own', 'w') };
  const { loop, ...others } = drawing({ ...shapes, ...lines, loop: line('own', 'own') }).pages[0]!.shapes;
  // Two of the lines arrive at `own` and two leave it, hence the mix of `end` and `begin`. Each
  // end of the loop is measured against all four.
  const ends = [others.in!.end!, others.out!.begin!, others.back!.end!, others.on!.begin!];
  const gaps = [loop!.begin!, loop!.end!].flatMap(p => ends.map(q => pointDistance(p, q)));
  expect(Math.min(...gaps)).toBeGreaterThan(0.09);
});

// The box `x` closes the direct way between the upper shapes. As `c` and `d` are both centred at y
// 3, lines that arrive in the middle of their facing sides would end on one level.
test('connectors that cross arrive on lines of their own', () => {
  const shapes = {
    a: box(1, 1, 1, 0.6),
    b: box(5, 1, 1, 0.6),
    c: box(1, 3, 1, 0.6),
    d: box(5, 3, 1, 0.6),
    x: box(3, 1),
  };
  const { ad, bc } = drawing({ ...shapes, ad: line('a', 'd'), bc: line('b', 'c') }).pages[0]!.shapes;
  // Both would otherwise run between the lower shapes, where they read as one line with two arrows.
  expect(Math.abs(ad!.end!.y - bc!.end!.y)).toBeGreaterThan(0.09);
});

test('lines that turn never do so on one point, where they would read as lines that cross', () => {
  // The plain way of `a` goes down from `top` and turns at (3, 3) to the right. That of `b` comes
  // from the left and turns down at (3, 3) as well, so that the two corners would look like a
  // crossing.
  const { shapes } = drawing({
    top: box(3, 1),
    left: box(1, 3),
    right: box(5, 3),
    bottom: box(3, 5),
    a: line({ shape: 'top', point: 2 }, { shape: 'right', point: 1 }),
    b: line('left', 'bottom'),
  }).pages[0]!;
  // Only the corners count here, so the first and last points are dropped. Two corners within 0.05
  // of each other are taken for one.
  const [a, b] = [shapes.a!.route!, shapes.b!.route!].map(route => route.slice(1, -1));
  expect(a!.filter(p => b!.some(q => Math.hypot(p.x - q.x, p.y - q.y) < 0.05))).toEqual([]);
});

test.each([
  ['or each would seem to lead to the other place', 2.5],
  ['and do not cross', 2.2],
])('lines to different places of a shape turn apart from each other, %s', (_, y) => {
  // The lines arrive at the table at y 2.5 and 3. With `b` at 2.5, `toSecond` sets out on the
  // level on which `toFirst` arrives, and would run on it if it turned further right. With `b` at
  // 2.2, turning further right would make the two cross twice, and turning further left not at
  // all.
  const { shapes } = drawing({
    a: box(2, 1, 1, 1),
    b: box(2, y, 1, 1),
    table: box(6, 3, 1, 2),
    toFirst: line({ shape: 'a', point: 3 }, { shape: 'table', rel: { x: 0, y: 0.25 } }),
    toSecond: line({ shape: 'b', point: 3 }, { shape: 'table', rel: { x: 0, y: 0.5 } }),
  }).pages[0]!;
  expect(shapes.toSecond!.route![1]!.x).toBeLessThan(shapes.toFirst!.route![1]!.x - 0.09);
});

test('labelled branches leave a decision on different sides, others together', () => {
  // The two targets lie 0.75 to either side of the decision, so neither branch has a better claim
  // to a side. Only the texts can make the difference.
  const branches = (yes: string, no: string) => {
    const { shapes } = drawing({
      decision: box(4, 2, 1.4, 1),
      left: box(3.25, 3.5),
      right: box(4.75, 3.5),
      yes: line('decision', 'left', { text: textOf(yes) }),
      no: line('decision', 'right', { text: textOf(no) }),
    }).pages[0]!;
    return [shapes.yes!.begin, shapes.no!.begin];
  };
  // Without texts both branches may begin at one point. With them that would put one label over
  // the other, which `Readings` counts as a fault of the first leg.
  const [alone, together] = branches('', '');
  expect(together).toEqual(alone);
  const [yes, no] = branches('Yes', 'No');
  expect(no).not.toEqual(yes);
});

test('between the columns of a grid no line lies on a stranger or seems to go on as one', () => {
  const { shapes } = drawing({
    a: box(1, 1),
    b: box(4, 1),
    c: box(1, 4),
    d: box(4, 4),
    ad: line('a', 'd'),
    cb: line('c', 'b'),
  }).pages[0]!;
  const legs = (id: string) => shapes[id]!.route!.slice(1).map((q, i) => [shapes[id]!.route![i]!, q] as const);
  // Picks the x of the upright legs, first for `ad` and then for `cb`.
  const [x0, x1] = [0, 1].map(i =>
    legs(i ? 'cb' : 'ad')
      .filter(([p, q]) => p.x === q.x)
      .map(([p]) => p.x),
  );
  // The heights of the legs are left out on purpose: two upright legs at one x read as a single
  // line even if one starts only where the other stops.
  for (const x of x0!) for (const other of x1!) expect(Math.abs(x - other)).toBeGreaterThan(0.08);
});

test('lines from opposite sides arrive beside each other, evenly about the middle, and alone in the middle again', () => {
  const doc = drawing({
    left: box(1, 1),
    right: box(5, 1),
    below: box(3, 3),
    a: line('left', { shape: 'below' }),
    b: line('right', { shape: 'below' }),
    // Both would otherwise take the sides that face them.
    walls: box(1.6, 3, 1, 2),
    wall: box(4.4, 3, 1, 2),
  });
  // The ends lie 0.1 to either side of the middle, x 3, on the top edge at 3 - 0.375 = 2.625. The
  // line from the left gets the left place, so the two don't cross.
  const ends = (page: Page) => ['a', 'b'].map(id => page.shapes[id]!.end!);
  expect(ends(doc.pages[0]!)).toEqual([
    { x: 2.9, y: 2.625 },
    { x: 3.1, y: 2.625 },
  ]);
  const alone = edit(doc, (_, page) => {
    // Only `b` is glued elsewhere. The edit has to see that `a` lost its companion at `below` and
    // bring its end back to x 3.
    page.shapes.b!.conn!.end = { shape: 'wall' };
  });
  expect(ends(alone)[0]).toEqual({ x: 3, y: 2.625 });
});

test.each([
  ['of one kind share their last stretch', 'flow', 0],
  ['of two kinds arrive beside each other', 'message', 0.1],
])('lines %s', (_, master, gap) => {
  // The walls end at 1.6 and begin at 2.4, while `to` spans 1.625 to 2.375. That leaves 0.025
  // above and below it, too little for a line, so both arrive from the side.
  const walls = { above: box(5, 1.1, 1, 1), below: box(5, 2.9, 1, 1) };
  const doc = drawing({
    ...{ a: box(1, 2), b: box(1, 5), to: box(5, 2), ...walls },
    flow: line('a', 'to', { master: 'flow' }),
    other: line('b', 'to', { master }),
  });
  const [flow, other] = ['flow', 'other'].map(id => doc.pages[0]!.shapes[id]!.end!);
  expect(pointDistance(flow!, other!)).toBeCloseTo(gap);
});

test('a line that arrives beside one of another kind needs no step for it', () => {
  const size = [1.7, 0.75] as const;
  const { dotted } = drawing({
    ...{
      lead: box(2.2, 3, ...size),
      other: box(5.5, 3, ...size),
      own: box(3, 4.6, ...size),
      next: box(4.6, 4.6, ...size),
    },
    ...{ a: line('lead', 'own'), b: line('other', 'next'), dotted: line('other', 'own', { master: 'dotted' }) },
  }).pages[0]!.shapes;
  // One corner is all it takes: from the left edge of `other`, 5.5 - 0.85 = 4.65, level to x 3.5,
  // then down to the top of `own` at 4.6 - 0.375 = 4.225. The end lies 0.5 off the middle of
  // `own`, which leaves room for `a`.
  expect(dotted!.route).toEqual([4.65, 3.5, 3.5].map((x, i) => ({ x: expect.closeTo(x), y: i < 2 ? 3 : 4.225 })));
});

test('a line of another kind takes a plain way to a shape that begins close beside it', () => {
  // Straight down from the middle of `top`, at x 4.36, a line passes 0.18 to the left of `next`,
  // which begins at 4.54. Three points mean that it turns once into the side of `under` and
  // doesn't shy away from `next`.
  const shapes = { top: box(4.36, 2.9, 1.3, 0.6), next: box(5.09, 4.55, 1.1, 0.5), under: box(5.19, 5.5, 1.3, 0.5) };
  const lines = { a: line('top', 'next'), double: line('top', 'under', { master: 'double' }) };
  expect(drawing({ ...shapes, ...lines }).pages[0]!.shapes.double!.route).toHaveLength(3);
});

test('no line lies on the edge of a container', () => {
  // The frame spans y 1 to 5, and the middle of `to` is at 5 too. A line that went down and then
  // straight across to it would run along the lower edge of the frame.
  const { route } = drawing({
    frame: box(6, 3, 4, 4, { cont: { kind: 'container', members: ['from'] } }),
    from: box(6, 4, 1, 0.75, { memberOf: 'frame' }),
    to: box(2, 5),
    out: line({ shape: 'from', point: 2 }, 'to'),
  }).pages[0]!.shapes.out!;
  expect(route!.map(({ y }) => Math.abs(y - 5) < 0.05)).not.toContain(true);
});

test('no line lies under the name of a container, where that is divided from its members', () => {
  // The frame begins at y 1 and its members at 1.5. The line leaves and arrives at their tops, so
  // it has to pass through this narrow strip or above it, but not at 1.3.
  const shapes = drawing({
    frame: box(6, 3, 6, 4, { cont: { kind: 'container', members: ['from', 'to'] } }),
    from: box(4.5, 1.875, 1, 0.75, { memberOf: 'frame' }),
    to: box(7.5, 1.875, 1, 0.75, { memberOf: 'frame' }),
    back: line({ shape: 'from', point: 0 }, { shape: 'to', point: 0 }),
  }).pages[0]!.shapes;
  expect(shapes.back!.route!.map(({ y }) => Math.abs(y - 1.3) < 0.05)).not.toContain(true);
});

test('a line that has to leave its shape elsewhere still arrives beside the others', () => {
  // At first `c` can send its line out of the middle of its right side. The new line from `d`
  // arrives just there, at 6.8, and `ct` has to give way without losing its place at 4.1 in the
  // row at `to`.
  const size = [1.8, 1.2] as const;
  const shapes = {
    to: box(5.5, 4, ...size),
    a: box(1.5, 1.3, ...size),
    b: box(1.5, 4, ...size),
    c: box(1.5, 6.8, ...size),
  };
  const doc = drawing({
    ...shapes,
    d: box(4, 6.8, ...size),
    at: line('a', 'to'),
    bt: line('b', 'to'),
    ct: line('c', 'to'),
  });
  const page = edit(doc, (_, page) => {
    // `line` gives a function that makes the shape once it knows its id and page. The id has to go
    // into `root` as well.
    page.shapes.dc = line('d', 'c')('dc', page);
    page.root.push('dc');
  });
  const levels = ['at', 'bt', 'ct', 'dc'].map(id => page.shapes[id]!.end!.y);
  // The new one has the place to itself then.
  expect(levels.map(y => Number(y.toFixed(2)))).toEqual([3.9, 4, 4.1, 6.8]);
});

test('no line steps aside by so little that it looks like a slip', () => {
  // Neighbours in the two columns differ by about 0.42 in height, and `bc` and `cb` join the same
  // pair in opposite directions. Small shifts to keep these apart could easily leave tiny steps.
  const { shapes } = drawing({
    a: box(3, 3),
    b: box(4.625, 3.417),
    c: box(3, 4.25),
    d: box(4.625, 4.667),
    ab: line('a', 'b'),
    bc: line('b', 'c'),
    cb: line('c', 'b'),
    cd: line('c', 'd'),
  }).pages[0]!;
  // Legs run level or upright, so one of the two differences is zero and the sum is the length.
  // Boxes have no route and add nothing.
  const legs = Object.values(shapes).flatMap(({ route = [] }) =>
    route.slice(1).map((p, i) => Math.abs(p.x - route[i]!.x) + Math.abs(p.y - route[i]!.y)),
  );
  expect(Math.min(...legs)).toBeGreaterThan(0.16);
});

test('lines from above and below arrive beside each other at the corner of a decision too', () => {
  const { shapes } = drawing({
    up: box(1, 2.4),
    down: box(1, 3.6),
    decision: box(3, 3, 1, 0.75, { geom: { t: 'preset', p: 'diamond' } }),
    a: line('up', 'decision'),
    b: line('down', 'decision'),
  }).pages[0]!;
  // The left corner of the diamond is at y 3. The ends lie 0.1 above and below it, and the line
  // from above takes the upper one.
  expect(['a', 'b'].map(id => shapes[id]!.end!.y)).toEqual([2.9, 3.1]);
});

test('a line that made way for a detour takes its place again when nothing is in the way any more', () => {
  const steps = { a: box(4, 1), b: box(4, 2.5), c: box(4, 4) };
  const lines = { ab: line('a', 'b'), bc: line('b', 'c'), back: line('c', 'b') };
  // `other` fills the gap between `a` and `b` from 1.375 to 2.125, so that `ab` can't go straight
  // down and needs a detour to `b`.
  const doc = drawing({ ...steps, other: box(4.25, 1.75), ...lines });
  const level = (page: Page) => page.shapes.back!.end!.y;
  expect(level(doc.pages[0]!)).toBeCloseTo(2.6);
  // With `other` gone, `ab` no longer needs the side of `b`, and `back` returns from 2.6 to the
  // middle at 2.5. A place given up for another line must not stick.
  expect(level(edit(doc, (_, page) => moveShapes(page, ['other'], 4, 0)))).toBeCloseTo(2.5);
});

test.each([false, true])('the wires between two chips run side by side and don’t cross, in a group: %s', isGrouped => {
  // Seven pins at eighths of a height of 2.4 lie 0.3 apart. The first wire goes from 1.1 to 3.1,
  // the next from 1.4 to 3.4, and so on.
  const pins = [1, 2, 3, 4, 5, 6, 7].map(pin => pin / 8);
  const wires = pins.map((y, i) => {
    const ends = [1, 0].map((x, k) => ({ shape: k ? 'v' : 'u', rel: { x, y } }));
    return [`w${i}`, line(ends[0]!, ends[1]!)] as const;
  });
  const shapes = { u: box(2, 2, 1, 2.4), v: box(6, 4, 1, 2.4), ...Object.fromEntries(wires) };
  const all = isGrouped ? { ...shapes, g: group(4, 3, 5, 4.4, Object.keys(shapes)) } : shapes;
  const page = drawing(all).pages[0]!;
  const turns = wires.map(([id]) => page.shapes[id]!.route![1]!.x);
  // Each wire has to turn further left than the one above it. If an upper wire turned first, its
  // upright leg would cut through the level start of the next one. As `turns.slice(1)` is shifted
  // by one, `turns[i]` is the wire before `x`.
  for (const [i, x] of turns.slice(1).entries()) expect(turns[i]! - x).toBeGreaterThan(0.09);
});

/**
 * Places on the right and left edges, with `y` as a fraction of the height.
 */
const right = (shape: string, y = 0.5) => ({ shape, rel: { x: 1, y } });
const left = (shape: string, y = 0.5) => ({ shape, rel: { x: 0, y } });

// In the first case `p` goes from y 1.8 to 2 and `q` from 2 to 1.8, so each sets out on the level
// on which the other arrives. In the second, `between` blocks the upper row and the wires run to
// opposite corners.
test.each<Parameters<typeof drawing>[0]>([
  {
    u: box(2, 2, 1, 2),
    v: box(6, 2, 1, 2),
    p: line(right('u', 0.4), left('v', 0.5)),
    q: line(right('u', 0.5), left('v', 0.4)),
  },
  {
    u: box(2, 1),
    between: box(5, 1, 2),
    v: box(8, 1),
    s: box(2, 4),
    t: box(8, 4),
    p: line(right('u'), left('t')),
    q: line(left('v'), right('s')),
  },
])('of two wires that change places on their way, one crosses the other and runs nowhere on it', shapes => {
  const { p, q } = drawing(shapes).pages[0]!.shapes;
  const legs = ({ route = [] }: Shape) =>
    route.slice(1).map((to, i) => {
      // A leg that keeps its y is level, so it lies across at a y and stretches along x; an
      // upright one is the reverse. Sorting the ends makes its direction irrelevant.
      const [across, along] = to.y === route[i]!.y ? (['y', 'x'] as const) : (['x', 'y'] as const);
      return { across, at: to[across], ends: [route[i]![along], to[along]].sort((a, b) => a - b) };
    });
  // Two legs count as lying on each other if they run the same way, less than 0.05 apart, and
  // overlap by more than 0.01. Legs that merely touch end to end pass.
  const shared = legs(p!).flatMap(a =>
    legs(q!).filter(
      b =>
        a.across === b.across &&
        Math.abs(a.at - b.at) < 0.05 &&
        a.ends[0]! < b.ends[1]! - 0.01 &&
        b.ends[0]! < a.ends[1]! - 0.01,
    ),
  );
  expect(shared).toEqual([]);
});

test('wires that are led over the top of a chip run beside each other and don’t cross', () => {
  const wire = (from: number, to: number) =>
    line({ shape: 'u', rel: { x: 0, y: from } }, { shape: 'v', rel: { x: 1, y: to } });
  // The wires leave `u` on its left and reach `v` on its right, so they have to go round both
  // chips. `q` begins at 2.84, below `p` at 2.52, and also ends lower, which makes it the outer
  // one.
  const chips = { u: box(3, 3, 1, 1.6), v: box(6, 2, 1, 1.6) };
  const { p, q } = drawing({ ...chips, p: wire(0.2, 0.25), q: wire(0.4, 0.5) }).pages[0]!.shapes;
  const [inner, outer] = [p!, q!].map(({ x, y, w }) => ({ x, y, right: x + w }));
  // The outer wire has to enclose the inner one on all three sides that they go round. If they
  // swapped places on just one of these, they would cross.
  expect(outer!.x).toBeLessThan(inner!.x - 0.09);
  expect(outer!.y).toBeLessThan(inner!.y - 0.09);
  expect(outer!.right).toBeGreaterThan(inner!.right + 0.09);
});

test('a connector to a shape that lies nowhere is routed all the same', () => {
  const { ab } = drawing({ a: box(1, 1), b: box(1e12, 3), c: box(5, 5), ab: line('a', 'b'), ac: line('a', 'c') })
    .pages[0]!.shapes;
  // The only demand is that a way comes out at all, with a begin and an end, however far away the
  // target lies.
  expect(ab!.route!.length).toBeGreaterThan(1);
});

test('a connector from a member of a group goes round the other members, but not round what lies behind its own', () => {
  // Members are placed from the corner of their group, which is at (1.25, 2.5) on the page. So `a`
  // is centred at (1.75, 3) and `c` at (3.25, 3), and `back` fills the whole group behind them.
  const members = { back: box(1.25, 0.5, 2.5, 1), a: box(0.5, 0.5), c: box(2, 0.5) };
  const all = { ...members, g: group(2.5, 3, 2.5, 1, Object.keys(members)), b: box(6, 3) };
  const route = (from: string) => drawing({ ...all, ab: line(from, 'b') }).pages[0]!.shapes.ab!.route!;
  // `c` stands between `a` and `b` and is 0.75 high, so the line has to leave the level of 3 by
  // more than half of that.
  expect(Math.abs(route('a')[1]!.y - 3)).toBeGreaterThan(0.375);
  expect(route('c')).toEqual([
    { x: 3.75, y: 3 },
    { x: 5.5, y: 3 },
  ]);
});

test('a connector that turns beside the line between two phases still begins in the middle of its shape', () => {
  // The phase ends at x 2 + 0.94 = 2.94. Halfway between `a`, which ends at 2.5, and `b`, which
  // begins at 3.36, is 2.93, so a line that turned in the middle would all but lie on that edge.
  const { ab } = drawing({
    phase: box(2, 4, 1.88, 8, { sol: { cff: 'phase' } }),
    a: box(2, 1.72),
    below: box(2, 3.22),
    b: box(3.86, 3.22),
    on: line('below', 'b'),
    ab: line('a', { shape: 'b', point: 1 }),
  }).pages[0]!.shapes;
  expect(Math.abs(ab!.route![1]!.x - 2.94)).toBeGreaterThan(0.09);
  // Moving the turn must not shift the begin, which stays in the middle of the right side of `a`.
  expect(ab!.begin).toEqual({ x: 2.5, y: 1.72 });
});

test('two lines from above and below to one shape don’t read as one between the shapes that they come from', () => {
  const { up, down } = drawing({
    first: box(11.2, 1.7),
    second: box(11.2, 3.2),
    between: box(8.4, 3.2),
    end: box(5.6, 3.2),
    up: line('first', 'end'),
    down: line('second', 'end'),
  }).pages[0]!.shapes;
  // Compares the first corner of each line. If these met, the legs behind them would look like one
  // line from `first` to `second`.
  expect(pointDistance(up!.route![1]!, down!.route![1]!)).toBeGreaterThan(0.09);
});

test('lines that join pairs leave one shape each by itself, with room for the texts at their ends', () => {
  // The registry is shared by the whole module, so this kind of line stays registered for the
  // tests that follow.
  pairLines.add('pair');
  const shapes = { from: box(1, 1, 1.8, 1.2), a: box(5, 1, 1.8, 1.2), b: box(5, 4, 1.8, 1.2), c: box(5, 7, 1.8, 1.2) };
  const between = (id: string, ends?: object) => line('from', id, { master: 'pair', sol: ends && { ends } });
  const startsOf = (ends?: object) => {
    const page = drawing({ ...shapes, toA: between('a', ends), toB: between('b', ends), toC: between('c', ends) })
      .pages[0]!;
    return ['toA', 'toB', 'toC'].map(id => page.shapes[id]!.route![0]!);
  };
  // The smallest of the three distances decides, whatever order the lines leave in.
  const least = ([p, q, r]: Point[]) => Math.min(pointDistance(p!, q!), pointDistance(q!, r!), pointDistance(p!, r!));
  expect(least(startsOf())).toBeGreaterThan(0.09);
  expect(least(startsOf({ b: '1', e: '0..*' }))).toBeGreaterThan(0.15);
});

test('what flows in two pipes to one shape doesn’t seem to mix, unless they are joined at one of its nozzles', () => {
  // Lines of one kind may usually share their last stretch, as those of kind `other` do below with
  // a distance of 0. Registering the kind takes this from them, unless both are glued to the same
  // point.
  pipes.add('pipe');
  const waysTo = (end: string | { shape: string; point: number }, master: string) => {
    const { one, other } = drawing({
      first: box(2, 2, 0.5, 0.5),
      second: box(3.5, 2, 0.5, 0.5),
      end: box(5, 4, 1.6, 0.5),
      one: line('first', end, { master }),
      other: line('second', end, { master }),
    }).pages[0]!.shapes;
    return pointDistance(one!.end!, other!.end!);
  };
  expect(waysTo('end', 'other')).toBe(0);
  expect(waysTo('end', 'pipe')).toBeGreaterThan(0.09);
  expect(waysTo({ shape: 'end', point: 3 }, 'pipe')).toBe(0);
});

test('a line doesn’t turn away from one that branches off at its corner', () => {
  const doc = drawing({
    from: box(1, 1, 1, 0.6),
    to: box(4, 4, 1, 0.6),
    meter: box(6, 1, 0.5, 0.5),
    pipe: line({ shape: 'from', point: 3 }, { shape: 'to', point: 0 }),
    tap: line({ shape: 'meter', point: 2 }, [4, 2]),
  });
  // The move brings the begin of `pipe` to y 2, so that its natural corner falls on (4, 2),
  // exactly where the free end of `tap` lies. That end belongs to a branch and is no reason for an
  // extra bend.
  const moved = edit(doc, (_, page) => moveShapes(page, ['from'], 0, 1));
  expect(moved.shapes.pipe!.route).toHaveLength(3);
  expect(moved.shapes.pipe!.route![1]).toEqual({ x: expect.closeTo(4), y: expect.closeTo(2) });
});

test('lines that make way for each other leave room for their arrowheads', () => {
  // Three boxes above and three below, in columns at 1.5, 4 and 6.5. Each upper one gets joined to
  // the two that aren't right below it, so all six lines need a level stretch in the same gap.
  const shapes = [...'abcxyz'].map((id, i) => [id, box(1.5 + (i % 3) * 2.5, i < 3 ? 1.5 : 4.5)]);
  const store = new EditorStore();
  store.setDoc(drawing(Object.fromEntries(shapes)));
  for (const [from, to] of ['ay', 'az', 'bx', 'bz', 'cx', 'cy']) {
    store.exec('Connect', (_, page) => {
      const id = `${from}${to}`;
      page.shapes[id] = line(from!, to!, { style: { line: { endArrow: 4 } } })(id, page);
      page.root.push(id);
    });
  }
  for (const { conn, route } of Object.values(store.docPage.shapes)) {
    // The last two points bound the leg that carries the arrowhead. Shapes without a route leave
    // both undefined, which the check for `conn` keeps out.
    const [turn, end] = route?.slice(-2) ?? [];
    if (conn) expect(pointDistance(turn!, end!)).toBeGreaterThan(0.17);
  }
});

test('lines of two pairs never lie on one line with a small gap between them', () => {
  const rows = Array.from({ length: 20 }, (_, i) => i);
  const unit = (i: number) => box(i < 10 ? 2.5 : 6.5, 2 + (i % 10) * 0.45, 1.9, 0.35);
  const plain = { style: { line: { endArrow: 0 } } };
  // `b` runs between rows 8 and 6, at 5.6 and 4.7, and `d` between rows 6 and 4, at 4.7 and 3.8.
  // Their upright legs would follow each other at 4.7, and on one x they would read as a single
  // cable.
  const cables = { a: [6, 7], b: [8, 16], c: [4, 8], d: [6, 14] } as const;
  const store = new EditorStore();
  store.setDoc(drawing(Object.fromEntries(rows.map(i => [`u${i}`, unit(i)]))));
  // The cables are added one at a time, so each has to find its way among those that already run.
  for (const [id, [from, to]] of Object.entries(cables)) {
    store.exec('Connect', (_, page) => {
      page.shapes[id] = line(`u${from}`, `u${to}`, plain)(id, page);
      page.root.push(id);
    });
  }
  const [low, high] = ['b', 'd'].map(id => store.docPage.shapes[id]!.route![1]!.x);
  expect(Math.abs(low! - high!)).toBeGreaterThan(0.09);
});
