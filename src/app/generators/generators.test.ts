/*
 * Checks the registered generators through what they return: the order and tones of paths, text
 * boxes, connection points and lettering. Most tests go through `draw`, which runs a generator by
 * name on a bare shape, while those for solids call the painting functions themselves. Importing
 * the index fills the registry, so it has to stay although nothing is taken from it. In segments,
 * a leading 0 is a move, 1 a line and 3 the closing of the outline.
 */
import { expect, test } from 'vitest';
import { flattenPath, pathBounds } from '../core/geometry/path.ts';
import { BASE_GENERATORS, runGenerator } from '../core/presets/generator.ts';
import { makePath, roundRectSegs, SIDE_CONNECTIONS } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import { box, drawing, line } from '../core/testing/drawing.ts';
import type { Container, GenParams, Shape } from '../core/types/index.ts';
import './index.ts';
import { box3d, type Prism, paintPrisms, paintPrismsLayered } from './solid.ts';

/**
 * What `shape` holds overrides the bare shape, but the generator is still given this `w` and `h`
 * as its box.
 */
const draw = (name: string, w: number, h: number, params: GenParams = {}, shape: Partial<Shape> = {}) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, ...shape }, w, h, params);

const tones = (name: string, params: GenParams, shape?: Partial<Shape>) =>
  draw(name, 3, 2, params, shape).paths.map(path => path.tone);

test('an unknown procedure draws a rectangle, and the base procedures can not be replaced', () => {
  // Every plain object inherits `toString`, so a lookup that did not ask for own keys would find a
  // function here instead of falling back to the rectangle.
  expect(draw('toString', 2, 1)).toEqual({
    paths: [{ segs: [[0, 0, 0], [1, 2, 0], [1, 2, 1], [1, 0, 1], [3]], fill: true, stroke: true, tone: 'norm' }],
    text: { l: 0, t: 0, r: 2, b: 1 },
    handles: [],
    cxn: SIDE_CONNECTIONS,
  });
  // A generator registered under a base name must lose: the text box below is still that of the
  // base legend. The entry is deleted afterwards because the registry is shared by the tests in
  // this file.
  GENERATORS.legend = BASE_GENERATORS.envelope!;
  expect(draw('legend', 2, 1).text).toEqual({ l: 0.05, t: 0, r: 2, b: 0.35 });
  delete GENERATORS.legend;
});

test('every procedure draws finite paths within reach of its box, also in a box without size', () => {
  const all = { ...GENERATORS, ...BASE_GENERATORS };
  for (const [w, h] of [
    [3, 2],
    [0.2, 0.2],
    [0, 0],
  ] as const) {
    for (const name of Object.keys(all)) {
      const { paths, text, cxn } = draw(name, w, h);
      const boxes = paths.map(path => pathBounds(path.segs)!);
      // The text box alone gives 4 numbers, so more than 4 means that there is a path or a
      // connection point as well. The name stands in the compared pair to show which generator
      // failed.
      const numbers = [...boxes.flatMap(Object.values), ...Object.values(text), ...cxn.flatMap(({ x, y }) => [x, y])];
      expect([name, numbers.length > 4 && numbers.every(Number.isFinite)]).toEqual([name, true]);
    }
  }
});

test('axes of four quadrants have ticks on both sides of the origin, and arrowheads in the colour of their lines', () => {
  const red = { style: { line: { color: '#ff0000' } } };
  const [, head, , ticks] = draw('mathShape', 2, 2, { kind: 'xy4' }, red).paths;
  expect(head!.color).toBe('#ff0000');
  const starts = ticks!.segs.filter(([move]) => move === 0);
  // The first half of the ticks belongs to the axis across. Its origin is at x = 1 and the ticks
  // are 0.2 apart, so x = 0.2 becomes -4 and x = 1.8 becomes 4; 0 is absent because the origin has
  // no tick.
  const across = starts.slice(0, starts.length / 2).map(([, x]) => Math.round((x as number) * 5) - 5);
  expect(across).toEqual([-4, -3, -2, -1, 1, 2, 3, 4]);
});

