/*
 * Checks the DXF written for a page, mostly by parsing it again and comparing the primitives with
 * what the page held. The small helpers build on each other: a document becomes text, the text
 * primitives, a primitive its points. The page counts y downwards and the file upwards, so on a
 * page 8 high a y of 1 is expected as 7. Primitives are taken by position in many tests, which
 * makes the order of writing part of what they check.
 */
import { expect, test } from 'vitest';
import { pathBounds } from '../../core/geometry/path.ts';
import { newLayer } from '../../core/model/create.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Doc, Page, PageScale, Rect, Segments, Shape, Tone } from '../../core/types/index.ts';
import { drawingOf, readCad } from './cad-picture.ts';
import { dxfToShapes } from './dxf-to-shapes.ts';
import type { DxfPath, DxfPrim } from './model.ts';
import { pageDxf } from './page-dxf.ts';
import { parseDxf } from './parse-dxf.ts';
import { pageRatio } from './units.ts';

const written = (doc: Doc) => pageDxf(doc, doc.pages[0]!);
const prims = (doc: Doc) => parseDxf(written(doc)).prims;
/**
 * Only the first four segments count, and a closing segment has no coordinates and drops out.
 * Texts give an empty list.
 */
const points = (prim: DxfPrim) =>
  prim.text ? [] : prim.segs.slice(0, 4).flatMap(([, x, y]) => (x === undefined ? [] : [[x, y]]));

/** Groups of a file as "code value". */
const groups = (text: string) =>
  text
    .trimEnd()
    .split('\r\n')
    .flatMap((value, i, all) => (i % 2 ? `${all[i - 1]!.trim()} ${value}` : []));

test('an empty page has its tables and its size', () => {
  const doc = drawing({}, { w: 10, h: 8 });
  const file = groups(written(doc));
  const header =
    '0 SECTION,2 HEADER,9 $ACADVER,1 AC1009,9 $INSBASE,10 0.0,20 0.0,30 0.0,9 $EXTMIN,10 0.0,20 0.0,30 0.0,9 $EXTMAX,10 10.0,20 8.0';
  // Joining the groups makes the check cover their order and that nothing stands between them.
  expect(file.join()).toContain(header);
  // Keeps the names under code 2 that are all capitals: sections, tables, linetypes and the text
  // style. Layer 0 drops out because its name is a digit.
  expect(
    file
      .filter(entry => /^2 [A-Z]+$/.test(entry))
      .join(' ')
      .replaceAll('2 ', ''),
  ).toBe('HEADER TABLES LTYPE CONTINUOUS DASHED DOT DASHDOT DIVIDE PHANTOM LAYER STYLE STANDARD BLOCKS ENTITIES');
  // Code 40 is the length of the whole pattern: 0.25 + 0.125 + 0 + 0.125 = 0.5, in the 4 parts
  // that 73 announces.
  expect(file.join()).toContain(
    '2 DASHDOT,70 0,3 Dash dot __ . __ .,72 65,73 4,40 0.5,49 0.25,49 -0.125,49 0.0,49 -0.125',
  );
});

test('shapes are written as they lie on the page', () => {
  const doc = drawing(
    {
      plain: line([1, 1], [4, 5], { style: { line: { pattern: 2, color: '#0000ff' } } }),
      rect: box(5, 5, 2, 1, { style: { line: { pattern: 0 }, fill: { type: 'solid', color: '#ff0000' } } }),
      bare: box(5, 5, 2, 1, { style: { line: { pattern: 0 }, fill: { type: 'none' } } }),
      hidden: box(5, 5, 2, 1, { hidden: true }),
      inner: box(1, 1, 2, 2),
      around: group(8, 6, 2, 2, ['inner'], { angle: 90 }),
    },
    { w: 10, h: 8 },
  );
  // The bare and the hidden box must leave nothing behind, which the empty rest proves at the end.
  const [plain, rect, inner, ...others] = prims(doc);
  expect([plain, points(plain!)]).toEqual([
    expect.objectContaining({ color: '#0000ff', lt: 'DASHED' }),
    [
      [1, 7],
      [4, 3],
    ],
  ]);
  // The box is given by its centre: 5 ± 1 across, and 4.5 to 5.5 down the page, which is 3.5 to
  // 2.5 in the file.
  expect([rect!.color, points(rect!)]).toEqual([
    '#ff0000',
    [
      [4, 3.5],
      [6, 3.5],
      [6, 2.5],
      [4, 2.5],
    ],
  ]);
  // The group fills 7 to 9 across and 5 to 7 down. Its quarter turn shows only in the order of
  // corners: unturned, the first would be [7, 3].
  expect(points(inner!)).toEqual([
    [7, 1],
    [7, 3],
    [9, 3],
    [9, 1],
  ]);
  expect(others).toEqual([]);
});

