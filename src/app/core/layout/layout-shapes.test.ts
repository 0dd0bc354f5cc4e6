/*
 * Lays out small drawings in the various styles and checks where shapes end up, how connectors run
 * and what stays untouched. Most drawings come from `squares`, which turns text such as "ab bc"
 * into shapes and links; `layout` arranges the first page of such a drawing within an edit and
 * hands back the page, whose places `at` reads rounded. Many tests feed the result in again and
 * expect the very same page record, so a layout has to find its own outcome already in order. Some
 * tests fill slots or registries that all tests here share, and what they put there acts on
 * whatever is laid out while it stands.
 */
import { expect, test } from 'vitest';
import { areCrossing, legsOf } from '../connectors/reading/legs.ts';
import { rectInside, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { textOf } from '../model/rich-text.ts';
import { recalcAfterEdit } from '../recalc/recalc.ts';
import { meantEndRules, pinRules } from '../registries/rules.ts';
import { slots } from '../slots.ts';
import { effectiveStyle } from '../style/effective.ts';
import { labelBox } from '../style/label-box.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import type { LayoutOptions } from './layout-options.ts';
import { layoutShapes } from './layout-shapes.ts';

/**
 * Expects true, which `layoutShapes` also gives when everything stands in its place already: tests
 * below lay out an arranged page again through this helper and get the same record back. A page
 * without shapes gives false, so the test for that calls `layoutShapes` directly.
 */
const layout = (doc: Doc, style: string, options?: LayoutOptions): Page =>
  edit(doc, (draft, page) => {
    expect(layoutShapes(draft, page, style, options)).toBe(true);
  });

/**
 * Adding 0 turns a -0 that rounding leaves into 0; `toEqual` tells the two apart.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0;
const at = (page: Page, ...ids: string[]) => ids.map(id => [round(page.shapes[id]!.x), round(page.shapes[id]!.y)]);

/** How often the connectors of a page cross. */
function crossings(page: Page): number {
  // Takes the route of each connector as it is stored, so the page has to be routed before
  // crossings can be counted.
  const legs = Object.values(page.shapes).flatMap(shape => (shape.conn ? legsOf(shape, shape.route!) : []));
  // Each pair counts once, as a leg is compared with itself and those after it. A count of 0
  // therefore relies on `areCrossing` being false for a leg and itself.
  return legs.reduce((sum, leg, i) => sum + legs.slice(i).filter(other => areCrossing(leg, other)).length, 0);
}

/** Unit squares a, b, c … in a row, and connectors such as "ab". */
function squares(count: number, links = '', page?: Partial<Page>): Doc {
  // The letters limit a drawing to 26 shapes, and a link can name just two of them, by one letter
  // each.
  const names = 'abcdefghijklmnopqrstuvwxyz';
  const shapes: Parameters<typeof drawing>[0] = {};
  // Centres are 1.2 apart, so the squares start in one row with gaps of 0.2. That is tighter than
  // the layouts leave by default, so shapes have to move even where their order is right.
  for (const [i, name] of [...names.slice(0, count)].entries()) shapes[name] = box(1 + 1.2 * i, 1, 1, 1);
  // The tilde keeps the id of a connector apart from those of the shapes; tests reach the link
  // from a to b as "ab~".
  for (const link of links.split(' ').filter(Boolean)) shapes[`${link}~`] = line(link[0]!, link[1]!);
  return drawing(shapes, page);
}

test('a cycle runs through the layers, in each of the directions', () => {
  const doc = squares(3, 'ab bc ca');
  // One layer is a square of 1 and the gap of 0.625 that is kept when no `rankGap` is given.
  // Dividing the distance from the outermost shape by this step gives the number of the layer.
  const step = 1 + 0.625;
  const order = (style: string, axis: 0 | 1) => {
    const places = at(layout(doc, style), 'a', 'b', 'c').map(place => place[axis]!);
    return places.map(place => round((place - Math.min(...places)) / step));
  };
  // The link from c back to a closes the cycle, yet a has to stay first: the layers are a, b, c in
  // the direction of the flow, which for "bt" and "rl" means the reverse order of coordinates.
  expect(order('flow-tb', 1)).toEqual([0, 1, 2]);
  expect(order('flow-bt', 1)).toEqual([2, 1, 0]);
  expect(order('flow-lr', 0)).toEqual([0, 1, 2]);
  expect(order('flow-rl', 0)).toEqual([2, 1, 0]);
});

test.each(['tb', 'bt', 'lr', 'rl'])('shapes of a layer begin on one line of the page, flowing %s', direction => {
  const doc = drawing({ a: box(1, 1, 1, 1), b: box(3, 1, 2, 2), c: box(2, 4), ac: line('a', 'c'), bc: line('b', 'c') });
  const page = layout(doc, `flow-${direction}`, { align: 'start' });
  const [a, b] = ['a', 'b'].map(id => shapeBounds(page, page.shapes[id]!));
  // Both vertical directions have a "b" in their name, the horizontal ones have none. The layers
  // of a vertical flow are rows, so y is compared there, else x. Bounds give the top left corner:
  // also in a flow that runs up, it is the tops that have to agree. Centred in their layer, a, 1
  // high, and b, 2 high, would have tops 0.5 apart.
  const side = direction.includes('b') ? 'y' : 'x';
  expect(a![side]).toBeCloseTo(b![side]);
});

test.each([
  ['at the top', 'legend', [9.5, 1]],
  ['in the middle', 'symbolLegend', [3, 3]],
  ['at the bottom', 'legend', [1.5, 7]],
])('nothing covers a legend %s', (_, mark, [x, y]) => {
  // The mark is set by name past the type, just as `isNode` reads it by name. That keeps the
  // legend out of the arranged shapes, so they have to find room around it.
  const sol = { [mark]: 'g' } as unknown as NonNullable<Shape['sol']>;
  const { pages } = drawing({ legend: box(x!, y!, 2, 1, { sol }) });
  for (const [count, links] of [
    [6, 'ab bc cd de ef'],
    [18, 'ab ac ad be bf cg ch di dj ek fl gm hn io jp kq lr'],
  ] as const) {
    const doc = squares(count, links, { w: 11, autoSize: true });
    const [first] = doc.pages;
    // The legend is made in a drawing of its own and has to be added both to the shapes and to
    // `root`, since a layout looks for top-level shapes in `root`.
    const all = { ...first!, shapes: { ...first!.shapes, ...pages[0]!.shapes }, root: [...first!.root, 'legend'] };
    for (const style of ['flow-lr', 'flow-tb', 'radial']) {
      const page = layout({ ...doc, pages: [all] }, style);
      // Boxes are given by their centre, bounds by their corner: a legend of 2 by 1 centred at
      // 9.5, 1 has its corner at 8.5, 0.5.
      const legend = shapeBounds(page, page.shapes.legend!);
      // It makes way only for what has no other room.
      if (count === 6 && style !== 'flow-tb') expect(legend).toEqual({ x: x! - 1, y: y! - 0.5, w: 2, h: 1 });
      for (const id of 'abcdefghijklmnopqr'.slice(0, count))
        expect(rectsIntersect(shapeBounds(page, page.shapes[id]!), legend)).toBe(false);
    }
  }
});

test('the title block of a sheet stays where it is, and nothing covers it', () => {
  // Its master begins with "tb." and no connector leads to it, so `isNode` takes it for a part of
  // the sheet. Centred at 6.5, 4 and 3 by 1.5 large, it has its corner at 5, 3.25, which is what
  // is expected after each layout.
  const block = box(6.5, 4, 3, 1.5, { master: 'tb.block' });
  const steps = { a: box(1, 1), b: box(3, 1), c: box(5, 1), d: box(7, 1), e: box(7, 2.5) };
  const lines = { ab: line('a', 'b'), bc: line('b', 'c'), cd: line('c', 'd'), de: line('d', 'e') };
  for (const style of ['flow-tb', 'flow-lr', 'grid']) {
    const page = layout(drawing({ block, ...steps, ...lines }, { w: 8.5, h: 8.5 }), style);
    const [sheet, ...others] = ['block', ...Object.keys(steps)].map(id => shapeBounds(page, page.shapes[id]!));
    expect([sheet!.x, sheet!.y, others.some(other => rectsIntersect(other, sheet!))]).toEqual([5, 3.25, false]);
  }
});

test('links that need not cross do not', () => {
  // In the order of the letters, the line from a to f would cross both others. The lower row has
  // to become f, d, e, each straight below the one that leads to it.
  const page = layout(squares(6, 'af bd ce'), 'flow-tb');
  const [a, b, c, d, e, f] = at(page, 'a', 'b', 'c', 'd', 'e', 'f').map(([x]) => x!);
  expect([a, b, c]).toEqual([f, d, e]);
  // Back to b on the right: on the left the line to e comes down.
  expect(crossings(layout(squares(5, 'ab bc cd db ce'), 'compact'))).toBe(0);
});

test.each(['flow-tb', 'flow-lr', 'flow-bt'])('connectors run where the layout has room for them: %s', style => {
  const doc = squares(9, 'ab ac ad de ef fg fh hi be ai eg');
  const page = layout(doc, style);
  // Besides the links from one layer to the next there are long ones such as "ai", which need a
  // lane of their own past the layers between.
  expect(crossings(page)).toBe(0);
  // When a shape is moved a little, no line takes a shorter way that crosses others.
  const laidOut = { ...doc, pages: [page] };
  const after = [...'abcdefghi'].map(id => {
    // Each of the nine shapes is moved alone, starting from the same arranged drawing, so one move
    // doesn't add to another. The connectors are then routed by the usual recalculation after an
    // edit and not by the layout.
    const moved = update(laidOut, ({ pages }) => {
      pages[0]!.shapes[id]!.x += 0.1;
    });
    return crossings(recalcAfterEdit(laidOut, moved).pages[0]!);
  });
  expect(after).toEqual(after.map(() => 0));
});

test('a class stands below the one that it extends', () => {
  // The line is drawn from sub to top, but `layoutGraph` turns links of this master round, so top
  // comes first. The plain line from top to part keeps its direction; sub and part thus share the
  // second layer and have the same y.
  const extend = { master: 'uml.inheritance' };
  const doc = drawing({
    sub: box(2, 1),
    top: box(2, 4),
    part: box(5, 1),
    l: line('sub', 'top', extend),
    m: line('top', 'part'),
  });
  const { sub, top, part } = layout(doc, 'flow-tb').shapes;
  expect([top!.y < sub!.y, sub!.y]).toEqual([true, part!.y]);
});

test('shapes that are in the way of others move apart, the rest stay below the one before them', () => {
  // Both d and e want to stand below a. Being 1 wide with 0.5 between them, their centres are 1.5
  // apart, so each gives way by 0.75. Nothing disputes the place of f, which stays exactly below
  // c.
  const page = layout(squares(6, 'ad ae cf'), 'flow-tb', { spacing: 0.5 });
  const [a, c, d, e, f] = at(page, 'a', 'c', 'd', 'e', 'f').map(([x]) => x!);
  expect([d! - a!, e! - a!, f! - c!]).toEqual([-0.75, 0.75, 0]);
});

test('shapes stand straight above those below them too, whatever passes beside', () => {
  // c and d have three shapes each below them, with f and i in the middle, and b stands between c
  // and d. The link from j back to a passes all layers in between and must not pull any of these
  // aside.
  const page = layout(squares(10, 'ab bc bd ce cf cg dh di dj ja'), 'flow-tb');
  const [a, b, c, d, f, i] = at(page, ...'abcdfi').map(([x]) => x!);
  expect([a, b, c, d].map(x => round(x!))).toEqual([b, (c! + d!) / 2, f, i].map(x => round(x!)));
});

test('shapes without connectors stand in a row, in a ring and in a grid', () => {
  // With the origin at 0, 0 a square in the corner has its centre at 0.5, 0.5. In the row of a
  // flow the next one follows after 1 + 0.5; between separate trees the expected gap is 1, twice
  // the spacing.
  const options = { origin: { x: 0, y: 0 }, spacing: 0.5 };
  expect(at(layout(squares(2), 'flow-tb', options), 'a', 'b')).toEqual([
    [0.5, 0.5],
    [2, 0.5],
  ]);
  expect(at(layout(squares(2), 'tree-tb', options), 'a', 'b')).toEqual([
    [0.5, 0.5],
    [2.5, 0.5],
  ]);
  // Ten shapes make 4 columns, the root of 10 rounded up. The fourth, d, ends the first row at 0.5
  // + 3 × 1.5 = 5; e begins the second, and j, the tenth, is second in the third row.
  expect(at(layout(squares(10), 'grid', options), 'd', 'e', 'j')).toEqual([
    [5, 0.5],
    [0.5, 2],
    [2, 3.5],
  ]);
  // Each of the eight takes 1.5 of the circumference, a square and its spacing, so the ring is 12
  // / π, about 3.82, across. The shapes follow clockwise from a at the top; two further is a
  // quarter, which puts c at the right, e at the bottom and g at the left.
  const [a, c, e, g] = at(layout(squares(8), 'circular', options), 'a', 'c', 'e', 'g') as [number, number][];
  expect([a![1], g![0]]).toEqual([0.5, 0.5]);
  expect(c![0] - g![0]).toBeCloseTo((8 * 1.5) / Math.PI, 2);
  expect(e![1] - a![1]).toBeCloseTo((8 * 1.5) / Math.PI, 2);
});

test.each(['flow-tb', 'tree-lr', 'radial'])(
  'many shapes without connectors stand in rows below the others: %s',
  style => {
    const once = squares(16, 'ab bc bd');
    once.pages[0] = layout(once, style);
    const boxes = [...'abcdefghijklmnop'].map(id => shapeBounds(once.pages[0]!, once.pages[0]!.shapes[id]!));
    // The links join the first four; the other twelve have none. All of those have to begin below
    // the lowest of the linked ones, and in several rows, since one row of them would pass the
    // limit of 9.
    const [linked, loose] = [boxes.slice(0, 4), boxes.slice(4)];
    expect(Math.max(...boxes.map(({ x, w }) => x + w))).toBeLessThan(9);
    expect(Math.min(...loose.map(({ y }) => y))).toBeGreaterThan(Math.max(...linked.map(({ y, h }) => y + h)));
    // What has been laid out goes in as the new starting point. `toBe` asks for the same record,
    // so not even a tiny shift from rounding may be written.
    expect(layout(once, style)).toBe(once.pages[0]);
  },
);

test('shapes with data on their right stand as close as the data lets them', () => {
  // Stands in for data shown beside a shape: it begins 0.6 right of the centre and is 1.5 wide, so
  // it reaches 2.1 from there. Connectors show none.
  slots.besideBounds = (_, __, { kind, x, y }) => (kind === 'line' ? null : { x: x + 0.6, y: y - 0.3, w: 1.5, h: 0.2 });
  try {
    const names = ['b', 'c', 'd'];
    const shapes = Object.fromEntries(['a', ...names].map((name, i) => [name, box(1 + 3 * i, 1, 1, 0.6)]));
    const lines = Object.fromEntries(names.map(name => [`a${name}`, line('a', name)]));
    const page = layout(drawing({ ...shapes, ...lines }), 'tree-tb', { spacing: 0.5 });
    const [b, c, d] = at(page, ...names).map(([x]) => x!);
    // The shape's half, the data and the spacing.
    expect([c! - b!, d! - c!].map(round)).toEqual([3.1, 3.1]);
    // Of the three shapes below a, c is the middle one, so its line runs straight and has just its
    // two ends.
    expect(page.shapes.ac!.route).toHaveLength(2);
  } finally {
    // The slot is shared by all tests of this module. Cleared here even when an expectation fails,
    // it doesn't widen the shapes of those that follow.
    delete slots.besideBounds;
  }
});

test('what shapes show below themselves is on the page, too', () => {
  // What is shown begins at the lower edge of a square and is 0.9 high, so it ends 1.4 below the
  // centre. The last of the three shapes needs that much room above the lower edge of the page.
  slots.besideBounds = (_, __, { kind, x, y }) => (kind === 'line' ? null : { x: x - 0.5, y: y + 0.5, w: 1, h: 0.9 });
  try {
    const page = layout(squares(3, 'ab bc', { h: 10.5 }), 'flow-tb');
    expect(page.shapes.a!.y - 0.5).toBeGreaterThanOrEqual(0.5);
    expect(page.shapes.c!.y + 1.4).toBeLessThanOrEqual(page.h);
  } finally {
    delete slots.besideBounds;
  }
});

test.each(['flow-tb', 'flow-rl', 'tree-tb', 'compact', 'radial'])(
  'parts that nothing joins are laid out one by one and stand in rows, in their order: %s',
  style => {
    // Twelve pairs without a link between them. They may not all stand in one row, nor below each
    // other: c, from the second pair, is to the right of a, and w, from the last one, is more than
    // 1 lower.
    const once = squares(24, 'ab cd ef gh ij kl mn op qr st uv wx');
    once.pages[0] = layout(once, style);
    const boxes = [...'abcdefghijklmnopqrstuvwx'].map(id => shapeBounds(once.pages[0]!, once.pages[0]!.shapes[id]!));
    expect(Math.max(...boxes.map(({ x, w }) => x + w))).toBeLessThan(15);
    expect([boxes[2]!.x > boxes[0]!.x, boxes[22]!.y > boxes[0]!.y + 1]).toEqual([true, true]);
    expect(layout(once, style)).toBe(once.pages[0]);
  },
);

test('a tree centres every shape above those below it; as a list they are further in', () => {
  const doc = squares(5, 'ab ac cd ce');
  // The shapes below c, d and e, take 1 + 1 + 1 = 3 in width and b takes 1; with the gap of 1 the
  // tree is 5 wide. So a stands at 2.5, the middle of the whole and not of the centres 0.5 and 3.5
  // of b and c.
  const options = { origin: { x: 0, y: 0 }, spacing: 1, rankGap: 1 };
  expect(at(layout(doc, 'tree-tb', options), 'a', 'b', 'c', 'd', 'e')).toEqual([
    [2.5, 0.5],
    [0.5, 2.5],
    [3.5, 2.5],
    [2.5, 4.5],
    [4.5, 4.5],
  ]);
  // Each shape has a row of its own, 1.6 below the one before, and each level is 1.25 further to
  // the right: b and c at 1.75, d and e at 3. What belongs to a shape follows right after it.
  expect(at(layout(doc, 'compact', options), 'a', 'b', 'c', 'd', 'e')).toEqual([
    [0.5, 0.5],
    [1.75, 2.1],
    [1.75, 3.7],
    [3, 5.3],
    [3, 6.9],
  ]);
});

test.each(['tb', 'bt', 'lr', 'rl'])('one line branches to all shapes below another in a hierarchy: %s', direction => {
  const { shapes } = layout(squares(8, 'ab ac ad be bf bg bh'), `tree-${direction}`);
  const [flow, side] = direction.includes('b') ? (['y', 'x'] as const) : (['x', 'y'] as const);
  for (const links of [
    ['ab', 'ac', 'ad'],
    ['be', 'bf', 'bg', 'bh'],
  ]) {
    // Keeps the points between the ends of the routes, by their coordinate along the flow. One
    // value for all means that they share one crosswise line; a route that runs straight has no
    // such points and adds nothing.
    const bends = links.flatMap(link => shapes[`${link}~`]!.route!.slice(1, -1).map(p => round(p[flow])));
    expect(new Set(bends).size).toBe(1);
    // All lines of a shape have to leave it at one place too, in the middle of its side.
    const starts = links.map(link => round(shapes[`${link}~`]!.route![0]![side]));
    expect(new Set(starts)).toEqual(new Set([round(shapes[links[0]![0]!]![side])]));
  }
});

test.each([
  ['radial', 13, 7],
  ['grid', 11, 5],
])('one wide shape widens its own place alone: %s', (style, widest, highest) => {
  const doc = squares(9, 'ab ac ad ae af ag ah ai');
  // Nine shapes make a grid of three columns. If the width of 7 set all three, they alone would
  // take 21; the limit of 11 holds just when the other columns stay narrow.
  doc.pages[0]!.shapes.a = { ...doc.pages[0]!.shapes.a!, w: 7 };
  const page = layout(doc, style);
  const all = [...'abcdefghi'].map(id => shapeBounds(page, page.shapes[id]!)).reduce((a, b) => unionRect(a, b));
  expect([all.w < widest, all.h < highest]).toEqual([true, true]);
});

test('a tree begins at a cycle that leads to the rest, wherever that stands', () => {
  // The row begins with a, but nothing leads on from it, while b leads to both a and c. So b is
  // the root, and c stands beside a below it although it also leads back.
  const { a, b, c } = layout(squares(3, 'ba bc cb'), 'tree-tb').shapes;
  expect([b!.y < a!.y, c!.y]).toEqual([true, a!.y]);
});

test('trees with a link between them stand beside each other; without one all stay in their order', () => {
  const roots = (links: string) => {
    const page = layout(squares(6, links), 'tree-tb');
    return [...'abc'].sort((a, b) => page.shapes[a]!.x - page.shapes[b]!.x).join('');
  };
  expect(roots('ad be cf')).toBe('abc');
  // The link from a to f ties the tree of a to that of c, so these two should be neighbours. In
  // the orders "abc" and "cba" b would stand between them; the other four are all accepted.
  expect(roots('ad be cf af')).not.toMatch(/abc|cba/);
});

test('the ring of a map grows with its shapes', () => {
  const links = [...'bcdefghijklm'].map(name => `a${name}`).join(' ');
  const page = layout(squares(13, links), 'radial', { spacing: 0.35, rankGap: 0.6 });
  const [a, ...others] = at(page, ...'abcdefghijklm') as [number, number][];
  // Twelve squares with 0.35 between them need a circumference of 12 × 1.35 = 16.2, and 16.2 / 2π
  // is a radius of 2.578.
  for (const [x, y] of others) expect(Math.hypot(x - a![0], y - a![1])).toBeCloseTo(2.578, 2);
});

test.each([1, -1])('most shapes of a map stay on the side where they are', way => {
  const names = ['a', 'b', 'c', 'd', 'e'];
  const shapes = Object.fromEntries(names.map((name, i) => [name, box(6 + 1.6 * way * (i - 2), 3)]));
  // As the names are cut by one, `names[i]` is the one before `name`, so the lines form a chain
  // from a to e. With `way` at -1 the same chain starts out mirrored.
  const lines = Object.fromEntries(names.slice(1).map((name, i) => [`${name}~`, line(names[i]!, name)]));
  const [first, last] = at(layout(drawing({ ...shapes, ...lines }), 'radial'), 'a', 'e') as [number[], number[]];
  expect(Math.sign(last[0]! - first[0]!)).toBe(way);
});

test('a map whose outer ring is crowded has its branches all round, and stays small', () => {
  const shapes: Parameters<typeof drawing>[0] = { s0: box(1, 1) };
  for (let i = 1; i < 100; i++) {
    shapes[`s${i}`] = box(1 + (i % 8), 1 + i / 8);
    // Gives s0 five shapes, those five 24 together, and these the remaining 70: rings of 5, 24 and
    // 70 around the middle. The branches have to use the whole circle, or the outer ring would
    // grow far larger.
    shapes[`c${i}`] = line(`s${i < 6 ? 0 : i < 30 ? 1 + (i % 5) : 6 + (i % 24)}`, `s${i}`);
  }
  const page = layout(drawing(shapes), 'radial');
  const boxes = Object.values(page.shapes).flatMap(shape => (shape.kind === 'line' ? [] : shapeBounds(page, shape)));
  const all = boxes.reduce((a, b) => unionRect(a, b));
  expect(all.w + all.h).toBeLessThan(90);
});

test.each(['flow-tb', 'flow-lr', 'tree-tb', 'compact', 'compact-rl', 'radial', 'circular', 'grid'])(
  'nothing overlaps: %s',
  style => {
    const shapes: Parameters<typeof drawing>[0] = {};
    for (let i = 0; i < 60; i++) shapes[`s${i}`] = box(1 + (i % 8), 1 + i / 8, 0.5 + (i % 5), 0.4 + (i % 3) / 2);
    // Dividing by 2 to 5 gives a lower number than `i`, so these links lead from earlier shapes to
    // later ones without a cycle. The last five shapes, from s55 on, get no link, and the links
    // named "back" close some cycles afterwards.
    for (let i = 1; i < 55; i++) shapes[`c${i}`] = line(`s${Math.floor(i / (2 + (i % 4)))}`, `s${i}`);
    for (let i = 10; i < 50; i += 9) shapes[`back${i}`] = line(`s${i}`, `s${i - 7}`);
    const page = layout(drawing(shapes), style);
    const boxes = Object.values(page.shapes).flatMap(shape =>
      shape.kind === 'line' ? [] : [{ id: shape.id, rect: shapeBounds(page, shape) }],
    );
    const overlaps = boxes.flatMap(({ id, rect }, i) =>
      boxes.slice(i + 1).flatMap(other => (rectsIntersect(rect, other.rect, -1e-6) ? [`${id} ${other.id}`] : [])),
    );
    expect(overlaps).toEqual([]);
    // No shape may come nearer than 0.5 to the top or the left edge of the page; 0.499 leaves room
    // for rounding.
    const outer = boxes.filter(({ rect }) => rect.x < 0.499 || rect.y < 0.499);
    expect(outer).toEqual([]);
  },
);

test('connectors find their way anew; only those that are not dynamic keep their glue and style', () => {
  // Point 3 and the middle of the lower edge are both places at a side of a shape. A dynamic
  // connector gives such places up and is free to choose; one that isn't dynamic and is glued at
  // both ends keeps them.
  const glue = { begin: { shape: 'a', point: 3 }, end: { shape: 'b', rel: { x: 0.5, y: 1 } } };
  const doc = drawing({
    a: box(1, 1),
    b: box(4, 4),
    dynamic: line('a', 'b', { conn: { ...glue, route: 'rightAngle', dynamic: true, manual: [{ x: 9, y: 9 }] } }),
    fixed: line('a', 'b', { conn: { ...glue, route: 'straight', dynamic: false } }),
  });
  const { shapes } = layout(doc, 'flow-tb', { connectors: 'curved' });
  expect(shapes.dynamic!.conn).toMatchObject({ route: 'curved', begin: { shape: 'a' }, end: { shape: 'b' } });
  // `toEqual` is needed here: `toMatchObject` above would pass as well if the point were still
  // there.
  expect(shapes.dynamic!.conn!.begin).toEqual({ shape: 'a' });
  expect(shapes.dynamic!.conn!.manual).toBeUndefined();
  expect(shapes.fixed!.conn).toMatchObject({ route: 'straight', begin: { point: 3 } });
});

test('a straight connector goes round the shapes that now stand in its way', () => {
  const straight = (from: string, to: string) => line(from, to, { conn: { route: 'straight', dynamic: true } });
  const lines = { ab: straight('a', 'b'), bc: straight('b', 'c'), ac: straight('a', 'c') };
  // No `connectors` are asked for, so each line keeps its style unless it is blocked. In the
  // column a, b, c the line from a to c would run through b; the other two have nothing between
  // their ends.
  const { shapes } = layout(drawing({ a: box(1, 1), b: box(3, 1), c: box(2, 3), ...lines }), 'flow-tb');
  expect(['ab', 'bc', 'ac'].map(id => shapes[id]!.conn!.route)).toEqual(['straight', 'straight', 'rightAngle']);
});

test.each(['lr', 'rl', 'tb', 'bt'])('parts that lie in a line with two pins turn with it: %s', direction => {
  // Holds the line ends at the pins of the valve, which `freeConnectors` would otherwise release.
  // Since the ends can't move, the lines can be straight in a vertical flow only if the valve
  // itself is turned.
  pinRules.push((_page, { shape, point }) => shape === 'valve' && point !== undefined);
  const parts = { a: box(2, 2), valve: box(4, 2, 0.5, 0.3), b: box(6, 2) };
  const lines = { l: line('a', { shape: 'valve', point: 3 }), m: line({ shape: 'valve', point: 1 }, 'b') };
  const page = layout(drawing({ ...parts, ...lines }), `flow-${direction}`);
  // The rule is taken out before the expectation, so that a failed one doesn't leave it to the
  // tests that follow.
  pinRules.pop();
  expect([page.shapes.l!.route!.length, page.shapes.m!.route!.length]).toEqual([2, 2]);
});

test('an end that is meant for a part of its shape stays there', () => {
  // An end without a point counts as 0 and isn't meant for anything. Of the two ends below, the
  // rule holds the one at point 4 and not the one at point 1.
  meantEndRules.push((_page, { point = 0 }) => point >= 4);
  const rows = { begin: { shape: 'a', point: 4 }, end: { shape: 'b', point: 1 } };
  const related = drawing({
    a: box(1, 1),
    b: box(4, 4),
    l: line('a', 'b', { conn: { ...rows, route: 'rightAngle', dynamic: true } }),
  });
  expect(layout(related, 'flow-lr').shapes.l!.conn).toMatchObject({ begin: rows.begin, end: { shape: 'b' } });
});

test('containers and unselected shapes stay; a member of a group connects the group', () => {
  const doc = drawing({
    frame: box(5, 5, 4, 4, { cont: { kind: 'container', members: [] } }),
    inner: box(0.5, 0.5, 1, 1),
    pair: group(2, 5, 2, 2, ['inner']),
    a: box(6, 2),
    other: box(9, 7),
    link: line('a', 'inner'),
  });
  // The frame is chosen too, but as an empty container that no connector joins it isn't arranged.
  // The link ends at inner, which lies in the group, so it counts for pair.
  const page = layout(doc, 'flow-tb', { ids: ['frame', 'pair', 'a'], origin: { x: 1, y: 1 } });
  const before = doc.pages[0]!;
  // inner keeps its own numbers though its group moves, as its place is given within the group.
  for (const id of ['frame', 'inner', 'other']) expect(page.shapes[id]).toEqual(before.shapes[id]);
  // The corner is at 1, 1, so a, 0.75 high, has its centre at 1.375 and ends at 1.75. After the
  // gap of 0.625 the group begins at 2.375, and half its height of 2 leads to 3.375. Its width of
  // 2 puts both centres at x = 2.
  expect(at(page, 'a', 'pair')).toEqual([
    [2, 1.375],
    [2, 3.375],
  ]);
});

test('selected shapes are not laid out over those above them', () => {
  // The row is 0.75 high; flowing down, the three need 3 × 0.75 + 2 × 0.625 = 3.5. So near the
  // lower part of the page, moving them up to make room would bring them to the shape above.
  const row = { a: box(2, 9.5), b: box(4, 9.5), c: box(6, 9.5), ab: line('a', 'b'), bc: line('b', 'c') };
  const page = layout(drawing({ other: box(2, 8), ...row }), 'flow-tb', { ids: ['a', 'b', 'c'] });
  const [other, ...chosen] = ['other', 'a', 'b', 'c'].map(id => shapeBounds(page, page.shapes[id]!));
  expect(chosen.filter(place => rectsIntersect(place, other!))).toEqual([]);
});

test.each([
  ['flow-tb', 'right'],
  ['flow-lr', 'above'],
])('a remark beside a step stands where no line runs: %s', (style, place) => {
  const remark = box(3.65, 2.3, 1.1, 0.75, { master: 'flow.annotation' });
  const steps = { a: box(2, 1), b: box(2, 2.3), c: box(2, 3.6), ab: line('a', 'b'), bc: line('b', 'c') };
  const page = layout(drawing({ ...steps, remark }), style);
  const [[x, y], [stepX, stepY]] = at(page, 'remark', 'b') as [[number, number], [number, number]];
  // Flowing down, the lines use the top and bottom of b, so the remark stands to the right at the
  // same height. Flowing across, they use its left and right, and the remark stands above it with
  // the same centre.
  expect(place === 'right' ? [x > stepX + 1, y] : [x, y < stepY - 0.7]).toEqual(
    place === 'right' ? [true, stepY] : [stepX, true],
  );
});

test('data boxes and stock of a value stream stay with their processes, each on a side of its own', () => {
  const own = (x: number, y: number, kind: string, w = 0.8, h = 0.5) => box(x, y, w, h, { master: `vsm.${kind}` });
  const steps = { a: box(2, 2), b: box(6, 2), c: box(6, 5), ab: line('a', 'b'), bc: line('b', 'c') };
  const others = { data: own(6, 3, 'data'), stock: own(4.9, 2, 'inventory', 0.5), push: own(7.3, 2, 'push') };
  const page = layout(drawing({ ...steps, ...others }), 'flow-tb');
  const boxes = ['b', 'data', 'stock', 'push'].map(id => shapeBounds(page, page.shapes[id]!));
  // b is 0.75 high, so 0.375 below its top is its middle. The other three have to be centred at
  // that height, also the data box, which began below b, where the line to c now runs.
  expect(boxes.map(({ y, h }) => y + h / 2)).toEqual(boxes.map(() => expect.closeTo(boxes[0]!.y + 0.375)));
  expect(boxes.flatMap((one, i) => boxes.slice(i + 1).filter(other => rectsIntersect(one, other)))).toEqual([]);
});

test('a mark on a shape and a name below it go along with it', () => {
  const isText = { beh: { isTextBox: true } };
  const doc = drawing({
    a: box(2, 1.5),
    b: box(6, 5),
    ab: line('a', 'b'),
    mark: box(6.4, 4.7, 0.2, 0.2),
    note: box(6, 5.1, 0.6, 0.2, isText),
    name: box(6, 5.5, 1.4, 0.2, isText),
  });
  const page = layout(doc, 'flow-tb');
  const { a, b, mark, note, name } = page.shapes;
  // The differences are those of the drawing: the mark was 0.4 to the right of b, the note 0.1 and
  // the name 0.5 below its centre. b itself moves straight below a and takes them along.
  expect([b!.x, round(mark!.x - b!.x), round(note!.y - b!.y), round(name!.y - b!.y)]).toEqual([a!.x, 0.4, 0.1, 0.5]);
  expect(layout({ ...doc, pages: [page] }, 'flow-tb')).toBe(page);
});

test.each(['not chosen', 'on a locked layer'])('no shape is laid out over one that stays, which is %s', why => {
  const ring = { a: box(2, 1.5), b: box(5, 1.5), c: box(5, 4), ab: line('a', 'b'), bc: line('b', 'c') };
  const doc = drawing({ ...ring, other: box(2, 3, 1, 0.75, { layers: ['fixed'] }) }, { w: 8.5, h: 11 });
  const isLocked = why === 'on a locked layer';
  // The layer is there in both cases and differs in its lock alone. Locked, it keeps the shape out
  // when nothing is chosen; unlocked, the shape stays because the choice leaves it out.
  const layer = { id: 'fixed', name: 'Fixed', visible: true, print: true, active: false, lock: isLocked };
  doc.pages[0]!.layers.push({ ...layer, snap: true, glue: true, color: null });
  const page = layout(doc, 'flow-tb', isLocked ? {} : { ids: ['a', 'b', 'c'] });
  const [other, ...arranged] = ['other', 'a', 'b', 'c'].map(id => shapeBounds(page, page.shapes[id]!));
  expect(page.shapes.other).toBe(doc.pages[0]!.shapes.other);
  expect(arranged.filter(place => rectsIntersect(place, other!))).toEqual([]);
});

test('titles stay above what is arranged; text boxes among themselves are arranged', () => {
  const title = box(5, 0.5, 3, 0.4, { text: textOf('Title'), beh: { isTextBox: true } });
  const page = layout(drawing({ a: box(2, 2), b: box(4, 3), title, ab: line('a', 'b') }), 'flow-tb');
  expect(at(page, 'title', 'a')).toEqual([
    [5, 0.5],
    [2, 2],
  ]);
  // The shapes are 3 and 5 high, so there is little room to spare, but the title ends at 0.5 + 0.2
  // = 0.7 and a has to begin below that.
  const high = layout(drawing({ a: box(5, 3, 1, 3), b: box(7, 4.5, 1, 5), title, ab: line('a', 'b') }), 'flow-tb');
  expect(shapeBounds(high, high.shapes.a!).y).toBeGreaterThan(0.7);
  // `layoutNodes` leaves titles out only if something else remains to be arranged. Here there is
  // nothing but text boxes, so they are the shapes of the layout.
  expect(at(layout(drawing({ title, other: title }), 'grid'), 'title', 'other')[0]).not.toEqual([5, 0.5]);
  // What stood in the middle below a title does so again, also below a mere box that is one.
  const banner = box(5, 0.5, 6, 0.5, 'Title');
  for (const top of [title, banner]) {
    // a and b stand at 2 and 8, with their middle at 5, just below that of the title. Arranged in
    // one column, both have to be at 5 and not at the left, where a was.
    const below = layout(drawing({ a: box(2, 2), b: box(8, 2), top, ab: line('a', 'b') }), 'flow-tb');
    expect(at(below, 'top')).toEqual([[5, 0.5]]);
    expect(at(below, 'a', 'b').map(([x]) => x)).toEqual([5, 5]);
  }
});

test('where a remark stands beside the top of a drawing, the shapes are laid out below it', () => {
  // The remark reaches down to 1.5 at the left while a stands beside it at the same height.
  // Keeping the old top of the drawing would let the map, which spreads to both sides of a, run
  // into it.
  const remark = box(2, 1, 2.4, 1, { text: textOf('Remark'), beh: { isTextBox: true } });
  const others = {
    b: box(3, 3),
    c: box(5, 3),
    d: box(7, 3),
    ab: line('a', 'b'),
    ac: line('a', 'c'),
    ad: line('a', 'd'),
  };
  const doc = drawing({ remark, a: box(5, 1), ...others }, { w: 8.5, h: 5 });
  const page = layout(doc, 'radial');
  const [text, ...shapes] = ['remark', 'a', 'b', 'c', 'd'].map(id => shapeBounds(page, page.shapes[id]!));
  expect(shapes.filter(place => rectsIntersect(place, text!))).toEqual([]);
});

test('the shapes keep their corner of the page, and what is arranged already stays as it is', () => {
  // In a row the three squares take 3 + 2 × 0.625 = 4.25. Beginning at 0.5 they end at 4.75 and
  // fit the page of 5, which may not grow.
  const doc = squares(3, 'ab bc', { w: 5, h: 4, autoSize: false });
  const page = layout(doc, 'flow-lr');
  expect([page.w, page.h]).toEqual([5, 4]);
  expect(at(page, 'a')).toEqual([[1, 1]]);

  const arranged = { ...doc, pages: [page] };
  expect(layout(arranged, 'flow-lr')).toBe(page);
  edit(squares(0), (draft, empty) => expect(layoutShapes(draft, empty, 'flow-tb')).toBe(false));
});

test('empty containers that connectors join are arranged like other shapes', () => {
  // Without members a container passes for a mere frame in `isNode`, unless a connector joins it,
  // as the line does here for both.
  const empty: Partial<Shape> = { cont: { kind: 'container', members: [] } };
  const server = drawing({ a: box(1, 1, 2, 1, empty), b: box(6, 1, 2, 1, empty), ab: line('a', 'b') });
  const page = edit(server, (doc, page) => void layoutShapes(doc, page, 'flow-tb'));
  expect(page.shapes.b!.y).toBeGreaterThan(page.shapes.a!.y + 1);
});

test('containers are laid out inside, then as whole boxes', () => {
  // Membership is written on both sides: `members` names what a container holds, and `memberOf`
  // below names the container of each shape. The two have to agree.
  const holds = (...members: string[]) => ({
    cont: { kind: 'container', members, autoResize: 'expand', heading: 'top' } as const,
  });
  const inside = (memberOf: string) => ({ memberOf });
  const doc = drawing({
    outer: box(4, 5, 7, 9, holds('one', 'c')),
    one: box(3, 3, 3, 3, holds('a', 'b')),
    two: box(12, 5, 6, 9, holds('d', 'e', 'f')),
    a: box(2.5, 3, 1, 0.75, inside('one')),
    b: box(3.5, 3, 1, 0.75, inside('one')),
    c: box(3, 7, 1, 0.75, inside('outer')),
    d: box(10, 3, 1, 0.75, inside('two')),
    e: box(13, 3, 1, 0.75, inside('two')),
    f: box(13, 8, 1, 0.75, inside('two')),
    free: box(1, 14),
    ab: line('a', 'b'),
    bc: line('b', 'c'),
    cd: line('c', 'd'),
    de: line('d', 'e'),
    df: line('d', 'f'),
    last: line('f', 'free'),
  });
  const page = layout(doc, 'flow-tb');
  const boxOf = (id: string) => shapeBounds(page, page.shapes[id]!);
  const isIn = (id: string, container: string) => rectInside(boxOf(id), boxOf(container));
  expect(['a', 'b'].every(id => isIn(id, 'one')) && ['one', 'c'].every(id => isIn(id, 'outer'))).toBe(true);
  expect(['d', 'e', 'f'].every(id => isIn(id, 'two'))).toBe(true);
  const order = ['outer', 'two', 'free'].map(boxOf);
  // `slice(1)` shifts the index, so `order[i]` is the box before the one compared. Links between
  // members count for their containers: c to d puts two below outer, and f to free puts free below
  // two.
  expect(order.slice(1).every(({ y }, i) => y > order[i]!.y + order[i]!.h)).toBe(true);
  expect([boxOf('b').y > boxOf('a').y, boxOf('c').y > boxOf('one').y + boxOf('one').h]).toEqual([true, true]);
  // e and f stood at heights 3 and 8; both follow d, so they end up in one row. The box around
  // them was 6 wide and has to shrink to what they need.
  expect([boxOf('e').y, boxOf('two').w < 6]).toEqual([boxOf('f').y, true]);
});

test('what a container in a lane holds runs along the lane', () => {
  const doc = drawing({
    lane: box(6, 3, 11, 3, {
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', members: ['first', 'sub'], autoResize: 'none' },
    }),
    sub: box(7, 3, 4, 2, {
      memberOf: 'lane',
      cont: { kind: 'container', members: ['a', 'b'], autoResize: 'expand' },
    }),
    first: box(2, 3, 1, 0.75, { memberOf: 'lane' }),
    a: box(6, 3, 1, 0.75, { memberOf: 'sub' }),
    b: box(8, 3, 1, 0.75, { memberOf: 'sub' }),
    on: line('first', 'sub'),
    ab: line('a', 'b'),
  });
  const page = layout(doc, 'flow-tb');
  const [[ax, ay], [bx, by]] = at(page, 'a', 'b') as [number[], number[]];
  // Asked to flow down, the steps in sub still run from left to right, as the lane is horizontal.
  // Stacked, they would need more height, but the lane has to keep its 3.
  expect([ay, ax! < bx!, page.shapes.lane!.h]).toEqual([by, true, 3]);
});

test('notes below a swimlane chart stay where they are while its steps are put in order', () => {
  const doc = drawing({
    lane: box(5, 3, 9, 3, { sol: { cff: 'lane', dir: 'h' }, cont: { kind: 'swimlane', members: ['a', 'b'] } }),
    a: box(2, 2.2, 1, 0.75, { memberOf: 'lane' }),
    b: box(3.5, 3.6, 1, 0.75, { memberOf: 'lane' }),
    ab: line('a', 'b'),
    tip: box(3, 5.5, 3, 0.5),
    hint: box(7, 5.5, 3, 0.5),
  });
  const page = layout(doc, 'flow-tb');
  expect(at(page, 'tip', 'hint')).toEqual([
    [3, 5.5],
    [7, 5.5],
  ]);
  // Nothing else shares their lane, so both steps come to stand in one row of it; the two boxes
  // below belong to no lane and have no links, and they aren't pulled into the order.
  expect(page.shapes.a!.y).toBe(page.shapes.b!.y);
});

test('what lines from outside lead to stands beside the other shapes of a container, not below them', () => {
  const members = ['place', 'pay', 'browse'];
  const inside = (x: number, y: number) => box(x, y, 1, 0.75, { memberOf: 'shop' });
  const doc = drawing({
    shop: box(5, 4, 5, 5, { cont: { kind: 'container', members, autoResize: 'fit' } }),
    user: box(1, 3),
    place: inside(4, 3),
    pay: inside(6, 3),
    browse: inside(4, 5),
    first: line('user', 'place'),
    second: line('user', 'browse'),
    third: line('place', 'pay'),
  });
  // Within the shop no line touches browse, so looking at its members alone would treat it as
  // loose and put it below the rest. The lines from user make place and browse equals in the first
  // row, with pay in the next.
  const [place, pay, browse] = at(layout(doc, 'flow-tb'), ...members);
  expect([browse![1], pay![1]! > place![1]!]).toEqual([place![1], true]);
});

test('a container that follows what it holds goes round the names below that, too', () => {
  slots.besideBounds = (_, __, { kind, x, y }) => (kind === 'line' ? null : { x: x - 0.3, y: y + 0.4, w: 0.6, h: 0.2 });
  try {
    const inside = (x: number) => box(x, 3, 1, 0.8, { memberOf: 'zone' });
    const zone = box(3, 3, 4, 3, {
      cont: { kind: 'container', members: ['a', 'b'], autoResize: 'expand', margin: 0.1 },
    });
    const { shapes } = layout(drawing({ zone, a: inside(2), b: inside(4), ab: line('a', 'b') }), 'flow-lr');
    // The name ends 0.4 + 0.2 = 0.6 below the centre of its shape, which itself ends at 0.4. With
    // the margin of 0.1 the lower edge of the zone is 0.7 below that centre.
    expect(shapes.zone!.y + shapes.zone!.h / 2).toBeCloseTo(shapes.a!.y + 0.7);
  } finally {
    delete slots.besideBounds;
  }
});

test('the page grows by whole sheets for what has no room on it', () => {
  // Twenty squares make 5 columns and 4 rows: 5 + 4 × 2 = 13 wide and 4 + 3 × 2 = 10 high. Both
  // are more than one sheet of 11 by 8.5 and less than two.
  const page = layout(squares(20, '', { w: 11, h: 8.5, autoSize: true }), 'grid', { spacing: 2 });
  expect([page.w / 11, page.h / 8.5]).toEqual([2, 2]);
});

test('a shape whose place is protected stays, and the others are arranged around it', () => {
  const doc = squares(3, 'ab bc');
  // Both directions have to be protected for `isPinned`. b stays at 2.2, 4, and the others take
  // their places from it: 1.625 above and below, at 2.375 and 5.625.
  Object.assign(doc.pages[0]!.shapes.b!, { y: 4, prot: { x: true, y: true } });
  expect(at(layout(doc, 'flow-tb'), 'a', 'b', 'c')).toEqual([
    [2.2, 2.375],
    [2.2, 4],
    [2.2, 5.625],
  ]);
});

test('a branch of a tree stays on its side, however high it stands', () => {
  // no stands higher than yes, so an order that went by height first would begin with it. Across a
  // tree that flows down, it is the side that decides.
  const doc = drawing({ a: box(3, 1), yes: box(3, 3), no: box(5, 1), l: line('a', 'yes'), m: line('a', 'no') });
  const [[left], [right]] = at(layout(doc, 'tree-tb'), 'yes', 'no') as [[number], [number]];
  expect(left).toBeLessThan(right);
});

test('trees that have nothing to do with each other don’t push each other off the page', () => {
  // The links make four layers of four shapes. With 0.5 between them, such a layer needs 4.5 from
  // its first centre to its last, so a spread of 8 leaves some room to give way but none for parts
  // that drive each other apart.
  const page = layout(squares(16, 'ae bf cg dh ei fj gk hl im jn ko lp af ck em'), 'flow-tb', { spacing: 0.5 });
  const places = Object.values(page.shapes).flatMap(({ kind, x }) => (kind === 'line' ? [] : x));
  expect(Math.max(...places) - Math.min(...places)).toBeLessThan(8);
});

test('a gap is as wide as the text in it needs, and the next one as usual', () => {
  const doc = drawing({
    a: box(1, 1, 1, 1),
    b: box(3, 1, 1, 1),
    c: box(5, 1, 1, 1),
    ab: line('a', 'b', { text: textOf('sends a signed purchase order') }),
    bc: line('b', 'c'),
  });
  const [[a], [b], [c]] = at(layout(doc, 'flow-lr'), 'a', 'b', 'c') as [number[], number[], number[]];
  // The text widens the gap from a to b alone. From b to c it is the usual 1 + 0.625.
  expect([b! - a! > 3, round(c! - b!)]).toEqual([true, 1.625]);
});

test.each([
  ['flow-lr', 0.08],
  ['flow-tb', 1.6],
])('a bar stands across the flow: %s', (style, width) => {
  const shapes = { a: box(2, 2), bar: box(4, 2, 1.6, 0.08), b: box(6, 1), c: box(6, 3) };
  const lines = { l: line('a', 'bar'), m: line('bar', 'b'), n: line('bar', 'c') };
  const page = layout(drawing({ ...shapes, ...lines }), style);
  // The bar is drawn lying, 1.6 by 0.08. That is right for a flow down the page; when the flow
  // runs across, the bar has to be turned upright, so its bounds are 0.08 wide.
  expect(shapeBounds(page, page.shapes.bar!).w).toBeCloseTo(width);
  expect(layout({ ...drawing({}), pages: [page] }, style)).toBe(page);
});

test('a bar at which unequal branches end stands in their middle, and what follows below it', () => {
  const steps = { a: box(4, 4), b: box(2, 5), c: box(2, 6), d: box(6, 5), e: box(4, 9) };
  // At 1.6 by 0.08 these are more than eight times as long as thick, which makes them bars for the
  // layered layout. A bar stands in the middle of all its links, also those that merely pass
  // through a layer.
  const bars = { fork: box(4, 4.5, 1.6, 0.08), join: box(4, 8, 1.6, 0.08) };
  const links = 'a>fork fork>b fork>d b>c c>join d>join join>e'.split(' ').map(link => link.split('>'));
  const lines = Object.fromEntries(links.map(([from, to]) => [`${from}~${to}`, line(from!, to!)]));
  const xs = at(layout(drawing({ ...steps, ...bars, ...lines }), 'flow-tb'), 'a', 'fork', 'b', 'c', 'd', 'join', 'e');
  const [middle, left, right] = [xs[0]![0]!, xs[2]![0]!, xs[4]![0]!];
  // The left branch has two steps and the right one has one. The join still has to stand midway
  // between them, in line with a and the fork, and e follows straight below it.
  expect(xs.map(([x]) => x)).toEqual([middle, middle, left, left, right, middle, middle]);
  expect([left < middle, middle - left]).toEqual([true, expect.closeTo(right - middle)]);
});

test('texts of lines there and back that have no room beside each other have it one below the other', () => {
  const gap = (there: string, back: string) => {
    const lines = { l: line('a', 'b', { text: textOf(there) }), m: line('b', 'a', { text: textOf(back) }) };
    const places = at(layout(drawing({ a: box(2, 2), b: box(2, 4), ...lines }), 'tree-tb'), 'a', 'b');
    // Both shapes are 0.75 high, so taking that from the distance of their centres leaves the gap
    // between them.
    return places[1]![1]! - places[0]![1]! - 0.75;
  };
  expect(gap('wait for the next input', 'an input arrives') - gap('on', 'off')).toBeGreaterThan(0.2);
});

test('the text of a line back to its own shape has room beside that', () => {
  const doc = drawing({
    a: box(1, 1),
    b: box(1, 3),
    c: box(3, 3),
    ab: line('a', 'b'),
    ac: line('a', 'c'),
    loop: line('b', 'b', { text: textOf('waits for the next signal') }),
  });
  const page = layout(doc, 'flow-tb');
  const [[b], [c]] = at(page, 'b', 'c') as [number[], number[]];
  // Both shapes are 1 wide, so more than 2 remains between b and c for the text. b also moves to
  // the right from 1, where it began.
  expect([b! > 2, c! - b! > 3]).toEqual([true, true]);
  expect(layout({ ...doc, pages: [page] }, 'flow-tb')).toBe(page);
});

test.each(['flow-tb', 'tree-tb'])(
  'long texts between the shapes of a row, and of the next one, cover neither each other nor a shape: %s',
  style => {
    const says = (from: string, to: string, text: string) => line(from, to, { text: textOf(text) });
    const lines = {
      ab: says('a', 'b', 'sends a signed purchase order'),
      ac: says('a', 'c', 'orders the goods from stock'),
      ad: says('a', 'd', 'asks for another offer'),
      cd: says('c', 'd', 'hands over the parcel'),
    };
    const doc = drawing({ a: box(3, 1), b: box(1, 3), c: box(3, 3), d: box(5, 3), ...lines });
    const page = layout(doc, style);
    const shapes = Object.values(page.shapes);
    // Shapes without a label give nothing here and drop out of the list.
    const texts = shapes.flatMap(shape => labelBox(shape, effectiveStyle(doc, shape, themeOf(doc, page))) ?? []);
    const boxes = shapes.filter(({ kind }) => kind !== 'line').map(shape => shapeBounds(page, shape));
    const covered = texts.filter((text, i) =>
      [...texts.slice(i + 1), ...boxes].some(other => rectsIntersect(text, other, -0.02)),
    );
    // The number of texts is checked too: if a label were missing, the list of covered ones could
    // be empty for no good reason.
    expect([texts.length, covered]).toEqual([4, []]);
  },
);

test('a line that hangs at one shape alone goes along with it, and no other shape lies on it', () => {
  const doc = drawing({
    a: box(2, 1),
    b: box(4, 3),
    ab: line('a', 'b'),
    glued: line('a', [2, 2], { conn: { route: 'straight', dynamic: false } }),
    drawn: line([4, 4.4], [4, 3.375]),
  });
  const page = layout(doc, 'flow-tb');
  const [before, after] = [doc.pages[0]!, page].map(({ shapes }) => {
    const [a, b, glued, drawn] = ['a', 'b', 'glued', 'drawn'].map(id => shapes[id]!);
    return [glued!.end!.y - a!.y, drawn!.begin!.x - b!.x, drawn!.end!.y - b!.y].map(round);
  });
  expect(after).toEqual(before);
  // Without the glued line, b would be 0.75 + 0.625 = 1.375 below a. The line reaches 1 below the
  // centre of a, and b has to clear that as well.
  expect(page.shapes.b!.y - page.shapes.a!.y).toBeGreaterThan(2);
});

test('lifelines keep their places, and a ball stays in its socket', () => {
  // At 0.7 wide, the socket ends at 5.35 and the ball begins at 5.25. This overlap is what makes
  // the ball go along with the socket, and the line from the ball to b then counts as one from the
  // socket.
  const symbol = (x: number, kind: string) => box(x, 3, 0.7, 0.3, { master: `uml.cmp.${kind}` });
  const doc = drawing({
    life: box(1, 1, 1, 3, { master: 'uml.seq.lifeline' }),
    a: box(3, 3),
    socket: symbol(5, 'required'),
    ball: symbol(5.6, 'provided'),
    b: box(7, 3),
    in: line('a', 'socket'),
    out: line('ball', 'b'),
  });
  const page = layout(doc, 'flow-tb');
  expect(page.shapes.life).toBe(doc.pages[0]!.shapes.life);
  const [[x, y], [ballX, ballY]] = at(page, 'socket', 'ball') as [number[], number[]];
  expect([round(ballX! - x!), ballY]).toEqual([0.6, y]);
});

test('a ring follows the connectors, clockwise', () => {
  const page = layout(squares(6, 'ad db bf fc ce ea'), 'circular');
  const places = at(page, 'a', 'd', 'b', 'f', 'c', 'e').map(([x, y]) => ({ x: x!, y: y! }));
  // a and f are the first and the fourth of six, so they face each other, and the middle of the
  // ring lies halfway between them.
  const middle = { x: (places[0]!.x + places[3]!.x) / 2, y: (places[0]!.y + places[3]!.y) / 2 };
  // Gives the angle from the top, clockwise, in sixths of a turn; y grows downwards, hence the
  // swapped difference. Beyond half a turn the angle is negative, so adding 6 and taking the rest
  // makes, say, -2 into 4.
  const turns = places.map(({ x, y }) => Math.atan2(x - middle.x, middle.y - y) / (Math.PI / 3));
  expect(turns.map(turn => (Math.round(turn) + 6) % 6)).toEqual([0, 1, 2, 3, 4, 5]);
});

test.each([
  ['ca da ea ab bc bd be', 'bcde'],
  ['ab bc cd da', 'abcd'],
])('a cycle begins where clearly fewest lines run backwards, else at the first shape: %s', (links, order) => {
  // In the first case three lines lead back if a comes first, but just the one from a to b if b
  // does. In the second, each start leaves one line leading back, so the first shape wins.
  const page = layout(squares(5, links), 'flow-tb');
  const heights = [...order].map(id => page.shapes[id]!.y);
  // `toSorted` returns a copy; sorting in place would change both sides of the comparison. Equal
  // heights pass, as for c, d and e in one layer.
  expect(heights).toEqual(heights.toSorted((a, b) => a - b));
});

test.each(['flow-tb', 'flow-lr', 'flow-bt', 'tree-tb', 'compact', 'compact-rl', 'radial', 'circular', 'grid'])(
  'laid out again, a drawing stays as it is: %s',
  style => {
    const names = [...'abcdefgh'];
    const once = squares(8, 'ab bc bd ce de eb fa ef');
    once.pages[0] = layout(once, style);
    expect(at(layout(once, style), ...names)).toEqual(at(once.pages[0], ...names));
  },
);

test.each(['tree-bt', 'tree-rl', 'compact-bt'])('where more lines lead back than on, too: %s', style => {
  const once = squares(4, 'ab ba bc cb bd da ca');
  once.pages[0] = layout(once, style);
  // Here the record itself has to be the same, which is stricter than comparing rounded places.
  expect(layout(once, style)).toBe(once.pages[0]);
});

test.each([
  ['flow-lr', 'ab bc cd da', 'abcd'],
  ['flow-rl', 'ab bc cd da', 'dcba'],
  ['tree-lr', 'ab bc cd da', 'abcd'],
  ['flow-lr', 'ab ba bc cb cd dc', 'abcd'],
])('shapes that stand in a ring flow across the page from the first one: %s, %s', (style, links, order) => {
  // a stands at the top and d is furthest to the left, so an order that went by x alone would
  // begin at d.
  const shapes: Parameters<typeof drawing>[0] = { a: box(4, 1), b: box(7, 4), c: box(4, 7), d: box(1, 4) };
  for (const link of links.split(' ')) shapes[`${link}~`] = line(link[0]!, link[1]!);
  const once = drawing(shapes);
  once.pages[0] = layout(once, style);
  expect([...'abcd'].sort((p, q) => once.pages[0]!.shapes[p]!.x - once.pages[0]!.shapes[q]!.x).join('')).toBe(order);
  expect(layout(once, style)).toBe(once.pages[0]);
});

test('on a page that was larger for its shapes before, too', () => {
  // The page has grown to two widths of its base of 8.5, because b ends at 8.3 + 0.75 = 9.05.
  // Arranged, the two need 1.5 + 0.625 + 1.5 = 3.625, so the page can go back to one.
  const grown = { w: 17, autoSize: true, autoBase: { x: 0, y: 0, w: 8.5, h: 11 } };
  const once = drawing({ a: box(5.4, 1, 1.5), b: box(8.3, 2, 1.5), ab: line('a', 'b') }, grown);
  once.pages[0] = layout(once, 'flow-lr');
  expect(once.pages[0].w).toBe(8.5);
  expect(layout(once, 'flow-lr')).toBe(once.pages[0]);
});

test('lists that begin with shapes of unlike heights stay in their order, too', () => {
  const doc = drawing({
    a: box(2, 2, 1, 2),
    b: box(5, 2),
    c: box(2, 5),
    d: box(5, 5),
    ac: line('a', 'c'),
    bd: line('b', 'd'),
  });
  const once = layout(doc, 'compact');
  // a is 2 high and b 0.75. With their tops on one line, the centre of b would be the higher one,
  // so an order by centres could swap the two lists in the second pass.
  expect(at(layout({ ...doc, pages: [once] }, 'compact'), 'a', 'b')).toEqual(at(once, 'a', 'b'));
});
