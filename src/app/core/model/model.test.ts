/*
 * Pins down how documents, pages and shapes are made, measured, scaled and repaired. Tests that
 * need a drawing build a new document, so shape ids count up from s1 and the expected ids follow
 * from the order of placing. Most of them change that plain document directly; where a result must
 * come out of an edit, the changes run inside update. Small helpers make masters, group parts and
 * deliberately broken pages, and the expected numbers follow from their sizes.
 */
import { describe, expect, test } from 'vitest';
import { placeBasic, placeMaster } from '../masters/place.ts';
import { rebuildGroupInstance } from '../masters/rebuild.ts';
import { soundDoc } from '../records/sound.ts';
import { effectiveStyle } from '../style/effective.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Master, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { newDoc, newLayer, newPage } from './create.ts';
import { cornerPoints, routeSegs, shapeBounds } from './frame.ts';
import { pageScaleFactor, scalePageLengths } from './page-scale.ts';
import { plainTextOf, textOf } from './rich-text.ts';
import { allIdsInOrder, headingInsets, topAncestor } from './tree.ts';

/**
 * A master 2 wide and 1 high, in which options replace whole fields. The id is the same unless a
 * test gives another, so two calls with different options make rival states of one master.
 */
const master = (options: Partial<Master>): Master => ({
  id: 'my.master',
  name: 'Thing',
  kind: 'shape',
  w: 2,
  h: 1,
  geom: { t: 'preset', p: 'rect' },
  ...options,
});
/**
 * Place and size are fractions of the group's box: in a group 4 wide and 1 high, part(0.75) has
 * its middle at x 3 and is 2 wide.
 */
const part = (x: number, text?: string) => ({ x, y: 0.5, w: 0.5, h: 1, geom: { t: 'none' } as const, text });

function fresh(): [Doc, Page] {
  const doc = newDoc();
  return [doc, doc.pages[0]!];
}

describe('new documents', () => {
  test.each([
    [{}, 11, 8.5, 'in', { paper: 'Letter', landscape: true, w: 11, h: 8.5 }],
    [{ units: 'metric' as const }, 11.693, 8.268, 'mm', { paper: 'A4', w: 11.693, h: 8.268 }],
    [{ landscape: false }, 8.5, 11, 'in', { paper: 'Letter', landscape: false, w: 8.5, h: 11 }],
  ])('%j', (options, w, h, units, print) => {
    // Matching against a list also checks its length, so a new document must have exactly one
    // page.
    expect(newDoc(options).pages).toMatchObject([{ name: 'Page-1', w, h, units, print }]);
  });

  test('overrides of a page replace whole fields', () => {
    // Only the width is overridden, so the height stays 8.268. At 5 wide the page is higher than
    // it is wide, and the paper expected with it is upright.
    const page = newPage(newDoc({ units: 'metric' }), 'Two', { layout: { spacing: 1 }, w: 5 });
    expect(page).toMatchObject({ w: 5, h: 8.268, print: { w: 8.268, h: 11.693, landscape: false } });
    // An exact comparison: a default layout field merged in beside spacing would fail here.
    expect(page.layout).toEqual({ spacing: 1 });
  });
});

