/*
 * Lets three routed lines leave one shape down the same vertical and checks which parts
 * `sharedTrunks` reports as drawn by a line in front. The later calls pass changed copies of the
 * page with the same id, so they meet the result cached by the first call and must follow it.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../core/testing/drawing.ts';
import type { Point, Shape } from '../core/types/index.ts';
import { update } from '../core/update.ts';
import { sharedTrunks } from './trunks.ts';

const way = (to: string, ...points: [number, number][]) => {
  const route: Point[] = points.map(([x, y]) => ({ x, y }));
  return (more: Partial<Shape> = {}) =>
    line('top', to, { ...more, conn: { manual: route.slice(1, -1) } as never, route, style: more.style });
};

test('lines from one shape draw the way that they share once: the one in front does, if it looks alike', () => {
  const doc = drawing({ top: box(5, 1), a: box(3, 5), b: box(5, 5), c: box(7, 5) });
  const page = update(doc, draft => {
    const now = draft.pages[0]!;
    const add = (id: string, make: ReturnType<typeof way>, more?: Partial<Shape>) => {
      now.shapes[id] = make(more)(id, now);
      now.root.push(id);
    };
    // The order of adding matters: the last id in `root` is the line in front.
    add('back', way('a', [5, 2], [5, 3], [3, 3], [3, 4]));
    add('red', way('b', [5, 2], [5, 4]), { style: { line: { color: '#ff0000' } } });
    add('front', way('c', [5, 2], [5, 3], [7, 3], [7, 4]));
  }).pages[0]!;
  const trunks = sharedTrunks(page);
  expect([...trunks.keys()]).toEqual(['back']);
  const [part, ...others] = trunks.get('back')!;
  // Both run from (5, 2) to (5, 3), hence y 2 and height 1; then they part and touch only in a
  // point.
  expect([part!.by, part!.box.y, part!.box.h, others]).toEqual(['front', 2, 1, []]);

  // What has nothing to do with the lines leaves the same list.
  const moved = { ...page, shapes: { ...page.shapes, a: { ...page.shapes.a!, name: 'other' } } };
  expect(sharedTrunks(moved).get('back')).toBe(trunks.get('back'));
  // `red` still overlaps `back`, but its line style differs, so neither covers the other.
  const alone = { ...page, root: page.root.filter(id => id !== 'front') };
  expect(sharedTrunks(alone).size).toBe(0);
});
