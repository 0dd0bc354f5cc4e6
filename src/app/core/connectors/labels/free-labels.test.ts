/*
 * Checks where the text of a connector comes to stand when lines, shapes, headings or other
 * writing are in its way, and that it returns to the middle once they are gone. The text is
 * already placed when drawing or edit hands back its result, and labelPoint reads the place from
 * the connector. Anything that influences placement must therefore be set before that call. Two
 * tests change the shared slots and writingRules and have to put them back, or later tests would
 * see their boxes. Y grows downwards, so a smaller y is higher up.
 */
import { expect, onTestFinished, test } from 'vitest';
import { distanceToPolyline, runsThrough } from '../../geometry/polyline.ts';
import { inflateRect, pointDistance, pointInRect } from '../../geometry/rect.ts';
import { labelPoint } from '../../model/label-point.ts';
import { textOf } from '../../model/rich-text.ts';
import { moveShapes } from '../../pages/move.ts';
import { writingRules } from '../../registries/rules.ts';
import { slots } from '../../slots.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Conn, Shape } from '../../types/index.ts';

/**
 * The line down crosses across at (4, 3), which is also the middle of across, so its text cannot
 * stay at its usual place. The given conn is spread last and can override the defaults.
 */
const crossing = (conn: Partial<Conn> = {}) =>
  drawing({
    a: box(1, 3),
    b: box(7, 3),
    top: box(4, 1),
    bottom: box(4, 5),
    down: line('top', 'bottom'),
    across: line('a', 'b', { text: textOf('orders'), conn: { route: 'rightAngle', dynamic: true, ...conn } }),
  });

test('the text of a connector moves along its line to where nothing crosses it, and back when it can', () => {
  const doc = crossing();
  const { across } = doc.pages[0]!.shapes;
  const { x, y } = labelPoint(across!);
  // The text slides sideways by more than 0.2 but less than 1, and y 3 shows that it is still on
  // its line.
  expect([Math.abs(x - 4) > 0.2, Math.abs(x - 4) < 1, y]).toEqual([true, true, 3]);
  // Moving top and bottom by 6 takes their line to x 10, beyond b, so nothing crosses any more.
  // The new text is placed in the same edit.
  const alone = edit(doc, (_, page) => {
    moveShapes(page, ['top', 'bottom'], 6, 0);
    page.shapes.across!.text = textOf('orders goods');
  });
  expect(labelPoint(alone.shapes.across!)).toEqual({ x: 4, y: 3 });
});

test('the text of a connector keeps off the address that a shape shows beside itself', () => {
  // Covers x 2.5 to 3.5 and y 2.9 to 3.1, and so the point halfway between the two shapes, (3.25,
  // 3).
  const address = { x: 2.5, y: 2.9, w: 1, h: 0.2 };
  slots.dataBoxes = (_, __, { id }) => (id === 'a' ? [address] : []);
  // Runs after a failed assertion too, so the slot is emptied in either case.
  onTestFinished(() => {
    delete slots.dataBoxes;
  });
  const conn = { route: 'straight', dynamic: true } as const;
  const ab = line({ shape: 'a', point: 1 }, { shape: 'b', point: 3 }, { text: textOf('10 Gbit/s'), conn });
  const { x, y } = labelPoint(drawing({ a: box(1.5, 3), b: box(5, 3), ab }).pages[0]!.shapes.ab!);
  expect(pointInRect(inflateRect(address, 0.05), { x, y })).toBe(false);
});

// Both values are barely off the default, yet count as placed by hand. At 0.49 the text stands at
// 1.5 + 0.49 * 5 = 3.95, still on the crossing line, and must not be moved off it.
test.each<Partial<Conn>>([{ textPos: 0.49 }, { textOffset: { x: 0, y: 0.01 } }])(
  'a text that the user placed stays',
  placed => {
    expect(crossing(placed).pages[0]!.shapes.across!.conn).toMatchObject(placed);
  },
);

// The line from c to d runs at x 4.8, only 0.8 from that of the text, which is too close for such
// a long one. It goes to the free left side, and returns to the middle, (4, 2.5), when the
// neighbours move away.
test('a text without room on its line stands beside it, and comes back when there is some', () => {
  const doc = drawing({
    a: box(4, 1),
    b: box(4, 4),
    c: box(4.8, 1, 0.5),
    d: box(4.8, 4, 0.5),
    cd: line('c', 'd'),
    ab: line('a', 'b', { text: textOf('a signed purchase order') }),
  });
  const { x } = labelPoint(doc.pages[0]!.shapes.ab!);
  expect([x < 3.2, x > 2.5]).toEqual([true, true]);
  const alone = edit(doc, (_, page) => moveShapes(page, ['c', 'd'], 3, 0));
  expect(labelPoint(alone.shapes.ab!)).toEqual({ x: 4, y: 2.5 });
});

