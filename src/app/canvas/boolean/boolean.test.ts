/*
 * Runs the shape operations as commands on small drawings and measures what they leave in the
 * shared store. A test puts a drawing in place, selects shapes by id, runs an `op.` command and
 * reads the results from the selection, often together with the page, the toast and the undo
 * labels. The store outlives a single test, so a fresh drawing is set before each one. The order
 * of the selected ids matters: the first shape is the one that is cut, and it hands on its id,
 * text and look.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { offsetRing } from '../../core/geometry/offset-ring.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { signedArea } from '../../core/geometry/polyline.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { IconGeom, Segments, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { worldPaths } from './outline.ts';
import './index.ts';

const circle = { geom: { t: 'preset', p: 'ellipse' } } as const;
/**
 * Clears the toast as well, so that a message left by an earlier operation can't pass for one of
 * the next.
 */
const open = (shapes: Parameters<typeof drawing>[0]) => {
  store.setDoc(drawing(shapes));
  store.toast = null;
};
/**
 * The operations select what they make, so the selection is their result. It is read anew at each
 * call, because a later command or an undo changes it.
 */
const made = (): Shape[] => store.selShapes;
/**
 * A tiny negative number is rounded to -0, which `toEqual` tells apart from 0; `|| 0` makes it a
 * plain 0.
 */
const round = (n: number) => Number(n.toFixed(3)) || 0;
/**
 * Here x and y are the middle of a shape: `box(2, 2, 2, 2)` reaches from 1 to 3 both ways.
 */
const place = ({ x, y, w, h }: Shape) => [x, y, w, h].map(round);

/** Numbers of corners of a shape's rings, curves as chords. */
const rings = (shape: Shape) =>
  worldPaths(store.doc, store.docPage, shape).flatMap(({ segs }) => flattenPath(segs).map(({ pts }) => pts.length));

// `a` covers 1 to 3 and `b` 2 to 4 both ways, so they share the unit square from 2 to 3. `far`
// touches neither, and the circle `hole` lies wholly within `a`.
beforeEach(() =>
  open({
    a: box(2, 2, 2, 2, 'First'),
    b: box(3, 3, 2, 2, 'Second'),
    far: box(8, 2, 1, 1),
    hole: box(2, 2, 1, 1, circle),
    link: line('a', 'b'),
    picture: box(5, 6, 1, 1, { kind: 'image', geom: { t: 'none' } }),
  }),
);

