/*
 * Checks that lines which share parts of their ways don't seem to join shapes that no connector
 * joins. The tests route whole drawings and look at the bends: cornersOn finds where one line
 * turns on another, and the distance from there to a shape, or between two bends, tells whether
 * the picture could be misread. Trees with a common trunk must survive, so sharing as such is no
 * failure.
 */
import { expect, test } from 'vitest';
import { pointDistance } from '../../geometry/rect.ts';
import { moveShapes } from '../../pages/move.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page, Point } from '../../types/index.ts';

const wayOf = (page: Page, id: string): readonly Point[] => page.shapes[id]!.route!;

/** The corners of one line that lie on another. */
function cornersOn(page: Page, id: string, other: string): Point[] {
  const way = wayOf(page, other);
  // The slack of 0.03 lets a corner count that lies just beside a leg or just past its end.
  const isBetween = (at: number, from: number, to: number) =>
    at > Math.min(from, to) - 0.03 && at < Math.max(from, to) + 0.03;
  // The box between two neighbouring points is the leg itself as long as legs are level or
  // upright. Since slice drops the first point, way[i] is where the leg to q begins.
  const isOn = ({ x, y }: Point) =>
    way.slice(1).some((q, i) => isBetween(x, way[i]!.x, q.x) && isBetween(y, way[i]!.y, q.y));
  // The ends are left out, as lines may well begin or end at the same pin.
  return wayOf(page, id).slice(1, -1).filter(isOn);
}

test('a branch leaves a line well before the shape that this leads to', () => {
  const page = drawing({
    hub: box(5.5, 3.8, 1, 0.5),
    server: box(9, 3.8, 0.75, 0.75),
    a: box(1.5, 6.2),
    b: box(5.5, 6.2),
    c: box(9.5, 6.2),
    straight: line('hub', 'server'),
    toA: line('hub', 'a'),
    toB: line('hub', 'b'),
    branch: line('hub', 'c'),
  }).pages[0]!;
  const end = wayOf(page, 'straight').at(-1)!;
  // Without a corner on the straight line the loop checks nothing, which is fine: then there is no
  // branch to misread.
  for (const corner of cornersOn(page, 'branch', 'straight')) expect(pointDistance(corner, end)).toBeGreaterThan(0.2);
});

test('three lines never form an H, which would also join the other two shapes', () => {
  const doc = drawing({
    a: box(3, 2, 0.75, 0.95),
    b: box(4.25, 2, 0.75, 0.95),
    c: box(3, 3.8, 0.75, 0.95),
    d: box(4.25, 3.8, 0.75, 0.95),
    left: line('a', 'c'),
    bar: line('a', 'd'),
    right: line('b', 'd'),
  });
  // The bar may share the start of left at a, or the end of right at d. Both at once would link
  // the two uprights, so that b and c seem connected as well.
  const isJoined = (page: Page) =>
    cornersOn(page, 'bar', 'left').length > 0 && cornersOn(page, 'bar', 'right').length > 0;
  expect(isJoined(doc.pages[0]!)).toBe(false);
  expect(isJoined(edit(doc, (_, page) => moveShapes(page, ['b', 'd'], 1, 0.5)))).toBe(false);
});

test('one source with many targets stays a tree', () => {
  const targets = [1, 3, 5, 7].map(x => [`t${x}`, box(x, 4)] as const);
  const lines = targets.map(([id]) => [`to${id}`, line('top', id)] as const);
  const page = drawing({ top: box(4, 1), ...Object.fromEntries([...targets, ...lines]) }).pages[0]!;
  // Rounding keeps tiny differences of floating point numbers from counting as different levels.
  const levels = lines.map(([id]) => wayOf(page, id)[1]!.y.toFixed(3));
  expect(new Set(levels).size).toBe(1);
});

test('lines from two columns of servers to one switch never lie on one line between two servers', () => {
  const rows = Array.from({ length: 10 }, (_, i) => i);
  const servers = rows.flatMap(i => [
    [`a${i}`, box(2, 3 + i * 0.6, 1.9, 0.35)] as const,
    [`b${i}`, box(5.6, 3 + i * 0.6, 1.9, 0.35)] as const,
  ]);
  const cables = servers.map(([id]) => [`of${id}`, line(id, 'switch')] as const);
  // The wall ends at 0.95 and the first column begins at 1.05, so hardly any room is left on that
  // side, while 1.7 inches lie between the columns.
  const { shapes } = drawing({
    wall: box(0.5, 5, 0.9, 8),
    switch: box(2, 2.2, 1.9, 0.2),
    ...Object.fromEntries([...servers, ...cables]),
  }).pages[0]!;
  const turnOf = (server: string) => shapes[`of${server}`]!.route![1]!;
  // Servers with the same index stand at the same height. If their cables turned at one point, the
  // two level legs would read as a single line from one server to the other.
  for (const i of rows) expect(pointDistance(turnOf(`a${i}`), turnOf(`b${i}`))).toBeGreaterThan(0.09);
});

test.each(['from', 'to'])(
  'of lines without arrowheads drawn %s a hub none branches off right before the shape of another',
  way => {
    // It may name plain before that is declared, because it is first called further down, when
    // plain has its value.
    const cable = (shape: string) => (way === 'from' ? line('hub', shape, plain) : line(shape, 'hub', plain));
    // Turns each route so that it starts at the hub, whichever way it was drawn. The copy that
    // toReversed gives leaves the route of the shape as it is.
    const outwards = (id: string) => (way === 'from' ? wayOf(page, id) : wayOf(page, id).toReversed());
    const plain = { style: { line: { endArrow: 0 } } };
    const page = drawing({
      hub: box(5.8, 3.5, 1, 0.5),
      store: box(4, 3.5, 0.75, 0.75),
      pc: box(4.6, 5.6, 0.75, 0.75),
      below: box(5.8, 5.6, 0.75, 0.75),
      straight: cable('store'),
      down: cable('below'),
      branch: cable('pc'),
    }).pages[0]!;
    const [from, end] = [outwards('straight')[0]!, outwards('straight').at(-1)!];
    // On a straight line this allows branches in the first two thirds from the hub. From 5.3 to
    // 4.375 that is about 0.62 of 0.925 inches.
    for (const corner of cornersOn(page, 'branch', 'straight'))
      expect(pointDistance(corner, end)).toBeGreaterThan(pointDistance(corner, from) / 2);
  },
);

test('a line does not turn right before a shape, as if it ended there', () => {
  const row = [1, 3, 5, 7, 9, 11].map((x, i) => [`r${i}`, box(x, 3, 1.7)] as const);
  const page = drawing({
    from: box(3, 1, 1.7),
    other: box(9, 1, 1.7),
    ...Object.fromEntries(row),
    way: line('from', 'r5'),
  }).pages[0]!;
  const level = wayOf(page, 'way').filter(({ y }) => y === 1);
  // The other box begins at 9 - 0.85 = 8.15, so the way must turn before 7.95. A way without a
  // point at level 1 would make this throw, so it also has to set out level from its box.
  expect(level.at(-1)!.x).toBeLessThan(9 - 1.7 / 2 - 0.2);
});
