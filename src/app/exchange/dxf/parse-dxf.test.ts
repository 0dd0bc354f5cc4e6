/*
 * Checks the DXF reader from file text to drawn primitives, and the notes on what was left out.
 * Most tests list records of group codes and values, have `dxfFile` make a whole file of them, and
 * compare the paths, texts, inserts, units or extents that `parseDxf` returns. Paths are often
 * reduced to a string of segment kinds and a rounded box, so the exact control points of curves
 * stay free. Some tests go directly to the decoding of bytes or to the layout of text.
 */
import { expect, test } from 'vitest';
import { pathBounds } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { rounded } from '../../lib/round.ts';
import { dxfText } from './dxf-text.ts';
import { leftOutNote } from './left-out.ts';
import type { DxfPath, DxfPrim } from './model.ts';
import { parseDxf } from './parse-dxf.ts';
import { dxfFile, type Record } from './testing/dxf-file.ts';
import { textCorners, wrapCadText } from './text-lines.ts';

const read = (entities: readonly Record[], parts?: Parameters<typeof dxfFile>[1]) => parseDxf(dxfFile(entities, parts));

/**
 * Rounded to 3 places, as arcs become curves whose bounds are not exact. A path without bounds
 * makes the test fail here.
 */
const boxOf = ({ segs }: DxfPath) => {
  const { x, y, w, h } = pathBounds(segs)!;
  return [x, y, w, h].map(value => rounded(value, 3));
};
/** What a path is made of: m, l, c and z. */
const kinds = ({ segs }: DxfPath) => segs.map(([kind]) => 'mlcz'[kind]).join('');
const paths = (prims: readonly DxfPrim[]) => prims.filter((prim): prim is DxfPath => !prim.text);

/**
 * A square from 0 to 9 as a closed hatch boundary of four points, in flat pairs of code and value.
 * The 97 and 330 at its end refer to a source object and must not be taken for geometry.
 */
const RING = [92, 2, 72, 0, 73, 1, 93, 4, 10, 0, 20, 0, 10, 9, 20, 0, 10, 9, 20, 9, 10, 0, 20, 9, 97, 1, 330, 'FF'];
/**
 * A square from 3 to 6 inside RING, listed in the same turning direction.
 */
const HOLE = [92, 2, 72, 0, 73, 1, 93, 4, 10, 3, 20, 3, 10, 6, 20, 3, 10, 6, 20, 6, 10, 3, 20, 6];

// Each row gives the entity, its segment kinds and its box as x, y, width, height. The arc from
// 350 to 10 degrees must pass through 0: it spans x from 9.848 to 10, not the long way round. Seen
// from behind, x is mirrored, so the centre -5 becomes 5 and the quarter covers 4 to 5. A bulge of
// 1 is a half circle, here 1 deep over a chord of 2. The vertex with flag 16 is left out, or the
// box would reach 9, and so is the mesh index 9, which has no vertex.
test.each<[string, Record[], string, number[]]>([
  ['a line', [['LINE', 10, 1, 20, 2, 11, 4, 21, 6]], 'ml', [1, 2, 3, 4]],
  ['a circle', [['CIRCLE', 10, 5, 20, 5, 40, 2]], 'mccccz', [3, 3, 4, 4]],
  ['an arc over 0 degrees', [['ARC', 10, 0, 20, 0, 40, 10, 50, 350, 51, 10]], 'mc', [9.848, -1.736, 0.152, 3.473]],
  ['an arc seen from behind', [['ARC', 10, -5, 20, 0, 40, 1, 50, 0, 51, 90, 230, -1]], 'mc', [4, 0, 1, 1]],
  ['an upright circle', [['CIRCLE', 10, 0, 20, 0, 30, 3, 40, 2, 210, 1, 220, 0, 230, 0]], 'mccccz', [3, -2, 0, 4]],
  ['an ellipse', [['ELLIPSE', 10, 0, 20, 0, 11, 0, 21, 4, 40, 0.5, 41, 0, 42, 6.28318531]], 'mccccz', [-2, -4, 4, 8]],
  ['a bulge to the right', [['LWPOLYLINE', 70, 0, 10, 0, 20, 0, 42, 1, 10, 2, 20, 0]], 'mcc', [0, -1, 2, 1]],
  ['a bulge to the left', [['LWPOLYLINE', 70, 0, 10, 0, 20, 0, 42, -1, 10, 2, 20, 0]], 'mcc', [0, 0, 2, 1]],
  [
    'a point with a bulge',
    [['LWPOLYLINE', 70, 0, 10, 0, 20, 0, 42, 1, 10, 0, 20, 0, 10, 2, 20, 0]],
    'mll',
    [0, 0, 2, 0],
  ],
  [
    'a closed polyline',
    [
      ['POLYLINE', 70, 1],
      ['VERTEX', 10, 0, 20, 0],
      ['VERTEX', 70, 16, 10, 9, 20, 9],
      ['VERTEX', 10, 2, 20, 1],
      ['SEQEND'],
    ],
    'mllz',
    [0, 0, 2, 1],
  ],
  [
    'a face of a mesh',
    [
      ['POLYLINE', 70, 64],
      ['VERTEX', 70, 192, 10, 0, 20, 0],
      ['VERTEX', 70, 192, 10, 4, 20, 3],
      ['VERTEX', 70, 128, 71, -1, 72, 2, 73, 9],
    ],
    'mlz',
    [0, 0, 4, 3],
  ],
  ['a spline through points', [['SPLINE', 11, 0, 21, 0, 11, 3, 21, 0]], 'mc', [0, 0, 3, 0]],
  ['a leader', [['LEADER', 10, 0, 20, 0, 10, 2, 20, 2, 10, 4, 20, 2]], 'mll', [0, 0, 4, 2]],
  ['a face', [['3DFACE', 10, 0, 20, 0, 11, 2, 21, 0, 12, 2, 22, 2]], 'mlllz', [0, 0, 2, 2]],
])('%s is drawn', (_, entities, expected, box) => {
  // Each entity must give exactly one path, so `others` has to be empty.
  const [path, ...others] = paths(read(entities).prims);
  expect([kinds(path!), boxOf(path!), others]).toEqual([expected, box, []]);
});

