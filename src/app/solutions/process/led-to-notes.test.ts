/*
 * Leads the end of one flow first to a note and then back to a step, each in an edit of its own,
 * and collects the master that the flow has after each.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import './led-to-notes.ts';

test('a flow that is led to a note is an association, and a flow again when it is led back', () => {
  const step = { master: 'bpmn.task' };
  store.setDoc(
    drawing({
      a: box(1, 1, 1, 0.75, step),
      b: box(4, 1, 1, 0.75, step),
      note: box(4, 4, 1, 0.75, { master: 'bpmn.annotation' }),
      flow: line('a', 'b', { master: 'conn.dynamic' }),
    }),
  );
  const masters = ['note', 'b'].map(shape => {
    store.exec('Lead', (_, page) => {
      // Only the end changes here, so another master afterwards is the work of the recalc hook.
      page.shapes.flow!.conn!.end = { shape };
    });
    return store.docPage.shapes.flow!.master;
  });
  expect(masters).toEqual(['bpmn.association', 'conn.dynamic']);
});
