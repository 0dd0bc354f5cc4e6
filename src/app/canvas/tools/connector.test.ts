import { beforeEach, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import { dynamicConnector } from './connector-master.ts';
import { dropMaster } from './drop-master.ts';
import { click, open } from './testing/mouse.ts';

beforeEach(() => {
  open(drawing({ a: box(2, 2), b: box(5, 2), c: box(5, 5) }));
  store.setTool('connector');
});

const joined = () =>
  Object.values(store.docPage.shapes).flatMap(({ conn }) => (conn ? [[conn.begin?.shape, conn.end?.shape]] : []));

test('with the Connector tool a click on one shape and a click on the next connect them', () => {
  click([2, 2]);
  expect([store.sel, joined()]).toEqual([['a'], []]);
  click([5, 2]);
  expect(joined()).toEqual([['a', 'b']]);
  expect(store.undoLabels()).toEqual(['Connector']);

  // The next two clicks are for another connector.
  click([5, 5]);
  click([2, 2]);
  expect(joined()).toEqual([
    ['a', 'b'],
    ['c', 'a'],
  ]);
});

test('clicks beside the shapes, twice on one, or after something else was selected connect nothing', () => {
  click([2, 2]);
  click([2, 2]);
  click([8, 8]);
  click([5, 2]);
  store.select(['a']);
  click([5, 5]);
  expect(joined()).toEqual([]);
});

test.each([
  ['flowchart', undefined],
  ['electrical', 0],
])('connectors in a drawing of the kind %s end as there is usual', (template, arrow) => {
  open({ ...drawing({ a: box(2, 2), b: box(5, 2) }), template });
  store.setTool('connector');
  click([2, 2]);
  click([5, 2]);
  expect(store.selShapes.map(({ conn, style }) => [conn?.end?.shape, style?.line?.endArrow])).toEqual([['b', arrow]]);
  dropMaster(dynamicConnector(), { x: 5, y: 5 });
  expect(store.selShapes.map(({ conn, style }) => [conn?.end, style?.line?.endArrow])).toEqual([[undefined, arrow]]);
});