test('a shape that is put on a text sends it away, and lets it come back', () => {
  const doc = drawing({ a: box(1, 3), b: box(7, 3), c: box(4, 1), ab: line('a', 'b', { text: textOf('orders') }) });
  // Brings c down to y 2.5, so that its lower edge at 2.875 is just 0.125 above the line.
  const page = edit(doc, (_, page) => moveShapes(page, ['c'], 0, 1.5));
  const { x, y } = labelPoint(page.shapes.ab!);
  expect(Math.abs(x - 4) > 0.5 || Math.abs(y - 2.5) > 0.375).toBe(true);
  // Starts from the page of the first edit, not from doc, so the text has to find its way back
  // from where c had sent it.
  const after = edit({ ...doc, pages: [page] }, (_, page) => moveShapes(page, ['c'], 0, -1.5));
  expect(labelPoint(after.shapes.ab!)).toEqual({ x: 4, y: 3 });
});

test('a frame round a step leaves the text in the middle of its line, but never on the edge of the frame', () => {
  // The left edge of the frame stays at 2 and the right one is at 2 + w. The middle of the line is
  // at x 6, so a width of 5 puts the edge at 7, clear of the text, and a width of 4 puts it right
  // on the middle.
  const inFrame = (w: number) =>
    drawing({
      frame: box(2 + w / 2, 3, w, 3),
      a: box(3, 3),
      b: box(9, 3),
      ab: line('a', 'b', { text: textOf('orders') }),
    }).pages[0]!.shapes.ab!;
  expect(labelPoint(inFrame(5))).toEqual({ x: 6, y: 3 });
  expect(Math.abs(labelPoint(inFrame(4)).x - 6)).toBeGreaterThan(0.2);
});

test('a text never hides the arrowhead of a short line', () => {
  const doc = drawing({
    a: box(5.5, 3),
    b: box(4, 3),
    c: box(5.5, 1.3),
    up: line('a', 'c', { conn: { route: 'rightAngle', dynamic: true, begin: { shape: 'a', point: 1 } } }),
    ab: line('a', 'b', { text: textOf('No') }),
  });
  const { x, y } = labelPoint(doc.pages[0]!.shapes.ab!);
  // The line is only 0.5 long, from 4.5 to 5. The text keeps to its middle, 4.75, but moves below
  // it, which leaves the arrowhead in view.
  expect([x, y > 3.1]).toEqual([4.75, true]);
});

test('between close neighbours a text stands beside the corner of a decision and covers neither', () => {
  const decision = box(2, 3, 1, 0.75, { geom: { t: 'preset', p: 'diamond' } });
  const { ab } = drawing({ a: decision, b: box(3.2, 3), ab: line('a', 'b', { text: textOf('Yes') }) }).pages[0]!.shapes;
  const { x, y } = labelPoint(ab!);
  // The gap runs only from 2.5 to 2.7. The text goes above the line and a little left of the
  // middle at 2.6, where the diamond slopes away from its corner and leaves room.
  expect([x < 2.59, y < 2.9]).toEqual([true, true]);
});

test('the texts of two slanted lines next to each other stand on or beside their own, not on the other', () => {
  const conn = { route: 'straight', dynamic: true } as const;
  const doc = drawing({
    a: box(1, 1),
    b: box(5, 3.5),
    there: line('a', 'b', { text: textOf('check [complete]'), conn }),
    back: line('b', 'a', { text: textOf('reject'), conn }),
  });
  const { there, back } = doc.pages[0]!.shapes;
  // Whether a line runs through a box of width w and height 0.12 round the text of the other one.
  // The straight route lets begin and end stand for the whole line.
  const strikes = ({ begin, end }: Shape, other: Shape, w: number) => {
    const { x, y } = labelPoint(other);
    return runsThrough(begin!, end!, { x: x - w / 2, y: y - 0.06, w, h: 0.12 });
  };
  expect([strikes(back!, there!, 0.9), strikes(there!, back!, 0.3)]).toEqual([false, false]);
});

