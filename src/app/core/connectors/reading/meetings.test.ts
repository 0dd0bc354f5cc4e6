/*
 * Draws small diagrams, has their connectors routed and checks at which sides these leave and
 * enter shapes and how often they bend. Boxes are given by centre and size, and many expectations
 * are short strings such as 'left top 1', read off the finished route. Some tests look at a
 * drawing as it is first routed, others at what an edit does to routes that exist. Many of the
 * latter go through one shared store: setDoc replaces its document, then exec makes a change at
 * once, or a series of previews and a commitPreview plays a drag. Since the store outlives a test,
 * those that use it begin by setting a document of their own.
 */
import { expect, test } from 'vitest';
import { pointDistance } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { textOf } from '../../model/rich-text.ts';
import { deleteShapes } from '../../pages/delete.ts';
import { moveShapes } from '../../pages/move.ts';
import { store } from '../../store/store.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Conn, Doc, Shape } from '../../types/index.ts';

/** The sides at which a connector begins and ends, and its number of bends. */
function way(doc: Doc, id: string): string {
  // Only the first page is read. The connector needs a route and a shape at both ends; where one
  // of these is absent, the assertions let it pass the type check and the test throws here.
  const { shapes } = doc.pages[0]!;
  const { route, conn } = shapes[id]!;
  // The index also picks the point of the route: at(-0) is the first one, for the begin, and
  // at(-1) the last one, for the end.
  const sides = [conn!.begin!, conn!.end!].map((end, i) => {
    const { x, y, w, h } = shapeBounds(doc.pages[0]!, shapes[end.shape]!);
    const p = route!.at(-i)!;
    const near = (a: number, b: number) => Math.abs(a - b) < 1e-6;
    // One coordinate decides, and top and bottom are tried first, so a point on a corner counts as
    // one of these. With bounds from y 0.7 to 1.3, a point at y 1.3 is at the bottom whatever its
    // x. A point inside the bounds, as on a slanted side, gives '?'.
    return near(p.y, y)
      ? 'top'
      : near(p.y, y + h)
        ? 'bottom'
        : near(p.x, x)
          ? 'left'
          : near(p.x, x + w)
            ? 'right'
            : '?';
  });
  // Bends are the points between the two ends: a straight route has two points and so 0 bends, one
  // round a single corner has three and so 1.
  return [...sides, route!.length - 2].join(' ');
}

const ways = (doc: Doc, ...ids: string[]) => ids.map(id => way(doc, id));

test('the branches of a tree look alike, downwards and to the right', () => {
  const names = ['a', 'b', 'c', 'd'];
  // A line is a function that makes the connector once it is given an id and a page, so the same
  // ones can serve several drawings and be added to a page later.
  const lines = Object.fromEntries(names.map(name => [`to-${name}`, line('top', name)]));
  const place = { a: -3.6, b: -1.2, c: 1.2, d: 3.6 };
  const entries = Object.entries(place);
  // The offsets count from the centre of the parent: below a parent at x 5 the children stand at x
  // 1.4, 3.8, 6.2 and 8.6.
  const down = Object.fromEntries(entries.map(([name, by]) => [name, box(5 + by, 3, 1, 0.6)]));
  const tree = drawing({ top: box(5, 1, 1, 0.6), ...down, ...lines });
  expect(ways(tree, 'to-a', 'to-b', 'to-c', 'to-d')).toEqual([
    'left top 1',
    'left top 1',
    'right top 1',
    'right top 1',
  ]);
  // The same offsets now run along y, so the expected sides turn with them: top and bottom take
  // the place of left and right.
  const right = Object.fromEntries(entries.map(([name, by]) => [name, box(4, 5 + by, 1, 0.6)]));
  const lying = drawing({ top: box(1, 5, 1, 0.6), ...right, ...lines });
  expect(ways(lying, 'to-a', 'to-b', 'to-c', 'to-d')).toEqual([
    'top left 1',
    'top left 1',
    'bottom left 1',
    'bottom left 1',
  ]);
  // Two that stand wide apart are not entered from between them either, whichever line is drawn first.
  const wide = { top: box(5, 1, 1, 0.6), a: box(1, 2.5, 1, 0.6), b: box(9, 2.5, 1, 0.6) };
  // Alone, the first line has no sibling to spread from. Once the second is there, the children
  // lie 4 to the left and 4 to the right of the parent, on a level that doesn't overlap it.
  // Meetings then finds a spread along x, and a line that enters its child horizontally has to be
  // routed again.
  store.setDoc(drawing({ ...wide, 'to-a': lines['to-a']! }));
  store.exec('Connect', (_, page) => {
    page.shapes['to-b'] = lines['to-b']!('to-b', page);
    page.root.push('to-b');
  });
  expect(ways(store.doc, 'to-a', 'to-b')).toEqual(['left top 1', 'right top 1']);
});

