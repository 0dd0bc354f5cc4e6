/*
 * Checks how connectors are read from a package and how they follow when a shape they are glued to
 * moves. Each test builds raw shapes and glue, reads them, and looks at the lines as read, after a
 * move, or both. The raw input counts y upwards, while the expected points count it downwards from
 * a page height of 8.5, so 6 becomes 2.5. The shared steps, connector and glue fit each other
 * exactly, so changing one number means changing the others.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../../../core/pages/move.ts';
import { edit } from '../../../core/testing/edit.ts';
import type { Shape } from '../../../core/types/index.ts';
import { type Cells, connect, outline, readShapes, rectangle, section, shape } from './testing/visio-package.ts';

/**
 * The connection rows go bottom, right, top, left, so `Connections.X2` is the middle of the right
 * side and `Connections.X3` that of the top.
 */
const step = (id: number, x: number, y: number) =>
  rectangle(
    id,
    [x, y, 1, 0.5],
    {},
    {
      more: section('Connection', {
        '#0': { X: 0.5, Y: 0, DirX: 0, DirY: 1 },
        '#1': { X: 1, Y: 0.25, DirX: -1, DirY: 0 },
        '#2': { X: 0.5, Y: 0.5, DirX: 0, DirY: -1 },
        '#3': { X: 0, Y: 0.25, DirX: 1, DirY: 0 },
      }),
    },
  );

type Way = [type: 'MoveTo' | 'LineTo' | 'ArcTo', x: number, y: number][];

/** A connector from (2.5, 6) to (6, 3.25), whose way is counted from its begin. */
const connector = (id: number, way: Way, values: Cells = {}, children?: string[]) => {
  // The bow of 0.066 is half of the 0.132 that the arc in the jump case spans, which makes it a
  // half circle.
  const rows = way.map(([t, X, Y], i) => [`${t}#${i + 1}`, { X, Y, ...(t === 'ArcTo' && { A: 0.066 }) }] as const);
  const ends = { BeginX: 2.5, BeginY: 6, EndX: 6, EndY: 3.25 };
  // The pin is midway between the ends, and the height is 3.25 - 6 = -2.75, negative because the
  // connector runs downwards. `values` is spread later, so a case can contradict these cells.
  const box = { PinX: 4.25, PinY: 4.625, Width: 3.5, Height: -2.75 };
  const more = section('Geometry#0', Object.fromEntries(rows), { NoFill: 1 });
  return shape(id, { ...box, ...ends, ObjType: 2, ...values }, { more, ...(children && { children }) });
};
const BENT: Way = [
  ['MoveTo', 0, 0],
  ['LineTo', 3.5, 0],
  ['LineTo', 3.5, -2.75],
];
/**
 * The right side of the first step is at 2 + 0.5 = 2.5 and the top of the second at 3 + 0.25 =
 * 3.25, just where the connector begins and ends.
 */
const steps = [step(1, 2, 6), step(2, 6, 3)];
/**
 * The last number is 100 plus the row counted from zero: 101 is the second connection point, 102
 * the third.
 */
const glued = [connect(3, 'BeginX', 1, 'Connections.X2', 101), connect(3, 'EndX', 2, 'Connections.X3', 102)];

/** The lines of a page after one of its shapes was moved. */
function moved(read: ReturnType<typeof readShapes>, place: number): Shape[] {
  // `place` is the position in the shapes as read, not an id. The move goes 0.5 to the right and
  // 0.25 down.
  const page = edit(read.doc, (_, draft) => moveShapes(draft, [read.shapes[place]!.id], 0.5, 0.25));
  return Object.values(page.shapes).filter(({ kind }) => kind === 'line');
}

