/*
 * Draws electrical, logic, fluid power and motor control circuits on a `StarterBuilder`. Each
 * starter places its devices and junctions first and then runs through a table or list of
 * connections, handing `wire` two ends, each a shape with a point. Such a point is a named side
 * from `at`, a fraction of the shape's box from `boxPoint`, or plain page coordinates. Moving a
 * device therefore carries its wires along only where the point is derived from the shape.
 */
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuilder } from '../starter-builder.ts';
import type { StarterBuild } from '../template.ts';
import { at, boxPoint, freeLine, wire } from './joining.ts';

export const lampCircuit: StarterBuild = b => {
  b.text(5.625, 0.9, 'Lamp Circuit', 20, 5, true);
  const battery = b.add('el.battery', 2.5, 5, 'Battery');
  const lamp = b.add('el.lamp', 8.75, 5, 'Lamp');
  // Both stand upright as the sides of the loop, while switch and resistor lie along its top at y
  // = 2.5.
  for (const upright of [battery, lamp]) upright.angle = 90;
  const contact = b.add('el.switch', 4.75, 2.5, 'Switch');
  const resistor = b.add('el.resistor', 7, 2.5, '220 Ω');
  const wires = [
    [battery, 2.5, 0, contact, 0, 2.5],
    [contact, 99, 2.5, resistor, 0, 2.5],
    [resistor, 99, 2.5, lamp, 8.75, 0],
    [lamp, 8.75, 99, battery, 2.5, 99],
  ] as const;
  // The four rows close the loop: battery, switch, resistor, lamp and back to the battery. Their
  // coordinates repeat the places of the devices above and must change with them.
  for (const [from, x, y, to, toX, toY] of wires) {
    wire(b, [from, { x, y }], [to, { x: toX, y: toY }], 'el.wire');
  }
};

export const halfAdder: StarterBuild = b => {
  b.text(5.5, 0.9, 'Half Adder', 20, 5, true);
  const inputs = [3.13, 4.87].map(y => {
    const terminal = b.add('term.terminal', 1.6, y);
    terminal.flipX = true;
    return terminal;
  });
  const gates = [b.add('logic.xor', 4.6, 3.25), b.add('logic.and', 4.6, 4.75)];
  const outputs = [3.25, 4.75].map(y => b.add('term.terminal', 7.6, y));
  for (const [i, input] of inputs.entries()) {
    // The junctions are at x = 2.9 for A and 3.3 for B, so that the branches of the two inputs
    // don't run down the same line.
    const dot = b.add('path.junction', 2.9 + 0.4 * i, input.y);
    wire(b, at(input, 'right'), [dot, dot]);
    // Each input feeds both gates: A enters at 0.25 of a gate's height and B at 0.75.
    for (const gate of gates) wire(b, [dot, dot], [gate, boxPoint(gate, 0, 0.25 + 0.5 * i)]);
  }
  for (const [i, gate] of gates.entries()) wire(b, at(gate, 'right'), at(outputs[i]!, 'left'));
  b.text(1, 3.13, 'A', 11, 0.4, true);
  b.text(1, 4.87, 'B', 11, 0.4, true);
  b.text(8.35, 3.25, 'Sum', 11, 0.8, true);
  b.text(8.4, 4.75, 'Carry', 11, 0.9, true);
  b.add('ic.dip14', 9.6, 6.6, '7486');
};

/** Where a port of the middle one of a valve's three positions is, as a fraction of the whole width. */
function portOf({ w }: Shape, at: number): number {
  // The ends take 0.18 of the width but at most 0.25 each. For a valve 2.1 wide they are 0.25, a
  // position is 1.6 / 3 = 0.533, and `at` 0.3 gives (0.25 + 0.533 * 1.3) / 2.1 = 0.449; 0.7 gives
  // 0.551.
  const end = Math.min(0.18 * w, 0.25);
  const position = (w - 2 * end) / 3;
  return (end + position * (1 + at)) / w;
}

