/*
 * Small drawings are put together from cells, read as a document, and the shapes that come out are
 * compared with what they should be. Sizes and places are inches that the cells count upwards from
 * the bottom, while the expected values count downwards from the top. Shapes get new ids in the
 * order of reading, a group before its members, so `s1`, `s2` and so on need not match the numbers
 * written in the drawing. The tests on master formulas and on lanes go further: they hand the
 * document to the shared store, change it there and look at what followed.
 */
import { expect, test } from 'vitest';
import { store } from '../../../core/store/store.ts';
import type { Shape } from '../../../core/types/index.ts';
import { type Cells, cells, connect, outline, readShapes, rectangle, section, shape } from './testing/visio-package.ts';

/**
 * Values that `boxOf` derives. The page is 8.5 high, so a pin at 4 lies at 8.5 - 4 = 4.5 from the
 * top. A pin 0.5 into a width of 2 gives `locX` 0.25, and one at the full height of 1 gives `locY`
 * 0. Angles are brought into 0 to 360: -90 becomes 270, and 7 radians, about 401.07 degrees,
 * become 41.07. With a width of -2 the pin falls back to -1 and the left edge is -2, so `locX` is
 * (-1 + 2) / 2 = 0.5.
 */
const places: [string, Cells, Partial<Shape>][] = [
  ['by its pin from the top', {}, { x: 3, y: 4.5, w: 2, h: 1, locX: 0.5, locY: 0.5, angle: undefined }],
  ['with the pin elsewhere', { LocPinX: 0.5, LocPinY: 1 }, { x: 3, y: 4.5, locX: 0.25, locY: 0 }],
  ['turned', { Angle: -Math.PI / 2, FlipY: 1 }, { angle: 270, flipY: true }],
  ['more than once around', { Angle: 7 }, { angle: expect.closeTo(41.07, 2) as never }],
  ['from right to left', { Width: -2 }, { w: 2, x: 3, locX: 0.5 }],
];
test.each(places)('a shape lies %s', (_, values, expected) => {
  const { first } = readShapes([rectangle(1, [3, 4, 2, 1], values)]);
  // Going field by field puts the field's name into the message of a failure. An expected
  // `undefined` counts too: a shape that isn't turned must have no angle, not one of 0.
  for (const [key, value] of Object.entries(expected)) expect(first[key as keyof Shape], key).toEqual(value);
});

/**
 * The last point repeats the first, which closes the path; that and its fill keep it from being
 * read as a line.
 */
const arrow = [
  [0, 0],
  [1, 0.5],
  [0, 1],
  [0, 0],
];
const way = [
  [0, 0.5],
  [1, 0.5],
];
/**
 * Written in the shape's own inches, from the left edge to the right one at half the height, with
 * the curve given by `A`.
 */
const bow = section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0.5 }, 'ArcTo#2': { X: 2, Y: 0.5, A: 0.3 } });

// Having a begin and an end isn't enough to be a line: the path must also be open, visible and
// stroked. A bow stays a shape with `oneD` until `ObjType` 2 makes it a connector, whose curve is
// then kept as five manual points.
test.each([
  ['an open path', outline(way), {}, { kind: 'line', conn: { dynamic: false, route: 'straight' } }],
  ['a connector', outline(way), { ObjType: 2 }, { kind: 'line', conn: { dynamic: true, route: 'rightAngle' } }],
  ['a filled arrow', outline(arrow), {}, { kind: 'shape', oneD: { b: { x: 0, y: 0.5 }, e: { x: 2, y: 0.5 } } }],
  ['a bow', bow, {}, { kind: 'shape', oneD: { b: { x: 0, y: 0.5 } }, geom: { paths: [{ fill: false }] } }],
  ['a hidden path', outline(way, { NoShow: 1 }), {}, { kind: 'shape', geom: { t: 'none' } }],
  [
    'a path without a line',
    outline(way, { NoFill: 1, NoLine: 1 }),
    {},
    { kind: 'shape', geom: { paths: [{ stroke: false }] } },
  ],
  ['a bow as connector', bow, { ObjType: 2 }, { kind: 'line', conn: { route: 'curved', manual: { length: 5 } } }],
])('what has a begin and an end: %s', (_, more, values, expected) => {
  // With the pin at 3, 4 in a box of 2 by 1, the begin at 2, 4 lies at 0, 0.5 of the box and the
  // end at 2, 0.5, as `oneD` tells above.
  const ends = { BeginX: 2, BeginY: 4, EndX: 4, EndY: 4 };
  const { first } = readShapes([shape(1, { PinX: 3, PinY: 4, Width: 2, Height: 1, ...ends, ...values }, { more })]);
  expect(first).toMatchObject(expected);
});

