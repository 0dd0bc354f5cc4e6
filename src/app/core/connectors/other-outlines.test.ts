/*
 * Checks that an edit which touches only a master moves the lines glued to its shapes, and leaves
 * them alone when nothing differs.
 */
import { expect, test } from 'vitest';
import { Edit } from '../recalc/edit.ts';
import { box, drawing, line } from '../testing/drawing.ts';

test('lines go to where the master of their shape has its connection points now', () => {
  const start = drawing({
    valve: box(2, 2, 2, 2, { master: 'own', geom: undefined }),
    far: box(8, 2),
    pipe: line({ shape: 'valve', point: 0 }, 'far'),
  });
  const conns = [{ x: 1, y: 0.25, dir: { x: 1, y: 0 } }];
  start.masters.own = { id: 'own', name: 'Own', kind: 'shape', w: 2, h: 2, geom: { t: 'preset', p: 'rect' }, conns };
  // The pin is a share of the box, which spans 1 to 3: 0.75 gives y = 1 + 0.75 * 2 = 2.5.
  const change = (y: number) => new Edit(start, doc => (doc.masters.own!.conns = [{ ...conns[0]!, y }])).followed().doc;
  expect(change(0.75).pages[0]!.shapes.pipe!.begin).toEqual({ x: 3, y: 2.5 });
  // The master is a new object with equal points here, so the very same line object must remain.
  expect(change(0.25).pages[0]!.shapes.pipe).toBe(start.pages[0]!.shapes.pipe);
});