// A constant width stays a number on the path, while a segment that tapers from 2 to 0 becomes a
// solid area after the plain line. An insertion scales the width as well: 1.5 at twice the size is
// 3.
test.each<[string, Record[], Partial<DxfPath>[]]>([
  [
    'as wide as it says everywhere',
    [['LWPOLYLINE', 43, 2, 70, 1, 10, 0, 20, 0, 10, 4, 20, 0, 10, 4, 20, 4]],
    [{ segs: [[0, 0, 0], [1, 4, 0], [1, 4, 4], [1, 0, 0], [3]], width: 2 }],
  ],
  [
    'an arrow',
    [['POLYLINE'], ['VERTEX', 10, 0, 20, 0], ['VERTEX', 10, 4, 20, 0, 40, 2], ['VERTEX', 10, 8, 20, 0], ['SEQEND']],
    [
      {
        segs: polylineToSegs([
          { x: 0, y: 0 },
          { x: 4, y: 0 },
        ]),
      },
      { fill: 'solid' },
    ],
  ],
  ['in a block of twice the size', [['INSERT', 2, 'B', 41, 2, 42, 2]], [{ width: 3 }]],
])('a polyline is %s', (_, entities, expected) => {
  const blocks = { B: [['LWPOLYLINE', 43, 1.5, 10, 0, 20, 0, 10, 4, 20, 0]] as Record[] };
  // The number and order of the paths are fixed; fields that a row doesn't name are free.
  expect(read(entities, { blocks }).prims).toEqual(expected.map(path => expect.objectContaining(path)));
});

test('what is embedded in a text says nothing of it, and points are dots', () => {
  // After code 101 the codes 10, 11 and 41 belong to the embedded object. Read as the text's own,
  // they would turn it and replace its width of 30. A point becomes a line of no length, except on
  // the layer Defpoints, which is not drawn.
  const { prims } = read([
    ['MTEXT', 10, 1, 20, 2, 40, 3, 41, 30, 1, 'Notes', 101, 'Embedded Object', 10, 1, 11, 67, 21, 9, 41, 0.1],
    ['POINT', 10, 5, 20, 5],
    ['POINT', 8, 'Defpoints', 10, 99, 20, 99],
  ]);
  expect(prims).toEqual([
    expect.objectContaining({ text: expect.objectContaining({ x: 1, y: 2, rot: 0, width: 30 }) }),
    expect.objectContaining({
      segs: [
        [0, 5, 5],
        [1, 5, 5],
      ],
    }),
  ]);
});