// The two cases differ just in `LinePattern`, which `label` spreads last, so that a 1 there
// overrides its 0 and gives the labels a visible border. Then taking them into a line would lose
// something, and the group has to stay.
test.each([
  ['are connectors', {}, { kind: 'line', conn: { dynamic: true, route: 'straight' } }],
  ['stay groups when a member draws something', { LinePattern: 1 }, { kind: 'group', children: { length: 4 } }],
])('connectors that hold their labels as members %s', (_, values, expected) => {
  const label = (ID: number, text: string, PinX: number, PinY: number) =>
    rectangle(ID, [PinX, PinY, 0.5, 0.2], { FillPattern: 0, LinePattern: 0, ...values }, { text });
  // A member whose path is hidden draws nothing, so it doesn't stand in the way of a connector; a
  // group still counts it among its four children.
  const hidden = { more: outline(way, { NoShow: 1 }) };
  const place = { PinX: 3, PinY: 4, Width: 2, Height: 1, BeginX: 2, BeginY: 3.5, EndX: 4, EndY: 4.5 };
  const more = outline(
    [
      [0, 0],
      [1, 1],
    ],
    { NoFill: 1 },
  );
  // In the group's frame the line runs from 0, 0 to 2, 1. So the first label lies near the begin,
  // the second at the middle and the third near the end, and these places decide what they become.
  const children = [
    shape(2, { BeginX: 0, EndX: 1 }, hidden),
    label(3, '0..1', 0.1, 0.2),
    label(4, 'owns', 1, 0.5),
    label(5, 'part', 2, 0.8),
  ];
  const { first, shapes } = readShapes([shape(1, place, { more, children })]);
  expect(first).toMatchObject(expected);
  // What follows holds for the connector alone; the case that stays a group is done here.
  if (first.kind !== 'line') return;
  // The labels live on as fields of the line: the middle one as its text, `0..1` at its begin and
  // `part` as the role at its end. None may be left as a shape of its own.
  expect(shapes).toHaveLength(1);
  expect(first).toMatchObject({
    text: { paras: [{ runs: [{ t: 'owns' }] }] },
    sol: { ends: { b: '0..1', eRole: 'part' } },
  });
});

test('the text of a slanted line runs along it, that of a connector stays level', () => {
  // Both run from 2, 3 to 4, 5, a slope of 45 degrees. The first says so in its `Angle` cell,
  // which its text follows; the connector has no such cell, and its text must not take the slope
  // from the ends.
  const line = (ID: number, values: Cells) =>
    shape(ID, { PinX: 3, PinY: 4, Width: 2, BeginX: 2, BeginY: 3, EndX: 4, EndY: 5, ...values }, { text: 'Up' });
  const { shapes } = readShapes([line(1, { Angle: Math.PI / 4 }), line(2, { ObjType: 2 })]);
  expect(shapes.map(({ textBlock }) => textBlock?.angle)).toEqual([45, undefined]);
});

test('members of groups stay where they were, and connectors at what they are glued to', () => {
  const inner = rectangle(3, [0.5, 0.25, 1, 0.5]);
  const group = shape(2, { PinX: 4, PinY: 4, Width: 2, Height: 1, Angle: 0.5 }, { children: [inner] });
  const line = shape(5, { PinX: 2, PinY: 2, Width: 2, Height: 0, BeginX: 1, BeginY: 2, EndX: 3, EndY: 2 });
  // `Connections.X3` counts from one and becomes point 2, which counts from zero. Glue without a
  // cell name holds to the shape as a whole. The last row starts at the group, which has no ends,
  // and must do no harm.
  const connects = [connect(5, 'BeginX', 3, 'Connections.X3'), connect(5, 'EndX', 2), connect(2, 'BeginX', 3)];
  const { page, shapes } = readShapes([group, line, shape(9, {}, { attrs: { Del: 1 } })], { connects });
  // The group is `s1`, its member `s2` and the line `s3`; the shape marked `Del` gets no id.
  expect(page.root).toEqual(['s1', 's3']);
  // Members count from their group's box, whose own turn doesn't enter: y is 1 - 0.25 = 0.75.
  expect(shapes[1]).toMatchObject({ parent: 's1', x: 0.5, y: 0.75, w: 1, h: 0.5 });
  expect(shapes[2]!.conn).toMatchObject({ begin: { shape: 's2', point: 2 }, end: { shape: 's1' } });
});