export const cylinderCircuit: StarterBuild = b => {
  b.text(5.5, 0.7, 'Cylinder Circuit', 18, 5, true);
  const cylinder = b.add('fluid.cylDouble', 5.75, 1.9, undefined, { w: 1.8, h: 0.6 });
  const valve = b.add('fluid.dcv43solenoidsolenoid', 5.5, 3.8, undefined, { w: 2.1, h: 0.7 });
  const pump = b.add('fluid.pump', 4.45, 6.1);
  const motor = b.add('fluid.motorElec', 3.25, 6.1);
  const relief = b.add('fluid.relief', 6.85, 5.9);
  // The pressure comes from above.
  relief.flipY = true;
  const branch = b.add('path.junction', pump.x, 5.2);
  const meeting = b.add('path.junction', relief.x, 6.55);
  // Lines enter the tanks at 0.3 of their width, left of the middle, so the tanks stand 0.12 to
  // the right of the pump and the relief valve.
  const tanks = [b.add('fluid.tank', 4.57, 7.6), b.add('fluid.tank', 6.97, 7)] as const;
  const [a, z] = [portOf(valve, 0.3), portOf(valve, 0.7)];
  // Each row is a shape with fractions across and down its box, then the same for the other end.
  // Junctions are met in their middle, at 0.5 and 0.5.
  const lines: readonly (readonly [Shape, number, number, Shape, number, number])[] = [
    [valve, a, 0, cylinder, 0.1, 1],
    [valve, z, 0, cylinder, 0.6, 1],
    [pump, 0.5, 0, branch, 0.5, 0.5],
    [branch, 0.5, 0.5, valve, a, 1],
    [valve, z, 1, meeting, 0.5, 0.5],
    [branch, 0.5, 0.5, relief, 0.5, 0],
    [relief, 0.5, 1, meeting, 0.5, 0.5],
    [meeting, 0.5, 0.5, tanks[1], 0.3, 0],
    [pump, 0.5, 1, tanks[0], 0.3, 0],
    [motor, 1, 0.5, pump, 0, 0.5],
  ];
  for (const [from, fx, fy, to, tx, ty] of lines) {
    wire(b, [from, boxPoint(from, fx, fy)], [to, boxPoint(to, tx, ty)], 'fluid.working');
  }
};

export const motorStarter: StarterBuild = b => {
  const [left, right] = [1.5, 9.5];
  // These are the heights of the three rungs; both rails run down to 5.6, past the lowest.
  const [start, seal, lamp] = [2.4, 3.6, 5];
  b.text(5.5, 0.7, 'Motor Starter', 18, 5, true);
  for (const [x, name] of [
    [left, 'L1'],
    [right, 'L2'],
  ] as const) {
    freeLine(b, 'path.wire', [
      { x, y: 1.5 },
      { x, y: 5.6 },
    ]);
    b.text(x, 1.25, name, 11, 0.5, true);
  }
  const dot = (x: number, y: number) => b.add('path.junction', x, y);
  const [l1, l1Lamp, l2, l2Lamp] = [dot(left, start), dot(left, lamp), dot(right, start), dot(right, lamp)];
  const [before, after] = [dot(3.4, start), dot(5.1, start)];
  const stop = b.add('sw.pbNc', 2.5, start - 0.12, 'STOP');
  const go = b.add('sw.pbNo', 4.25, start - 0.16, 'START');
  const coil = b.add('sw.coil', 6.4, start, 'M');
  const overload = b.add('sw.nc', 8.1, start, 'OL');
  const sealIn = b.add('sw.no', 4.25, seal, 'M');
  const contact = b.add('sw.no', 4.25, lamp, 'M');
  const pilot = b.add('sw.pilot', 6.9, lamp, 'RUN');
  // Parts are listed from left to right, as `wireRung` needs. `before` and `after` are in two
  // rungs, which puts the contact `sealIn` in parallel with START: once coil M closes it, current
  // flows on after the button is released.
  const rungs: readonly (readonly Shape[])[] = [
    [l1, stop, before, go, after, coil, overload, l2],
    [before, sealIn, after],
    [l1Lamp, contact, pilot, l2Lamp],
  ];
  for (const rung of rungs) wireRung(b, rung);
  b.add('rot.motor3', 9, 6.9);
  b.add('xfmr.iron', 2.4, 6.9);
  b.text(2.4, 7.55, 'Control transformer', 9, 1.8);
  b.text(9, 7.55, 'Motor', 9, 1);
};

/** Joins the right terminal of each device to the left one of the next. */
function wireRung(b: StarterBuilder, parts: readonly Shape[]): void {
  // `slice(1)` shifts the list by one, so `parts[i]` is the device before `part`. Eight parts give
  // seven wires; a single part or none gives no wire.
  for (const [i, part] of parts.slice(1).entries()) wire(b, at(parts[i]!, 'right'), at(part, 'left'));
}