test('beside a way that leads straight on, a branch leaves by a side of its own, whichever was drawn first', () => {
  const shapes = { ok: box(3, 2, 1.2, 0.8), below: box(3, 4, 1, 0.6), aside: box(5.5, 3.5, 1, 0.6) };
  const [on, off] = [line('ok', 'below'), line('ok', 'aside')];
  // The order of the keys is the order of drawing, so both orders are tried and must give the same
  // sides.
  for (const lines of [
    { on, off },
    { off, on },
  ])
    expect(ways(drawing({ ...shapes, ...lines }), 'on', 'off')).toEqual(['bottom top 0', 'right top 1']);
  // Without the straight line the bottom is free and the branch takes it. The straight one then
  // needs that place, so the older branch has to move to the right side.
  store.setDoc(drawing({ ...shapes, off }));
  expect(way(store.doc, 'off')).toBe('bottom left 1');
  store.exec('Connect', (_, page) => {
    page.shapes.on = on('on', page);
    page.root.push('on');
  });
  expect(way(store.doc, 'off')).toBe('right top 1');
});

test('shapes a little out of line are joined straight; ends held at their points keep them', () => {
  // The pairs are 0.1 out of line. A free end may slide along its side, so the first line runs at
  // x 1 into a box whose centre is at x 1.1.
  const doc = drawing({
    a: box(1, 1),
    b: box(1.1, 3),
    round: box(1, 5, 1, 0.75, { geom: { t: 'preset', p: 'ellipse' } }),
    free: line('a', 'b'),
    curve: line('b', 'round'),
    c: box(4, 1),
    d: box(4.1, 3),
    held: line({ shape: 'c', point: 2 }, { shape: 'd', point: 0 }),
  });
  const { free, curve, held } = doc.pages[0]!.shapes;
  expect(free!.route).toEqual([
    { x: 1, y: 1.375 },
    { x: 1, y: 2.625 },
  ]);
  // At x 1.1 the line is 0.1 from the centre of the ellipse, a fifth of the half width 0.5, so the
  // outline is at 5 - 0.375 * 0.9798 = 4.6326. Two decimals allow an error of 0.005, which still
  // tells this from the top of the box at 4.625.
  expect(curve!.route).toHaveLength(2);
  // On the outline, which lies lower there than in the middle.
  expect(curve!.end!.y).toBeCloseTo(5 - 0.375 * Math.sqrt(1 - 0.2 ** 2), 2);
  // Fixed points can't slide, so the small offset has to be made up on the way: two bends, which
  // makes four points.
  expect(held!.route).toHaveLength(4);
});

test('wires meet the pins of symbols, not the box round them that is never drawn', () => {
  // The frame is a path without a stroke that follows the box. Were it taken for the outline, the
  // ends could slide along it and meet at one level, as between ordinary boxes that are 0.1 apart.
  const frame = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [1, 0, 1], [3]] as const;
  const pins = [
    [0, 0, 0.5],
    [1, 1, 0.5],
  ] as const;
  const paths = [
    { segs: frame, fill: true, stroke: false },
    { segs: pins, fill: false },
  ];
  const geom = structuredClone({ t: 'path', paths }) as unknown as Shape['geom'];
  const doc = drawing({ a: box(1, 1, 1, 0.4, { geom }), b: box(4, 1.1, 1, 0.4, { geom }), ab: line('a', 'b') });
  const { begin, end } = doc.pages[0]!.shapes.ab!;
  // Each end stays at half the height of its own symbol, at y 1 and 1.1, although the two levels
  // differ.
  expect([begin!.y, end!.y]).toEqual([1, 1.1]);
});

