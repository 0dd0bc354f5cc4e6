/*
 * Lets a pipe go at several places on and around a valve and checks which pin its end gets from
 * the hooks that the index registers.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import './index.ts';

const conns = [
  { x: 0, y: 0.5, dir: { x: -1, y: 0 } },
  { x: 1, y: 0.5, dir: { x: 1, y: 0 } },
];

// The pins are at 5.8 and 6.2, so 6.25 means pin 1 and 5.85 pin 0. At 6 both are equally far, and
// 2 is too far from the valve: the end then stays without a pin.
test.each<[string, number, number | undefined, string]>([
  ['beside its far end', 6.25, 1, 'pidv.gate'],
  ['of a building beside its far end', 6.25, 1, 'plumb.gate'],
  ['on its near end', 5.85, 0, 'pidv.gate'],
  ['in its middle', 6, undefined, 'pidv.gate'],
  ['nowhere near, as by a command', 2, undefined, 'pidv.gate'],
])('a pipe that is let go on a valve %s ends there', (_, x, point, master) => {
  const valve = box(6, 3, 0.4, 0.24, { conns, master });
  const doc = drawing({ tank: box(2, 3), valve });
  const { pipe } = edit(doc, (__, page) => {
    page.shapes.pipe = { ...line('tank', 'valve')('pipe', page), end: { x, y: 3.02 } };
    page.root.push('pipe');
  }).shapes;
  expect(pipe!.conn!.end).toEqual({ shape: 'valve', ...(point !== undefined && { point }) });
});