test('an instance takes from its master what it doesn’t say itself', () => {
  const master = rectangle(
    6,
    [1, 1, 2, 1],
    { FillForegnd: '#ff0000' },
    {
      text: 'Master',
      more:
        section('Connection', { '#0': { X: 1, Y: 1 } }) +
        section('Property', { Cost: { Value: 5 }, Size: { Value: 7 } }) +
        section('Geometry#1', { 'MoveTo#1': { X: 0, Y: 0 }, 'LineTo#2': { X: 2, Y: 1 } }),
    },
  );
  // Twice as wide as its master, so what it inherits is stretched: the connection point at 1 of 2
  // moves to 2 of 4 and stays at `x` 0.5. The row with `Del` takes `Size` away, while `Cost` still
  // comes through.
  const instance = shape(
    1,
    { PinX: 3, PinY: 3, Width: 4, Height: 1 },
    {
      attrs: { Master: 0 },
      more: "<Section N='Property'><Row N='Size' Del='1'/></Section>",
    },
  );
  const { first, doc } = readShapes([instance], {}, { masters: [{ shapes: [master] }] });
  expect(first).toMatchObject({
    name: 'Master-1.1',
    conns: [{ x: 0.5, y: 0 }],
    data: [{ key: 'Cost', value: '5' }],
    style: { fill: { color: '#ff0000' } },
    text: { paras: [{ runs: [{ t: 'Master' }] }] },
    geom: {
      paths: [
        {},
        {
          segs: [
            [0, 0, 1],
            [1, 1, 0],
          ],
        },
      ],
    },
  });
  // The master keeps its own width of 2, whatever the instance says.
  expect(Object.values(doc.masters)).toMatchObject([{ name: 'Master-1', w: 2, text: 'Master' }]);
});

test('curves that say only where they end have their points from the master', () => {
  const curve = (cells: Cells) => section('Geometry#0', { 'MoveTo#1': { X: 0, Y: 0 }, 'PolylineTo#2': cells });
  const points = { v: 0, f: 'POLYLINE(1, 0, 0.5, 1)' };
  const masters = [{ shapes: [shape(6, { Width: 1, Height: 1 }, { more: curve({ X: 1, Y: 0, A: points }) })] }];
  // Its row has an end but no `A`, so the points come from the master's formula. The one at 0.5, 1
  // in a box of 1 by 1 must lie halfway along the top of a box of 4 by 2, which is 0.5, 0 from the
  // top.
  const instance = shape(1, { Width: 4, Height: 2 }, { attrs: { Master: 0 }, more: curve({ X: 4, Y: 0 }) });
  const { first } = readShapes([instance], {}, { masters });
  expect(first.geom).toMatchObject({
    paths: [
      {
        segs: [
          [0, 0, 1],
          [1, 0.5, 0],
          [1, 1, 1],
        ],
      },
    ],
  });
});

test('an instance that lists no members has those of its master, as wide as it is', () => {
  const parts = [rectangle(7, [0.5, 1, 1, 2], {}, { text: 'Left' }), rectangle(8, [1.5, 1, 1, 2])];
  const master = shape(6, { PinX: 1, PinY: 1, Width: 2, Height: 2 }, { children: parts });
  // The first instance lists no members and gets both parts, stretched by 4 / 2: pins at 0.5 and
  // 1.5 move to 1 and 3, widths of 1 become 2. The second has a list, even if just of a deleted
  // member, and so gets none from the master.
  const instance = (ID: number, more = '') =>
    `<Shape ID='${ID}' Master='0'>${cells({ PinX: 3, PinY: 3, Width: 4 })}${more}</Shape>`;
  const { page, shapes } = readShapes(
    [instance(1), instance(2, "<Shapes><Shape ID='3' MasterShape='7' Del='1'/></Shapes>")],
    {},
    { masters: [{ shapes: [master] }] },
  );
  expect(page.root).toEqual(['s1', 's4']);
  expect(shapes.slice(1, 3)).toMatchObject([
    { parent: 's1', x: 1, w: 2, h: 2, text: { paras: [{ runs: [{ t: 'Left' }] }] }, geom: { t: 'path' } },
    { parent: 's1', x: 3, w: 2 },
  ]);
  // Two instances and the two members of the first.
  expect(shapes).toHaveLength(4);
});