test('lines meet a circle at its sides, where others have room beside them', () => {
  // The circle is just 0.4 across, so there is little room to set two ends apart on one side. The
  // message goes left at the level of its own shape and turns once, down to the top of the circle
  // at y 4.3.
  const event = box(2.2, 4.5, 0.4, 0.4, { geom: { t: 'preset', p: 'ellipse' } });
  const step = box(5, 4.5, 3, 2);
  const doc = drawing({
    event,
    step,
    order: box(5, 1.4),
    flow: line('event', 'step'),
    message: line('order', 'event'),
  });
  expect(ways(doc, 'flow', 'message')).toEqual(['right left 0', 'left top 1']);
});

test.each(['flowChartInputOutput', 'triangle', 'rtTriangle'])(
  'a %s in a row is joined straight, though its sides slant',
  p => {
    const shapes = { a: box(1, 1), b: box(3, 1, 1, 0.75, { geom: { t: 'preset', p } }), c: box(5, 1) };
    const doc = drawing({ ...shapes, in: line('a', 'b'), out: line('b', 'c') });
    // The points are counted instead of calling way, since an end on a slanted side lies inside
    // the bounds and would be read as '?'.
    expect(['in', 'out'].map(id => doc.pages[0]!.shapes[id]!.route!.length)).toEqual([2, 2]);
  },
);

test('a way back leaves where no step leads on, and a loop turns round a free corner', () => {
  // The order of the keys matters: a connector leads back if older ones already lead from its end
  // to its begin. The line from start to check comes before the one from check to start, so the
  // latter is the way back and takes the right side, which no step uses.
  const doc = drawing({
    start: box(4, 1, 1, 0.6),
    check: box(4, 3, 1, 0.6),
    next: box(4, 5, 1, 0.6),
    aside: box(1.5, 3, 1, 0.6),
    loop: line('check', 'check'),
    on: line('start', 'check'),
    done: line('check', 'next'),
    no: line('check', 'aside'),
    again: line('check', 'start'),
    other: line('next', 'next'),
  });
  expect(ways(doc, 'on', 'done', 'no', 'again')).toEqual([
    'bottom top 0',
    'bottom top 0',
    'left right 0',
    'right right 2',
  ]);
  // The top of this shape is where the step from above arrives, and a loop gives way to all other
  // connectors.
  expect(way(doc, 'other')).not.toContain('top');
});

test('between close neighbours a loop stays outside of its shape', () => {
  const doc = drawing({
    above: box(3, 2),
    own: box(3.95, 2.95),
    beside: box(2.05, 2.95),
    below: box(3, 3.9),
    in: line('above', 'own'),
    out: line('own', 'below'),
    loop: line('own', 'own'),
  });
  // Two opposite sides would mean that the loop runs past a whole side of its shape instead of
  // round a corner, into the narrow space between the neighbours.
  expect(way(doc, 'loop')).not.toMatch(/left right|right left/);
});

test('a loop turns round a corner where it crosses no other line', () => {
  const shapes = { own: box(3, 3), above: box(2.4, 1, 0.2, 0.2), below: box(2.4, 5, 0.2, 0.2) };
  const loop = line('own', 'own');
  // This first check shows that the loop prefers a corner at the left when nothing is there.
  // Without it, the next one could pass for a reason that has nothing to do with the crossing.
  expect(way(drawing({ ...shapes, loop }), 'loop')).toContain('left');
  // The added line runs down at x 2.4, close to the left side of the shape, so a loop at that side
  // would cross it.
  expect(way(drawing({ ...shapes, by: line('above', 'below'), loop }), 'loop')).not.toContain('left');
});

