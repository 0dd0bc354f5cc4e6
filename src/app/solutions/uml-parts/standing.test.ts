/*
 * Checks that parts follow the component they stand on when it is moved, resized, deleted or laid
 * out, while unrelated shapes are left alone. Each test edits a fresh drawing from the same
 * helper.
 */
import { expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Recipe } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../library/stencils/index.ts';
import './standing.ts';

/** Two components: the first with a port and an interface on its edges and an artifact on it, which the second uses. */
const parts = () => {
  const part = (x: number, y: number, w: number, h: number, master: string) =>
    box(x, y, w, h, { master: `uml.cmp.${master}` });
  // The shop covers x 2 to 4 and web 7 to 9. The ball runs from 4 to 4.7 and touches the shop with
  // its left end; the socket runs from 6.3 to 7 and touches web with its right end.
  return drawing({
    shop: part(3, 3, 2, 1, 'component'),
    port: part(2, 3, 0.18, 0.18, 'port'),
    ball: part(4.35, 3, 0.7, 0.24, 'provided'),
    jar: part(3, 3.2, 1, 0.4, 'artifact'),
    web: part(8, 3, 2, 1, 'component'),
    socket: part(6.65, 3, 0.7, 0.34, 'required'),
    beside: part(3, 5, 1, 0.4, 'artifact'),
    uses: line('web', 'ball'),
  });
};

// The numbers are the shifts expected for each part. The wider shop reaches from x 2 to 5: its
// left edge stays with the port, its right edge takes the ball along by 1, and the artifact within
// keeps its place. In the last case the edit moves the ball itself, which must not shift it twice.
test.each<[string, Recipe, Record<string, [x: number, y: number]>]>([
  ['is moved', (_, page) => moveShapes(page, ['shop'], 1, 2), { port: [1, 2], ball: [1, 2], jar: [1, 2] }],
  [
    'gets another place',
    (_, page) => Object.assign(page.shapes.shop!, { x: 4 }),
    { port: [1, 0], ball: [1, 0], jar: [1, 0] },
  ],
  [
    'gets wider',
    (_, page) => Object.assign(page.shapes.shop!, { x: 3.5, w: 3 }),
    { port: [0, 0], ball: [1, 0], jar: [0, 0] },
  ],
  ['is moved with one of them', (_, page) => moveShapes(page, ['shop', 'ball'], 1, 0), { ball: [1, 0], jar: [1, 0] }],
])('what stands on a component that %s goes along', (_, recipe, ways) => {
  const doc = parts();
  const before = doc.pages[0]!.shapes;
  const { shapes } = edit(doc, recipe);
  for (const [id, [x, y]] of Object.entries(ways)) {
    expect([shapes[id]!.x - before[id]!.x, shapes[id]!.y - before[id]!.y], id).toEqual([
      expect.closeTo(x),
      expect.closeTo(y),
    ]);
  }
  // Compares identity, so these shapes must not even be rewritten with equal values.
  for (const id of ['web', 'socket', 'beside']) expect(shapes[id]).toBe(before[id]);
});

test('the interfaces and ports of a component are deleted with it', () => {
  const { shapes } = edit(parts(), (_, page) => deleteShapes(page, ['shop']));
  // The artifact outlives its component, while the connector goes with the ball that it was joined
  // to.
  expect(Object.keys(shapes)).toEqual(['jar', 'web', 'socket', 'beside']);
});

test('a layout moves a component with what stands on it', () => {
  const doc = parts();
  const before = doc.pages[0]!.shapes;
  const { shapes } = edit(doc, (drawing, page) => void layoutShapes(drawing, page, 'flow-tb'));
  const from = (of: typeof shapes, id: string, home: string) => [of[id]!.x - of[home]!.x, of[id]!.y - of[home]!.y];
  for (const [id, home] of [
    ['port', 'shop'],
    ['ball', 'shop'],
    ['jar', 'shop'],
    ['socket', 'web'],
  ] as const) {
    expect(from(shapes, id, home), id).toEqual(from(before, id, home).map(way => expect.closeTo(way)));
  }
  // Both components start at y 3, so this proves that the layout did move something.
  expect(shapes.shop!.y).not.toBe(shapes.web!.y);
});