test('a text stands in its columns', () => {
  const text = ['MTEXT', 10, 5, 20, 9, 40, 3, 41, 60, 1, 'one\\Ptwo\\Pthree\\Nfour', 101, 'Embedded Object'] as const;
  // Columns are 60 wide with a gap of 5, so they start at 5, 70 and 135. Lines of height 3 fit
  // twice into the column height of 11, which sends 'three' to the next column, and \N forces
  // another. In a text without columns, \N is a plain line break.
  const { prims } = read([
    [...text, 71, 2, 44, 60, 45, 5, 41, 11],
    ['MTEXT', 40, 3, 1, 'plain\\Ntext'],
  ]);
  expect(prims.map(({ text }) => [text?.x, text?.y, text?.text])).toEqual([
    [5, 9, 'one\ntwo'],
    [70, 9, 'three'],
    [135, 9, 'four'],
    [0, 0, 'plain\ntext'],
  ]);
});

test('a file ends at its end mark', () => {
  // The lines after the end mark are not pairs of code and value, so reading on would meet a code
  // that is no number.
  expect(parseDxf(`${dxfFile([['LINE', 11, 1]])}ignore\r\nwhat\r\nfollows`).prims).toHaveLength(1);
});

test('a spline follows its control points', () => {
  // Four equal knots at either end make this one cubic Bézier curve. Its 40 chords and the start
  // give 41 segments, and number 20 is the middle: x = (3 · 4 + 4) / 8 = 2, y = (3 · 4 + 3 · 4) /
  // 8 = 3.
  const knots = [0, 0, 0, 0, 1, 1, 1, 1].flatMap(knot => [40, knot]);
  const [path] = paths(
    read([['SPLINE', 71, 3, ...knots, 10, 0, 20, 0, 10, 0, 20, 4, 10, 4, 20, 4, 10, 4, 20, 0]]).prims,
  );
  expect(path!.segs).toHaveLength(41);
  expect(path!.segs[20]).toEqual([1, 2, 3]);
  expect(path!.segs.at(-1)).toEqual([1, 4, 0]);
});

test('solids go round their corners', () => {
  // The file lists the corners of a solid in zigzag, so the last two must change places; in file
  // order the outline would cross itself.
  const [path] = paths(read([['SOLID', 10, 0, 20, 0, 11, 2, 21, 0, 12, 0, 22, 1, 13, 2, 23, 1]]).prims);
  expect([path!.fill, path!.segs]).toEqual(['solid', [[0, 0, 0], [1, 2, 0], [1, 2, 1], [1, 0, 1], [3]]]);
});

// The angle takes part in the choice: ANSI31 gives 2, 7 and 5 at 0, 45 and 90 degrees. Names match
// in either case, and the solid flag gives 'solid'.
test.each([
  ['SOLID', 1, 0, 'solid'],
  ['ANSI31', 0, 0, 2],
  ['ANSI31', 0, 45, 7],
  ['ansi31', 0, 90, 5],
  ['LINE', 0, 0, 6],
  ['ANSI37', 0, 0, 4],
  ['NET', 0, 0, 3],
  ['AR-CONC', 0, 0, 17],
  ['AR-BRSTD', 0, 0, 24],
  ['DOTS', 0, 0, 8],
])('a hatch of %s (%i, %i degrees) has fill %s, and its hole turns the other way', (name, solid, angle, fill) => {
  // The second hatch announces two edges but holds only part of one. It has to be counted as
  // skipped without spoiling the first.
  const { prims, skipped } = read([
    ['HATCH', 2, name, 70, solid, 91, 2, ...RING, ...HOLE, 75, 0, 52, angle],
    ['HATCH', 2, name, 91, 1, 92, 1, 93, 2, 72, 1, 10, 0, 20, 0, 75, 0],
  ]);
  const [hatch, ...others] = paths(prims);
  expect([hatch!.fill, others, skipped]).toEqual([fill, [], { HATCH: 1 }]);
  expect(hatch!.segs.slice(0, 2)).toEqual([
    [0, 0, 0],
    [1, 9, 0],
  ]);
  // RING takes up five segments, so the hole starts at index 5. It begins with its last point,
  // 3,6, and goes on to 6,6, against the order in the file.
  expect(hatch!.segs.slice(5, 7)).toEqual([
    [0, 3, 6],
    [1, 6, 6],
  ]);
});