test('a corner radius is at most half of the shorter side, and none gives a rectangle', () => {
  // The radius 0.8 is cut to 0.5, half of the height 1, so the outline starts at x = 0.5 on the
  // top edge.
  expect(roundRectSegs(0, 0, 2, 1, 0.8)[0]).toEqual([0, 0.5, 0]);
  for (const radius of [0, -1, Number.NaN]) expect(roundRectSegs(0, 0, 2, 1, radius)).toHaveLength(5);
});

test.each([
  ['no look', { style: 'abc' }, undefined, ['none']],
  ['the sixth', { style: 6 }, undefined, ['none', 'norm']],
  ['one that there is not', { style: 20 }, undefined, ['lighter', 'norm', 'line']],
  ['tabs without a heading', { style: 10 }, 'none', ['lighter']],
  ['a callout with its heading below', { style: 11 }, 'bottom', ['none', 'norm']],
] as const)('containers: %s', (_name, params, heading, expected) => {
  // Tones are compared in painting order, so a part that is missing or moved fails as well as one
  // of a wrong tone.
  expect(tones('container', params, { cont: { kind: 'container', members: [], heading } })).toEqual(expected);
});

test('headings of containers and lanes take the text', () => {
  const cont: Container = { kind: 'container', members: [], headingSize: 0.5 };
  expect(draw('container', 3, 2, { style: 9 }, { cont }).text).toEqual({ l: 0, t: 0.05, r: 0.5, b: 1.95 });
  // A heading of 'none' leaves no text box, even though `headingSize` is still 0.5.
  expect(draw('container', 3, 2, {}, { cont: { ...cont, heading: 'none' } }).text).toEqual({ l: 0, t: 0, r: 0, b: 0 });
  const lane: Container = { kind: 'swimlane', members: [], heading: 'bottom' };
  // The lane has no `headingSize`, so the usual 0.4 is taken from its height: 8 - 0.4 = 7.6.
  expect(draw('swimlane', 2, 8, { vertical: true }, { cont: lane }).text).toMatchObject({ t: 7.6, b: 8 });
  const frame = draw('cffFrame', 8, 4, {}, { sol: { titleBar: 0 } });
  expect([frame.paths.length, frame.text.b]).toEqual([1, 0]);
});

test('a title block shows the data of its shape', () => {
  const data = [{ key: 'Author', label: 'Drawn by', type: 'string', value: 'Ada' } as const];
  const texts = draw('titleBlock', 3.5, 1, {}, { data }).extra?.items.map(item => item.text);
  expect(texts).toEqual(['Drawing title', 'Drawn by: Ada', 'Date: ', 'Rev: ', 'Sheet: ']);
});

test.each([
  ['abc', 6],
  [40, 24],
  [2.6, 3],
  [5, 5],
])('a polygon of %s sides has %d corners', (n, corners) => {
  const { paths, cxn } = draw('multigon', 1, 1, { n });
  // The outline has one segment more than corners, for its closing, and there is one connection
  // point more than corners.
  expect([paths[0]!.segs.length - 1, cxn.length - 1]).toEqual([corners, corners]);
});

test.each([3, 5, 6])('connectors end in the middle of the sides of a polygon of %s sides, not at its corners', n => {
  const polygon = box(5, 5, 1, 1, { geom: { t: 'gen', g: 'multigon', p: { n } } });
  const doc = drawing({ polygon, below: box(4.4, 7, 0.3, 0.3), line: line('below', 'polygon') });
  // The small box is placed at 4.4 and the polygon at 5, so a line going straight up would miss
  // the expected middle.
  expect(doc.pages[0]!.shapes.line!.end!.x).toBeCloseTo(5);
  const beside = drawing({ polygon, right: box(7, 5.5, 0.3, 0.3), line: line('right', 'polygon') });
  expect(beside.pages[0]!.shapes.line!.end!.y).toBeCloseTo(5);
});

