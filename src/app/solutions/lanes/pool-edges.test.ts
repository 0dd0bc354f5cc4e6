/*
 * Checks where a line may end at a pool and whether a pool grows for a flow routed through it.
 * Both tests work on the shared store, so each sets an empty document first, then reads what it
 * has just dropped or joined from store.primary.
 */
import { expect, test } from 'vitest';
import { findGlueTarget } from '../../canvas/snap/glue-target.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import '../process/index.ts';
import './index.ts';

test('messages from outside end at the edge of a pool, flows within it run as on paper', () => {
  store.setDoc(drawing({}));
  dropMaster(builtinMaster('bpmn.pool')!, { x: 5, y: 2 });
  const { id, x, y, h } = store.primary!;
  // This point lies 0.02 below the lower edge, within the radius of 0.1; x and y are the middle of
  // the pool.
  const edge = { x: x + 1.3, y: y + h / 2 + 0.02 };
  const found = (point: typeof edge, from: typeof edge) =>
    findGlueTarget(store.doc, store.docPage, point, 0.1, new Set(), { shapes: true, from })?.glue;
  expect(found(edge, { x, y: y + 3 })).toEqual({ shape: id });
  expect(found(edge, { x, y })).toBeUndefined();
  // Even from outside, a point on the middle line is too far from both edges to be caught.
  expect(found({ x: x + 1.3, y }, { x, y: y + 3 })).toBeUndefined();
});

test('a pool gets broader for a flow that finds no room below an event on the edge of a task', () => {
  store.setDoc(drawing({}));
  const drop = (master: string, x: number, y: number) => {
    dropMaster(builtinMaster(master)!, { x, y });
    return store.primary!.id;
  };
  const pool = drop('bpmn.pool', 5, 2);
  store.exec('Size', (_, page) => setBox(page, pool, { x: 1, y: 1.375, w: 8, h: 1.25 }));
  const [task, next, timer] = [drop('bpmn.task', 3, 2), drop('bpmn.task', 6.5, 2), drop('bpmn.timer', 3, 2.375)];
  const join = (begin: string) =>
    store.exec('Connect', (doc, page) => {
      const flow = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
      flow.conn = { ...flow.conn!, begin: { shape: begin }, end: { shape: next } };
      return [flow.id];
    });
  // The timer's flow comes last, because store.primary must be that one when its route is read.
  join(task);
  join(timer);
  const lowest = Math.max(...store.primary!.route!.map(({ y }) => y));
  const { y, h } = store.docPage.shapes[pool]!;
  // The pool ended at 1.375 + 1.25 = 2.625 before.
  expect(lowest).toBeGreaterThan(2.625);
  expect(y + h / 2).toBeGreaterThan(lowest + 0.1);
});