test('a loop turns round one corner of a state, even where other connectors are above and below', () => {
  const column = { a: box(2, 2, 1.6, 0.9), b: box(2, 3.6, 1.6, 0.9), c: box(2, 5.2, 1.6, 0.9) };
  const doc = drawing({ ...column, ab: line('a', 'b'), bc: line('b', 'c'), loop: line('b', 'b') });
  // Three bends are the least for a loop round one corner: out of the top, across, down and back
  // into the side. The pattern leaves open which of the four corners it is, and in which
  // direction.
  expect(way(doc, 'loop')).toMatch(/(top|bottom) (left|right) 3|(left|right) (top|bottom) 3/);
});

test('no step leaves where a way back is held', () => {
  // The line that is held at its points is drawn last, yet it is routed first, because it can't
  // give way. The free one then finds the left sides taken at both shapes.
  const doc = drawing({
    top: box(3, 1, 1, 0.6),
    low: box(1, 3, 1, 0.6),
    on: line('top', 'low'),
    back: line({ shape: 'low', point: 1 }, { shape: 'top', point: 1 }),
  });
  expect(way(doc, 'back')).toBe('left left 2');
  expect(way(doc, 'on')).not.toContain('left');
});

test('shapes that face each other are joined between them; on a bar lines end where the other shapes stand', () => {
  // The upper box spans x 3.5 to 4.5, the two below it 2.7 to 3.7 and 4.3 to 5.3. Each overlaps it
  // by 0.2, so both lines fit between the facing sides with two bends. The bar spans x 1 to 7, so
  // it can be met straight below the boxes at x 3.2 and 1.5.
  const doc = drawing({
    top: box(4, 1, 1, 0.6),
    left: box(3.2, 2.6, 1, 0.6),
    right: box(4.8, 2.6, 1, 0.6),
    bar: box(4, 4.2, 6, 0.4),
    aside: box(1.5, 2.6, 0.8, 0.6),
    toLeft: line('top', 'left'),
    toRight: line('top', 'right'),
    on: line('left', 'bar'),
    in: line('aside', 'bar'),
  });
  expect(ways(doc, 'toLeft', 'toRight', 'on', 'in')).toEqual([
    'bottom top 2',
    'bottom top 2',
    'bottom top 0',
    'bottom top 0',
  ]);
});

test('while a shape is dragged to and fro, its connectors don’t jump from side to side', () => {
  store.setDoc(drawing({ a: box(2, 2), b: box(5, 2), ab: line('a', 'b') }));
  const sides = (doc: Doc) => way(doc, 'ab').split(' ').slice(0, 2).join();
  // Offsets count from the committed document, not from the preview before. At step 49 the box is
  // at about (2.06, 4.94), so it has gone from beside the other one to below it.
  const drag = (step: number) => {
    store.preview((_, page) => moveShapes(page, ['b'], -0.06 * step, 0.06 * step));
    // The preview is seen in renderDoc; store.doc keeps the committed state until commitPreview.
    return sides(store.renderDoc);
  };
  const seen = Array.from({ length: 50 }, (_, step) => drag(step));
  // The last step at which the sides changed. Were there no change at all, this would be -1 and
  // the next check would fail, so the test can't pass without a turn.
  const turn = seen.findLastIndex((way, i) => i > 0 && way !== seen[i - 1]);
  expect(turn).toBeGreaterThan(0);
  // On the way back the box goes one step beyond the turn, to a place where other sides were shown
  // on the way out. The sides must stay even so, which means that they depend on what was shown
  // last and not on the position alone.
  for (let step = 49; step >= turn - 1; step--) expect(drag(step)).toBe(seen[turn]);
  store.commitPreview('Move');
  // The commit happens at that same place, so it must keep what was shown rather than choose
  // afresh.
  expect(sides(store.doc)).toBe(seen[turn]);
});