test('connectors keep what stands at their ends', () => {
  const style = { line: { beginArrow: 6, endArrow: 4, weight: 3 } };
  const doc = drawing({ flow: line([1, 1], [5, 1], { style }) }, { w: 10, h: 8 });
  const [way, begin, end] = prims(doc) as [DxfPath, DxfPath, DxfPath];
  expect([way.fill, begin.fill, end.fill]).toEqual([undefined, undefined, 'solid']);
  const [left, right] = [begin, end].map(({ segs }) => pathBounds(segs)!) as [Rect, Rect];
  // The arrows must end exactly at the ends of the connector, not stick out beyond them.
  expect([left.x, right.x + right.w]).toEqual([expect.closeTo(1, 3), expect.closeTo(5, 3)]);
});

test('layers keep their names in any writing, their colours and their locks', () => {
  const layer = { ...newLayer('Wände: neu'), color: '#ff0000', lock: true };
  const off = { ...newLayer('Off'), visible: false };
  const doc = drawing(
    { wall: box(2, 2, 1, 1, { layers: [layer.id] }), gone: box(2, 2, 1, 1, { layers: [off.id] }) },
    { layers: [layer, off] },
  );
  const text = written(doc);
  // The file may hold nothing but printable ASCII and line breaks, so the "ä" has to be written in
  // an escaped form that the parser undoes.
  expect(text).toMatch(/^[\r\n -~]*$/);
  const { layers, prims: drawn } = parseDxf(text);
  // The colon and the space together became one underscore. The invisible layer is missing, as is
  // the box on it.
  expect(layers).toEqual([
    expect.objectContaining({ name: '0' }),
    expect.objectContaining({ name: 'Wände_neu', color: '#ff0000', locked: true }),
  ]);
  expect(drawn).toEqual([expect.objectContaining({ layer: 'Wände_neu', color: '#ff0000' })]);
});

test('texts stand where they are read', () => {
  const textOf = (text: string, more: Partial<Shape> = {}) => {
    const doc = drawing({ a: box(5, 4, 2, 2, text) }, { w: 10, h: 8 });
    // Without outline and fill the box draws nothing but its text, so each primitive found must
    // have one.
    Object.assign(doc.pages[0]!.shapes.a!, { style: { line: { pattern: 0 }, fill: { type: 'none' } } }, more);
    return prims(doc).map(({ text: found }) => found!);
  };
  // Lines of 12 points lie 12 / 72 * 1.2 = 0.2 inches apart: the middle one at 8 - 4 = 4, the
  // others at 4.2 and 3.8.
  const pitch = (12 / 72) * 1.2;
  // The stray carriage return must vanish, and a line that is just "0" must not be mistaken for a
  // group code.
  expect(textOf('Größe\n\r0\nEnde')).toEqual([
    expect.objectContaining({
      x: 5,
      y: expect.closeTo(4 + pitch, 5),
      h: expect.closeTo((12 / 72) * 0.7, 5),
      text: 'Größe',
    }),
    expect.objectContaining({ text: '0' }),
    expect.objectContaining({
      x: 5,
      y: expect.closeTo(4 - pitch, 5),
      text: 'Ende',
      halign: 'center',
      valign: 'middle',
    }),
  ]);
  const left = { para: { align: 'left' as const }, line: { pattern: 0 }, fill: { type: 'none' as const } };
  // The left edge of the box is at 5 - 1 = 4, and the text keeps a margin of 4 points from it.
  expect(textOf('Left', { style: left })).toEqual([
    expect.objectContaining({ x: expect.closeTo(4 + 4 / 72, 5), halign: 'left' }),
  ]);
  expect(textOf('Turned', { angle: 30 })).toEqual([expect.objectContaining({ rot: expect.closeTo(30, 5) })]);
  // A flipped shape keeps its text readable.
  expect(textOf('Flipped', { flipX: true })).toEqual([expect.objectContaining({ rot: 0 })]);

  const lists = { ...left, para: { align: 'justify' as const, bullet: '#' } };
  const parts = textOf('One\ttwo', { style: lists });
  // The number of the list and the parts on both sides of a tab become texts of their own, each
  // with its own place.
  expect(parts.map(({ text, halign }) => [text, halign])).toEqual([
    ['1.', 'left'],
    ['One', 'left'],
    ['two', 'left'],
  ]);
  expect(parts[2]!.x - parts[1]!.x).toBeGreaterThan(0.4);
});