describe('placing', () => {
  test('names stay unique, also for shapes that the same edit has added, renamed or deleted', () => {
    const [doc, first] = fresh();
    placeBasic(doc, first, 'rect', 1, 1, 1, 1);
    const after = update(doc, draft => {
      const page = draft.pages[0]!;
      // The suffix is the number of the shape's id, not a count of equal names: s2 becomes
      // Rectangle.2, and the second Sheet below is Sheet.4 because it is s4.
      expect(placeBasic(draft, page, 'rect', 1, 1, 1, 1).name).toBe('Rectangle.2');
      expect(placeBasic(draft, page, 'text', 1, 1, 1, 1).name).toBe('Sheet');
      expect(placeBasic(draft, page, 'text', 1, 1, 1, 1).name).toBe('Sheet.4');
      // Deleting frees the name within the same edit, but not the number: the next rectangle is
      // called Rectangle again and still gets the id s5.
      delete page.shapes.s1;
      expect(placeBasic(draft, page, 'rect', 1, 1, 1, 1).name).toBe('Rectangle');
    });
    expect(after.pages[0]!.shapes).toMatchObject({ s2: { w: 1 }, s5: { name: 'Rectangle' } });
  });

  test('a line master gives its ends, its bends and its behaviour', () => {
    const [doc, page] = fresh();
    // The point given is the middle of the line: with a width of 2 the ends lie at 5 - 1 and 5 +
    // 1.
    const line = placeMaster(doc, page, master({ kind: 'line', h: 0 }), 5, 3);
    const conn = { route: 'rightAngle', dynamic: true, jumps: true, textPos: 0.5 };
    expect(line).toMatchObject({ kind: 'line', begin: { x: 4, y: 3 }, end: { x: 6, y: 3 }, h: 0 });
    expect(line.route).toEqual([line.begin, line.end]);
    expect(line.conn).toEqual(conn);

    // The bend's x is a fraction of the width, 3 + 0.5 * 4 = 5. Its y of 1 must still count
    // although the height is 0, which gives 3 + 1 = 4.
    const bent = master({ id: 'bent', kind: 'line', h: 0, route: [{ x: 0.5, y: 1 }], conn: { poly: true } });
    const second = placeMaster(doc, page, bent, 5, 3, { w: 4 });
    expect(second.route).toEqual([
      { x: 3, y: 3 },
      { x: 5, y: 4 },
      { x: 7, y: 3 },
    ]);
    // What the master says of its behaviour is added to the defaults and does not replace them.
    expect(second.conn).toEqual({ ...conn, poly: true });
  });

  test('a shape gets its own copy of what it does not inherit, and the active layers', () => {
    const [doc, page] = fresh();
    // The ids are set by hand so that the expected layers can be named; B stays inactive and must
    // not be joined.
    page.layers.push({ ...newLayer('A'), id: 'a', active: true }, newLayer('B'), {
      ...newLayer('C'),
      id: 'c',
      active: true,
    });
    const source = master({
      text: 'one\ntwo',
      sol: { boldFirst: true },
      data: [{ key: 'k', label: 'K', type: 'string', value: '' }],
      cont: { kind: 'container', members: ['x'], margin: 1 },
      style: { fill: { type: 'none' } },
    });
    const shape = placeMaster(doc, page, source, 1, 1);
    // Writing to the shape's data must not reach the master, which other shapes share.
    shape.data![0]!.value = 'changed';
    expect(source.data![0]!.value).toBe('');
    expect(doc.masters['my.master']).toEqual(source);
    // The master's member ids mean nothing on this page, so the list starts empty while the margin
    // is taken over.
    expect(shape).toMatchObject({ layers: ['a', 'c'], cont: { members: [], margin: 1 }, name: 'Thing' });
    // The style is inherited from the master, so a copy on the shape would cut it off from that.
    expect(shape.style).toBeUndefined();
    expect(shape.text).toEqual({ paras: [{ runs: [{ t: 'one', s: { bold: true } }] }, { runs: [{ t: 'two' }] }] });
    // An empty text given on placing wins over the master's text and leaves one paragraph without
    // runs.
    expect(placeMaster(doc, page, { ...source, w: 9 }, 1, 1, { text: '' }).text).toEqual({ paras: [{ runs: [] }] });
    // The same id with a width of 9 looks different, so it must not overwrite the master that the
    // first shape uses.
    expect(doc.masters['my.master']!.w).toBe(2);
  });

  test('members of a group are made from parts and keep their texts when made again', () => {
    const [doc, page] = fresh();
    const group = placeMaster(doc, page, master({ sub: [part(0.25, 'a'), part(0.75, 'b')] }), 5, 5, { w: 4 });
    expect(group).toMatchObject({ id: 's1', kind: 'group', children: ['s2', 's3'] });
    expect(page.shapes.s3).toMatchObject({ parent: 's1', x: 3, y: 0.5, w: 2, h: 1 });
    // Only the group stands in the page's order; its members are reached through its children.
    expect(page.root).toEqual(['s1']);
    page.shapes.s2!.text = textOf('mine');
    const texts = () => group.children?.map(id => plainTextOf(page.shapes[id]));
    const two = master({ sub: [part(0.5, 'c'), part(0.5, 'd')] });
    // The first text was changed on the page and survives. The second still read as its master had
    // it, so 'b' gives way to 'd'.
    rebuildGroupInstance(doc, page, group, two);
    expect(texts()).toEqual(['mine', 'd']);
    const three = master({ sub: [part(0, 'c'), part(0, 'd'), part(0)] });
    // The last argument is the master that the group was made from until now, against which 'd'
    // counts as unchanged. The third part has no text and comes out empty.
    rebuildGroupInstance(doc, page, group, three, two);
    expect(texts()).toEqual(['mine', 'd', '']);
    // A master without parts turns the group back into a plain shape, and its members must leave
    // the page too.
    rebuildGroupInstance(doc, page, group, master({}), three);
    expect(group.kind).toBe('shape');
    expect(Object.keys(page.shapes)).toEqual(['s1']);
  });
});

