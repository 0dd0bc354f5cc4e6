import { expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { drawing, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import './packages.ts';

const drop = (id: string, x: number, y: number): string => {
  dropMaster(builtinMaster(id)!, { x, y });
  return store.sel[0]!;
};
const shape = (id: string) => store.docPage.shapes[id]!;

test('a package holds its classes below its tab, where its name stands then, also when the page is laid out', () => {
  store.setDoc(drawing({}));
  const pack = drop('uml.package', 3, 3);
  const classes = [drop('uml.class', 3.2, 3.2), drop('uml.class', 3.2, 3.8)];
  const other = drop('uml.class', 8, 3);
  expect(classes.map(id => shape(id).memberOf)).toEqual([pack, pack]);
  const bodyHolds = () => {
    const { x, y, w, h } = shapeBounds(store.docPage, shape(pack));
    const body = { x, y: y + h / 8, w, h: (h * 7) / 8 };
    return classes.map(id => rectInside(shapeBounds(store.docPage, shape(id)), body));
  };
  expect(bodyHolds()).toEqual([true, true]);
  expect(shape(pack).textBlock).toMatchObject({ y: 0, h: 1 / 8 });

  store.exec('Connect', (_, page) => {
    page.shapes.a = line(classes[0]!, classes[1]!)('a', page);
    page.shapes.b = line(other, pack)('b', page);
    page.root.push('a', 'b');
  });
  store.exec('Layout', (doc, page) => layoutShapes(doc, page, 'flow-tb'));
  expect(bodyHolds()).toEqual([true, true]);
  expect(shapeBounds(store.docPage, shape(other)).y).toBeLessThan(shapeBounds(store.docPage, shape(pack)).y - 1);

  for (const id of classes) store.exec('Move', (_, page) => moveShapes(page, [id], 9, 0));
  expect([shape(pack).cont!.members, shape(pack).textBlock]).toEqual([[], undefined]);
});
