/*
 * Checks how cells of shapes, pages and documents are read, written and refused, and how raw
 * geometry sections become outlines. Most tests share one drawing, which is built once and never
 * written to: an edit goes through update, which gives a new document and leaves the old one as it
 * was. Tables list a cell, a formula and the outcome; shown and written carry each row through
 * getCell or setCell. Typed text takes the longer way through writeCellFormula, which also words
 * the refusal.
 */
import { expect, test } from 'vitest';
import { evalFormulaText } from '../formula/evaluate.ts';
import { valueToFormula } from '../formula/text.ts';
import { errorValue } from '../formula/value.ts';
import { newDoc, newLayer } from '../model/create.ts';
import { type CellTarget, shapeByName } from '../model/sheet.ts';
import { box, group, line } from '../testing/drawing.ts';
import type { Doc, Page, Shape, VgeomRow } from '../types/index.ts';
import { update } from '../update.ts';
import { getCell, setCell } from './cell.ts';
import { writeCellFormula } from './formula.ts';
import { CELL_NAMES, canonicalCellName, NAMED_CELLS } from './names.ts';
import { replaceOutline, vgeomToPaths } from './vgeom.ts';

const firstPage = (doc: Doc): Page => doc.pages[0]!;

/** A page of 11 by 8.5 in; the shapes in the order given. */
function drawn(shapes: Record<string, (id: string, page: Page) => Shape>): Doc {
  // A maker gets the page with the shapes made before it, and its own id already stands in root.
  // Shapes that name others are therefore listed after them.
  const doc = newDoc();
  const page = firstPage(doc);
  Object.assign(page, { w: 11, h: 8.5, layers: ['a', 'b', 'c'].map(newLayer) });
  for (const [id, make] of Object.entries(shapes)) {
    page.root.push(id);
    page.shapes[id] = make(id, page);
  }
  return doc;
}

/**
 * The ids "page" and "doc" stand for the sheets themselves, so no shape in a drawing may be called
 * that.
 */
const targetOf = (page: Page, id: string): CellTarget =>
  id === 'page' || id === 'doc' ? { t: id } : { t: 'shape', s: page.shapes[id]! };

/** What a cell shows: 2 in, "text", TRUE; nothing when there is no such cell. */
function shown(doc: Doc, id: string, name: string): string | undefined {
  const page = firstPage(doc);
  const value = getCell(doc, page, targetOf(page, id), name);
  return value && valueToFormula(value);
}

/** Writes a cell in an edit and gives the new document; nothing when the cell refuses. */
function written(doc: Doc, id: string, name: string, formula: string): Doc | undefined {
  // References give an error here, and setCell refuses errors; formulas in these tables therefore
  // have to do without other cells.
  const value = evalFormulaText(formula, { ref: () => errorValue('#REF!') });
  let took = false;
  const next = update(doc, draft => {
    took = setCell(draft, firstPage(draft), targetOf(firstPage(draft), id), name, value);
  });
  // An edit that is taken but changes nothing still gives a document, the same object as before.
  // Undefined means a refusal and nothing else.
  return took ? next : undefined;
}

/**
 * Row numbers skip 2, which shows that cells go by ix and not by place in the list: X3 is the
 * second row, and X2 doesn't exist.
 */
const RAW: Shape['vgeom'] = [
  {
    n: 1,
    rows: [
      { t: 'MoveTo', ix: 1, v: { X: 0, Y: 0 } },
      { t: 'LineTo', ix: 3, v: { X: 2, Y: 0 } },
      { t: 'RelLineTo', ix: 4, v: { X: 1, Y: 1 } },
      { t: 'LineTo', ix: 5, v: { X: 0, Y: 0 } },
    ],
  },
];

/**
 * s2 lies in the group s3 and s5 is glued to s1 and s3. Records count y downwards from the top,
 * cells upwards from the bottom. The second layer, the order of the data fields and the sizes are
 * all counted on in the tables below, so a change here shifts expected values there.
 */
