/*
 * Works on the shared store as a user would, by dropping, resizing, moving and laying out shapes.
 * The tests check which container holds which shapes, how the root list orders them from back to
 * front, and whether a package's name stands in its tab. Since the store is shared, each test
 * first puts an empty drawing into it. Importing packages.ts registers its fit rule and its hook.
 */
import { expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { drawing, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import './holders.ts';
import './packages.ts';

/**
 * A drop leaves the new shape selected, and that is how its id is found here.
 */
const drop = (id: string, x: number, y: number): string => {
  dropMaster(builtinMaster(id)!, { x, y });
  return store.sel[0]!;
};
/**
 * Looks the shape up on each call, since a command may replace the page's shapes and leave an
 * older reference out of date.
 */
const shape = (id: string) => store.docPage.shapes[id]!;
/** Whether the name of a package stands in its tab. */
const isInTab = (id: string) => shapeGeometry(store.doc, shape(id)).text.t === 0;

test('a package holds its classes below its tab, where its name stands then, also when the page is laid out', () => {
  store.setDoc(drawing({}));
  const pack = drop('uml.package', 3, 3);
  const classes = [drop('uml.class', 3.2, 3.2), drop('uml.class', 3.2, 3.8)];
  const other = drop('uml.class', 8, 3);
  expect(classes.map(id => shape(id).memberOf)).toEqual([pack, pack]);
  const bodyHolds = () => {
    const { x, y, w, h } = shapeBounds(store.docPage, shape(pack));
    // The tab takes an eighth of the height but no more than 0.3 inches: a height of 2 gives 0.25,
    // and 4 gives 0.3 instead of 0.5.
    const tab = Math.min(h / 8, 0.3);
    const body = { x, y: y + tab, w, h: h - tab };
    return classes.map(id => rectInside(shapeBounds(store.docPage, shape(id)), body));
  };
  expect(bodyHolds()).toEqual([true, true]);
  expect(isInTab(pack)).toBe(true);

  // The second connector leads to the package itself, so a layout from top to bottom has to put
  // the other class above it.
  store.exec('Connect', (_, page) => {
    page.shapes.a = line(classes[0]!, classes[1]!)('a', page);
    page.shapes.b = line(other, pack)('b', page);
    page.root.push('a', 'b');
  });
  store.exec('Layout', (doc, page) => layoutShapes(doc, page, 'flow-tb'));
  expect(bodyHolds()).toEqual([true, true]);
  expect(shapeBounds(store.docPage, shape(other)).y).toBeLessThan(shapeBounds(store.docPage, shape(pack)).y - 1);

  // The classes leave in separate commands, so the package first holds one and then none. It stays
  // a container with an empty member list, but its name leaves the tab.
  for (const id of classes) store.exec('Move', (_, page) => moveShapes(page, [id], 9, 0));
  expect([shape(pack).cont!.members, isInTab(pack)]).toEqual([[], false]);
});

test('what is dropped on parts lies behind them and holds those that lie in it', () => {
  store.setDoc(drawing({}));
  const cases = [drop('uml.useCase', 5, 3), drop('uml.useCase', 5, 5), drop('uml.actor', 1, 4)];
  const system = drop('uml.system', 5, 4);
  expect(cases.map(id => shape(id).memberOf)).toEqual([system, system, undefined]);
  // Index 0 of the root list is the back of the page. The newest undo label is still that of the
  // drop, so sending the boundary back and giving it members adds no step on top.
  expect([store.docPage.root[0], store.sel, store.undoLabels()[0]]).toEqual([system, [system], 'Drop System Boundary']);
});

test('a package that is dropped beside a class lies behind it, and the one that it is in behind both', () => {
  store.setDoc(drawing({}));
  const first = drop('uml.class', 3, 3);
  const outer = drop('uml.package', 8, 3);
  store.exec('Size', (_, page) => void Object.assign(page.shapes[outer]!, { w: 5, h: 5 }));
  const inner = drop('uml.package', 8, 3);
  // The inner package goes between the two: in front of the package that holds it and behind the
  // class beside it.
  expect([shape(inner).memberOf, store.docPage.root]).toEqual([outer, [outer, inner, first]]);
  expect([store.sel, store.undoLabels()[0]]).toEqual([[inner], 'Drop Package']);
  // One undo takes back the drop together with its place in the order.
  store.undo();
  expect(store.docPage.root).toEqual([outer, first]);
});

test('a package that is pulled round classes holds them, but none that it only grows over', () => {
  store.setDoc(drawing({}));
  const classes = [drop('uml.class', 3, 3), drop('uml.class', 6, 3), drop('uml.class', 3, 6)];
  const pack = drop('uml.package', 9, 3);
  const homes = () => classes.map(id => shape(id).memberOf);
  // Places are centres, so the package now reaches from x 1 to 10 and from y 1.5 to 4.5. That
  // takes in both classes at y 3 and leaves out the one at y 6.
  store.exec('Size', (_, page) => void Object.assign(page.shapes[pack]!, { x: 5.5, w: 9, h: 3 }));
  expect(homes()).toEqual([pack, pack, undefined]);
  expect(isInTab(pack)).toBe(true);
  store.exec('Move', (_, page) => moveShapes(page, [pack], 1, 0));
  expect(classes.map(id => shape(id).x)).toEqual([4, 7, 3]);
  // The first class goes down to y 4.2, close to the lower edge. Room that the package gains for a
  // member, unlike a pull on its edges, must not take in the class at y 6.
  store.exec('Move', (_, page) => moveShapes(page, [classes[0]!], 0, 1.2));
  expect(homes()).toEqual([pack, pack, undefined]);
});

test('a package that is dropped on something larger lies in front of it, also when that holds nothing', () => {
  store.setDoc(drawing({}));
  const first = drop('uml.class', 1, 1);
  const old = drop('uml.package', 6, 4);
  store.exec('Size', (_, page) => {
    Object.assign(page.shapes[old]!, { w: 5, h: 5 });
    // Without this it is no container, so the order can't come from membership and has to come
    // from how the two lie.
    delete page.shapes[old]!.cont;
  });
  const fresh = drop('uml.package', 6, 4);
  expect(store.docPage.root).toEqual([old, fresh, first]);
});

test('a package that is dropped on packages or pulled round them holds them with what they hold', () => {
  store.setDoc(drawing({}));
  const inner = drop('uml.package', 3, 3);
  const held = drop('uml.class', 3, 3.2);
  const outer = drop('uml.package', 9, 3);
  store.exec('Size', (_, page) => void Object.assign(page.shapes[outer]!, { x: 5.5, w: 10, h: 6 }));
  // The class lies in both packages but stays with the inner one, which alone becomes a member of
  // the outer.
  expect([inner, held].map(id => shape(id).memberOf)).toEqual([outer, inner]);
  expect(store.docPage.root).toEqual([outer, inner, held]);
});

test('a package that becomes another container has its name there, and in its tab when it is a package again', () => {
  store.setDoc(drawing({}));
  const pack = drop('uml.package', 3, 3);
  drop('uml.class', 3, 3.2);
  const become = (master: string) =>
    store.exec('Change', (_, page) => void Object.assign(page.shapes[pack]!, { master }));
  become('uml.system');
  expect(shape(pack).textBlock).toBeUndefined();
  become('uml.package');
  expect(isInTab(pack)).toBe(true);
});

test('the tab of a large package is as high as its name needs, but in older drawings as it was', () => {
  store.setDoc(drawing({}));
  const pack = drop('uml.package', 6, 5);
  store.exec('Size', (_, page) => void Object.assign(page.shapes[pack]!, { w: 10, h: 8 }));
  drop('uml.class', 6, 5);
  const tab = () => shapeGeometry(store.doc, shape(pack)).text;
  // The width of 10 gives 0.4 * 10 = 4. An eighth of the height of 8 would be 1, so the limit of
  // 0.3 applies.
  expect(tab()).toEqual({ l: 0, t: 0, r: 4, b: 0.3 });
  // A package without this data counts as one from an older drawing, whose tab is a full eighth of
  // the height: 8 / 8 = 1.
  store.exec('Age', (_, page) => {
    delete page.shapes[pack]!.sol;
  });
  expect(tab().b).toBe(1);
});