test.each<[what: string, way: Way, values?: Cells]>([
  ['a bent way', BENT],
  ['ends that are said to lie elsewhere', BENT, { EndX: 6.4, BeginY: 5.9 }],
  [
    'a jump',
    [
      ['MoveTo', 0, 0],
      ['LineTo', 1, 0],
      ['ArcTo', 1.132, 0],
      ['LineTo', 3.5, 0],
      ['LineTo', 3.5, -2.75],
    ],
  ],
  [
    'a gap',
    [
      ['MoveTo', 0, 0],
      ['LineTo', 1, 0],
      ['MoveTo', 1.132, 0],
      ['LineTo', 3.5, 0],
      ['LineTo', 3.5, -2.75],
    ],
  ],
])('a connector with %s runs from side to side when its shape has moved', (_, way, values) => {
  const read = readShapes([...steps, connector(3, way, values)], { connects: glued });
  const corners = [
    { x: 2.5, y: 2.5 },
    { x: 6, y: 2.5 },
  ];
  expect(read.shapes[2]).toMatchObject({ conn: { route: 'rightAngle' }, begin: corners[0], end: { x: 6, y: 5.25 } });
  // Three points in each case: the jump and the gap must vanish into the straight run they
  // interrupt.
  expect(read.shapes[2]!.route).toHaveLength(3);
  const [line] = moved(read, 1);
  // The second step's top goes from (6, 5.25) to (6.5, 5.5). The bend follows in x but keeps the y
  // of the begin, so both runs stay level and upright.
  const route = [corners[0], { x: 6.5, y: 2.5 }, { x: 6.5, y: 5.5 }];
  expect(line!.route).toEqual(route.map(p => ({ x: expect.closeTo(p!.x), y: expect.closeTo(p!.y) })));
});

test('a connector that ends on another one goes along with it', () => {
  const other = shape(
    4,
    { PinX: 5, PinY: 5, Width: 0, Height: 2, BeginX: 5, BeginY: 4, EndX: 5, EndY: 6, ObjType: 2 },
    { more: section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 0, Y: 2 } }, { NoFill: 1 }) },
  );
  const read = readShapes([...steps, connector(3, BENT), other], {
    connects: [...glued, connect(4, 'EndX', 3, 'Connections.X1', 100)],
  });
  // A line offers no place for glue, so this end has no record of one, yet it must still follow
  // the line it lies on.
  expect(read.shapes[3]!.conn).not.toHaveProperty('end');
  // The level run of the first connector goes down with its step from 2.5 to 2.75, and the end
  // stays on it at x = 5.
  expect(moved(read, 0)[1]!.end).toEqual({ x: 5, y: 2.75 });
});

test('connectors that begin where another one does hang on its shape, not on the line', () => {
  const spoke = (id: number, y: number) =>
    shape(
      id,
      { PinX: 4, PinY: (5 + y) / 2, Width: 3, Height: y - 5, BeginX: 2.5, BeginY: 5, EndX: 5.5, EndY: y, ObjType: 2 },
      { more: section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 3, Y: y - 5 } }, { NoFill: 1 }) },
    );
  // The glue forms a chain, 7 to 6 to 5 to the first step, and is listed from its far end, so the
  // result must not depend on the order of the entries.
  const read = readShapes(
    [step(1, 2, 5), step(2, 6, 7), step(3, 6, 5), step(4, 6, 3), ...[7, 5, 3].map((y, i) => spoke(5 + i, y))],
    {
      connects: [
        connect(7, 'BeginX', 6, 'BeginX', 9),
        connect(6, 'BeginX', 5, 'BeginX', 9),
        connect(5, 'BeginX', 1, 'Connections.X2', 101),
        ...[5, 6, 7].map((id, i) => connect(id, 'EndX', 2 + i, 'Connections.X4', 103)),
      ],
    },
  );
  const lines = moved(read, 0);
  expect(lines).toHaveLength(3);
  for (const { conn, begin } of lines) {
    expect(conn!.begin).toEqual({ shape: read.shapes[0]!.id, point: 1 });
    // The shared begin was at (2.5, 8.5 - 5 = 3.5), and the move adds (0.5, 0.25).
    expect(begin).toEqual({ x: expect.closeTo(3), y: expect.closeTo(3.75) });
  }
});

