/*
 * Builds small Visio files in memory and checks what the importer makes of them. The helpers make
 * single records, such as outlines, fills and kinds of structure, which the tests combine.
 * readShapes puts shapes, and the master they may be based on, into a binary drawing of one page,
 * imports it and returns a lookup by the shapes' numbers in the file. The last two tests are about
 * files that must end in a message for the user.
 */
import { expect, it } from 'vitest';
import { writeZip } from '../../lib/zip.ts';
import { readDrawing } from '../readers.ts';
import { RECORD } from './binary/record-types.ts';
import {
  body,
  type Chunk,
  cells,
  drawingFile,
  join,
  type Stream,
  shape,
  text,
  wide,
  xform,
} from './binary/testing/drawing-file.ts';
import { glue } from './binary/testing/sample-drawing.ts';
import '../visio-reader.ts';
import { importVisio } from './import-visio.ts';
import { visioPackage } from './package/testing/visio-package.ts';

/** An outline through points, each a row whose id tells nothing of its place. */
const outline = (...points: [x: number, y: number][]): Chunk => ({
  type: RECORD.GEOM_LIST,
  inside: points.map(([x, y], i) => ({
    type: i ? RECORD.LINE_TO : RECORD.MOVE_TO,
    id: i % 2 ? 90 - i : i,
    data: body(18, ...cells(0, 65, x, y)),
  })),
});

/** Red, as far as it isn't seen through, with a shadow. */
const fill = (alpha: number): Chunk => ({
  type: RECORD.FILL,
  data: body(41, [1, 'u8', 255], [4, 'u8', alpha], [10, 'u8', 1], [12, 'u8', 1], [21, 'u8', 1]),
});

/**
 * The bytes are all set alike: 1 turns the locks on, and 0 turns them off expressly, against those
 * of a master.
 */
const locks = (lock: number): Chunk => ({ type: RECORD.PROTECTION, data: new Uint8Array(16).fill(lock) });

/** Name number 1 says what kind of structure a shape is. */
const structure = (kind: string): Chunk[] => [
  { type: RECORD.NAME_LIST, inside: [{ type: RECORD.NAME, id: 0, data: wide(kind) }] },
  {
    type: RECORD.USER_LIST,
    inside: [
      { type: RECORD.NAMEIDX, data: body(17, [0, 'u32', 1], [4, 'u32', 1], [8, 'u32', 1]) },
      { type: RECORD.USER_CELL, id: 0, data: body(15, [0, 'u8', 231]) },
    ],
  },
];

/** The shapes of a binary drawing of one page, by the number that they have there. */
function readShapes(shapes: Stream[], master: Chunk[] = []) {
  // The rows made by structure point to this name by its id 1, which is how their value comes to
  // be msvStructureType.
  const name = { type: RECORD.NAME2, id: 1, data: join(body(4), wide('msvStructureType')) };
  const file = drawingFile([
    { type: RECORD.NAME_LIST2, chunks: [{ type: RECORD.NAME_LIST2, inside: [name] }] },
    { type: RECORD.STENCILS, kids: [{ type: RECORD.STENCIL_PAGE, kids: [shape(5, master)] }] },
    { type: RECORD.PAGES, kids: [{ type: RECORD.PAGE, data: body(12), kids: shapes }] },
  ]);
  const { shapes: found } = importVisio(file, 'old.vsd').doc.pages[0]!;
  // The dot keeps 1 from matching a name that ends in 11. A number without a shape gives undefined
  // in spite of the type, which the test of connectors relies on.
  return (id: number) => Object.values(found).find(({ name }) => name.endsWith(`.${id}`))!;
}

it('shapes of binary files have the outline, the look and the locks that they were given', () => {
  const square = outline([0, 0], [1, 0], [1, 1], [0, 1], [0, 0]);
  // Shape 1 overrides the fill, locks and outline of this master; shape 2 brings only its place
  // and must inherit the rest.
  const master = [xform(1, 1, 1, 1), fill(128), locks(1), square];
  const kite = outline([0, 0], [1, 0], [1, 0.5], [0.5, 1], [0, 0]);
  const of = { master: 0, masterShape: 5 };
  const shapeOf = readShapes(
    [shape(1, [xform(4, 4, 1, 1), fill(0), locks(0), kite], of), shape(2, [xform(2, 2, 1, 1)], of)],
    master,
  );

  const { geom, style, prot } = shapeOf(1);
  // Rows must come in the order of the list, not of their ids 0, 89, 2, 87, 4. Heights are turned
  // over: 1 in the file becomes 0 here, and 0 becomes 1.
  expect(geom).toMatchObject({
    t: 'path',
    paths: [{ segs: [[0, 0, 1], [1, 1, 1], [1, 1, 0.5], [1, 0.5, 0], [1, 0, 1], [3]] }],
  });
  expect(geom).toHaveProperty('paths.length', 1);
  expect(style).toMatchObject({ fill: { type: 'solid', color: '#ff0000' }, effects: { shadow: { transparency: 0 } } });
  // An alpha of 0 is opaque and must win over the master's 128, though it is zero.
  expect(style!.fill).not.toHaveProperty('transparency');
  expect(prot).toBeUndefined();
  expect(shapeOf(2)).toMatchObject({ style: { fill: { transparency: 128 / 255 } }, prot: { width: true } });
});

