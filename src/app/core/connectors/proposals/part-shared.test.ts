/*
 * Checks that routed lines don't lie on top of each other in tight grids, after a drag, and beside
 * a line with a given route. sharedLength adds up how far two routes overlap, so zero is the goal
 * in each test. The drag uses the store that the module shares, which setDoc fills first.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../../pages/move.ts';
import { store } from '../../store/store.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Point, Shape } from '../../types/index.ts';
import { legsOf, sharedBy } from '../reading/legs.ts';
import { makeRoute } from '../route/route.ts';

/** Inches that two lines run on each other. */
const sharedLength = (a: Shape, b: Shape): number => {
  const others = legsOf(b, b.route!);
  // Legs count when both are level or both upright and less than 0.04 apart. Legs that don't reach
  // each other give a negative overlap, which must not be set off against a real one.
  const shared = legsOf(a, a.route!).flatMap(leg =>
    others.map(other =>
      other.isLevel === leg.isLevel && Math.abs(other.at - leg.at) < 0.04 ? Math.max(0, sharedBy(leg, other)) : 0,
    ),
  );
  return shared.reduce((sum, length) => sum + length, 0);
};

test('where a gap is full, lines go closer together or another way, and never on each other', () => {
  const names = [...'abcdefghi'];
  // Names fill rows of three. With boxes of 1 by 0.6, steps of 1.3 and 0.85 leave gaps of 0.3
  // across and 0.25 down.
  const rows = (across: number, down: number) =>
    Object.fromEntries(names.map((name, i) => [name, box(1 + (i % 3) * across, 1 + Math.floor(i / 3) * down, 1, 0.6)]));
  const { ce, bi } = drawing({ ...rows(1.3, 0.85), ce: line('c', 'e'), bi: line('b', 'i') }).pages[0]!.shapes;
  expect(sharedLength(ce!, bi!)).toBe(0);
  const shapes = drawing({ ...rows(1.25, 0.9), if: line('i', 'f'), ah: line('a', 'h'), db: line('d', 'b') }).pages[0]!
    .shapes;
  expect(sharedLength(shapes.ah!, shapes.db!) + sharedLength(shapes.ah!, shapes.if!)).toBe(0);
});

test('where a drag ends no line comes back to a place that another one has taken', () => {
  const names = [...'abcdefghi'];
  const boxes = names.map((name, i) => [name, box(1 + (i % 3) * 1.3, 1 + Math.floor(i / 3) * 0.9, 1, 0.6)]);
  const lines = ['bi', 'bh', 'ie', 'ch', 'hd'].map(([from, to]) => [`${from}${to}`, line(from!, to!)]);
  store.setDoc(drawing(Object.fromEntries([...boxes, ...lines])));
  const onEachOther = () => {
    const { bi, bh, ie, ch, hd } = store.docPage.shapes;
    // Left out are the pairs that share an end in a natural way: bi and bh begin at b, bh and ch
    // end at h, and bi and ie meet at i.
    const pairs = [
      [bi, ch],
      [bi, hd],
      [bh, ie],
      [bh, hd],
      [ie, ch],
      [ie, hd],
      [ch, hd],
    ] as [Shape, Shape][];
    return pairs.reduce((sum, [a, b]) => sum + sharedLength(a, b), 0);
  };
  // No line is glued to f, so the box is purely an obstacle that moves into the ways of others, a
  // quarter inch further with each preview.
  for (let step = 1; step <= 4; step++) store.preview((_, page) => moveShapes(page, ['f'], -step / 4, 0));
  store.commitPreview('Move');
  expect(onEachOther()).toBe(0);
});

test('a new line keeps off one whose way a layout has given in the same edit', () => {
  const doc = drawing({ a: box(4, 1), b: box(8, 1), c: box(8, 5), meant: line('a', 'c') });
  const { shapes } = edit(doc, (_, page) => {
    const [from, to] = [page.shapes.a!, page.shapes.c!].map(({ x, y }) => ({ x, y })) as [Point, Point];
    const [begin, end] = [
      { x: from.x, y: from.y + 0.375 },
      { x: to.x, y: to.y - 0.375 },
    ];
    // The way runs from (4, 1.375) down to level 4, across to x 8 and down to (8, 4.625).
    const bends = [begin, end].map(({ x }) => ({ x, y: 4 }));
    const conn = { ...page.shapes.meant!.conn!, begin: { shape: 'a', point: 2 }, end: { shape: 'c', point: 0 } };
    // The route and the manual bends are set together, so that the connection names the same
    // corners as the route.
    Object.assign(page.shapes.meant!, makeRoute([begin, ...bends, end]), { conn: { ...conn, manual: bends } });
    page.shapes.late = line('b', 'c', { master: 'dotted' })('late', page);
    page.root.push('late');
  });
  expect(shapes.meant!.route![1]!.y).toBe(4);
  // The straight way from b down to c at x 8 would cover the last leg of meant, from 4 to 4.625.
  // As meant keeps its level, late has to give way.
  expect(sharedLength(shapes.meant!, shapes.late!)).toBe(0);
});