test.each([
  ['formGrid', 1.2, undefined, 5],
  ['formGrid', 2.4, undefined, 11],
  ['formGrid', 1.2, 14, 2],
  ['partsList', 1.4, undefined, 6],
  ['partsList', 2.4, 14, 5],
])('the rows of a %s %d high are those of its letters, size %s', (name, h, size, between) => {
  const { paths } = draw(name, 4, h, {}, { style: { char: { size } } });
  // Counts the rules across, which start at the left edge below the top; the column rules start at
  // y = 0 and drop out. Letters of 14 points turn the 6 rows of the low grid into 3, hence 2 rules
  // instead of 5.
  const lines = paths[1]!.segs.filter(([type, x, y]) => type === 0 && x === 0 && y! > 0);
  expect(lines).toHaveLength(between);
});

test('a revision cloud has whole scallops that stand outside the box', () => {
  const cloud = draw('revCloud', 2, 1.2).paths[0]!;
  expect(cloud.segs.filter(([type]) => type === 2)).toHaveLength(16);
  const { x, y, w, h } = pathBounds(cloud.segs)!;
  expect([x < 0, y < 0, x + w > 2, y + h > 1.2]).toEqual([true, true, true, true]);
});

test('raised blocks leave room for their depth', () => {
  // The depth is 0.14 of the height 0.8, which is 0.112, and it comes off both sides: 1.4 - 0.112
  // = 1.288 and 0.8 - 0.112 = 0.688.
  expect(draw('raised', 1.4, 0.8, { kind: 'arrowR' }).text).toEqual({
    l: 0,
    t: 0,
    r: expect.closeTo(1.288, 9),
    b: expect.closeTo(0.688, 9),
  });
  // Another inherited name, which must draw the plain box like any unknown kind.
  expect(draw('raised', 1, 1, { kind: 'constructor' })).toEqual(draw('raised', 1, 1, { kind: 'box' }));
  // Connectors end on the outline: above the shaft of the arrow, and at its tip.
  const [top, right] = draw('raised', 2, 1, { kind: 'arrowR' }).cxn;
  // The front is 0.86 high after the depth is taken off, and the shaft starts at 0.3 of that.
  expect(top!.y).toBeCloseTo(0.3 * 0.86);
  expect(right!.x).toBeGreaterThan(0.93);
});

test('a colour key has a swatch for each row', () => {
  expect(draw('colorKey', 2, 1.4).paths.map(path => path.color)).toEqual([
    '#ffffff',
    '@accent1',
    '@accent2',
    '@accent3',
    '@accent4',
  ]);
  // An empty list is not a missing one: the key keeps its header and does not fall back to the
  // four usual names.
  expect(draw('colorKey', 2, 1.4, {}, { sol: { keyRows: [] } }).extra?.items.map(item => item.text)).toEqual(['Key']);
});

test.each([
  ['colorKey', 'Entries', 'Paid | Due', ['Key', 'Paid', 'Due']],
  ['lineKey', 'Entries', 'Water|Gas|Steam', ['Line Key', 'Water', 'Gas', 'Steam']],
  ['idef0Box', 'Node', 'A32', ['A32']],
  ['scaleBar', 'Length', '10', ['0', '2.5', '5', '7.5', '10']],
])('%s says what its shape data says', (name, key, value, texts) => {
  const { extra } = draw(name, 2, 1.4, {}, { data: [{ key, label: key, type: 'string', value }] });
  expect(extra?.items.map(item => item.text)).toEqual(texts);
});