test('a connector that makes way for a shape on its way does so for a while, and runs as before in the end', () => {
  // The third box starts at x 6 and moves 0.4 to the left with each step, at a height between the
  // other two. It reaches the line at x 2 in step 10 and ends at x -1.6.
  store.setDoc(drawing({ a: box(2, 1), b: box(2, 4), ab: line('a', 'b'), c: box(6, 2.5) }));
  const straight = way(store.doc, 'ab');
  const drag = (step: number) => {
    store.preview((_, page) => moveShapes(page, ['c'], -0.4 * step, 0));
    return way(store.renderDoc, 'ab') === straight;
  };
  const seen = Array.from({ length: 20 }, (_, step) => drag(step));
  const [from, to] = [seen.indexOf(false), seen.lastIndexOf(false)];
  // From the first detour to the last there must be no straight route in between, so the line may
  // not flicker. The minimum length after it makes sure that there is a detour to look at.
  expect(seen.slice(from, to)).not.toContain(true);
  expect(to - from).toBeGreaterThan(4);
  expect(seen.at(-1)).toBe(true);
  store.commitPreview('Move');
  expect(way(store.doc, 'ab')).toBe(straight);
});

test('a connector runs as before when a shape has passed it, also where the drag ends soon after', () => {
  const start = drawing({ a: box(2, 4), b: box(5, 4), ab: line('a', 'b'), c: box(3.5, 1) });
  // Each round is a drag of its own that ends after a different number of steps, on a fresh copy
  // of the same drawing, so no round depends on the one before.
  for (let last = 1; last < 14; last++) {
    store.setDoc(structuredClone(start));
    for (let step = 1; step <= last; step++) store.preview((_, page) => moveShapes(page, ['c'], 0, 0.45 * step));
    store.commitPreview('Move');
    // The line runs at y 4 and the moving box is 0.375 high on either side of its centre, so less
    // than 0.6 leaves under 0.225 of room. After 6 steps the centre is at 3.7 and the round is
    // left out; after 5 it is at 3.25 and is checked.
    const isInWay = Math.abs(1 + 0.45 * last - 4) < 0.6;
    if (!isInWay) expect(way(store.doc, 'ab'), `after ${last} steps`).toBe('right left 0');
  }
});

test('a connector that has two equally good ways runs as before when a shape has passed it', () => {
  // Round the corner at (5, 2) or at (2, 5) the way is equally long. In step 3 the small box is at
  // y 2.1 and covers the level of the upper way; from step 4 on, where the rounds end, it has
  // passed it.
  const start = drawing({ a: box(2, 2), b: box(5, 5), ab: line('a', 'b'), c: box(3.5, 0.9, 0.6, 0.4) });
  const before = start.pages[0]!.shapes.ab!.route;
  for (let last = 4; last < 9; last++) {
    store.setDoc(structuredClone(start));
    for (let step = 1; step <= last; step++) store.preview((_, page) => moveShapes(page, ['c'], 0, 0.4 * step));
    store.commitPreview('Move');
    expect(store.docPage.shapes.ab!.route, `after ${last} steps`).toEqual(before);
  }
});

test('a connector that is drawn to a shape runs as if it had always been there', () => {
  const shapes = { from: box(4.5, 3.2), to: box(8, 2) };
  const { route } = drawing({ ...shapes, new: line('from', 'to') }).pages[0]!.shapes.new!;
  store.setDoc(drawing(shapes));
  // The end first follows free points towards the shape and then is glued to it. Each preview adds
  // the connector anew, as it starts from the committed document, which doesn't hold it yet. What
  // the earlier previews showed must not influence the final route.
  for (const end of [[5.5, 2] as const, [6, 2] as const, [6.5, 2] as const, [7, 2] as const, 'to']) {
    store.preview((_, page) => {
      page.shapes.new = line('from', end)('new', page);
      page.root.push('new');
    });
  }
  store.commitPreview('Connect');
  expect(store.docPage.shapes.new!.route).toEqual(route);
});

test('where a drag ends, connectors run as they were shown, or as if the shape had been put there at once', () => {
  const shapes = { a: box(2, 1), b: box(2, 4), c: box(6, 2.5), d: box(6, 5), ab: line('a', 'b'), cd: line('c', 'd') };
  const start = drawing({ ...shapes, dc: line('d', 'c') });
  const routes = () => ['ab', 'cd', 'dc'].map(id => store.docPage.shapes[id]!.route);
  // With 21 steps the box gets from x 6 to 1.17 and so passes the line at x 2. Stopping after each
  // number of steps also covers drags that end just before, on and just after that line.
  for (let last = 1; last < 22; last++) {
    const move = (step: number) => (_: Doc, page: Doc['pages'][0]) =>
      moveShapes(page, ['c'], -0.23 * step, 0.04 * step);
    store.setDoc(structuredClone(start));
    store.exec('Move', move(last));
    const atOnce = routes();
    store.setDoc(structuredClone(start));
    for (let step = 1; step <= last; step++) store.preview(move(step));
    const shown = routes();
    store.commitPreview('Move');
    // Each connector is compared for itself, so one may match the first list while another matches
    // the second.
    for (const [i, route] of routes().entries()) expect([shown[i], atOnce[i]]).toContainEqual(route);
  }
});