describe('frames', () => {
  const at = (options: Partial<Shape>): [Page, Shape] => {
    const [doc, page] = fresh();
    return [page, Object.assign(placeBasic(doc, page, 'rect', 5, 5, 2, 1), options)];
  };
  // Each row gives the options, where the box corner (0, 0) lands, and the bounds. The fourth row
  // settles the order: flipping first takes the offset (-1, -0.5) to (1, -0.5), and turning then
  // gives (-0.5, -1), so (4.5, 4). Turning first would end at (5.5, 6).
  test.each([
    [{}, [4, 4.5], [4, 4.5, 2, 1]],
    [{ angle: 90 }, [4.5, 6], [4.5, 4, 1, 2]],
    [{ flipX: true }, [6, 4.5], [4, 4.5, 2, 1]],
    [{ flipX: true, angle: 90 }, [4.5, 4], [4.5, 4, 1, 2]],
    [{ locX: 0, locY: 0 }, [5, 5], [5, 5, 2, 1]],
  ] as const)('%j', (options, [x, y], [left, top, w, h]) => {
    const [page, shape] = at(options);
    // Sine and cosine leave rounding errors, so the numbers are compared to nine digits.
    const near = (n: number) => expect.closeTo(n, 9);
    expect(cornerPoints(page, shape)[0]).toEqual({ x: near(x), y: near(y) });
    expect(shapeBounds(page, shape)).toEqual({ x: near(left), y: near(top), w: near(w), h: near(h) });
  });

  test('a group carries its members along', () => {
    const [doc, page] = fresh();
    const group = placeMaster(doc, page, master({ sub: [part(0.25)] }), 5, 5);
    group.angle = 90;
    const { x, y, w, h } = shapeBounds(page, page.shapes[group.children![0]!]!);
    // The member's middle is 0.5 left of the group's middle; the quarter turn takes (-0.5, 0) to
    // (0, 0.5), hence (5, 5.5).
    expect([x + w / 2, y + h / 2].map(n => +n.toFixed(6))).toEqual([5, 5.5]);
  });

  test('a line with a bulge bows below its chord', () => {
    const line = { kind: 'line', arc: 0.5, begin: { x: 0, y: 0 }, end: { x: 2, y: 0 } } as Shape;
    const near = (n: number) => expect.closeTo(n, 9);
    // The chord is 2 long, so the apex lies at (1, 1), twice the arc away from it. The control
    // points go 0.67 of the way there from either end.
    expect(routeSegs(line)).toEqual([
      [0, 0, 0],
      [2, near(0.67), near(0.67), near(1.33), near(0.67), 2, 0],
    ]);
  });
});

test('trees are walked in order', () => {
  const [doc, page] = fresh();
  placeMaster(doc, page, master({ sub: [part(0), part(1)] }), 1, 1);
  placeBasic(doc, page, 'rect', 1, 1, 1, 1);
  placeBasic(doc, page, 'rect', 1, 1, 1, 1);
  expect(allIdsInOrder(page)).toEqual(['s1', 's2', 's3', 's4', 's5']);
  // An id that is not on the page comes back as it is.
  expect([topAncestor(page, 's3'), topAncestor(page, 's99')]).toEqual(['s1', 's99']);
  expect(headingInsets({ kind: 'container', members: [], heading: 'left' })).toEqual({ l: 0.3, t: 0, r: 0, b: 0 });
});

