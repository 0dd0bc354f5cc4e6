/*
 * Moves shapes together and expects their connector to keep its bends. Each test writes a route of
 * its own into a drawing, loads it into a store, runs one edit there and compares the connector's
 * route with the earlier one, shifted by the move.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { update } from '../update.ts';

test.each([
  ['was shaped by hand', 'b', { dynamic: false, manual: [{ x: 3, y: 2.5 }] }],
  ['hangs free at one end', [6, 5] as const, {}],
])('a connector that %s runs as it did when all that is on a page moves', (_, end, conn) => {
  const drawn = drawing({ a: box(1, 1), b: box(5, 1), c: line('a', end, { conn: { route: 'rightAngle', ...conn } }) });
  // As another program has laid it.
  const doc = update(drawn, ({ pages: [page] }) => {
    const { begin, end } = page!.shapes.c!;
    page!.shapes.c!.route = [{ ...begin! }, { x: 1.5, y: 3 }, { x: 3.3, y: 3 }, { x: 3.3, y: 2 }, { ...end! }];
  });
  const store = new EditorStore();
  store.setDoc(doc);
  // Read after loading, so that the comparison starts from the route that the store holds.
  const { route } = store.docPage.shapes.c!;
  // Boxes a and b count as moved together because both go by (1, 2); carriedRoutes needs at least
  // two such shapes. A free end has to move by the same amount.
  store.exec('Move', (_, page) => moveShapes(page, ['a', 'b', 'c'], 1, 2));
  expect(store.docPage.shapes.c!.route).toEqual(route!.map(({ x, y }) => ({ x: x + 1, y: y + 2 })));
});

test('connectors run as they did when their shapes make room for the names of phases, and learn theirs', () => {
  const drawn = drawing({ a: box(2, 2), b: box(6, 2.5), c: line('a', 'b') });
  const store = new EditorStore();
  store.setDoc(
    update(drawn, ({ pages: [page] }) => {
      const { begin, end } = page!.shapes.c!;
      page!.shapes.c!.route = [{ ...begin! }, { x: 3, y: 2 }, { x: 3, y: 2.5 }, { ...end! }];
    }),
  );
  const { route } = store.docPage.shapes.c!;
  store.exec('Insert Separator', (_, page) => {
    moveShapes(page, ['a', 'b'], 0.4, 0);
    // A change of data still counts as a mere move as long as the shape's geometry stays equal.
    page.shapes.a!.data = [{ key: 'Phase', label: 'Phase', type: 'string', value: 'First' }];
    // The new shape has no earlier state, so the page no longer moves as a whole, and the route is
    // kept only if nothing else stands in its way.
    page.shapes.d = box(5, 2, 8, 4, { sol: { cff: 'phase', dir: 'v' } })('d', page);
    page.root.push('d');
  });
  // The bends at x = 3 are expected at 3.4, with y unchanged.
  expect(store.docPage.shapes.c!.route).toEqual(route!.map(({ x, y }) => ({ x: x + 0.4, y })));
});