test('solids are painted from back to front', () => {
  // The name is stored as the colour, so that the painted order can be read back.
  const path = (name: string) => ({ ...makePath([]), color: name });
  const near: Prism = { d: 2, sides: [{ d: 2, paths: [path('near side')] }], top: path('near top') };
  const far: Prism = { d: 1, sides: [{ d: 3, paths: [path('far side')] }], top: path('far top') };
  const painted = (paint: typeof paintPrisms) => {
    const list: Prism['top'][] = [];
    paint(list, [near, far]);
    return list.map(({ color }) => color);
  };
  // Whole prisms go by their own `d`, so far with 1 comes before near with 2, although near is
  // first in the list.
  expect(painted(paintPrisms)).toEqual(['far side', 'far top', 'near side', 'near top']);
  // Here all sides come before all tops, and the sides go by their own `d`, 2 before 3.
  expect(painted(paintPrismsLayered)).toEqual(['near side', 'far side', 'near top', 'far top']);
  const faces: Prism['top'][] = [];
  // A depth of 0.1 takes 0.1 from the width of the front and 0.06 from its height.
  expect(box3d(faces, 0, 0, 1, 1, 0.1)).toEqual({ x: 0, y: 0.06, w: 0.9, h: 0.94 });
  expect(flattenPath(faces[1]!.segs)[0]!.pts[2]).toEqual({ x: 1, y: expect.closeTo(0.94, 9) });
});

// The tint goes 80% of the way to white, so black becomes 0.8 * 255 = 204, which is cc in each
// channel.
test.each([
  ['the main colour of the theme', undefined, '@var+80'],
  ['a colour of its own', { type: 'solid', color: '#000000' }, '#cccccc'],
  ['a theme colour without its tint', { type: 'solid', color: '@accent2-25' }, '@accent2+80'],
  ['no colour of a gradient', { type: 'gradient', color: '#000000' }, '@var+80'],
] as const)('a page background takes %s', (_name, fill, expected) => {
  const { paths } = draw('pageBg', 8, 6, { style: 'constructor' }, fill && { style: { fill } });
  expect(paths.map(path => path.color)).toEqual([expected]);
});

test('squared paper has lines on all edges that they meet, the whole inches apart', () => {
  const lines = (w: number, h: number) =>
    draw('pageBg', w, h, { style: 'grid' }).paths.map(path => flattenPath(path.segs).length);
  // The sheet comes first, then the light lines, then the whole inches. Two inches have 9 lines at
  // quarter inches, of which 3 are whole, leaving 6; one inch has 5, of which 2 are whole, leaving
  // 3.
  expect(lines(2, 1)).toEqual([1, 6 + 3, 3 + 2]);
  // The next quarter lines would be at 2.25 and 1.25, beyond the edges, so the counts stay.
  expect(lines(2.2, 1.1)).toEqual([1, 6 + 3, 3 + 2]);
});

test('a page border comes closer to the edges of a small page', () => {
  const margin = (w: number, h: number) => draw('pageBorder', w, h, { style: 'constructor' }).paths[0]!.segs[0]![1];
  // The second page is taller than the first but narrower, so it is the short width that brings
  // the border closer.
  expect([margin(11, 8.5), margin(5, 9)]).toEqual([0.3, 0.2]);
});

test('forms and fields show the fill and the line colour that somebody gave them', () => {
  const chosen = { style: { fill: { type: 'solid', color: '#112233' }, line: { color: '#ff0000' } } } as const;
  const look = (name: string, params: GenParams, style: Partial<Shape>) => {
    const { paths, extra } = draw(name, 4, 2, params, style);
    const [ground] = paths;
    const hasOwnLines = paths.some(({ strokeColor }) => strokeColor);
    // In order: whether the ground leaves its colour to the shape's fill, whether a path has a
    // line colour of its own, and whether lettering is marked as standing on the fill. The last is
    // undefined where there are no items.
    return [ground!.tone === 'norm' && !ground!.color, hasOwnLines, extra?.items.some(({ isOnFill }) => isOnFill)];
  };
  for (const [name, kind] of [
    ['formGrid', 'title'],
    ['formGrid', 'revision'],
    ['partsList'],
    ['colorKey'],
    ['dgLegend'],
  ]) {
    expect([name, look(name!, { kind }, {})]).toEqual([name, [false, false, false]]);
    expect([name, look(name!, { kind }, chosen)]).toEqual([name, [true, false, true]]);
  }
  expect(look('court', { kind: 'soccer' }, { style: { line: { color: '#ffffff' } } })).toEqual([
    false,
    true,
    undefined,
  ]);
  expect(look('court', { kind: 'soccer' }, chosen)).toEqual([true, false, undefined]);
});
