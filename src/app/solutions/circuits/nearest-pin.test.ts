import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import './index.ts';

const conns = [
  { x: 0, y: 0.5, dir: { x: -1, y: 0 } },
  { x: 1, y: 0.5, dir: { x: 1, y: 0 } },
];

test.each<[string, number, number | undefined]>([
  ['beside its far end', 6.25, 1],
  ['on its near end', 5.85, 0],
  ['in its middle', 6, undefined],
  ['nowhere near, as by a command', 2, undefined],
])('a pipe that is let go on a valve %s ends there', (_, x, point) => {
  const valve = box(6, 3, 0.4, 0.24, { conns, master: 'pidv.gate' });
  const doc = drawing({ tank: box(2, 3), valve });
  const { pipe } = edit(doc, (__, page) => {
    page.shapes.pipe = { ...line('tank', 'valve')('pipe', page), end: { x, y: 3.02 } };
    page.root.push('pipe');
  }).shapes;
  expect(pipe!.conn!.end).toEqual({ shape: 'valve', ...(point !== undefined && { point }) });
});
