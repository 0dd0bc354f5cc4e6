/*
 * Checks the move that diagram types are handed, on one drawing: which shapes go along, what the
 * edit sees halfway, and which ids it reports as changed.
 */
import { expect, test } from 'vitest';
import { newLayer } from '../model/create.ts';
import { box, drawing } from '../testing/drawing.ts';
import { update } from '../update.ts';
import { pageEdit } from './page-edit.ts';

test('a diagram type moves shapes with what they hold, but none that is protected or on a locked layer', () => {
  const layer = { ...newLayer('Locked'), lock: true };
  const doc = drawing(
    {
      frame: box(3, 3, 4, 4, { cont: { kind: 'container', members: ['inner', 'locked'] } }),
      inner: box(3, 3, 1, 1, { memberOf: 'frame', prot: { x: true } }),
      locked: box(3, 4, 1, 1, { memberOf: 'frame', layers: [layer.id] }),
      level: box(8, 1, 1, 1, { prot: { y: true } }),
    },
    { layers: [layer] },
  );
  const base = doc.pages[0]!;
  const changed = new Set<string>();
  const { pages } = update(doc, draft => {
    const edit = pageEdit(draft, draft.pages[0]!, { before: base, base, changed, isGoingOn: false });
    edit.move(['frame', 'level'], 1, 2);
    // The draft is still open here, so the view has to show the move already: frame at 3 + 1,
    // locked still at 3.
    const { frame, locked } = edit.now().shapes;
    expect([frame!.x, locked!.x]).toEqual([4, 3]);
  });
  // The protected x of inner gives way because its container carries it along; level is moved on
  // its own and keeps its y of 1.
  const places = Object.values(pages[0]!.shapes).map(({ id, x, y }) => [id, x, y]);
  expect(places).toEqual([
    ['frame', 4, 5],
    ['inner', 4, 5],
    ['locked', 3, 4],
    ['level', 9, 1],
  ]);
  expect([...changed].sort()).toEqual(['frame', 'inner', 'level']);
});
