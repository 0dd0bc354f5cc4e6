import { expect, test } from 'vitest';
import { drawConnector } from '../../canvas/tools/connector.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import './index.ts';

test('a transition loses the sample of its text once it joins two states, not what was typed', () => {
  store.setDoc(drawing({ a: box(2, 2), b: box(6, 2) }));
  dropMaster(builtinMaster('uml.st.transition')!, { x: 4, y: 4 });
  const { id } = store.primary!;
  const join = () =>
    store.exec('Join', (_, page) =>
      Object.assign(page.shapes[id]!.conn!, { begin: { shape: 'a' }, end: { shape: 'b' } }),
    );
  expect(plainTextOf(store.primary!)).toContain('[guard]');
  join();
  expect(store.docPage.shapes[id]!.text).toBeUndefined();
  store.undo();
  store.exec('Text', (_, page) => {
    page.shapes[id]!.text = { paras: [{ runs: [{ t: 'stop' }] }] };
  });
  join();
  expect(plainTextOf(store.docPage.shapes[id]!)).toBe('stop');
  store.set('connectorMaster', 'uml.st.transition');
  drawConnector({ x: 2, y: 2 }, { x: 6, y: 2 });
  store.set('connectorMaster', null);
  expect(store.primary).toMatchObject({ master: 'uml.st.transition' });
  expect(store.primary!.text).toBeUndefined();
});