test('edges of all kinds bound a hatch', () => {
  // Centred on 8,2 with radius 2, this arc reaches out to x = 10.
  const arc = [72, 2, 10, 8, 20, 2, 40, 2, 50, 270, 51, 90, 73, 1];
  // Half an ellipse from 0,4 back to 0,0, run clockwise by its last flag, so it bends inwards. The
  // other way round it would reach x = -1 and the box would be 11 wide.
  const half = [72, 3, 10, 0, 20, 2, 11, 0, 21, 2, 40, 0.5, 50, 0, 51, 180, 73, 0];
  const lines = [[72, 1, 10, 0, 20, 0, 11, 8, 21, 0], arc, [72, 1, 10, 8, 20, 4, 11, 0, 21, 4], half];
  const [hatch] = paths(read([['HATCH', 2, 'SOLID', 70, 1, 91, 1, 92, 1, 93, 4, ...lines.flat(), 75, 0]]).prims);
  expect(boxOf(hatch!)).toEqual([0, 0, 10, 4]);
});

/**
 * A negative colour switches a layer off, and flag 1 freezes it. The extents test uses these
 * layers too.
 */
const LAYERS: Record[] = [
  ['LAYER', 2, 'Walls', 62, 1, 6, 'DASHED', 370, 50],
  ['LAYER', 2, 'OFF', 62, -5],
  ['LAYER', 2, 'FROZEN', 70, 1],
];

// An entity's own values go before those of its layer, and true colour goes before the colour
// index. Layers are found whatever the case of their letters, and keep the spelling of the table.
test.each<[string, Record, Partial<DxfPath>]>([
  ['of its layer', ['LINE', 8, 'WALLS'], { layer: 'Walls', color: '#ff0000', lt: 'DASHED', lw: 50 }],
  [
    'of its own',
    ['LINE', 8, 'Walls', 62, 3, 6, 'Dot', 370, 13, 48, 2],
    { color: '#00ff00', lt: 'DOT', lw: 13, lts: 2 },
  ],
  ['in true colour', ['LINE', 62, 3, 420, 0x123456], { layer: '0', color: '#123456', lw: -3 }],
  ['of a layer that no table has', ['LINE', 8, 'New'], { layer: 'New', color: '#000000', lt: 'CONTINUOUS' }],
  ['of a layer with other letters', ['LINE', 8, 'B\\U+00FCro'], { layer: 'Büro' }],
  [
    'of the insertion',
    ['INSERT', 2, 'B', 8, 'WALLS', 62, 4],
    { layer: 'Walls', color: '#00ffff', lt: 'DASHED', ins: 0 },
  ],
])('an entity has the look %s', (_, entity, look) => {
  // Gives a line a second point so that it has a length; an insertion gets its line from the
  // block.
  const whole: Record = entity[0] === 'LINE' ? [...entity, 11, 1] : entity;
  // The block's line is on layer 0 with colour 0 and BYBLOCK, so everything comes from the
  // insertion: its colour 4, and the linetype of its layer Walls.
  const { prims } = read([whole], { tables: LAYERS, blocks: { B: [['LINE', 8, '0', 62, 0, 6, 'BYBLOCK', 11, 1]] } });
  expect(prims).toEqual([expect.objectContaining(look)]);
});

test('blocks are placed, repeated and turned, and never within themselves', () => {
  // A inserts itself under a lower-case name, which must be noticed despite the case and draw
  // nothing more.
  const blocks = {
    A: [
      ['LINE', 11, 1, 21, 0],
      ['INSERT', 2, 'a'],
    ] as Record[],
    OUTER: [['INSERT', 2, 'A', 10, 1]] as Record[],
  };
  const { prims, inserts } = read(
    [
      ['INSERT', 2, 'A', 10, 5, 20, 5, 70, 3, 71, 2, 44, 10, 45, 20],
      ['INSERT', 2, 'OUTER', 50, 90, 41, 2, 42, 1],
      ['INSERT', 2, 'MISSING'],
      ['DIMENSION', 2, 'A'],
    ],
    { blocks },
  );
  expect(inserts.map(({ name }) => name)).toEqual(['A', 'OUTER', 'MISSING', 'Dimension']);
  // Three columns by two rows make six lines of insert 0. The nested A counts for OUTER, and the
  // missing block has an entry but no line.
  expect(prims.map(({ ins }) => ins)).toEqual([0, 0, 0, 0, 0, 0, 1, 3]);
  // The last of the grid stands at 5 + 2 · 10 and 5 + 20. In OUTER the line from 1 to 2 is doubled
  // to 2 to 4, then turned upright.
  expect(paths(prims).slice(5).map(boxOf)).toEqual([
    [25, 25, 1, 0],
    [0, 2, 0, 2],
    [0, 0, 1, 0],
  ]);
});