describe('set operations', () => {
  // The joint outline reaches from 1 to 4, hence the middle 2.5 and the size 3, and two squares
  // that overlap at a corner have 8 corners together. The connector and the picture are selected
  // too, yet only `b` leaves the page.
  test('Union keeps the text and the place of the first shape, and the connectors', () => {
    store.select(['a', 'b', 'link', 'picture']);
    run('op.union');
    const [shape] = made();
    expect([made().length, place(shape!), rings(shape!), plainTextOf(shape!)]).toEqual([
      1,
      [2.5, 2.5, 3, 3],
      [8],
      'First',
    ]);
    expect([shape!.id, shape!.name]).toEqual(['a', 'a']);
    expect(store.docPage.root).toEqual(['a', 'far', 'hole', 'link', 'picture']);
    expect(store.undoLabels()).toEqual(['Union']);
  });

  // One inner list stands for one shape made, with the corners of each of its rings. Two squares
  // that overlap at a corner leave an L of 6 corners on either side and a square of 4 between
  // them: Combine keeps both Ls in one shape, while Fragment makes three shapes.
  test.each([
    ['union', ['a', 'far'], [[4, 4]]],
    ['combine', ['a', 'b'], [[6, 6]]],
    ['intersect', ['a', 'b'], [[4]]],
    ['subtract', ['a', 'b'], [[6]]],
    ['fragment', ['a', 'b'], [[4], [6], [6]]],
  ])('%s of %s', (operation, ids, expected) => {
    store.select(ids);
    run(`op.${operation}`);
    expect(made().map(shape => rings(shape).sort())).toEqual(expected);
    const [first] = ids;
    const left = ids.filter(id => store.docPage.shapes[id]);
    // Fragment gives its pieces new ids and removes both sources; the others go on under the id of
    // the first shape.
    expect(left).toEqual(operation === 'fragment' ? [] : [first]);
  });

  // The line is 6 of 24 wide on an icon of 1 by 1, so it covers 1 × 0.25 of the badge's area of 4.
  // Its two round ends add a circle of radius 0.125, about 0.049, which the tolerance of 0.06 lets
  // pass. With a fill the whole plate of about 1 × 1 counts instead.
  test.each([
    ['cuts what its lines cover out of a badge', 'none', 4 - 0.25, undefined],
    ['cuts its plate out of it, and says that its lines are gone', 'solid', 4 - 1, /lines are gone/],
  ] as const)('an icon %s', (_, type, expected, told) => {
    const icon: IconGeom = { t: 'icon', vb: [24, 24], els: [{ d: 'M0 12H24' }], sw: 6 };
    open({ badge: box(2, 2, 2, 2), icon: box(2, 2, 1, 1, { geom: icon, style: { fill: { type } } }) });
    store.select(['badge', 'icon']);
    run('op.subtract');
    const outline = worldPaths(store.doc, store.docPage, made()[0]!).flatMap(({ segs }) => flattenPath(segs, 0.001));
    // A hole runs against its outer ring and has an area of the other sign, so the plain sum
    // already takes it off. The absolute value may only be taken of the sum, not of the single
    // rings.
    const area = Math.abs(outline.reduce((sum, { pts }) => sum + signedArea(pts), 0));
    // The ends of lines are round, and so are the corners of plates.
    expect(Math.abs(area - expected)).toBeLessThan(0.06);
    // Without an expected message this compares with undefined, so the first case also proves that
    // no toast was shown.
    expect(store.toast?.text).toEqual(told && expect.stringMatching(told));
  });

  test('an icon of lines that is united with a shape is filled with the colour of its lines', () => {
    const geom: IconGeom = { t: 'icon', vb: [24, 24], els: [{ d: 'M0 12H24' }], sw: 6 };
    const style = { fill: { type: 'none' as const }, line: { color: '#aa0000' } };
    open({ icon: box(2, 2, 1, 1, { geom, style }), b: box(2.5, 2, 1, 1) });
    store.select(['icon', 'b']);
    run('op.union');
    expect(made().map(({ style }) => [style?.fill, style?.line])).toEqual([
      [{ type: 'solid', color: '#aa0000' }, { pattern: 0 }],
    ]);
  });

  test('a circle leaves a hole in a square, the square nothing of the circle', () => {
    // The circle comes first here, so the square is taken from it and nothing is left: a message,
    // and no step to undo. The other order below gives the 4 corners of the square and a second
    // ring for the circle.
    store.select(['hole', 'a']);
    run('op.subtract');
    expect([store.toast?.text, store.undoLabels()]).toEqual([
      "Subtract didn't produce any shape (the shapes may not overlap).",
      [],
    ]);
    store.select(['a', 'hole']);
    run('op.subtract');
    expect(made().map(rings)).toEqual([[4, expect.any(Number)]]);
  });

  // The digits are the kinds of segments in order: 0 begins a ring, 1 is a straight side, 2 a
  // curve and 3 closes the ring. The circle consists of four curves. Its part within the square
  // has two of them, cut short; the union has four, as the upper and lower left ones go on for a
  // bit beyond the square's side.
  test.each([
    ['subtract', '01122113'],
    ['intersect', '02123'],
    ['union', '0112222113'],
  ])('curves stay curves after %s, and are cut where they meet the other outline', (operation, kinds) => {
    open({ a: box(2, 2, 2, 2), b: box(3.2, 2, 2, 2, circle) });
    store.select(['a', 'b']);
    run(`op.${operation}`);
    const { segs } = worldPaths(store.doc, store.docPage, made()[0]!)[0]!;
    expect(segs.map(([kind]) => kind).join('')).toBe(kinds);
    // The last two numbers of a segment are where it ends, also for a curve, whose control points
    // come before them. A closing segment has no point.
    const ends = segs.flatMap(seg => (seg[0] === 3 ? [] : [seg.slice(-2).map(round)]));
    // A circle around 3.2 with the radius 1 crosses the line at 3.
    expect(ends).toContainEqual([3, 1.02]);
    expect(ends).toContainEqual([3, 2.98]);
  });

  test('holes stay holes, in shapes as they are drawn and in what is made of them', () => {
    const donut = { geom: { t: 'preset', p: 'donut' } } as const;
    // The small square lies in the donut's hole without touching it, so the union has three rings:
    // the outer edge, the hole and the square. The bar from 2 to 4 then gives six pieces: the rest
    // and the covered part of both ring and square, and the bar's own parts in the hole and
    // outside.
    open({ a: box(2, 2, 2, 2, donut), inHole: box(2, 2, 0.5, 0.5), across: box(3, 2, 2, 0.2) });
    store.select(['a', 'inHole']);
    run('op.union');
    expect(made().map(shape => rings(shape).length)).toEqual([3]);
    store.select([made()[0]!.id, 'across']);
    run('op.fragment');
    expect(made()).toHaveLength(6);
  });

  test('Fragment takes a shape apart into its parts, without their text', () => {
    // Union makes one shape of two separate rings and leaves it selected, so Fragment works here
    // on a single shape, which still carries the text of `a`.
    store.select(['a', 'far']);
    run('op.union');
    run('op.fragment');
    expect(made().map(place)).toEqual([
      [2, 2, 2, 2],
      [8, 2, 1, 1],
    ]);
    expect(made().map(({ text }) => text)).toEqual([undefined, undefined]);
  });

  test('what is filled counts as an area, also where its outline is not closed; a group gives the look of its first member', () => {
    const segs: Segments = [
      [0, 0, 0],
      [1, 1, 0],
      [1, 1, 1],
      [1, 0, 1],
    ];
    const style = { fill: { type: 'solid', color: '#cc0000' } } as const;
    const icon: Partial<Shape> = { geom: { t: 'path', paths: [{ segs, fill: true, stroke: true }] } };
    // The first member has no fill, and the look expected below is that of `part`, the first one
    // that is filled. Both members cover 1 to 3 on the page, so the union with `b` has 8 corners.
    open({
      lines: box(1, 1, 2, 2, { ...icon, style: { fill: { type: 'none' } } }),
      part: box(1, 1, 2, 2, { ...icon, style }),
      g: group(2, 2, 2, 2, ['lines', 'part']),
      b: box(3, 3, 2, 2),
    });
    store.select(['g', 'b']);
    run('op.union');
    expect(made().map(shape => [rings(shape), shape.style])).toEqual([[[8], style]]);
  });

  test('shapes side by side become one without a seam, and no slivers', () => {
    // Sums such as 0.15 + 3 × 0.1 aren't exact in floating point, so sides that should coincide
    // can differ in their last digits. Taken literally, that would leave a seam in the union or
    // thin extra pieces in Fragment.
    open(Object.fromEntries([0, 1, 2, 3].map(i => [`s${i}`, box(0.15 + i * 0.1, 1, 0.1, 1 / 3)])));
    store.select(['s0', 's1', 's2', 's3']);
    run('op.union');
    expect(made().map(rings)).toEqual([[4]]);
    store.undo();
    run('op.fragment');
    expect(made()).toHaveLength(4);
  });

  test('text boxes stay, and one shape alone is as it was', () => {
    const note = box(2, 2, 1, 1, { text: textOf('Note'), style: { fill: { type: 'none' }, line: { pattern: 0 } } });
    open({ a: box(2, 2, 2, 2), note, b: box(3, 3, 2, 2) });
    const { doc } = store;
    for (const operation of ['union', 'subtract', 'join']) {
      store.select(['a', 'note']);
      run(`op.${operation}`);
      // The very same object, not just an equal one: with the text box left out only one shape
      // remains, and nothing may be changed. In the later rounds this also needs the undo below to
      // bring back that object.
      expect(store.doc).toBe(doc);
      store.select(['a', 'note', 'b']);
      run(`op.${operation}`);
      expect([Object.keys(store.docPage.shapes), plainTextOf(store.docPage.shapes.a!)]).toEqual([['a', 'note'], '']);
      store.undo();
    }
  });

  test('connectors end at the new outline, at what is left or the nearest piece', () => {
    // `out` begins at the right side of `a`, at (3, 2), and `into` ends at the left side of `b`,
    // at (2, 2). The union reaches from 1 to 4, so both points are inside it and the ends must
    // move.
    open({
      a: box(2, 2, 2, 2),
      b: box(3, 2, 2, 2),
      c: box(8, 2),
      out: line({ shape: 'a', point: 3 }, 'c'),
      into: line('c', { shape: 'b', point: 1 }),
    });
    const ends = () => {
      const { out, into } = store.docPage.shapes;
      return [out!.begin!, into!.end!].map(({ x, y }) => [round(x), round(y)]);
    };
    const before = ends();
    store.select(['a', 'b']);
    run('op.union');
    // The right side of the first one is inside of the other now, the left side of that one inside of the first.
    expect(ends()).toEqual([
      [4, 2],
      [1, 2],
    ]);
    store.undo();
    expect(ends()).toEqual(before);
    store.select(['a', 'b']);
    // The pieces meet at 2 and 3, so both points still lie on outlines and the ends needn't move.
    // The connector must be tied to one of the new pieces though, since `a` is gone.
    run('op.fragment');
    expect(ends()).toEqual(before);
    expect(store.sel).toContain(store.docPage.shapes.out!.conn!.begin!.shape);
  });

  test('shapes in a group are left alone, with the reason', () => {
    open({ a: box(1, 1), b: box(1.5, 1), g: group(2, 2, 4, 2, ['a', 'b']) });
    store.select(['a', 'b']);
    run('op.union');
    expect([store.undoLabels(), store.toast?.text]).toEqual([[], expect.stringContaining('Ungroup them first')]);
  });

  test('what may not be deleted stays', () => {
    open({ a: box(2, 2), b: box(2.5, 2, 1, 1, { prot: { delete: true } }) });
    store.select(['a', 'b']);
    run('op.union');
    // The union is made all the same and takes the place of `a`; only the removal of `b` is left
    // out.
    expect(store.docPage.root).toEqual([made()[0]?.id, 'b']);
  });
});