test('a line leaves straight ahead; one that arrives there takes another side, or ends beside it where that is a detour', () => {
  // The lower shape is 0.05 out of line with the hub, near enough for a straight line down from
  // its bottom. The other line is drawn first, and yet it has to leave that place free.
  const around = (hub: Partial<Shape>, others = {}) => {
    const shapes = { hub: box(4.05, 4.1, 1, 0.75, hub), below: box(4, 6.6, 0.9, 0.6), aside: box(6, 5.8, 0.9, 0.6) };
    return ways(drawing({ ...shapes, ...others, in: line('aside', 'hub'), out: line('hub', 'below') }), 'in', 'out');
  };
  expect(around({})).toEqual(['top right 1', 'bottom top 0']);
  // The wall spans x 4.75 to 5.65 and y 1 to 5, so it stands right before the right side of the
  // hub. The way round it would be longer than sharing the bottom side.
  expect(around({}, { wall: box(5.2, 3, 0.9, 4) })).toEqual(['left bottom 1', 'bottom top 0']);
  expect(around({ geom: { t: 'preset', p: 'diamond' } })).toEqual(['top right 1', 'bottom top 0']);
});

test('a line leaves a step at a side of its own, also when the one that arrives there is led elsewhere later', () => {
  const shapes = { stock: box(2, 4, 1, 0.75), order: box(3.49, 7, 1, 0.75), repair: box(2, 2.5, 1, 0.75) };
  const lines = { yes: line('stock', 'repair'), no: line('stock', 'order'), back: line('order', 'repair') };
  // One goes down from the stock and turns at about (2, 7), the other goes up and turns at about
  // (3.49, 2.5). Each has one bend, and they use different sides of the shape at which they meet.
  expect(ways(drawing({ ...shapes, ...lines }), 'no', 'back')).toEqual(['bottom left 1', 'top right 1']);
});

test('connectors that made way for a shape run as before when it is gone, also where the other way is as good', () => {
  // Both corners, (4, 4.5) and (1.5, 6), give a way of 2.5 + 1.5 = 4, so length can't decide which
  // one the line returns to.
  store.setDoc(drawing({ a: box(4, 6), b: box(1.5, 4.5), ab: line('a', 'b'), c: box(8, 2) }));
  const routes = () => store.docPage.shapes.ab!.route;
  const [free, corner] = [routes()!, routes()![1]!];
  // The deletion has to come last, as each round first puts the third shape on the corner and
  // needs it on the page.
  for (const leave of [
    () => store.exec('Move', (_, page) => moveShapes(page, ['c'], 3, 0)),
    () => store.exec('Delete', (_, page) => deleteShapes(page, ['c'])),
  ]) {
    store.exec('Move', (_, { shapes: { c } }) => void Object.assign(c!, corner));
    // This makes sure that the line did give way; otherwise the check after leaving would hold
    // without any change.
    expect(routes()).not.toEqual(free);
    leave();
    expect(routes()).toEqual(free);
  }
});

test('neighbours are joined straight again when nothing stands between them any more, also in an opened drawing', () => {
  const shapes = { a: box(4, 1.5, 1.4, 0.5), b: box(4, 3, 1.4, 0.5), c: box(4, 2.25, 0.3, 0.5) };
  // The copy shares no objects with the drawing that was routed, as if it had been read from a
  // file. Anything remembered by object is lost, so the straight way has to be found from the
  // content alone.
  store.setDoc(structuredClone(drawing({ ...shapes, ab: line('a', 'b') })));
  expect(way(store.doc, 'ab')).not.toBe('bottom top 0');
  store.exec('Move', (_, page) => moveShapes(page, ['c'], 4, 0));
  expect(way(store.doc, 'ab')).toBe('bottom top 0');
});