test('texts stand where they are anchored', () => {
  // The fitted text runs from 0,0 to 3,4, hence the span of 5 and 53.13 degrees. The aligned one
  // takes its height from its span of 18, not from the 1 in the file. Chunks under code 3 come
  // before the one under code 1. The hidden attribute, the attribute definition and the blank text
  // give nothing.
  const { prims } = read(
    [
      ['TEXT', 10, 1, 20, 2, 40, 3, 1, '%%c20 %%p1%%d', 7, 'Notes'],
      ['TEXT', 10, 0, 20, 0, 11, 5, 21, 6, 72, 1, 73, 2, 1, 'Mitte \\U+00E4'],
      ['TEXT', 10, 0, 20, 0, 11, 3, 21, 4, 72, 5, 1, 'Fit'],
      ['TEXT', 10, 0, 20, 0, 11, 18, 21, 0, 72, 3, 40, 1, 1, 'Wide'],
      ['MTEXT', 10, 1, 20, 1, 40, 2, 71, 6, 3, '{\\fArial|b0;Hello}\\P', 1, '\\S1/2; \\~World\\', 41, 30],
      ['INSERT', 2, 'B', 8, 'L', 66, 1],
      ['ATTRIB', 70, 1, 1, 'hidden'],
      ['ATTRIB', 10, 7, 20, 7, 1, 'shown', 74, 3],
      ['SEQEND'],
      ['ATTDEF', 1, 'never'],
      ['TEXT', 1, '  '],
    ],
    { tables: [['STYLE', 2, 'NOTES', 3, 'C:\\Fonts\\TIMES.TTF']] },
  );
  expect(prims.map(({ text }) => text)).toEqual([
    expect.objectContaining({ x: 1, y: 2, h: 3, rot: 0, text: '⌀20 ±1°', valign: 'baseline', font: 'Times New Roman' }),
    expect.objectContaining({ x: 5, y: 6, text: 'Mitte ä', halign: 'center', valign: 'middle' }),
    expect.objectContaining({ x: 0, y: 0, rot: expect.closeTo(53.13, 2), h: 1, span: 5, halign: 'left' }),
    expect.objectContaining({ h: expect.closeTo(6.5, 0), span: 18 }),
    expect.objectContaining({ text: 'Hello\n1/2  World', halign: 'right', valign: 'middle', width: 30, pitch: 10 / 3 }),
    expect.objectContaining({ x: 7, text: 'shown', valign: 'top' }),
  ]);
  const one = { ...prims[0]!.text!, text: 'one two three', h: 1, width: 6 };
  expect(wrapCadText(one)).toEqual(['one two', 'three']);
});

// $INSUNITS decides when it names a known unit. With 0 the choice falls to $MEASUREMENT, but an
// odd unit such as 8 means inches even where that says metric.
test.each<[string, Record[], object]>([
  ['millimetres', [['$INSUNITS', 70, 4]], { unit: 'mm', metric: true, units: 4 }],
  ['metres', [['$INSUNITS', 70, 6]], { unit: 'm', metric: true }],
  [
    'what metric drawings usually have',
    [
      ['$INSUNITS', 70, 0],
      ['$MEASUREMENT', 70, 1],
    ],
    { unit: 'mm', metric: true },
  ],
  ['inches when it names none', [], { unit: 'in', metric: false, units: 0, ltScale: 1 }],
  [
    'inches when it names an odd one',
    [
      ['$INSUNITS', 70, 8],
      ['$MEASUREMENT', 70, 1],
    ],
    { unit: 'in', metric: false },
  ],
])('a file is in %s', (_, header, expected) => {
  expect(read([['LINE', 11, 1]], { header })).toMatchObject(expected);
});

test('the extents are those of what shows, or of all when nothing does', () => {
  const line = (layer: string, to: number): Record => ['LINE', 8, layer, 10, 0, 20, 0, 11, to, 21, 0];
  // The line to 50 is on a layer that is off and doesn't count. A flat line gets half a unit above
  // and below, so the extents have a height.
  expect(read([line('0', 10), line('OFF', 50)], { tables: LAYERS }).ext).toEqual({ x0: 0, y0: -0.5, x1: 10, y1: 0.5 });
  expect(read([line('FROZEN', 50)], { tables: LAYERS }).ext.x1).toBe(50);
});

