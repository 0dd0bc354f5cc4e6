/*
 * Checks the edits behind the size and position pane on small drawings, and the parser of the
 * angle field. Most tests build a drawing, run an edit through `change` and look at the page that
 * comes back. The drawing passed in stays as it was, so tests compare results with it or start
 * from it again. Expecting the very same object with `toBe` proves that an edit wrote nothing at
 * all.
 */
import { expect, test } from 'vitest';
import { apply } from '../../core/geometry/matrix.ts';
import { cornerPoints, worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import { parseAngle } from './angle-input.tsx';
import { movePin, pinOnPage, resizeTo, type ShapeEdit, setPinPlace, turnTo } from './box-edits.ts';
import { lineAngle, lineEnds, moveEnd, routeLength, setLength, setLineAngle } from './line-edits.ts';

/** Changes the named shapes one after the other, as the pane does. */
const change = (doc: Parameters<typeof edit>[0], ids: string[], how: ShapeEdit) =>
  edit(doc, (draft, page) => {
    // Unlike the pane, this does not skip unknown ids: a mistyped one reaches the edit as
    // undefined.
    for (const id of ids) how(page, page.shapes[id]!, draft);
  });

test('all selected shapes get the typed place', () => {
  const doc = drawing({ a: box(1, 1), b: box(3, 2), c: box(5, 6) });
  const page = change(doc, ['a', 'b', 'c'], movePin({ x: 4 }));
  expect(Object.values(page.shapes).map(({ x, y }) => [x, y])).toEqual([
    [4, 1],
    [4, 2],
    [4, 6],
  ]);
});

test('members of a turned group go to places of the page', () => {
  // Member `a` lies one inch from the middle of the group along its width. Turned by 90 degrees
  // that offset is vertical, so the page x is 4 already and moving along the page's y means moving
  // along the group's own x.
  const doc = drawing({ a: box(1, 0.5), b: box(3, 0.5), g: group(4, 4, 4, 1, ['a', 'b'], { angle: 90 }) });
  const page = change(doc, ['a'], movePin({ y: 2 }));
  expect(pinOnPage(page, page.shapes.a!)).toMatchObject({ x: expect.closeTo(4), y: expect.closeTo(2) });
});

test.each([{}, { angle: 30 }, { flipX: true }, { flipY: true, angle: 120 }, { flipX: true, flipY: true, angle: 200 }])(
  'another pin leaves the shape where it is: %o',
  more => {
    // The pin starts in the middle of a 2 by 1 box, and turns and flips work about it, so a new
    // pin must be placed through the matrix of the shape.
    const doc = drawing({ a: box(3, 3, 2, 1, more) });
    const before = cornerPoints(doc.pages[0]!, doc.pages[0]!.shapes.a!);
    const page = change(doc, ['a'], setPinPlace(1, 1));
    const { a } = page.shapes;
    cornerPoints(page, a!).forEach((corner, i) => {
      expect(corner.x).toBeCloseTo(before[i]!.x);
      expect(corner.y).toBeCloseTo(before[i]!.y);
    });
    // Fractions (1, 1) of this box are the point (2, 1) in its own inches. The shape is in no
    // group, so its x and y are page coordinates and can be compared directly.
    const corner = apply(worldMatrix(page, a!), { x: 2, y: 1 });
    expect([a!.x, a!.y]).toEqual([expect.closeTo(corner.x), expect.closeTo(corner.y)]);
  },
);

test('a shape is turned to the typed angle, also in a mirrored group', () => {
  // With the pin in a corner, a turn about the middle would shift x and y; their staying at 2
  // shows that the pin is the centre.
  const corner = { locX: 0, locY: 0 };
  const doc = drawing({
    a: box(1, 0.5, 1, 0.5, { angle: 10 }),
    g: group(4, 4, 2, 1, ['a'], { flipX: true }),
    b: box(2, 2, 1, 1, corner),
  });
  // For `a` the difference is 45 - 10 = 35, handed on as -35 because its group is mirrored; its
  // own angle still has to come out as 45.
  const { a, b } = change(doc, ['a', 'b'], turnTo(45)).shapes;
  expect(a!.angle).toBeCloseTo(45);
  // About its pin.
  expect([b!.angle, b!.x, b!.y]).toEqual([45, expect.closeTo(2), expect.closeTo(2)]);
});

test('an end of a line is moved, and shapes that are no lines stay as they are', () => {
  // `l` is glued at both ends, and moving its end must free that one alone. The box `a` is passed
  // along to show that `editLine` returns before it writes.
  const doc = drawing({ a: box(2, 2), b: box(6, 2), l: line('a', 'b'), free: line([1, 5], [4, 5]) });
  const page = change(doc, ['l', 'a', 'free'], moveEnd('end', { y: 6 }));
  const { a, l, free } = page.shapes;
  expect(a).toBe(doc.pages[0]!.shapes.a);
  expect(l!.conn).toMatchObject({ begin: { shape: 'a' } });
  expect(l!.conn!.end).toBeUndefined();
  expect(lineEnds(page, l!).end.y).toBe(6);
  expect(lineEnds(page, free!)).toEqual({ begin: { x: 1, y: 5 }, end: { x: 4, y: 6 } });
});

test('the length and the angle of a line', () => {
  // The dot has length 0, so the factor falls back to 5 / 1. Stretching between equal points leads
  // nowhere, and its length stays 0 instead of becoming NaN.
  const doc = drawing({ l: line([1, 5], [4, 5]), dot: line([2, 2], [2, 2]) });
  const long = change(doc, ['l', 'dot'], setLength(5));
  expect(routeLength(long.shapes.l!)).toBeCloseTo(5);
  expect(routeLength(long.shapes.dot!)).toBe(0);
  // Starts from the first drawing, where the line is 3 long: 90 degrees counter-clockwise takes
  // the end from (4, 5) to (1, 2), since y grows downwards.
  const turned = change(doc, ['l'], setLineAngle(90));
  expect(lineEnds(turned, turned.shapes.l!).end).toEqual({ x: expect.closeTo(1), y: expect.closeTo(2) });
  expect(lineAngle(lineEnds(turned, turned.shapes.l!))).toBeCloseTo(90);
});

test('a bent line gets the length that is typed', () => {
  // This way is 1 + 1 = 2 long, so length 6 means a factor of 3 from the first point: (9, 1) goes
  // to (11, 1) and (9, 2) to (11, 4).
  const bends = [
    { x: 8, y: 1 },
    { x: 9, y: 1 },
    { x: 9, y: 2 },
  ];
  const doc = drawing({
    a: box(1, 1),
    b: box(5, 4),
    c: line('a', 'b'),
    drawn: line([8, 1], [9, 2], { route: bends }),
    d: box(1, 8),
    e: box(4, 8),
    // Straight now, and then around the shape that it led to.
    past: line('d', 'e'),
  });
  const { shapes } = change(doc, ['c', 'drawn', 'past'], setLength(6));
  for (const id of ['c', 'drawn', 'past']) expect(routeLength(shapes[id]!)).toBeCloseTo(6, 4);
  expect(shapes.drawn!.route).toEqual([
    { x: 8, y: 1 },
    { x: 11, y: 1 },
    { x: 11, y: 4 },
  ]);
  // Near this length the connector changes to another side of its shape, and back.
  const jumps = drawing({ a: box(3, 3, 0.6, 0.4), b: box(6, 2, 0.6, 0.4), l: line('a', 'b') });
  // Two digits are enough here: where the length jumps, `endAt` narrows its bounds and returns the
  // closest place it met.
  expect(routeLength(change(jumps, ['l'], setLength(5)).shapes.l!)).toBeCloseTo(5, 2);
});

test('what is protected stays as it is', () => {
  // One set serves both shapes: `end` matters to the line, the others to the box. Of the typed
  // place and size, only y 6 and height 4 may get through.
  const prot = { x: true, width: true, rotate: true, end: true };
  const doc = drawing({ a: box(2, 2, 1, 1, { prot }), l: line([1, 5], [4, 5], { prot }) });
  const { a } = change(doc, ['a'], (...about) => {
    for (const how of [movePin({ x: 5, y: 6 }), resizeTo({ w: 3, h: 4 }), turnTo(30)]) how(...about);
  }).shapes;
  expect(a).toMatchObject({ x: 2, y: 6, w: 1, h: 4 });
  expect(a!.angle).toBeUndefined();
  for (const how of [moveEnd('end', { x: 9 }), setLength(9), setLineAngle(90)]) {
    expect(change(doc, ['l'], how).shapes.l).toBe(doc.pages[0]!.shapes.l);
  }
});

test('a size that is none is the smallest', () => {
  // -3 is raised to 0.001, while the height that was not given keeps the 0.75 of the test box.
  expect(change(drawing({ a: box(2, 2) }), ['a'], resizeTo({ w: -3 })).shapes.a).toMatchObject({ w: 0.001, h: 0.75 });
});

// The unit setting counts only for a bare number: 45° stays 45 under radians, but 1 becomes
// 57.2958. Text that yields no finite number gives null.
test.each([
  ['45', 'deg', 45],
  ['45°', 'rad', 45],
  ['30 + 15', 'deg', 45],
  ['45,5°', 'deg', 45.5],
  ['ATAN2(1,1)', 'deg', 45],
  ['1 rad', 'deg', 57.2958],
  ['1', 'rad', 57.2958],
  ['-90 deg', 'deg', -90],
  ['Width*2', 'deg', null],
  ['', 'deg', null],
  ['1/0', 'deg', null],
] as const)('%j with %s is %s degrees', (typed, unitAngle, degrees) => {
  // `parseAngle` gets just the text, so the unit must be in the store before the call.
  store.settings = { ...store.settings, unitAngle };
  const angle = parseAngle(typed);
  if (degrees === null) expect(angle).toBeNull();
  else expect(angle).toBeCloseTo(degrees, 3);
});