test('shape data shows in its unit, dates as dates', () => {
  // The value is in inches whatever its unit says: 78.74015748 * 0.0254 = 2 m. Without a label the
  // name of the row stands in, and a number without a unit keeps its digits as written.
  const data = {
    Length: { Value: { v: 78.74015748, u: 'M' }, Type: 2, Label: 'Length of it', Verify: 1 },
    Due: { Value: { v: '2024-03-01T00:00:00', u: 'DATE' }, Type: 5 },
    Done: { Value: { v: 1, u: 'BOOL' }, Type: 3 },
    Part: { Value: '0.333333333', Type: 2, Invisible: 1 },
  };
  const { first } = readShapes([rectangle(1, [1, 1, 1, 1], {}, { more: section('Property', data) })]);
  expect(first.data).toEqual([
    { key: 'Length', label: 'Length of it', type: 'number', value: '2 m', ask: true },
    { key: 'Due', label: 'Due', type: 'date', value: '3/1/2024' },
    { key: 'Done', label: 'Done', type: 'bool', value: 'TRUE' },
    { key: 'Part', label: 'Part', type: 'number', value: '0.333333333', hidden: true },
  ]);
});

test('formulas that work here are kept, and handles only when all of theirs do', () => {
  const formulas = {
    PinX: { v: 4, f: 'Other!PinX+1' },
    Width: { v: 1, f: 'NOSUCH(2)' },
    FillForegnd: { v: '#00ff00', f: 'IF(User.a>1,RGB(0,255,0),RGB(0,0,0))' },
  };
  const user = section('User', { a: { Value: { v: 2, f: 'Pages[Page-2]!PageWidth' } } });
  const driven = (f: string) =>
    section('Geometry#0', { 'MoveTo#1': { X: { v: 0.5, f }, Y: 0 }, 'LineTo#2': { X: 1, Y: 1 } }) +
    section('Controls', { Grip: { X: 0.5, Y: 0 } });
  const at = { PinX: 2, PinY: 2, Width: 1, Height: 1 };
  const { shapes } = readShapes([
    rectangle(7, [3, 2, 1, 1], {}, { attrs: { NameU: 'Other' } }),
    rectangle(8, [4, 2, 1, 1], { ...formulas, LineWeight: { v: 0.01, f: '0.72 pt' } }, { more: user }),
    shape(9, at, { more: driven('Controls.Grip.X') }),
    shape(10, at, { more: driven('NOSUCH(1)') }),
  ]);
  // `Other` has become `Sheet.1`, the number it got here. `Width` keeps its value but loses a
  // formula with an unknown function, and `0.72 pt` is a plain constant that needs no formula.
  expect(shapes[1]!.fx).toEqual({ PinX: 'Sheet.1!PinX+1', FillForegnd: formulas.FillForegnd.f });
  expect(shapes[2]).toMatchObject({ controls: [{ name: 'Grip', x: 0.5 }], fx: { 'Geometry1.X1': 'Controls.Grip.X' } });
  // One formula that can't be worked out costs the shape its handle and its driven outline
  // together.
  expect(shapes[3]!.controls).toBeUndefined();
  expect(shapes[3]!.vgeom).toBeUndefined();
});

test('shapes follow the formulas of their master, which name other shapes there by their numbers', () => {
  const fill = { v: '#ff0000', f: 'IF(Sheet.6!User.Done,RGB(0,128,0),RGB(255,0,0))' };
  const user = section('User', {
    Done: { Value: { v: 0, f: 'STRSAME(Prop.State,"Done")' } },
    Unused: { Value: { v: 0, f: 'User.Done' } },
  });
  const state = (Value: string) => section('Property', { State: { Value } });
  const lamp = rectangle(7, [1, 1, 1, 1], { FillForegnd: fill });
  const master = shape(6, { Width: 2, Height: 2 }, { more: user + state('Open'), children: [lamp] });
  // One instance has the number 6, as the master's shape does. `Sheet.6` in the lamp's formula
  // must still mean the instance around that lamp, not this shape of the page.
  const instance = (ID: number, more = '') => shape(ID, { PinX: ID, PinY: 2 }, { attrs: { Master: 0 }, more });
  const odd = { FillForegnd: { v: '#eca1e4', f: 'GUARD(TINT(Sheet.6!FillForegnd,-230))' } };
  const { doc, shapes } = readShapes(
    [instance(5), instance(6, state('Done')), rectangle(9, [8, 2, 1, 1], odd)],
    {},
    {
      masters: [{ shapes: [master] }],
    },
  );
  // Places 1 and 3 are the lamps, each right after its instance; 4 is the rectangle, whose written
  // color holds. The second lamp is green though its cell says red, since its formula is worked
  // out with the instance's own `State`.
  const colors = (list: readonly Shape[]) => [1, 3, 4].map(i => list[i]!.style!.fill!.color);
  expect(colors(shapes)).toEqual(['#ff0000', '#008000', '#eca1e4']);
  // `Unused` is read by no other formula, so it is left out.
  expect(shapes[0]!.fx).toEqual({ 'User.Done': 'STRSAME(Prop.State,"Done")' });
  store.setDoc(doc);
  store.exec('Finish', (_, page) => {
    page.shapes.s1!.data![0]!.value = 'Done';
  });
  // The change runs from the data through `User.Done` to the color of the lamp, which is another
  // shape. The page is taken from the store anew, as `shapes` still holds what was read.
  expect(colors(Object.values(store.docPage.shapes))).toEqual(['#008000', '#008000', '#eca1e4']);
});