// A string needs to be only a part of the message, while the pattern for the empty file must match
// it from end to end, so no note on skipped objects may follow.
test.each([
  ['no DXF at all', 'Hello\nWorld\n', 'This file is not a DXF drawing Orvandel can read.'],
  ['without sections', '0\nEOF\n', 'This file is not a DXF drawing Orvandel can read.'],
  ['empty', dxfFile([]), /^This CAD drawing has nothing in model space that Orvandel can show\.$/],
  ['made of solids', dxfFile([['3DSOLID']]), "can show. Orvandel can't show 1 3-D solid of this CAD drawing."],
])('a file that is %s is refused', (_, text, message) => {
  expect(() => parseDxf(text)).toThrow(message);
});

test('a binary file is refused', () => {
  const bytes = new TextEncoder().encode('AutoCAD Binary DXF\r\n\x1a\0');
  expect(() => dxfText(bytes)).toThrow('This is a binary DXF file.');
});

test('older files are read in their code page', () => {
  const text = dxfFile([['TEXT', 8, 'LAYER', 1, 'TEXT']], { header: [['$DWGCODEPAGE', 3, 'ANSI_1251']] });
  // Puts single bytes of the code page in place of the ASCII words. The lookahead picks the TEXT
  // before the end of the section, which is the value; the entity's name must stay readable.
  const bytes = Uint8Array.from(
    text.replace('LAYER', '\xd1\xf2\xe5\xed\xfb').replace(/TEXT(?=\r\n *0\r\nENDSEC)/, '\xc4\xee\xec'),
    char => char.charCodeAt(0),
  );
  expect(parseDxf(dxfText(bytes)).prims[0]).toMatchObject({ layer: 'Стены', text: { text: 'Дом' } });
});

test('what is not shown has a name', () => {
  // Neither the point nor the viewport may appear among the skipped: the one is drawn, the other
  // passed over without a word.
  const { skipped } = read([
    ['LINE', 11, 1],
    ['3DSOLID'],
    ['3DSOLID'],
    ['MULTILEADER'],
    ['FOO'],
    ['POINT'],
    ['VIEWPORT'],
  ]);
  expect(skipped).toEqual({ '3DSOLID': 2, MULTILEADER: 1, FOO: 1 });
  expect(leftOutNote({ skipped, cut: false })).toBe(
    "Orvandel can't show 2 3-D solids, 1 leader with text and 1 other object of this CAD drawing.",
  );
  expect(leftOutNote({ skipped: {}, cut: false })).toBeUndefined();
});

test('dimensions without a picture and drawings in other files are named, too', () => {
  // PLAN is closed at once and a second block opened within its records, so SITE is an external
  // reference and PLAN is empty. Inserting PLAN draws nothing and is not reported.
  const blocks = { PLAN: [['ENDBLK'], ['BLOCK', 2, 'SITE', 70, 4, 1, 'site.dwg']] as Record[] };
  const { skipped, cut } = read(
    [
      ['LINE', 11, 1],
      ['DIMENSION', 2, '*D1'],
      ['ARC_DIMENSION'],
      ...['SITE', 'PLAN', 'GONE'].map((name): Record => ['INSERT', 2, name]),
    ],
    { blocks },
  );
  expect(leftOutNote({ skipped, cut })).toBe(
    "Orvandel can't show 2 dimensions, 1 drawing in another file and 1 missing block of this CAD drawing.",
  );
});

test('blocks that draw nothing, placed without end, come to an end', () => {
  // Each level places 200 · 200 = 40,000 copies, and four levels multiply. As D draws nothing, a
  // limit on primitives alone would never be reached; the placing itself has to be cut off, and
  // the line read before it must survive.
  const many = (name: string): Record => ['INSERT', 2, name, 70, 200, 71, 200];
  const blocks = { A: [many('B')], B: [many('C')], C: [many('D')], D: [['XLINE']] as Record[] };
  const model = read([['LINE', 11, 1], many('A')], { blocks });
  expect([model.cut, model.prims.length]).toEqual([true, 1]);
  expect(leftOutNote(model)).toContain('too large');
});

test('a text at the edge has room for its letters', () => {
  const text = {
    x: 0,
    y: 0,
    h: 1,
    rot: 0,
    text: 'Vending Machine',
    halign: 'center',
    valign: 'middle',
    wf: 1,
  } as const;
  // The corners go round the text, so the first and third lie opposite each other and their x
  // values differ by its full width.
  const [lowerLeft, , upperRight] = textCorners(text);
  // So wide it is in Arial, whose capital letters are as high as the text.
  expect(upperRight!.x - lowerLeft!.x).toBeGreaterThan(10.9);
});