test('a dimension is written with its value beside its line', () => {
  const dim = { kind: 'horizontal' as const, offset: 1 };
  const doc = drawing({ d: line([2, 5], [6, 5], { sol: { dim } }) }, { w: 10, h: 8 });
  const all = prims(doc);
  const label = all.find(({ text }) => text)!.text!;
  // The measured points lie at 8 - 5 = 3 in the file, and the offset of 1 lifts the line to 4.
  expect(all.map(points)).toContainEqual([
    [2, 4],
    [6, 4],
  ]);
  expect([label.x, label.text]).toEqual([4, expect.stringContaining('4')]);
  // The label is centred between 2 and 6 but must stay clear of the line itself.
  expect(label.y).toBeGreaterThan(4.05);
});

test.each([
  ['eng' as const, 3],
  ['arch' as const, 2],
])('the ends of a dimension in the style "%s" have their marks', (style, corners) => {
  const dim = { kind: 'horizontal' as const, offset: 1, style };
  const marks = prims(drawing({ d: line([2, 5], [6, 5], { sol: { dim } }) }, { w: 10, h: 8 })).map(points);
  const at = ([x, y]: (number | undefined)[], place: number) => Math.hypot(x! - place, y! - 4) < 0.2;
  for (const place of [2, 6]) {
    // The length is tested because `every` holds for an empty list, which is what a text gives.
    const mark = marks.find(pts => pts.length > 0 && pts.every(p => at(p, place)));
    // A Set drops repeated corners: 3 are left for a triangle, 2 for a stroke.
    expect(new Set(mark?.map(String)).size).toBe(corners);
  }
});

const SCALES: [string, Doc['units'], PageScale | undefined][] = [
  ['1:1', 'us', undefined],
  ['1:1 in millimetres', 'metric', undefined],
  ['1:100 in metres', 'metric', { page: 1, drawing: 2.54, unit: 'm' }],
  ['1/4 inch to the foot', 'us', { page: 0.25, drawing: 1, unit: 'ft' }],
];

test.each(SCALES)('a drawing at %s has the same lengths when it is opened again', (_, units, scale) => {
  const doc = drawing({ wall: line([1, 2], [4, 6]), post: line([6.5, 1], [6.5, 1.25]) }, { w: 10, h: 8 });
  doc.units = units;
  const page = doc.pages[0]!;
  if (scale) page.scale = scale;
  /** Lengths of the lines, and the way from one to the other, in real inches. */
  const lengths = (on: Page, lines: readonly Shape[]) => {
    const [wall, post] = lines as [Shape, Shape];
    const far = (p: Shape['begin'], q: Shape['begin']) => Math.hypot(p!.x - q!.x, p!.y - q!.y) * pageRatio(on);
    // The third distance runs between the two lines, so it also catches lines that keep their
    // length but shift against each other.
    return [far(wall.begin, wall.end), far(post.begin, post.end), far(wall.end, post.begin)];
  };
  const before = lengths(page, Object.values(page.shapes));
  // The wall spans 3 by 4, so it is 5 long on the page.
  expect(before[0]).toBeCloseTo(5 * pageRatio(page), 6);

  const file = readCad(new TextEncoder().encode(pageDxf(doc, page)), 'plan.dxf');
  const opened = drawingOf(file);
  const [again] = opened.pages as [Page];
  const { x, y, w, h } = Object.values(again.shapes)[0]!;
  // Shapes are placed by their centre while the box wants its corner, hence half the size is taken
  // off.
  const { shapes } = dxfToShapes(opened, again, file.model, { box: { x: x - w / 2, y: y - h / 2, w, h } });
  const after = lengths(again, shapes);
  // Comparing ratios makes the precision the same at every scale.
  for (const [i, length] of before.entries()) expect(after[i]! / length).toBeCloseTo(1, 5);
});

