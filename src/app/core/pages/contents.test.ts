/*
 * Copies a container by its id alone, then checks on the edited page that its contents came along
 * and refer to one another, not to the originals.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { withoutContents } from './contents.ts';
import { copyShapes } from './copy.ts';

test('a copied container holds copies of its shapes, joined as these are', () => {
  const cont = { kind: 'container' as const, members: ['a', 'b'], autoResize: 'none' as const };
  const doc = drawing({
    home: box(4, 4, 6, 4, { cont }),
    a: box(2, 4, 1, 1, { memberOf: 'home' }),
    b: box(5, 4, 1, 1, { memberOf: 'home' }),
    ab: line('a', 'b'),
    far: box(9, 4),
    out: line('b', 'far'),
  });
  let copies: string[] = [];
  const page = edit(doc, (doc, page) => {
    copies = copyShapes(doc, page, page, ['home'], 0, 5);
    return withoutContents(page, copies);
  });
  // The given shape comes first, what it holds follows in the page's order.
  const [home, a, b, ab, ...more] = copies.map(id => page.shapes[id]!);
  // The line from b to far stays behind, as only one of its ends is in the container.
  expect(more).toEqual([]);
  expect(home!.cont!.members).toEqual([a!.id, b!.id]);
  // Moved down by 5, from 4 to 9.
  expect([a!.memberOf, b!.memberOf, a!.y]).toEqual([home!.id, home!.id, 9]);
  expect([ab!.conn!.begin!.shape, ab!.conn!.end!.shape]).toEqual([a!.id, b!.id]);
  expect(withoutContents(page, copies)).toEqual([home!.id]);
});
