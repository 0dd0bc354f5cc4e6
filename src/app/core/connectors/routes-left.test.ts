/*
 * These tests move boxes next to connectors laid on purpose and check when a connector takes up
 * the way it had before it made room. Each move is an edit of its own on a document that has been
 * through JSON, so the old way can only come back from what the connector's record holds.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { Edit } from '../recalc/edit.ts';
import { soundDoc } from '../records/sound.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import type { Doc } from '../types/index.ts';
import { update } from '../update.ts';

const way = [1.5, 2.2, 2.2, 6.5].map((x, i) => ({ x, y: [1, 1, 1.4, 1.4][i]! }));
/** A connector that runs as nobody would lay it now, and a box beside it. */
const START = update(
  drawing({ a: box(1, 1), b: box(7, 1.4), c: box(4, 5), l: line('a', 'b') }),
  ({ pages: [page] }) => {
    // The ends have to match the first and last point of the route, since the first test compares
    // the whole line and not only its route.
    Object.assign(page!.shapes.l!, { route: way, begin: way[0], end: way[3] });
  },
);

/** An edit of a drawing that has been saved and opened since the last one. */
function edit(doc: Doc, ids: string[], dx: number, dy: number): Doc {
  const opened = soundDoc(JSON.parse(JSON.stringify(doc)));
  return new Edit(opened, ({ pages }) => moveShapes(pages[0]!, ids, dx, dy)).followed().doc;
}

const lineOf = ({ pages }: Doc) => pages[0]!.shapes.l!;

test('a connector that made way for a shape comes back to its way when that leaves, also after saving and opening', () => {
  // Box c goes from y 5 to 1.4 and so lands on the last stretch of the way, which runs at y 1.4
  // from x 2.2 to 6.5.
  const covered = edit(START, ['c'], 0, -3.6);
  expect(lineOf(covered).route).not.toEqual(way);
  expect(lineOf(edit(covered, ['c'], 0, 3.6))).toEqual(lineOf(START));
});

test('a way that was left goes along with its shapes, and is forgotten when one of them moves on its own', () => {
  const covered = edit(START, ['c'], 0, -3.6);
  const back = edit(edit(covered, ['a', 'b', 'c'], 1, 0), ['c'], 0, 3.6);
  expect(lineOf(back).route).toEqual(way.map(({ x, y }) => ({ x: x + 1, y })));
  // Here a line led by a moved shape gets a way of its own, so noteRoutesLeft clears what it had
  // kept.
  expect(lineOf(edit(covered, ['a'], 0, -0.3))).not.toHaveProperty('former');
});

test('a connector comes back to a longer way where it crossed fewer others than on the one round a shape', () => {
  const shapes = { a: box(1, 1, 1, 1.4), b: box(5, 3), c: box(3.5, 7), d: box(2.5, 2), e: box(2.5, 5) };
  const start = drawing({ ...shapes, de: line('d', 'e'), l: line('a', 'b') });
  const covered = edit(start, ['c'], 0, -6);
  expect(lineOf(edit(covered, ['c'], 0, 6)).route).toEqual(lineOf(start).route);
});