const doc = drawn({
  s1: box(3, 2, 2, 1, {
    data: [
      { key: 'Cost', label: 'Price', type: 'currency', value: '$1,234.50' },
      { key: 'Part', label: 'Part', type: 'number', value: '1.2.3' },
      { key: 'Due', label: 'Due', type: 'date', value: '2026-11-28' },
      { key: 'Pay', label: 'Pay', type: 'currency', value: '5 EUR' },
    ],
    user: { Size: '12', Theme: 'THEMEVAL("accent1")', Tint: 'RGB(1, 2,300)' },
    cells: { 'Scratch.A2': '2 in', 'User.Size.Prompt': 'How large' },
    links: [{ id: 'a' }, { id: 'b', address: 'https://example.org' }],
    actions: [{ name: 'Go', action: 'GOTOPAGE("2")', menu: 'Go' }],
    geom: { t: 'preset', p: 'roundRect' },
    adj: { adj: 20000 },
    style: { fill: { type: 'none' } },
  }),
  s2: box(1, 1, 1, 1, {}),
  s3: group(5, 5, 4, 3, ['s2']),
  s4: line([1, 1], [4, 5], {
    route: [
      { x: 1, y: 1 },
      { x: 9, y: 1 },
      { x: 4, y: 5 },
    ],
  }),
  s5: line('s1', 's3'),
  s6: box(3, 2, 2, 1, {
    vgeom: RAW,
    controls: [{ name: 'Grip', x: 1, y: 0.5 }],
    fx: { 'Geometry1.X3': 'Controls.Grip', 'Controls.Grip.X': 'Width/2' },
  }),
});

// PinY of s1 is 8.5 - 2 = 6.5 in on the page, that of s2 is 3 - 1 = 2 in within its group. The
// width of the line s4 is its length, 5 in for 3 across and 4 down, whatever its route does. A
// number field whose text is no number reads as text, and a color part of 300 reads as 255.
// Scratch.X2 is 0 because A2 makes row 2 exist; row 1 has no cell at all. Geometry1.X3 of s6 gives
// the stored 2 in, although fx holds a formula for it.
test.each([
  ['s1', 'pinx', '3 in'],
  ['s1', 'PinY', '6.5 in'],
  ['s2', 'PinY', '2 in'],
  ['s1', 'LocPinY', '0.5 in'],
  ['s1', 'BeginX', undefined],
  ['s1', 'TxtWidth', '1.8828 in'],
  ['s1', 'Para.SpLine', '-120 %'],
  ['s1', 'FillPattern', '0'],
  ['s1', 'ObjType', '1'],
  ['s1', 'Nothing', undefined],
  ['s4', 'Width', '5 in'],
  ['s4', 'EndY', '3.5 in'],
  ['s4', 'TxtWidth', undefined],
  ['s1', 'Prop.cost', '1234.5'],
  ['s1', 'Prop.Cost.Label', '"Price"'],
  ['s1', 'Prop.Cost.Type', '7'],
  ['s1', 'Prop.Part', '"1.2.3"'],
  ['s1', 'Prop.Due', '11/28/2026'],
  ['s1', 'Prop.Pay', '5'],
  ['s1', 'Prop.None', undefined],
  ['s1', 'User.SIZE', '12'],
  ['s1', 'User.Size.Prompt', '"How large"'],
  ['s1', 'User.Theme', '"THEMEVAL("accent1")"'],
  ['s1', 'User.Tint', 'RGB(1,2,255)'],
  ['s1', 'Scratch.A2', '2 in'],
  ['s1', 'Scratch.X2', '0'],
  ['s1', 'Scratch.X1', undefined],
  ['s2', 'Connections.Y1', '1 in'],
  ['s2', 'Connections.DirY1', '1'],
  ['s1', 'Hyperlink.Row_2', '"https://example.org"'],
  ['s1', 'Actions.go.Menu', '"Go"'],
  ['s1', 'Controls.ADJ', '20000'],
  ['s1', 'Controls.adj.Y', undefined],
  ['s6', 'Controls.X1', '1 in'],
  ['s6', 'Geometry1.X3', '2 in'],
  ['s6', 'Geometry1.X4', '1'],
  ['s6', 'Geometry1.X2', undefined],
  ['s2', 'Geometry1.X2', '1 in'],
  ['s2', 'Geometry1.Y2', '1 in'],
  ['s2', 'Geometry1.NoShow', 'FALSE'],
  ['page', 'pageheight', '8.5 in'],
  ['doc', 'Title', '""'],
])('%s %s reads %s', (id, name, value) => expect(shown(doc, id, name)).toBe(value));