// The gap from 2.6 to 3.5 is 0.9 wide. A text without a space cannot be broken, so it has to clear
// the steps, which reach 0.4 above and below the line. The other one is broken to a width of about
// 0.75 and stays near the line; its lower bound of -1 always holds.
test.each([
  ['stands above or below it', 'accepted_order', 0.48, 0.7, undefined],
  ['is broken into lines', 'accepted order', -1, 0.3, 0.75],
])('a text that is longer than the gap between two steps %s, until there is room', (_, text, least, most, width) => {
  const steps = { a: box(2, 2, 1.2, 0.8), b: box(4.1, 2, 1.2, 0.8) };
  const doc = drawing({ ...steps, ab: line('a', 'b', { text: textOf(text) }) });
  const { ab } = doc.pages[0]!.shapes;
  const { x, y } = labelPoint(ab!);
  expect([x, Math.abs(y - 2) > least, Math.abs(y - 2) < most]).toEqual([expect.closeTo(3.05), true, true]);
  expect(ab!.conn!.textWidth).toEqual(width && expect.closeTo(width, 1));
  const apart = edit(doc, (_, page) => moveShapes(page, ['b'], 1.5, 0));
  // With b moved by 1.5 the gap runs from 2.6 to 5, so its middle is 3.8. The width set for
  // breaking is removed again, and the text is on one line.
  expect(labelPoint(apart.shapes.ab!)).toEqual({ x: 3.8, y: 2 });
  expect(apart.shapes.ab!.conn!.textWidth).toBeUndefined();
});

// In the second row the crossing line is at x 4.26, only 0.26 from the middle of the text's line,
// so a distance above 0.31 means that the text has moved away.
test.each([
  ['on a leg of its line, not on its corner', [box(2, 2), box(5.5, 5.375), box(5.5, 2), box(9, 9)], 0.5],
  ['clear of a line that crosses right beside it', [box(2, 3), box(6, 3), box(4.26, 1.5), box(4.26, 5)], 0.31],
])('a text stands %s', (_, [a, b, c, d], room) => {
  const text = { text: textOf('sample') };
  const { ab, cd } = drawing({ a: a!, b: b!, c: c!, d: d!, cd: line('c', 'd'), ab: line('a', 'b', text) }).pages[0]!
    .shapes;
  const p = labelPoint(ab!);
  // Leaves out both ends, so only the corners remain. A straight line has none, and then the
  // distance to the other line decides alone.
  const corners = ab!.route!.slice(1, -1).map(corner => pointDistance(p, corner));
  expect(Math.min(...corners, distanceToPolyline(p, cd!.route!))).toBeGreaterThan(room);
});

test('a text makes way for a shape of which it would lie in a corner', () => {
  const round = { geom: { t: 'preset', p: 'ellipse' } } as const;
  const ab = line('a', 'b', { text: textOf('orders') });
  const doc = drawing({ a: box(4, 1), b: box(4, 6), c: box(1, 3.15, 1, 0.75, round), ab });
  // Puts the ellipse at x 3.35, so its box ends at x 3.85 and y 3.525, close to the middle of the
  // line at (4, 3.5). The text would lie in the empty lower right corner of that box, and goes
  // below it instead.
  const page = edit(doc, (_, page) => moveShapes(page, ['c'], 2.35, 0));
  expect(labelPoint(page.shapes.ab!).y).toBeGreaterThan(3.55);
});

test('a text covers no writing close to its line, such as the title of a chart', () => {
  // The writing ends at y 2.98, just above the line at y 3, and spans x 3.2 to 4.8 round its
  // middle.
  writingRules.push(() => [{ x: 3.2, y: 2.5, w: 1.6, h: 0.48 }]);
  const { ab } = drawing({ a: box(1, 3), b: box(7, 3), ab: line('a', 'b', { text: textOf('orders') }) }).pages[0]!
    .shapes;
  // The place is already stored in ab, so the rule can go before the assertion, and a failure
  // there leaves nothing behind.
  writingRules.pop();
  const { x, y } = labelPoint(ab!);
  expect([y, Math.abs(x - 4) > 1]).toEqual([3, true]);
});

test('a text keeps a little off a shape beside its line', () => {
  // The lower edge of c is at 2.9, so it does not touch the line but comes within 0.1 of it.
  const shapes = { a: box(1, 3), b: box(7, 3), c: box(4, 2.525) };
  const { ab } = drawing({ ...shapes, ab: line('a', 'b', { text: textOf('orders') }) }).pages[0]!.shapes;
  expect(Math.abs(labelPoint(ab!).x - 4)).toBeGreaterThan(0.5);
});

test('a text keeps off the heading of the container into which its line leads', () => {
  const cont = { kind: 'container', members: ['b'], heading: 'top', headingSize: 0.3 } as const;
  // The top edge is at 4.5 - 1.5 = 3, so the heading fills y 3 to 3.3. The line from a to b has
  // its middle at about 3.1, right inside it.
  const net = box(3, 4.5, 5, 3, { cont: { ...cont, members: ['b'] } });
  const ab = line('a', 'b', { text: textOf('orders') });
  const { shapes } = drawing({ net, a: box(3, 1.5), b: box(3, 4.7, 1, 0.75, { memberOf: 'net' }), ab }).pages[0]!;
  const { x, y } = labelPoint(shapes.ab!);
  // The text stays on its line at x 3 and keeps more than 0.2 from the middle of the heading,
  // which is 0.15 to either side.
  expect([x, Math.abs(y - 3.15) > 0.2]).toEqual([3, true]);
});
