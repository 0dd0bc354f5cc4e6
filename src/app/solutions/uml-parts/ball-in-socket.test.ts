/*
 * Checks where lines end that lead to a ball and a socket lying in each other, once a layout has
 * moved the shapes.
 */
import { expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import './index.ts';

// The socket's head is at 5.35 and that of the flipped ball at 5.23, so they are 0.12 apart and
// count as joined.
test('lines to a ball in a socket end at the stems, also after a layout', () => {
  const part = (kind: string, more = {}) =>
    ({ master: `uml.cmp.${kind}`, geom: { t: 'gen', g: 'umlInterface', p: { kind } }, ...more }) as const;
  const doc = drawing({
    shop: box(2, 3, 2, 1),
    bank: box(8, 3, 2, 1),
    socket: box(5, 3, 0.7, 0.34, part('required')),
    ball: box(5.58, 3, 0.7, 0.24, part('provided', { flipX: true })),
    asks: line('shop', 'socket', { conn: { route: 'straight', dynamic: true } }),
    gives: line('ball', 'bank', { conn: { route: 'straight', dynamic: true } }),
  });
  const { shapes } = edit(doc, (draft, page) => void layoutShapes(draft, page, 'flow-tb'));
  const { socket, ball, asks, gives } = shapes as Record<string, (typeof shapes)[string]>;
  // The socket's stem is at its left end, half its width of 0.7 from the centre; the flipped ball
  // has its own at the right.
  expect(asks!.end).toEqual({ x: expect.closeTo(socket!.x - 0.35), y: expect.closeTo(socket!.y) });
  expect(gives!.begin).toEqual({ x: expect.closeTo(ball!.x + 0.35), y: expect.closeTo(ball!.y) });
});
