/*
 * Runs random sequences of the registered commands on a small drawing and checks the store after
 * each one. A step must raise no error toast, must add to the undo stack exactly when it replaces
 * the document, and must leave pages without faults. At the end of a sequence everything is
 * undone, which has to give back the starting document.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { faults, random } from '../../core/testing/random.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import '../edit/index.ts';
import './index.ts';
import '../../library/stencils/index.ts';

/** These ask the user, write files, or need what only a window has. */
const LEFT_OUT =
  /^(undo|redo|repeat|insertSymbol|thesaurus|wordCount|removePersonalInfo|reduceFileSize|editText|save|export|email|snippetsExport)/;

/** What some commands can be given; all run without an argument too. */
const ARGUMENTS: Record<string, readonly unknown[]> = {
  applyTheme: ['harbor'],
  arrayShapes: [{ rows: 2, cols: 2, dx: 1, dy: 1, between: true }],
  changeShape: ['basic.ellipse'],
  closeMaster: ['discard'],
  containerHeading: ['left', 'none'],
  connectNext: [{ direction: 'right' }, { direction: 'back' }],
  drawShape: [
    { tool: 'connector', from: { x: 1, y: 1 }, to: { x: 4, y: 2 } },
    { tool: 'rect', from: { x: 1, y: 1 }, to: { x: 2, y: 2 } },
    { tool: 'arc', from: { x: 1, y: 1 } },
  ],
  dropShape: [{ master: 'basic.rectangle', x: 3, y: 3 }, { master: 'conn.dynamic' }, { master: 'cont.listV', x: 5 }],
  fillColor: ['#ff0000', null],
  hyperlink: [[{ id: 'hl', address: 'https://example.com' }], []],
  insertField: [{ f: { type: 'pageName' }, sample: 'Page' }],
  moveShapes: [
    { dx: 1, dy: 2 },
    { dx: 1, dy: 0, copies: 2 },
  ],
  numberShapes: [{ position: 'after' }, { remove: true }],
  orientation: ['portrait', 'landscape'],
  quickStyle: [{ c: 1, s: 4 }],
  relayout: ['flow-lr', 'radial', 'compact'],
  rotateDiagram: [90, 30],
  routeStyle: ['curved', 'straight'],
  setConnectorMaster: ['conn.curved'],
  setShapeText: ['One\nTwo', ''],
};

function open(): void {
  // Covers the awkward cases together: a group inside a rotated group, a line that joins two
  // shapes and a bent one that joins none.
  const doc = drawing({
    a: box(2, 2, 1, 1, 'Start'),
    b: box(6, 2, 1, 1, { quick: { c: 1, s: 2 } }),
    m: box(0.5, 0.5),
    n: box(1.5, 0.5),
    inner: group(1, 1, 2, 1, ['m', 'n']),
    c: box(3, 1),
    g: group(4, 6, 4, 2, ['inner', 'c'], { angle: 30 }),
    l: line('a', 'b'),
    free: line([1, 8], [3, 9], { arc: 0.2 }),
  });
  store.setDoc(doc);
  // The stack has to hold the whole sequence: if old steps dropped out, its length would stop
  // telling whether a step was added, and the last undo could not reach the start.
  store.settings = { ...store.settings, undoLevels: 200 };
}

test('whatever commands are run, drawings stay sound and every step can be undone', async () => {
  const ids = Object.keys(C).filter(id => !LEFT_OUT.test(id));
  for (let seed = 1; seed <= 12; seed++) {
    const next = random(seed);
    const any = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
    open();
    const before = JSON.stringify(store.doc);
    const done: string[] = [];
    for (let step = 0; step < 50; step++) {
      const shapes = Object.keys(store.docPage.shapes);
      // Selects three shapes on average, each of the nine at the start with a chance of one third;
      // an empty selection is possible and wanted too.
      store.select(shapes.filter(() => next() < 3 / shapes.length));
      // An error left from an earlier step would otherwise be blamed on this one.
      store.toast = null;
      const id = any(ids);
      // A disabled command still uses up one of the 50 steps.
      if (!enabled(id)) continue;
      const { doc, undoStack } = store;
      const steps = undoStack.length;
      // Noted before the run, so that a failure message names the command that caused it.
      done.push(`${id} [${store.sel}]`);
      await run(id, any([undefined, ...(ARGUMENTS[id] ?? [])]));
      const where = `seed ${seed}: ${done.slice(-4).join(', ')}`;
      expect(store.toast, where).not.toMatchObject({ kind: 'error' });
      // Compares identity, in both directions: a change without an undo step fails, and so does an
      // undo step without a change.
      expect(store.doc === doc, where).toBe(store.undoStack.length === steps);
      expect(store.doc.pages.flatMap(faults), where).toEqual([]);
    }
    store.undo(store.undoStack.length);
    expect(JSON.stringify(store.doc)).toBe(before);
  }
});