test('walls have two faces, run into each other and leave doors open', () => {
  const wall = { sol: { wall: { t: 0.5 } } };
  const doc = drawing(
    {
      long: line([1, 1], [7, 1], wall),
      short: line([7, 1], [7, 4], wall),
      door: box(3, 1, 1, 0.5, {
        style: { line: { pattern: 0 }, fill: { type: 'none' } },
        sol: { inWall: { id: 'long', at: 2 } },
      }),
    },
    { w: 10, h: 8 },
  );
  // The long wall starts at 1 - 0.25 and stops at the door, 2.5, so its first piece is 1.75 wide.
  // Behind the door, from 3.5, it forms one outline with the short wall, out to 7.25.
  const boxes = prims(doc).map(prim => Object.values(pathBounds(prim.text ? [] : prim.segs)!));
  expect(boxes).toEqual([
    [0.75, 6.75, 1.75, 0.5],
    [3.5, 3.75, 3.75, 3.5],
  ]);
});

test('the outline of a space is left out where walls cover it', () => {
  const wall = { sol: { wall: { t: 0.5 } } };
  const space = { sol: { space: true } };
  // The first primitive is the outline of the walls and is left off; what remains belongs to the
  // space.
  const lines = (shape: Partial<Shape>) =>
    prims(
      drawing({ top: line([1, 1], [7, 1], wall), left: line([1, 1], [1, 6], wall), space: box(4, 3, 6, 4, shape) }),
    ).slice(1);
  // The space covers 1 to 7 across. Its top and left sides run along the walls, so only the right
  // and the lower one remain, as an open line.
  expect(lines(space).map(points)).toEqual([
    [
      [7, 7.5],
      [7, 3.5],
      [1, 3.5],
    ],
  ]);
  // The same box without the mark of a space keeps its whole outline.
  expect(points(lines({})[0]!)).toHaveLength(4);
  // One that fills what is clear between walls ends at their faces.
  expect(lines({ ...space, x: 4.125, y: 3.125, w: 5.75, h: 3.75 }).map(points)).toEqual([
    [
      [7, 7.25],
      [7, 3.5],
      [1.25, 3.5],
    ],
  ]);
});

test('roads are as wide as they are and one where they meet; their names run along them', () => {
  const road = (from: [number, number], to: [number, number], text?: string) =>
    line(from, to, { sol: { road: { t: 0.4 } }, ...(text && { text: textOf(text) }) });
  const doc = drawing(
    {
      main: road([5, 1], [5, 7], 'Main Street'),
      side: road([1, 4], [5, 4]),
      ring: box(8, 4, 2, 2, { sol: { road: { kind: 'roundabout', t: 0.4 } } }),
    },
    { w: 10, h: 8 },
  );
  // Sorting puts the name first; the roads keep their order because the sort is stable.
  const [name, ...faces] = prims(doc).sort((a, b) => Number(Boolean(b.text)) - Number(Boolean(a.text)));
  // The road runs down the page, and its name turns with it.
  expect(name!.text!.rot).toBe(-90);
  const boxes = faces.map(face =>
    Object.values(pathBounds((face as DxfPath).segs)!).map(length => Number(length.toFixed(2))),
  );
  // The roads, the outer edge of the ring and its inner one.
  expect(boxes).toEqual([
    [1, 1, 4.2, 6],
    [7, 3, 2, 2],
    [7.4, 3.4, 1.2, 1.2],
  ]);
});

test('dots and bars that are filled without an outline are written, backgrounds are not', () => {
  const segs = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [3]] as Segments;
  const path = (tone?: Tone) => ({ segs, fill: true, stroke: false, ...(tone && { tone }) });
  const style = { char: { color: '#ff0000' }, line: { color: '#404040' } };
  const doc = drawing({
    a: box(2, 2, 1, 1, { style, geom: { t: 'path', paths: [path('light'), path('text'), path()] } }),
  });
  // Only the path with the tone "text" is written, in the colour of the characters; the light one
  // and the one without a tone count as backgrounds.
  expect(prims(doc).map(({ color }) => color)).toEqual(['#ff0000']);
});