// Empty fields mean that the cell takes the value and the record stays as it is. PinY 1 in gives y
// = 8.5 - 1 = 7.5. Of the layers "1;5", 1 is the second, counted from 0, and 5 is dropped since
// there are three. TxtWidth 1 in is half of 2 in and stays centered, hence x 0.25. PinX moves the
// middle of s4 from 2.5 to 3.5 and both ends with it. Width 10 in doubles its length from the
// begin, 1 + 2 * 3 = 7 and 1 + 2 * 4 = 9, and straightens the route.
test.each([
  ['s1', 'PinY', '1 in', { y: 7.5 }],
  ['s1', 'Angle', '30 deg', { angle: 30 }],
  ['s1', 'Angle', '0.0000000001', {}],
  ['s1', 'Width', '-1', {}],
  ['s1', 'LockWidth', 'TRUE', { prot: { width: true } }],
  ['s1', 'LayerMember', '"1;5"', { layers: [firstPage(doc).layers[1]!.id] }],
  ['s1', 'FillForegnd', 'RGB(255,0,0)', { style: { fill: { type: 'solid', color: '#ff0000' } } }],
  ['s1', 'Char.Style', '9', { style: { char: { bold: true, italic: false, underline: false, caps: 'small' } } }],
  ['s1', 'Para.SpLine', '-150%', { style: { para: { lineSpacing: 1.5 } } }],
  ['s1', 'LineWeight', '3 pt', { style: { line: { weight: 3 } } }],
  ['s1', 'TxtWidth', '1 in', { textBlock: { x: 0.25, w: 0.5 } }],
  ['s1', 'User.New', '0.00123 in', { user: { New: '0.00123 in' } }],
  ['s1', 'user.size', '13', { user: { Size: '13' } }],
  ['s1', 'Controls.adj', '1', { adj: { adj: 1 } }],
  ['s4', 'PinX', '3.5 in', { begin: { x: 2, y: 1 }, end: { x: 5, y: 5 } }],
  [
    's4',
    'Width',
    '10 in',
    {
      route: [
        { x: 1, y: 1 },
        { x: 7, y: 9 },
      ],
      w: 6,
      h: 8,
    },
  ],
  [
    's4',
    'BeginX',
    '2 in',
    {
      route: [
        { x: 2, y: 1 },
        { x: 9, y: 1 },
        { x: 4, y: 5 },
      ],
      x: 2,
      w: 7,
    },
  ],
  ['s6', 'Geometry1.X3', '1 in', { geom: { paths: [{ segs: { 1: [1, 0.5, 1] } }] } }],
  ['s2', 'Geometry1.NoShow', 'TRUE', { geom: { t: 'path', paths: [{ isOff: true, fill: true }] } }],
  ['s2', 'Geometry1.X2', '0.5 in', { geom: { t: 'path', paths: [{ segs: { 1: [1, 0.5, 0] } }] } }],
  ['s1', 'Geometry1.NoLine', 'TRUE', { textBlock: { w: expect.closeTo(0.9414, 4) }, conns: { length: 4 } }],
] as const)('%s %s takes %s', (id, name, formula, fields) => {
  // The result is looked up among the shapes, so rows for the page or the document can't stand in
  // this table.
  const next = written(doc, id, name, formula)!;
  expect(firstPage(next).shapes[id]).toMatchObject(fields);
  // Compares identity, not content: a write that changes nothing must not make a new document.
  if (Object.keys(fields).length === 0) expect(next).toBe(doc);
  else expect(written(next, id, name, formula), 'writing it again changes nothing').toBe(next);
});

// Reasons differ: ObjType can be read but not written, BeginX belongs to lines, Prop.None names no
// field, and 1/0 computes to an error.
test.each([
  ['s1', 'ObjType', '2'],
  ['s1', 'BeginX', '2'],
  ['s1', 'Prop.None', '2'],
  ['s1', 'Hyperlink.Row_2.Default', 'TRUE'],
  ['s1', 'PinX', '1/0'],
  ['page', 'PageWidth', '0'],
  ['page', 'XGridSpacing', '1'],
  ['doc', 'Title', '"New"'],
])('%s %s refuses %s', (id, name, formula) => expect(written(doc, id, name, formula)).toBeUndefined());

