/*
 * Moves the rail of a small ladder diagram and checks that its name, its junction and the end of
 * the rung come along. The index import registers the hook that does this within edit.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../../core/pages/move.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import './index.ts';

const conns = [{ x: 0.5, y: 0.5 }];

test('the rungs of a ladder diagram follow a rail that is moved aside, and stay level when it slides', () => {
  const doc = drawing({
    rail: line([6, 1], [6, 5]),
    name: box(6, 0.8, 0.4, 0.3, 'L2'),
    junction: box(6, 2, 0.12, 0.12, { conns }),
    coil: box(3, 2, 0.8, 0.4),
    rung: line('coil', 'junction'),
  });
  // The name follows both ways, from 0.8 to 1.05, but the junction only aside: its y stays 2,
  // which keeps the rung level.
  const { rail, name, junction, rung } = edit(doc, (_, page) => moveShapes(page, ['rail'], 0.5, 0.25)).shapes;
  expect(rail!.begin).toEqual({ x: 6.5, y: 1.25 });
  expect([name!.x, name!.y, junction!.x, junction!.y]).toEqual([6.5, 1.05, 6.5, 2].map(at => expect.closeTo(at)));
  expect(rung!.route!.at(-1)).toEqual({ x: expect.closeTo(6.5), y: 2 });
  // Parts that were moved together with the rail must not be moved a second time, to 7.
  const all = edit(doc, (_, page) => moveShapes(page, ['rail', 'name', 'junction'], 0.5, 0)).shapes;
  expect([all.name!.x, all.junction!.x]).toEqual([6.5, 6.5]);
});