test('where a shape is moved away and back, all connectors run as before', () => {
  const ask = (x: number, y: number) => box(x, y, 1, 0.75, { geom: { t: 'preset', p: 'diamond' } });
  const shapes = {
    start: box(4, 0.8),
    enter: box(4, 2),
    full: ask(4, 3.5),
    papers: box(6.8, 3.5),
    large: ask(4, 5.3),
    expert: box(1.5, 5.3),
    valid: ask(4, 7.2),
    refuse: box(6.8, 7.2),
  };
  const links =
    'start-enter enter-full full-large full-papers papers-enter large-expert large-valid expert-valid valid-refuse';
  // The text of a link is also its id, and its two halves are the ids of the shapes, so these may
  // not contain a hyphen.
  const lines = links.split(' ').map(link => [link, line(...(link.split('-') as [string, string]))] as const);
  store.setDoc(drawing({ ...shapes, ...Object.fromEntries(lines) }));
  const routes = () => lines.map(([id]) => store.docPage.shapes[id]!.route);
  const before = routes();
  // The decision first goes far down beside the last step and then back to its exact old place.
  // All routes are compared, also those of connectors that aren't glued to it, since these may
  // have made way in between.
  for (const place of [
    { x: 6.01, y: 7.53 },
    { x: 4, y: 3.5 },
  ])
    store.exec('Move', (_, page) => void Object.assign(page.shapes.full!, place));
  expect(routes()).toEqual(before);
});

test('a connector leaves beside one that arrives rather than come back along the edge of its shape', () => {
  const doc = drawing({
    a: box(2, 1),
    b: box(2.5, 3),
    c: box(2, 5),
    d: box(4, 1),
    ca: line('c', 'a'),
    da: line('d', 'a'),
    ab: line('a', 'b'),
  });
  // The right side is where another line arrives. Between the facing sides, from y 1.375 to 2.625,
  // there is room for the sideways step of 0.5, which takes two bends.
  expect(way(doc, 'ab')).toBe('bottom top 2');
});

test('the answers of a decision leave it each at a place of its own, also when they are written later', () => {
  const more = { master: 'flow.decision', geom: { t: 'preset', p: 'diamond' } } as const;
  const shapes = {
    ask: box(3, 3, 1, 1, more),
    yes: box(6, 5),
    no: box(6, 6.5),
    y: line('ask', 'yes'),
    n: line('ask', 'no'),
  };
  store.setDoc(drawing(shapes));
  const begins = () => ['y', 'n'].map(id => store.docPage.shapes[id]!.route![0]);
  // Without texts the two lines may share the place where they leave; the check after writing has
  // meaning because they start out together.
  expect(begins()[0]).toEqual(begins()[1]);
  const write = (id: string, t: string) =>
    store.exec('Text', (_, page) => {
      page.shapes[id]!.text = textOf(t);
    });
  write('y', 'Yes');
  write('n', 'No');
  expect(begins()[0]).not.toEqual(begins()[1]);
});

test('straight lines between the same two shapes run beside each other, whichever way they lead', () => {
  // Meetings counts a line as a twin if it is straight, dynamic and free at both ends, so all of
  // this is set here.
  const straight = (from: string, to: string) =>
    line(from, to, { conn: { route: 'straight', dynamic: true, begin: { shape: from }, end: { shape: to } } });
  const doc = drawing({
    a: box(1, 2, 1, 1),
    b: box(4, 2, 1, 1),
    there: straight('a', 'b'),
    back: straight('b', 'a'),
    again: straight('a', 'b'),
  });
  const levels = ['there', 'back', 'again'].map(id => doc.pages[0]!.shapes[id]!.route!.map(({ x, y }) => [x, y]));
  // The first line runs through the centres; the later ones, with one and two older twins, are
  // moved by 0.2 to either side. The direction doesn't matter for the count, but the points are
  // still listed from begin to end, so the second line starts at x 3.5.
  expect(levels).toEqual([
    [
      [1.5, 2],
      [3.5, 2],
    ],
    [
      [3.5, expect.closeTo(2.2)],
      [1.5, expect.closeTo(2.2)],
    ],
    [
      [1.5, expect.closeTo(1.8)],
      [3.5, expect.closeTo(1.8)],
    ],
  ]);
});