// A string outcome is the middle of the refusal, between the cell's name and the text as typed:
// "FillPattern can't be 30." An object is what the shape must hold afterwards. Dates are stored
// with the year first, and a year alone is no date. Zero is a fine line weight but no character
// size.
test.each([
  ['FillForegnd', '"red"', 'takes a color such as #ff0000, not'],
  ['FillForegnd', 'red', 'takes a color such as #ff0000, not'],
  ['FillForegnd', '#00ff00', { style: { fill: { color: '#00ff00' } } }],
  ['FillPattern', '30', "can't be"],
  ['FillPattern', '25', { style: { fill: { type: 'gradient', gradient: { stops: [{ pos: 0 }, { pos: 1 }] } } } }],
  ['Char.Size', '0', "can't be"],
  ['Char.Size', '-5 pt', "can't be"],
  ['LineWeight', '-1 pt', "can't be"],
  ['LineWeight', '0', { style: { line: { weight: 0 } } }],
  ['LinePattern', '99', "can't be"],
  ['Para.HorzAlign', '7', "can't be"],
  ['Para.SpLine', '150%', { style: { para: { lineSpacing: 1.5 } } }],
  ['FillForegndTrans', '150%', "can't be"],
  ['LockWidth', 'TRUE', { prot: { width: true } }],
  ['Angle', 'steep', 'takes a number, not'],
  ['Prop.Part', '"x"', 'takes a number, not'],
  ['Prop.Part', 'x', 'takes a number, not'],
  ['Prop.Pay', '"7 EUR"', { data: { 3: { value: '7 EUR' } } }],
  ['Prop.Due', '"soon"', 'takes a date, not'],
  ['Prop.Due', '12/1/2026', { data: { 2: { value: '2026-12-01' } } }],
  ['Prop.Due', '2026-12-01 14:30', { data: { 2: { value: '2026-12-01 14:30' } } }],
  ['Prop.Due', '2013', 'takes a date, not'],
  ['User.Size', '-5', { user: { Size: '-5' } }],
])('%s, when %s is typed: %s', (name, text, outcome) => {
  let refusal: string | null = null;
  const next = update(doc, draft => {
    refusal = writeCellFormula(draft, firstPage(draft), targetOf(firstPage(draft), 's1'), name, text);
  });
  // A refusal must leave the whole document equal to the one before, not just the cell.
  if (typeof outcome === 'string') expect([refusal, next]).toEqual([`${name} ${outcome} ${text}.`, doc]);
  else expect([refusal, firstPage(next).shapes.s1]).toMatchObject([null, outcome]);
});

// The cell's 50 % is 0 in the record and each further percent counts double, so 60 % is stored as
// 0.2. The match is exact, while 2 * 0.6 - 1 comes to 0.19999999999999996 in floating point.
test('brightness and contrast of 50 % are those of the picture itself', () => {
  const doc = drawn({ s1: box(1, 1, 1, 1, { kind: 'image', image: { asset: 'a' } }) });
  expect([shown(doc, 's1', 'Brightness'), written(doc, 's1', 'Contrast', '50%')]).toEqual(['50 %', doc]);
  const bright = written(doc, 's1', 'Brightness', '60%')!;
  expect(firstPage(bright).shapes.s1!.image).toEqual({ asset: 'a', brightness: 0.2 });
  expect(shown(bright, 's1', 'Brightness')).toBe('60 %');
});

// Writing EndX drops the glue of the end alone; s5 starts out glued to s1 and s3.
test('an end moved by hand comes unglued, the other stays', () => {
  const next = written(doc, 's5', 'EndX', '1 in')!;
  expect(firstPage(next).shapes.s5!.conn).toMatchObject({ begin: { shape: 's1' } });
  expect(firstPage(next).shapes.s5!.conn!.end).toBeUndefined();
});

// The 10 stays in feet and isn't turned into 120 in. The second check shows that user cells of the
// document are found whatever the case of their letters.
test('the page keeps its scale in the unit in which it was given', () => {
  const next = written(doc, 'page', 'DrawingScale', '10 ft')!;
  expect(firstPage(next).scale).toEqual({ page: 1, drawing: 10, unit: 'ft' });
  expect(shown(written(next, 'doc', 'User.Version', '3')!, 'doc', 'User.version')).toBe('3');
});

// Style 9 sets small capitals and style 0 takes them back. Capitals that came from Char.Case are
// another matter: style 1 makes the text bold and leaves them.
test('small capitals go when the style says so, and only they', () => {
  const small = written(written(doc, 's1', 'Char.Style', '9')!, 's1', 'Char.Style', '0')!;
  expect(firstPage(small).shapes.s1!.style!.char!.caps).toBe('none');
  const all = written(written(doc, 's1', 'Char.Case', '1')!, 's1', 'Char.Style', '1')!;
  expect(firstPage(all).shapes.s1!.style!.char!.caps).toBe('all');
});

// Both counts are exact, so a cell that is added or removed needs a new number here. Names are
// brought into form without a document: Controls.X2 becomes the X of Row_2, and a control named
// without a cell means its X.
test('cell names have one form', () => {
  expect(Object.keys(NAMED_CELLS)).toHaveLength(83);
  expect(CELL_NAMES.size).toBe(94);
  const names = ['char.size', 'scratch.x1', 'geometry1.nofill', 'Controls.X2', 'controls.Grip', 'connections.dirx3'];
  expect(names.map(canonicalCellName)).toEqual([
    'Char.Size',
    'Scratch.X1',
    'Geometry1.NoFill',
    'Controls.Row_2.X',
    'Controls.Grip.X',
    'Connections.DirX3',
  ]);
});

