import { expect, test } from 'vitest';
import { findGlueTarget } from '../../canvas/snap/glue-target.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import './index.ts';

test('messages from outside end at the edge of a pool, flows within it run as on paper', () => {
  store.setDoc(drawing({}));
  dropMaster(builtinMaster('bpmn.pool')!, { x: 5, y: 2 });
  const { id, x, y, h } = store.primary!;
  const edge = { x: x + 1.3, y: y + h / 2 + 0.02 };
  const found = (point: typeof edge, from: typeof edge) =>
    findGlueTarget(store.doc, store.docPage, point, 0.1, new Set(), { shapes: true, from })?.glue;
  expect(found(edge, { x, y: y + 3 })).toEqual({ shape: id });
  expect(found(edge, { x, y })).toBeUndefined();
  expect(found({ x: x + 1.3, y }, { x, y: y + 3 })).toBeUndefined();
});
