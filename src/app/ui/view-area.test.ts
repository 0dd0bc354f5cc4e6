import { expect, test } from 'vitest';
import { rectsIntersect } from '../core/geometry/rect.ts';
import { keptBounds } from '../core/model/bounds.ts';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import { setViewport } from '../core/view/viewport.ts';
import { clearOfOthers, freePlace, viewCenter } from './view-area.ts';

test('new boxes fill the free places around the middle of the view, and then lie on others but never exactly', () => {
  setViewport(1056, 816);
  const floor = box(5.5, 4.25, 11, 8.5);
  const room = box(5.5, 4.25, 7, 5, { cont: { kind: 'container', members: [], autoResize: 'none' } });
  store.setDoc(drawing({ floor, room, far: box(1, 1) }, { w: 11, h: 8.5 }));
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  const places = Array.from({ length: 60 }, (_, i) => {
    const at = freePlace({ w: 1.5, h: 1 });
    store.exec('Drop', (_, page) => {
      page.shapes[`n${i}`] = box(at.x, at.y, 1.5, 1)(`n${i}`, page);
      page.root.push(`n${i}`);
    });
    return at;
  });
  expect(places[0]).toEqual(viewCenter());
  const boxes = places.map(({ x, y }) => ({ x: x - 0.75, y: y - 0.5, w: 1.5, h: 1 }));
  const isFree = (at: number) => boxes.slice(0, at).every(other => !rectsIntersect(other, boxes[at]!));
  expect(boxes.slice(0, 12).every((_, at) => isFree(at))).toBe(true);
  expect(new Set(places.map(({ x, y }) => `${x} ${y}`)).size).toBe(places.length);
});

test('what an edit puts in the middle of the view steps aside from what is there', () => {
  setViewport(1056, 816);
  store.setDoc(drawing({ there: box(5.5, 4.25, 3, 1) }, { w: 11, h: 8.5 }));
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  const { x, y } = viewCenter();
  store.exec('Insert', (_, page) => {
    page.shapes.a = box(x - 1, y, 2, 1)('a', page);
    page.shapes.b = box(x + 1, y, 2, 1)('b', page);
    page.root.push('a', 'b');
    return clearOfOthers(page, ['a', 'b']);
  });
  const { there, a, b } = store.docPage.shapes;
  expect([b!.x - a!.x, b!.y - a!.y]).toEqual([2, 0]);
  for (const added of [a!, b!]) {
    expect(rectsIntersect(keptBounds(store.docPage, added), keptBounds(store.docPage, there!))).toBe(false);
  }
});