test('scaling a page reaches every length and leaves the page alone', () => {
  const [doc, page] = fresh();
  const shape = placeBasic(doc, page, 'rect', 1, 2, 3, 4);
  // One value for each kind of length, mixed with values that are none, so that a field left out
  // or scaled wrongly shows up below.
  Object.assign(shape, {
    begin: { x: 1, y: 1 },
    route: [{ x: 1, y: 1 }],
    former: { route: [{ x: 1, y: 1 }] },
    conn: { route: 'straight', manual: [{ x: 1, y: 1 }], textPos: 0.5, textOffset: { x: 1, y: 1 } },
    oneD: { b: { x: 1, y: 1 }, e: { x: 1, y: 1 } },
    cont: { kind: 'list', members: [], listSpacing: 1, margin: 1 },
    style: { line: { rounding: 1, weight: 1 } },
    controls: [{ name: 'a', x: 1, y: 1, xCon: 1 }],
    vgeom: [
      {
        n: 1,
        rows: [
          { t: 'EllipticalArcTo', ix: 1, v: { X: 1, C: 1 } },
          { t: 'RelLineTo', ix: 2, v: { X: 1 } },
        ],
      },
    ],
  } satisfies Partial<Shape>);
  page.guides.push({ id: 'g', vertical: true, pos: 1, pin: 1 });
  Object.assign(page, { rg: { fixedH: 1, gridH: 'fixed' }, autoBase: { x: 1, y: 1, w: 1, h: 1 } });
  // A deep copy, since a change inside a nested record would otherwise alter both sides of the
  // comparison.
  const before = structuredClone(page);
  const scaled = scalePageLengths(page, 2);
  expect(page).toEqual(before);
  const two = { x: 2, y: 2 };
  expect(scaled).toMatchObject({ w: 22, rg: { fixedH: 2 }, autoBase: { w: 2 }, guides: [{ pos: 2, pin: 2 }] });
  // Fractions and settings keep their value: textPos, the line weight, xCon, the C of the arc and
  // the coordinates of the relative row.
  expect(scaled.shapes.s1).toMatchObject({
    x: 2,
    h: 8,
    begin: two,
    route: [two],
    former: { route: [two] },
    conn: { manual: [two], textPos: 0.5, textOffset: two },
    oneD: { b: two, e: two },
    cont: { listSpacing: 2, margin: 2 },
    style: { line: { rounding: 2, weight: 1 } },
    controls: [{ ...two, xCon: 1 }],
    vgeom: [{ rows: [{ v: { X: 2, C: 1 } }, { v: { X: 1 } }] }],
  });
  // With true the page itself is scaled and returned. Halving undoes the doubling exactly, as
  // powers of two bring no rounding.
  expect(scalePageLengths(scaled, 0.5, true)).toBe(scaled);
  expect(scaled).toEqual(before);
  const shared = placeBasic(doc, page, 'rect', 1, 1, 1, 1);
  shared.begin = { x: 1, y: 1 };
  // The route shares its point object with begin. Scaling in place must reach it once, giving 2
  // and not 4.
  shared.route = [shared.begin];
  expect(scalePageLengths(page, 2, true).shapes.s2!.route).toEqual([two]);
  // A factor that changes nothing or cannot be used gives back the same page object.
  for (const factor of [1, 0, -1, Number.NaN]) expect(scalePageLengths(page, factor)).toBe(page);
  // Ten feet are 120 inches, so one inch of paper stands for 120. Below, 100 mm are 100 / 25.4
  // inches, which gives 0.254.
  expect(pageScaleFactor({ scale: { page: 1, drawing: 10, unit: 'ft' } })).toBeCloseTo(1 / 120, 12);
  expect(pageScaleFactor({ scale: { page: 1, drawing: 100, unit: 'mm' } })).toBeCloseTo(0.254, 12);
});

test('plain text survives as rich text', () => {
  // The blank line must stay as a paragraph without runs, or the way back would lose a line break.
  expect(textOf('a\n\nb').paras.map(para => para.runs.length)).toEqual([1, 0, 1]);
  expect(plainTextOf({ text: textOf('a\n\nb') })).toBe('a\n\nb');
});

