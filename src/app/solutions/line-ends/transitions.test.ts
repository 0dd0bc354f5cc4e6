/*
 * Checks when a transition loses its sample text and where its ends settle on a state. The first
 * test works on the shared store, where each step builds on the document the step before it left,
 * so their order matters. The other two build drawings of their own and read the end points that
 * result.
 */
import { expect, test } from 'vitest';
import { drawConnector } from '../../canvas/tools/connector.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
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
  // Takes the line back to having no ends joined. The text is dropped only in the step that first
  // joins both ends, so a second join without this undo would prove nothing about typed text.
  store.undo();
  store.exec('Text', (_, page) => {
    page.shapes[id]!.text = { paras: [{ runs: [{ t: 'stop' }] }] };
  });
  join();
  expect(plainTextOf(store.docPage.shapes[id]!)).toBe('stop');
  store.set('connectorMaster', 'uml.st.transition');
  drawConnector({ x: 2, y: 2 }, { x: 6, y: 2 });
  // The store outlives this test, so the chosen master is put back.
  store.set('connectorMaster', null);
  expect(store.primary).toMatchObject({ master: 'uml.st.transition' });
  expect(store.primary!.text).toBeUndefined();
});

test('a transition that ends at a state keeps off the place where another one begins', () => {
  const conn = { route: 'straight', dynamic: true } as const;
  const transition = (from: string, to: string) => line(from, to, { master: 'uml.st.transition', conn });
  const states = { idle: box(2, 2, 1.6, 0.9), busy: box(5, 2, 1.6, 0.9), failed: box(7, 5, 1.6, 0.9) };
  const doc = drawing({ ...states, start: transition('idle', 'busy') });
  const { shapes } = edit(doc, (_, page) => {
    page.shapes.retry = transition('failed', 'idle')('retry', page);
    page.root.push('retry');
  });
  // The middle of the right side of idle: 2 + 1.6 / 2 = 2.8.
  expect(shapes.start!.begin).toEqual({ x: expect.closeTo(2.8), y: expect.closeTo(2) });
  // That place is taken by the beginning of start, so the arrow goes to the middle of another
  // side: 2 + 0.9 / 2 = 2.45.
  expect(shapes.retry!.end).toEqual({ x: expect.closeTo(2), y: expect.closeTo(2.45) });
});

test('where no other side looks that way, it ends beside that place', () => {
  const conn = { route: 'straight', dynamic: true } as const;
  const transition = (from: string, to: string) => line(from, to, { master: 'uml.st.transition', conn });
  const states = { idle: box(2, 2, 1.2, 0.7), busy: box(5.5, 2.2, 1.2, 0.7), failed: box(5.5, 4.5, 1.2, 0.7) };
  const doc = drawing({ ...states, stop: transition('idle', 'failed'), back: transition('busy', 'idle') });
  const { stop, back } = doc.pages[0]!.shapes;
  expect(back!.end!.x).toBeCloseTo(2.6);
  // Both ends share the right side, at 2 + 1.2 / 2 = 2.6, so only y can part them. The 0.1 is
  // twice the distance within which ends count as one.
  expect(Math.abs(back!.end!.y - stop!.begin!.y)).toBeGreaterThan(0.1);
});