test('slanted lines between the same two rounded shapes all end at these', () => {
  const straight = (from: string, to: string) =>
    line(from, to, { conn: { route: 'straight', dynamic: true, begin: { shape: from }, end: { shape: to } } });
  const rounded = (x: number, y: number) => box(x, y, 1.6, 0.9, { geom: { t: 'preset', p: 'roundRect' } });
  const doc = drawing({
    a: rounded(7.55, 2.45),
    b: rounded(4.8, 4.325),
    there: straight('a', 'b'),
    back: straight('b', 'a'),
  });
  const { shapes } = doc.pages[0]!;
  // The facing sides are at 4.8 + 0.8 = 5.6 and 7.55 - 0.8 = 6.75. One decimal allows an error of
  // 0.05, so an end that is moved aside may sit slightly inside on a rounded corner, but not float
  // off the shape.
  expect(shapes.back!.route).toEqual([
    expect.objectContaining({ x: expect.closeTo(5.6, 1) }),
    expect.objectContaining({ x: expect.closeTo(6.75, 1) }),
  ]);
});

test('among close neighbours a straight line stays when a line beside it follows a shape that was nudged', () => {
  // A grid of four by four: the remainder gives the column and the shift by two bits the row, so
  // number 7 is in column 3 of row 1, at (5.4, 2.55).
  const boxes = Array.from(
    { length: 16 },
    (_, i) => [`n${i}`, box(1.5 + 1.3 * (i % 4), 1.5 + 1.05 * (i >> 2))] as const,
  );
  const joined = '0-1 1-2 2-3 0-5 1-6 3-6 5-10 4-9 9-14 6-11 11-12 12-4 10-15 15-7 7-2'.split(' ');
  const lines = joined.map(ends => {
    const [from, to] = ends.split('-');
    return [ends, line(`n${from}`, `n${to}`)] as const;
  });
  let doc = drawing(Object.fromEntries(boxes));
  // The lines are added one at a time, so that each is routed among those drawn before it, as when
  // someone draws them by hand.
  for (const [id, make] of lines) {
    doc = {
      ...doc,
      pages: [
        edit(doc, (_, page) => {
          page.shapes[id] = make(id, page);
          page.root.push(id);
        }),
      ],
    };
  }
  const page = edit(doc, (_, page) => moveShapes(page, ['n7'], 0.05, 0));
  // Identity is asked for, not equality: the connector must not even be replaced by an equal one.
  // The line from 7 to 2 follows the nudged box and ends at the shape where this one begins.
  expect(page.shapes['2-3']).toBe(doc.pages[0]!.shapes['2-3']);
});

test('a line that goes round others to a shape makes way for a straight one that leaves there later', () => {
  const state = (x: number, y: number) => box(x, y, 1.6, 0.9);
  const conn = { route: 'straight', dynamic: true } as Conn;
  // The straight way from (6.2, 2.2) to (1.4, 4.6) has its middle at (3.8, 3.4), the very centre
  // of the shape that is ready, so this line has to go round.
  const doc = drawing({
    done: state(6.2, 2.2),
    paused: state(1.6, 3.4),
    ready: state(3.8, 3.4),
    idle: state(1.4, 4.6),
    busy: state(3.8, 4.6),
    back: line('done', 'idle', { conn }),
  });
  const { back, on } = edit(doc, (_, page) => {
    page.shapes.on = line('idle', 'busy', { conn })('on', page);
    page.root.push('on');
  }).shapes;
  // The new line has no other side to leave by if it is to be straight, so the older, bent one
  // must move its end. The distance is the one from which Meetings treats two ends as beside each
  // other.
  expect(on!.route).toHaveLength(2);
  expect(pointDistance(back!.end!, on!.begin!)).toBeGreaterThan(0.09);
});