test('containers, callouts and diagram data find their shapes', () => {
  const type = (Value: string, more: object = {}) => section('User', { msvStructureType: { Value }, ...more });
  const relation = (terms: string) => ({ Relationships: { v: 0, f: `SUM(${terms})` } });
  const { shapes } = readShapes([
    rectangle(1, [4, 4, 6, 6], {}, { more: type('Container') }),
    rectangle(2, [4, 4, 4, 4], relation('DEPENDSON(1,Sheet.3!SheetRef()),DEPENDSON(4,Sheet.1!SheetRef())'), {
      more: type('List', { msvSDListDirection: { Value: 0 } }),
    }),
    rectangle(3, [4, 4, 1, 1], relation('DEPENDSON(4,Sheet.1!SheetRef(),Sheet.2!SheetRef())'), {
      more: section('User', { qvSol: { Value: '{"host":{"$ref":2},"gone":{"$ref":99}}' }, own: { Value: 'kept' } }),
    }),
    rectangle(4, [8, 4, 1, 1], relation('DEPENDSON(2,Sheet.3!SheetRef())'), { more: type('Callout') }),
  ]);
  // The container lists no members itself; they are found through what the members say of it.
  expect(shapes[0]!.cont).toMatchObject({ kind: 'container', members: ['s2', 's3'] });
  expect(shapes[1]).toMatchObject({ cont: { kind: 'list', members: ['s3'], listDir: 'h' }, memberOf: 's1' });
  // Of the two that it names, the inner one holds it. References within `qvSol` become ids, or
  // null where the number is no shape's.
  expect(shapes[2]).toMatchObject({ memberOf: 's2', sol: { host: 's2', gone: null }, user: { own: 'kept' } });
  expect(shapes[3]!.callout).toEqual({ target: 's3' });
});

test('lanes of another program stay where they are when one of their shapes moves', () => {
  const structure = (Value: string, Relationships: string, place: number[]) =>
    rectangle(
      place[0]!,
      place.slice(1),
      { Relationships: { v: 0, f: `SUM(${Relationships})` } },
      {
        more: section('User', { msvStructureType: { Value } }),
      },
    );
  // The lanes are 2 high each and fill 3 to 7 of a list that reaches from 3 to 7.5, so 0.5 stays
  // free above them. Laying them out afresh could close or shift that.
  const { doc } = readShapes([
    structure('List', 'DEPENDSON(1,Sheet.2!SheetRef(),Sheet.3!SheetRef())', [1, 5, 5.25, 8, 4.5]),
    structure('Container', 'DEPENDSON(1,Sheet.4!SheetRef())', [2, 5, 6, 8, 2]),
    structure('Container', 'DEPENDSON(1,Sheet.5!SheetRef())', [3, 5, 4, 8, 2]),
    rectangle(4, [2.5, 6.5, 1, 0.75]),
    rectangle(5, [7, 4, 1, 0.75]),
  ]);
  store.setDoc(doc);
  // Taken before the change, to compare with; this needs `exec` to leave the old shapes as they
  // were.
  const before = store.docPage.shapes;
  store.exec('Move', (_, page) => {
    page.shapes.s4!.x += 0.25;
    // A change to a lane itself, which must not set its place anew either.
    page.shapes.s3!.name = 'Lane';
  });
  const moved = Object.values(store.docPage.shapes).filter(({ id, x, y, w, h }) => {
    const old = before[id]!;
    return [x - old.x, y - old.y, w - old.w, h - old.h].some(by => Math.abs(by) > 1e-6);
  });
  expect(moved.map(({ id }) => id)).toEqual(['s4']);
});