describe('documents from outside', () => {
  // Writes the records straight onto a page, past the functions that keep links consistent; the
  // cast lets incomplete shapes through.
  const damaged = (shapes: Record<string, Partial<Shape>>, root: string[]): Doc => {
    const [doc, page] = fresh();
    const frame = { kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 1 };
    for (const [id, shape] of Object.entries(shapes)) page.shapes[id] = { id, ...frame, ...shape } as Shape;
    page.root = root;
    return doc;
  };

  test('a sound one stays the same object', () => {
    const [doc, page] = fresh();
    placeMaster(doc, page, master({ sub: [part(0)], cont: { kind: 'container' } }), 1, 1);
    page.shapes.s1!.cont!.members.push('s2');
    page.shapes.s1!.layers = ['unknown'];
    // Identity matters here: nothing is copied when nothing is repaired. A layer id that the page
    // lacks does not count as damage.
    expect(soundDoc(doc)).toBe(doc);
  });

  test('cycles are broken and dangling ids dropped', () => {
    const { shapes, root } = soundDoc(
      damaged(
        {
          a: { children: ['b', 'gone'], parent: 'b' },
          b: { children: ['a', 'c', 'c'], parent: 'a' },
          c: { parent: 'b', cont: { kind: 'container', members: ['d', 'gone'] } },
          d: { cont: { kind: 'list', members: ['c'] } },
          // A loop that no list of the page reaches.
          e: { children: ['f'], parent: 'f' },
          f: { children: ['e'], parent: 'e' },
        },
        ['a', 'd', 'constructor', 'a'],
      ),
    ).pages[0]!;
    // The second 'a' goes, and so does 'constructor', which every plain object inherits: a lookup
    // must ask for own keys only.
    expect(root).toEqual(['a', 'd']);
    expect(shapes.a).toMatchObject({ id: 'a', children: ['b'] });
    // The page's order reaches a first, so a loses its parent and b stays its child.
    expect(shapes.a).not.toHaveProperty('parent');
    expect(shapes.b).toMatchObject({ id: 'b', children: ['c'], parent: 'a' });
    // c holds d and d holds c; the container loop is cut at d, and c only loses the id that does
    // not exist.
    expect([shapes.c!.cont!.members, shapes.d!.cont!.members]).toEqual([['d'], []]);
    // Which of the two keeps its parent is left open; just one link may remain in each direction.
    expect([shapes.e!.parent, shapes.f!.parent].filter(Boolean)).toHaveLength(1);
    // An emptied list has to stay a list: undefined would survive flat() and be counted.
    expect([shapes.e!.children, shapes.f!.children].flat()).toHaveLength(1);
  });

  test('a page without an order shows what is on it', () => {
    const { root } = soundDoc(damaged({ a: { children: ['b'] }, b: { parent: 'a' }, c: {} }, [])).pages[0]!;
    // b is missing from the order because its parent a already shows it.
    expect(root).toEqual(['a', 'c']);
  });

  test('pages have ids of their own, a size and a scale that can be used', () => {
    const doc = newDoc();
    const [page] = doc.pages;
    const scale = { page: 0, drawing: 1, unit: 'ft' };
    // The spread copies the id as well, so this page collides with the first one besides having
    // unusable sizes.
    doc.pages.push({ ...page!, w: 0, h: -1, scale, print: { ...page!.print, w: 0 } });
    const [first, second] = soundDoc(doc).pages;
    expect([first, second!.id === first!.id]).toEqual([page, false]);
    expect(second).toMatchObject({ w: 11, h: 8.5, print: { w: 8.5 } });
    expect(second!.scale).toBeUndefined();
  });

  test('pictures hold their own data', () => {
    const doc = newDoc();
    doc.assets = {
      a: { mime: 'image/png', data: 'https://example.com/track.png' },
      b: { mime: 'image/png', data: '' },
      c: { mime: 'image/png', data: 'data:image/png;base64,AAAA' },
    };
    // The picture that only points at a web address is dropped, so showing the document loads
    // nothing from there.
    expect(Object.keys(soundDoc(doc).assets)).toEqual(['b', 'c']);
  });
});

test('where the theme is not for new shapes, these are plain; what their masters set stays', () => {
  const doc = update(newDoc(), draft => {
    // Set before anything is placed, as it concerns new shapes.
    draft.theme.applyToNew = false;
    const [page] = draft.pages;
    placeBasic(draft, page!, 'rect', 2, 2, 1, 1);
    placeMaster(draft, page!, master({ quick: { c: 2, s: 4 }, style: { line: { weight: 3 } } }), 5, 5);
  });
  const [page] = doc.pages;
  const looks = Object.values(page!.shapes).map(shape => effectiveStyle(doc, shape, themeOf(doc, page)));
  // The quick style of the master brings in no theme colours, but the weight of 3 from its own
  // style outlasts the plain 0.75.
  expect(looks).toMatchObject([
    { fill: { color: '#ffffff' }, line: { color: '#000000', weight: 0.75 }, char: { color: '#000000' } },
    { fill: { color: '#ffffff' }, line: { color: '#000000', weight: 3 } },
  ]);
});
