/*
 * Lays wires between pins and checks that they neither cross needlessly nor run on each other. The
 * shapes that drawing gives carry their routes, which legsOf cuts into legs to be compared in
 * pairs. Each test expects an empty list, so a failure shows the legs concerned.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../testing/drawing.ts';
import type { Point } from '../../types/index.ts';
import { areCrossing, type Leg, legsOf, ON_LINE, sharedBy } from '../reading/legs.ts';

/**
 * Pins sit in the middle of equal slots: of 4 they lie at 0.125, 0.375, 0.625 and 0.875 of the
 * height, and point outward.
 */
const pins = (count: number, x: 0 | 1) =>
  Array.from({ length: count }, (_, i) => ({ x, y: (i + 0.5) / count, dir: { x: x ? 1 : -1, y: 0 } }));

test.each<[string, Point]>([
  ['below it', { x: 5, y: 5 }],
  ['to its lower left', { x: 2.5, y: 4.5 }],
  ['to its lower right', { x: 8, y: 4 }],
  ['to its upper right', { x: 8, y: 1.2 }],
])('wires from a row of pins to the pins of a chip %s do not cross', (_, { x, y }) => {
  const wires = [0, 1, 2, 3].map(point => [
    `w${point}`,
    line({ shape: 'header', point }, { shape: 'chip', point }, { conn: { route: 'rightAngle', dynamic: true } }),
  ]);
  const { shapes } = drawing({
    header: box(5, 2.5, 0.24, 0.8, { conns: pins(4, 1) }),
    chip: box(x, y, 1.2, 1, { conns: pins(4, 0) }),
    ...Object.fromEntries(wires),
  }).pages[0]!;
  const legs = [0, 1, 2, 3].flatMap(i => legsOf(shapes[`w${i}`]!, shapes[`w${i}`]!.route!));
  expect(legs.flatMap((a, i) => legs.slice(i + 1).filter(b => a.line !== b.line && areCrossing(a, b)))).toEqual([]);
});

test('new wires that change places don’t come to lie on a third one', () => {
  // Even numbers are pins on the left, odd ones on the right, in rows from 0 and 1 down to 6 and
  // 7: b leads from the last left pin to the second right one.
  const conns = pins(4, 0).flatMap(pin => [pin, { ...pin, x: 1, dir: { x: 1, y: 0 } }]);
  const nowhere = { x: 0, y: 0 };
  const wire = (from: number, to: number) =>
    line(
      { shape: 'upper', point: from },
      { shape: 'lower', point: to },
      { ...nowhere, w: 0, h: 0, begin: nowhere, end: nowhere, route: [nowhere, nowhere] },
    );
  const { shapes } = drawing({
    upper: box(4, 1.6, 1.2, 0.9, { conns }),
    lower: box(4, 4.2, 1.2, 0.9, { conns }),
    a: wire(0, 6),
    b: wire(6, 3),
    c: wire(1, 0),
  }).pages[0]!;
  const legs = ['a', 'b', 'c'].flatMap(id => legsOf(shapes[id]!, shapes[id]!.route!));
  // Legs that only touch end to end share a length of 0 and pass.
  const isOn = (a: Leg, b: Leg) =>
    a.line !== b.line && a.isLevel === b.isLevel && Math.abs(a.at - b.at) < ON_LINE && sharedBy(a, b) > 0;
  expect(legs.flatMap((a, i) => legs.slice(i + 1).filter(b => isOn(a, b)))).toEqual([]);
});

test('wires of pins that look at each other closely don’t run on each other, also where one has company', () => {
  const pin = (x: 0 | 1) => ({ x, y: 0.5, dir: { x: 2 * x - 1, y: 0 } });
  const part = (x: number, y: number, w = 1) => box(x, y, w, 0.4, { conns: [pin(0), pin(1)] });
  const wire = (from: string, out: number, to: string, into: number) =>
    line({ shape: from, point: out }, { shape: to, point: into });
  // The transistor stands between the ends of across, its left pin facing the diode's right one.
  // The company is along, which starts at the battery pin where across ends; these two aren't
  // compared.
  const { shapes } = drawing({
    diode: part(5.5, 1.5),
    transistor: part(6.65, 1.5, 0.8),
    battery: part(8.4, 1.5),
    capacitor: part(3.75, 3.75),
    switch: part(4.5, 2.5),
    along: wire('battery', 0, 'switch', 1),
    down: wire('transistor', 0, 'capacitor', 1),
    across: wire('diode', 1, 'battery', 0),
  }).pages[0]!;
  const [a, b] = [shapes.down!, shapes.across!].map(wire => legsOf(wire, wire.route!)) as [Leg[], Leg[]];
  const isOn = (one: Leg, other: Leg) =>
    one.isLevel === other.isLevel && Math.abs(one.at - other.at) < ON_LINE && sharedBy(one, other) > 0;
  expect(a.filter(one => b.some(other => isOn(one, other)))).toEqual([]);
});
