/*
 * Follows one block on a 10 by 10 page through a drop, a move of its vanishing point, a new depth
 * and the loss of the point. `look` reads the point as fractions of the block's box.
 */
import { expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './index.ts';

test('blocks lead to the vanishing point that comes with the first', () => {
  store.setDoc(drawing({}, { w: 10, h: 10 }));
  dropMaster(builtinMaster('bp.block')!, { x: 5, y: 6 });
  const { id } = store.primary!;
  const look = () => {
    const { vp, depth } = store.docPage.shapes[id]!.sol!;
    return [vp!.x, vp!.y, depth].map(value => Number(value!.toFixed(3)));
  };
  // The block is 1.5 by 1 inch; the point lies at (5, 1.2).
  expect(look()).toEqual([0.5, -4.3, 0.2]);
  // The hook adds the point by an `exec` of its own, yet the drop stays one undo step.
  expect(store.undoLabels()).toEqual(['Drop Block']);
  const point = store.docPage.root.at(-1)!;
  store.exec('Move', (_, page) => moveShapes(page, [point], 1.5, 0));
  // Moving the point by 1.5 is one block width, so x grows by 1.
  expect(look()).toEqual([1.5, -4.3, 0.2]);
  store.select([id]);
  run('bpDepth', 40);
  expect([look()[2], store.docPage.shapes[id]!.data![0]!.value]).toEqual([0.4, '40']);
  store.exec('Delete', (_, page) => deleteShapes(page, [point]));
  // Without a point, y falls back to -2.5; the block's top is at 5.5 and its height 1, which gives
  // -8.
  expect(look()).toEqual([0.5, -8, 0.4]);
});