test('a group that joins two shapes is a connector, with marks in its text and at its ends', () => {
  const figure = (id: number, place: number[], points: number[][]) =>
    shape(id, { PinX: place[0]!, PinY: place[1]!, Width: 0.1, Height: 0.1 }, { more: outline(points) });
  // A label, a closed triangle pointing right beside it, and a diamond at the begin. They should
  // come back as text, as a mark in that text and as an arrowhead.
  const members = [
    shape(4, { PinX: 1.5, PinY: 0.15, Width: 1, Height: 0.2 }, { text: 'owns' }),
    figure(
      5,
      [2, 0.15],
      [
        [0, 0],
        [1, 0.5],
        [0, 1],
        [0, 0],
      ],
    ),
    figure(
      6,
      [0.05, 0],
      [
        [0, 0.5],
        [0.5, 1],
        [1, 0.5],
        [0.5, 0],
        [0, 0.5],
      ],
    ),
  ];
  // Half the width and half the negative height, so that the members' places are counted from the
  // begin of the connector.
  const inFrame = { LocPinX: 1.75, LocPinY: -1.375 };
  const { shapes } = readShapes([...steps, connector(3, BENT, inFrame, members)], { connects: glued });
  // Two steps and the line: the members must not be left over as shapes of their own.
  expect(shapes).toHaveLength(3);
  expect(shapes[2]).toMatchObject({
    kind: 'line',
    conn: { route: 'rightAngle', dynamic: true },
    text: { paras: [{ runs: [{ t: 'owns' }, { t: ' ►' }] }] },
    style: { line: { beginArrow: 12 } },
  });
});

test('lines that others are glued to take these along', () => {
  // A level line of length 4 turned upright. Its connection point lies 1 from the begin, at y = 2
  // + 1 = 3, where the message meets it.
  const rail = (id: number, x: number) =>
    shape(
      id,
      { PinX: x, PinY: 4, Width: 4, Height: 0, Angle: Math.PI / 2, BeginX: x, BeginY: 2, EndX: x, EndY: 6 },
      {
        more:
          section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 4, Y: 0 } }, { NoFill: 1 }) +
          section('Connection', { '#0': { X: 1, Y: 0 } }),
      },
    );
  const message = shape(
    3,
    { PinX: 4, PinY: 3, Width: 4, Height: 0, BeginX: 2, BeginY: 3, EndX: 6, EndY: 3, ObjType: 2 },
    { more: section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 4, Y: 0 } }, { NoFill: 1 }) },
  );
  const ends = [connect(3, 'BeginX', 1, 'Connections.X1', 100), connect(3, 'EndX', 2, 'Connections.X1', 100)];
  const [line] = moved(readShapes([rail(1, 2), rail(2, 6), message], { connects: ends }), 1);
  expect(line!.end!.x).toBeCloseTo(6.5);
});

test('labels whose outline is only a place are labels, on the side where they stood', () => {
  // A lone MoveTo draws nothing, so such an outline must not keep the shape from being a label.
  const place = section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 } });
  const label = (id: number, x: number, y: number, text: string) =>
    shape(id, { PinX: x, PinY: y, Width: 0.4, Height: 0.2 }, { more: place, text });
  // From the lower left to the upper right, where the left side is above.
  const line = shape(
    3,
    { PinX: 4, PinY: 4.5, Width: 3, Height: 3, BeginX: 2.5, BeginY: 3, EndX: 5.5, EndY: 6, ObjType: 2 },
    {
      more: section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 3, Y: 3 } }, { NoFill: 1 }),
      children: [label(4, 0.1, 0.5, '1'), label(5, 0.6, 0.2, '-owner'), label(6, 2.5, 2.9, '*')],
    },
  );
  const { shapes } = readShapes([...steps, line], { connects: glued });
  expect(shapes).toHaveLength(3);
  // The line is y = x within its box: (0.1, 0.5) is above it near the begin, (0.6, 0.2) below it,
  // and (2.5, 2.9) above it near the end.
  expect(shapes[2]).toMatchObject({ kind: 'line', sol: { ends: { b: '1', bRole: '-owner', e: '*' } } });
});