test('Join keeps curves and open lines as they are', () => {
  open({ a: box(2, 2, 2, 2, circle), way: line([1, 5], [3, 5]) });
  store.select(['a', 'way']);
  run('op.join');
  const [shape] = made();
  const [path] = shape!.geom!.t === 'path' ? shape!.geom!.paths : [];
  // One path holds both: the circle as a closed ring of four curves, then the line as a second run
  // that isn't closed. The box around them goes from the circle's top at 1 to the line at 5, hence
  // the height 4 around 3.
  expect([path!.fill, path!.segs.map(([kind]) => kind).join('')]).toEqual([true, '02222301']);
  expect([place(shape!), Object.keys(store.docPage.shapes)]).toEqual([[2, 3, 2, 4], [shape!.id]]);
});

describe('Trim', () => {
  // The number is that of the open pieces. The line from 0 to 4 meets the circle at 1 and 3, which
  // gives three pieces of the line and two of the circle. An outline that nothing crosses is only
  // opened, and stays one piece.
  test.each<[string, Parameters<typeof drawing>[0], number]>([
    ['crossing lines', { a: line([1, 1], [3, 3]), b: line([1, 3], [3, 1]) }, 4],
    ['a line through the corners of an outline', { a: box(2, 2, 2, 2, circle), b: line([0, 2], [4, 2]) }, 5],
    ['a single outline', { a: box(2, 2) }, 1],
    ['an outline on another', { a: box(2, 2, 2, 2, circle), b: box(2, 2, 2, 2, circle) }, 2],
  ])('%s', (_, shapes, pieces) => {
    open(shapes);
    store.select(Object.keys(shapes));
    run('op.trim');
    expect(made()).toHaveLength(pieces);
    // The sources are gone, and the page holds nothing but the pieces.
    expect(store.docPage.root).toEqual(store.sel);
    for (const shape of made()) expect(worldPaths(store.doc, store.docPage, shape)[0]!.closed).toBe(false);
  });

  test('leaves pictures alone', () => {
    store.select(['a', 'picture']);
    run('op.trim');
    expect(store.docPage.shapes.picture).toBeDefined();
  });
});

