/*
 * Drags shapes away and back in the shared store and checks that connectors regain their former
 * routes, unless they were changed in between. Each test sets its own document first, since what
 * is restored comes from the edits made after that.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { store } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';

const steps = { a: box(4, 1.2), b: box(4, 2.5), c: box(4, 3.8), d: box(4, 5.1), e: box(4, 6.4) };
const links = ['ab', 'bc', 'cd', 'de', 'ac', 'ad', 'be', 'eb'];
const lines = Object.fromEntries(links.map(([from, to]) => [`${from}${to}`, line(from!, to!)]));
const routes = () => links.map(id => store.docPage.shapes[id]!.route);

function drag(id: string, dx: number, dy: number) {
  // Each preview gets the whole distance so far, 0.2, 0.4 and so on up to 2 for dx = 2, and the
  // commit makes one edit of them.
  for (let step = 1; step <= 10; step++)
    store.preview((_, page) => moveShapes(page, [id], (dx * step) / 10, (dy * step) / 10));
  store.commitPreview('Move');
}

test.each(['a', 'b', 'c', 'd', 'e'])('when %s is dragged away and back, all connectors run as before', id => {
  store.setDoc(drawing({ ...steps, ...lines }));
  const before = routes();
  drag(id, 2, 2.1);
  expect(routes()).not.toEqual(before);
  // The first drag back stops 0.1 short, so the old state lies three edits back, not two.
  drag(id, -1.9, -2.1);
  drag(id, -0.1, 0);
  expect(routes()).toEqual(before);
});

test('connectors that were joined elsewhere in the meantime stay so when a shape is put back', () => {
  store.setDoc(drawing({ ...steps, ...lines }));
  drag('c', 2, 0);
  store.exec('Join', (_, { shapes }) => {
    shapes.ad!.conn!.end = { shape: 'e' };
  });
  drag('c', -2, 0);
  const { conn, route } = store.docPage.shapes.ad!;
  expect(conn!.end).toEqual({ shape: 'e' });
  // An end beyond y = 6 tells e at 6.4 from d at 5.1.
  expect(route!.at(-1)!.y).toBeGreaterThan(6);
});

test('the free end of an arrow that was taken elsewhere in the meantime stays there when a shape is put back', () => {
  store.setDoc(drawing({ ...steps, arrow: line([6, 1], [7, 1]) }));
  drag('c', 2, 0);
  // Nothing is glued here, so only the distance between the old and the new end, 2, tells that the
  // arrow was changed.
  store.exec('Pull', (_, { shapes }) => {
    const end = { x: 7, y: 3 };
    Object.assign(shapes.arrow!, { end, route: [shapes.arrow!.begin!, end] });
  });
  drag('c', -2, 0);
  expect(store.docPage.shapes.arrow!.end).toEqual({ x: 7, y: 3 });
});
