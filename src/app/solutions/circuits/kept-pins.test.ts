import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../generators/engineering/flip-flop.ts';
import './index.ts';

const geom = { t: 'gen' as const, g: 'flipFlop', p: { kind: 'd' } };

test.each<[string, object]>([
  ['turned', { angle: Math.PI }],
  ['mirrored', { flipX: true }],
  ['moved to the other side of its source', { x: 1 }],
])('a wire let go on a flip-flop stays at its input when that is %s', (_, change) => {
  const flip = box(6, 2, 0.8, 0.96, { geom, master: 'logic.dff' });
  const doc = drawing({ source: box(3.5, 1.76, 0.5, 0.5), flip, wire: line('source', 'flip') });
  const { wire } = edit(doc, (_, page) => Object.assign(page.shapes.flip!, change)).shapes;
  expect(wire!.conn!.end).toEqual({ shape: 'flip', point: 0 });
});