test('lines to a person end at its figure, and level ones are as straight as others of their kind', () => {
  const arms = { 'MoveTo#1': { X: 0, Y: 0.6 }, 'LineTo#2': { X: 0.4, Y: 0.6 } };
  const body = { 'MoveTo#1': { X: 0.2, Y: 0 }, 'LineTo#2': { X: 0.2, Y: 1 } };
  const figure = shape(
    2,
    { PinX: 0.5, PinY: 0.5, Width: 0.4, Height: 1 },
    { more: section('Geometry#0', arms, { NoFill: 1 }) + section('Geometry#1', body, { NoFill: 1 }) },
  );
  // The group's own outline is invisible. The right hand is at x = 1.5 + 0.7 = 2.2 and y = 4.5 +
  // 0.6 = 5.1, where the lines begin, well inside the box that ends at 2.5.
  const person = shape(
    1,
    { PinX: 2, PinY: 5, Width: 1, Height: 1 },
    { more: outline(undefined, { NoFill: 1, NoLine: 1 }), children: [figure] },
  );
  const line = (id: number, y: number) =>
    shape(
      id,
      {
        PinX: 3.85,
        PinY: (5.1 + y) / 2,
        Width: 3.3,
        Height: y - 5.1,
        BeginX: 2.2,
        BeginY: 5.1,
        EndX: 5.5,
        EndY: y,
        ObjType: 2,
      },
      {
        more: section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 3.3, Y: y - 5.1 } }, { NoFill: 1 }),
      },
    );
  const read = readShapes([person, step(3, 6, 5.1), step(4, 6, 4), line(5, 5.1), line(6, 4)], {
    connects: [5, 6].flatMap((id, i) => [connect(id, 'BeginX', 1), connect(id, 'EndX', 3 + i)]),
  });
  for (const { conn, route } of moved(read, 0)) {
    // The level line could pass for a right-angled one with no bends, so it has to take its route
    // from the slanting one.
    expect(conn!.route).toBe('straight');
    // The hand moves from (2.2, 3.4) to (2.7, 3.65); a line ending at the box would begin further
    // right.
    expect(route![0]).toEqual({ x: expect.closeTo(2.7), y: expect.closeTo(3.65) });
  }
});

test.each([
  ['as far as its first bend leads on', 0.4, 3.5],
  ['also where that leads back', 1.2, undefined],
])('a bent connector stays where it leaves and meets its shapes, %s', (_, by, bend) => {
  const way: Way = [
    ['MoveTo', 0, 0],
    ['LineTo', 1, 0],
    ['LineTo', 1, -2.75],
    ['LineTo', 3.5, -2.75],
  ];
  // The connector meets both blocks off the middle of their sides, at 6 where the middle is 6.2
  // and at 3.25 where it is 3.4, so a jump to the middle would show.
  const blocks = [rectangle(1, [2, 6.2, 1, 1]), rectangle(2, [6.5, 3.4, 1, 1])];
  const connects = [connect(3, 'BeginX', 1), connect(3, 'EndX', 2)];
  const read = readShapes([...blocks, connector(3, way)], { connects });
  const page = edit(read.doc, (_, draft) => moveShapes(draft, [read.first.id], by, 0));
  const { route, begin, end } = Object.values(page.shapes).find(({ kind }) => kind === 'line')!;
  expect([begin, end]).toEqual([
    { x: expect.closeTo(2.5 + by), y: expect.closeTo(2.5) },
    { x: expect.closeTo(6), y: expect.closeTo(5.25) },
  ]);
  // The first bend is at 2.5 + 1 = 3.5. Moved by 0.4, the begin is at 2.9 and the bend can stay;
  // moved by 1.2, it is at 3.7, past the bend, and no place is demanded.
  if (bend !== undefined) expect(route![1]!.x).toBeCloseTo(bend);
});