// The number after the dot decides, whatever words stand before it, and a plain name matches in
// any case of letters.
test('formulas call shapes by number or by name', () => {
  const page = firstPage(doc);
  expect(['Sheet.2', 'Big Box.3', 'S1', 'sheet.99', 'none'].map(name => shapeByName(page, name)?.id)).toEqual([
    's2',
    's3',
    's1',
    undefined,
    undefined,
  ]);
});

// Sections are in inches with y upwards, outlines in fractions of the 2 by 1 in box with y
// downwards: the point 2,0 becomes 1,1. The fifth point repeats the first, which adds the closing
// [3]. The ellipse starts at its right end, 1,0 in fractions, reaches the left end after two
// curves and closes after four. A section with noShow gives no outline.
test('raw sections become outlines, closed where they end at their start', () => {
  const square = [[0, 0], [2, 0], [2, 1], [0, 1], [0, 0]] as const; // biome-ignore format: a row of points
  const rows = square.map(([X, Y], i) => ({ t: i ? 'LineTo' : 'MoveTo', ix: i + 1, v: { X, Y } }));
  const ellipse = [{ t: 'Ellipse', ix: 1, v: { X: 1, Y: 1, A: 2, B: 1, C: 1, D: 1.5 } }];
  const [box, oval, ...none] = vgeomToPaths(
    [
      { n: 1, rows },
      { n: 2, rows: ellipse, noFill: true },
      { n: 3, rows, noShow: true },
    ],
    2,
    1,
  );
  expect(box!.segs).toEqual([[0, 0, 1], [1, 1, 1], [1, 1, 0], [1, 0, 0], [1, 0, 1], [3]]);
  expect(oval).toMatchObject({ fill: false, stroke: true, segs: { 0: [0, 1, 0], 2: { 5: 0, 6: 0 }, 5: [3] } });
  expect(none).toEqual([]);
});

test('an arc bows as far as its row says', () => {
  const rows: VgeomRow[] = [
    { t: 'MoveTo', ix: 1, v: { X: 0, Y: 1 } },
    { t: 'ArcTo', ix: 2, v: { X: 2, Y: 1, A: 0.5 } },
  ];
  const { segs } = vgeomToPaths([{ n: 1, rows }], 2, 2)[0]!;
  // Takes the end points of the curves and leaves out their control points, which may lie beyond
  // the arc. A bow of 0.5 in in a box 2 in high is 0.25, added to the chord at 0.5.
  const ys = segs.flatMap(seg => (seg[0] === 2 ? [seg[6]] : []));
  expect(segs.at(-1)).toMatchObject({ 5: 1, 6: 0.5 });
  expect(Math.max(...ys)).toBeCloseTo(0.75, 3);
});

// Only the formula for a geometry cell goes with the sections; the one for the control stays.
test('a new outline ends the raw sections and their formulas', () => {
  const next = update(doc, draft => replaceOutline(firstPage(draft).shapes.s6!, { t: 'preset', p: 'ellipse' }));
  const { vgeom, fx, geom } = firstPage(next).shapes.s6!;
  expect([vgeom, fx, geom]).toEqual([undefined, { 'Controls.Grip.X': 'Width/2' }, { t: 'preset', p: 'ellipse' }]);
});

// Each step edits the result of the one before. An address typed as plain text clears the mark,
// while one typed as a formula with a call sets it even without byFormula.
test('a link remembers that a formula wrote its address, until a person types another', () => {
  const doc = drawn({ s1: box(1, 1, 1, 1, { links: [{ id: 'l', address: 'https://a.org' }] }) });
  const after = (next: Doc, formula: string, byFormula: boolean) =>
    update(next, draft => {
      const page = firstPage(draft);
      writeCellFormula(draft, page, targetOf(page, 's1'), 'Hyperlink.L', formula, { byFormula });
    });
  const isMade = (next: Doc) => firstPage(next).shapes.s1!.links![0]!.isMade ?? false;
  const made = after(doc, '"https://b.org"', true);
  const typed = after(made, '"https://c.org"', false);
  expect([made, typed, after(typed, '"https://"&NAME()', false)].map(isMade)).toEqual([true, false, true]);
});