describe('Offset', () => {
  test('draws inside and outside, on top, and keeps the shape', () => {
    store.select(['far']);
    // The distance may be text as well as a number. The inner outline comes first: 1 - 2 × 0.125 =
    // 0.75, then 1 + 2 × 0.125 = 1.25.
    run('op.offset', '0.125');
    expect(made().map(place)).toEqual([
      [8, 2, 0.75, 0.75],
      [8, 2, 1.25, 1.25],
    ]);
    expect(store.docPage.root.slice(-2)).toEqual(store.sel);
    expect(store.docPage.shapes.far).toBeDefined();
  });

  test('curves stay curves at the distance', () => {
    open({ round: box(4, 4, 2, 2, circle) });
    store.select(['round']);
    run('op.offset', 0.5);
    expect(made().map(place)).toEqual([
      [4, 4, 1, 1],
      [4, 4, 3, 3],
    ]);
    for (const [i, radius] of [0.5, 1.5].entries()) {
      const { segs } = worldPaths(store.doc, store.docPage, made()[i]!)[0]!;
      expect(segs.map(([kind]) => kind).join('')).toBe('022223');
      // Measures how far points along the outline are from a true circle around (4, 4). Comparing
      // the boxes alone would miss a curve that bulges between its ends.
      const off = flattenPath(segs, 1e-3)[0]!.pts.map(({ x, y }) => Math.abs(Math.hypot(x - 4, y - 4) - radius));
      expect(Math.max(...off)).toBeLessThan(0.001);
    }
  });

  test.each([0, 101, 'x', Number.NaN])('does nothing by %s', distance => {
    store.select(['far']);
    run('op.offset', distance);
    expect(store.undoLabels()).toEqual([]);
  });

  test('sharp corners move four times the distance at most', () => {
    const needle = [
      { x: 0, y: 0 },
      { x: 10, y: 0.1 },
      { x: 0, y: 0.2 },
    ];
    // Half the angle at the tip is about 0.01, so a full mitre would reach about 0.1 / 0.01 = 10
    // beyond it. The limit of four times 0.1 stops it at 10.4, whichever way round the ring runs.
    for (const ring of [needle, needle.toReversed()]) {
      const tip = Math.max(...offsetRing(ring, -0.1).map(({ x }) => x));
      expect(tip).toBeCloseTo(10.4, 2);
    }
  });

  /** An outline with a narrow bay, which is filled from outside, and nothing wide enough to be left inside. */
  test('sides that meet leave no loops', () => {
    // The bay is 0.1 wide, so moving its sides outwards by 0.3 closes it and leaves a plain square
    // of 1 + 2 × 0.3. Inside, the arms are 0.45 wide and the base 0.5 high, less than the 0.6 that
    // two moved sides need.
    const bay: Segments = [[0, 0, 0], [1, 0.45, 0], [1, 0.45, 0.5], [1, 0.55, 0.5], [1, 0.55, 0], [1, 1, 0], [1, 1, 1], [1, 0, 1], [3]]; // biome-ignore format: one outline
    open({ a: box(2, 2, 1, 1, { geom: { t: 'path', paths: [{ segs: bay, fill: true, stroke: true }] } }) });
    store.select(['a']);
    run('op.offset', 0.3);
    expect(made().map(shape => [place(shape), rings(shape)])).toEqual([[[2, 2, 1.6, 1.6], [4]]]);
  });
});

test('Fit Curve smooths outlines and curves connectors', () => {
  open({ a: box(2, 2), b: box(6, 4), link: line('a', 'b'), inner: box(1, 1), pair: group(9, 2, 2, 2, ['inner']) });
  const { pair } = store.docPage.shapes;
  store.select(['a', 'link', 'pair']);
  run('op.fitCurve');
  const { a, link } = store.docPage.shapes;
  const [outline] = worldPaths(store.doc, store.docPage, a!);
  // The box is 1 by 0.75 around (2, 2), so its sides have their middles at 1.5 and 2.5 across,
  // 1.625 and 2.375 down. The curve begins and ends at the same middle, which therefore stands
  // twice.
  const corners = outline!.segs.flatMap(seg => (seg[0] === 3 ? [] : [seg.slice(-2).map(round)]));
  // Through the middles of the sides, with no corner left.
  expect(corners).toEqual([[1.5, 2], [2, 1.625], [2.5, 2], [2, 2.375], [1.5, 2]]); // biome-ignore format: a round
  expect([link!.conn!.route, store.docPage.shapes.pair, store.sel]).toEqual(['curved', pair, ['a', 'link', 'pair']]);
});