// Here the ids agree, 1 to 5 in the master and 1 to 3 in the shape, so rows 4 and 5 are the ones
// that must not come through.
it('an outline of a binary file leaves out rows that its master has', () => {
  const rows = (...points: [number, number][]): Chunk => ({
    type: RECORD.GEOM_LIST,
    inside: points.map(([x, y], i) => ({
      type: i ? RECORD.LINE_TO : RECORD.MOVE_TO,
      id: i + 1,
      data: body(18, ...cells(0, 65, x, y)),
    })),
  });
  const master = [xform(1, 1, 1, 1), rows([0, 0], [1, 0], [1, 1], [0, 1], [0, 0])];
  const foot = [xform(4, 4, 1, 1), rows([0, 0], [0.5, 1], [1, 0])];
  const shapeOf = readShapes([shape(1, foot, { master: 0, masterShape: 5 })], master);
  const segs = [
    [0, 0, 1],
    [1, 0.5, 0],
    [1, 1, 1],
  ];
  expect(shapeOf(1).geom).toMatchObject({ paths: [{ segs }] });
});

it('shadows of binary files fall where they say; only those of the first type go by their page', () => {
  // The two fills differ in byte 22 alone, so it is the type that makes the offset 9 or 0.
  const shadow = (type: number): Chunk => ({
    type: RECORD.FILL,
    data: body(41, [10, 'u8', 1], [21, 'u8', 1], [22, 'u8', type]),
  });
  const shapeOf = readShapes([0, 1].map(type => shape(type + 1, [xform(2, 2, 1, 1), shadow(type)])));
  expect([1, 2].map(id => shapeOf(id).style!.effects!.shadow!.dx)).toEqual([9, 0]);
});

it('whole numbers in cells of binary files are read', () => {
  const [names, rows] = structure('') as [Chunk, Chunk];
  const value = { type: RECORD.USER_CELL, id: 0, data: body(15, [0, 'u8', 32], [1, 'i32', 1]) };
  // Keeps the row that names the cell and swaps only its value, here a 32-bit integer that must
  // come out as text.
  const cell = { ...rows, inside: [rows.inside![0]!, value] };
  expect(readShapes([shape(1, [xform(2, 2, 1, 1), names, cell])])(1).user).toEqual({ msvStructureType: '1' });
});

it('connectors of binary files may be groups with a label', () => {
  // The line runs from 2 to 5 at height 4: from the right side of shape 1 to the left side of
  // shape 2.
  const ends = { type: RECORD.XFORM_1D, data: body(36, ...cells(0, 65, 2, 4, 5, 4)) };
  const glued = { type: RECORD.MISC, data: join(new Uint8Array(45), glue(11, 1), glue(12, 2)) };
  const way = outline([0, 0], [1.5, 0], [1.5, 0.5], [3, 0.5]);
  const shapeOf = readShapes([
    shape(1, [xform(1.5, 4, 1, 1)]),
    shape(2, [xform(5.5, 4, 1, 1)]),
    shape(3, [xform(3.5, 4, 3, 1), ends, glued, way], { type: RECORD.GROUP }),
    shape(4, [xform(1.5, 0.8, 1, 0.2), text('approved')], { parent: 3 }),
  ]);
  expect(shapeOf(3)).toMatchObject({
    kind: 'line',
    text: { paras: [{ runs: [{ t: 'approved' }] }] },
    conn: { route: 'rightAngle', dynamic: true, begin: { shape: shapeOf(1).id }, end: { shape: shapeOf(2).id } },
  });
  // The label has become the text of the connector and must not remain as a shape.
  expect(shapeOf(4)).toBeUndefined();
});

it('containers of binary files hold what lies on them, lanes their steps', () => {
  const place = (id: number, box: [number, number, number, number], kind?: string) =>
    shape(id, [xform(...box), ...(kind ? structure(kind) : [])]);
  // Shapes 3 and 4 are the upper and lower half of list 2. Shape 5 lies inside 3, while shape 6
  // reaches from 6.5 to 7.5 and so over the edge of 4 at 7.
  const shapeOf = readShapes([
    place(1, [4, 4, 6, 4], 'Container'),
    place(2, [4, 4, 6, 4], 'List'),
    place(3, [4, 5, 6, 2], 'Container'),
    place(4, [4, 3, 6, 2], 'Container'),
    place(5, [2, 5, 1, 1]),
    place(6, [7, 3, 1, 1]),
  ]);
  const members = (id: number) => shapeOf(id).cont!.members;
  const ids = (...numbers: number[]) => numbers.map(number => shapeOf(number).id);
  // Shape 5 belongs to 3 alone, not to 1 around it, and the list names no members though the lanes
  // lie on it.
  expect([1, 2, 3, 4].map(members)).toEqual([ids(2, 3, 4), [], ids(5), []]);
  expect([5, 6].map(id => shapeOf(id).memberOf)).toEqual([shapeOf(3).id, undefined]);
});

it.each([
  [
    'a binary file',
    drawingFile([{ type: RECORD.STENCILS, kids: [{ type: RECORD.STENCIL_PAGE, kids: [shape(5, [])] }] }]),
  ],
  ['a package', writeZip(visioPackage({ pages: [] }))],
])('%s without a page that can be read is not shown as an empty one', async (_, bytes) => {
  await expect(readDrawing(bytes, 'plan.vsd')).rejects.toThrow('It has no page that can be read.');
});

it('an XML drawing whose groups lie too deep in each other says so', async () => {
  // The tags are balanced, so that depth is the only thing wrong.
  const groups = `${'<Shape><Shapes>'.repeat(9000)}${'</Shapes></Shape>'.repeat(9000)}`;
  const file = `<VisioDocument><Pages><Page><Shapes>${groups}</Shapes></Page></Pages></VisioDocument>`;
  expect(() => importVisio(new TextEncoder().encode(file), 'a.vdx')).toThrow('Something in it is nested too deeply.');
});
