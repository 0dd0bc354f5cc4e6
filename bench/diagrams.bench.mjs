// How long diagrams from data, their reports and checks take in the running editor until they are seen, in milliseconds.
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startEditor } from '../scripts/editor.mjs';

const { page, folder, answer, stop } = await startEditor({ settings: { app: { startScreen: false } } });

/** Does something in the page, and takes it back, several times; gives the best time until the next frame is drawn. */
async function measure(name, action, { arg, back = '', rounds = 5 } = {}) {
  const time = await page.evaluate(
    async ([action, arg, back, rounds]) => {
      // The timeout set in the frame callback runs after that callback, normally once the frame is
      // painted.
      const frame = () => new Promise(done => requestAnimationFrame(() => setTimeout(done)));
      // Both texts become function bodies with `arg`, `store` and `run` in reach. An action that
      // takes its time must return its promise, or the clock stops at the next frame without
      // waiting for it.
      const [act, undo] = [action, back].map(body => new Function('arg', `const { store, run } = __qv; ${body}`));
      let best = Infinity;
      for (let i = 0; i < rounds; i++) {
        // Lets the drawing of the previous round's undo pass before the clock starts.
        await frame();
        const start = performance.now();
        await act(arg);
        await frame();
        best = Math.min(best, performance.now() - start);
        // Taking back comes after the clock is read, so it is not counted; without `back` the body
        // is empty and the rounds build on each other.
        undo(arg);
      }
      return best;
    },
    [action, arg, back, rounds],
  );
  console.log(`${name.padEnd(48)}${time.toFixed(0).padStart(6)}`);
}

const inPage = body => page.evaluate(`(() => { const { store, run } = __qv; ${body} })()`);

/** Fills the page that is shown with copies of a shape, given as an expression. */
const fill = (count, shape) =>
  inPage(`store.exec('Draw', (doc, page) => {
    const like = ${shape};
    for (let i = 0; i < ${count}; i++) {
      const id = 's' + doc.nextId++;
      page.shapes[id] = { ...structuredClone(like), id, x: 1 + (i % 40) * 2, y: 1 + Math.floor(i / 40) * 0.8 };
      page.root.push(id);
    }
  })`);

/**
 * Source text rather than an object, because fill() pastes it into code that runs in the page.
 */
const BOX = `{ kind: 'shape', name: 'Box', w: 1, h: 0.5, master: 'flow.process', text: { paras: [{ runs: [{ t: 'A' }] }] } }`;

try {
  await page.waitForFunction(() => '__qv' in globalThis);

  // 500 is a multiple of 20, so a product falls into one region: row 523 is R3,P23,523, and P23
  // has no other region. That makes 20 regions and 500 products, the 520 nodes named below.
  const sales = Array.from({ length: 5000 }, (_, i) => `R${i % 20},P${i % 500},${i}`);
  writeFileSync(join(folder, 'sales.csv'), ['Region,Product,Sales', ...sales].join('\n'));
  await answer(join(folder, 'sales.csv'));
  await page.evaluate(() => __qv.run('pivotInsert'));
  await page.waitForFunction(() => __qv.store.docPage.root.length > 0);
  // An expression to paste into page code. It is evaluated afresh at each use, so it finds the
  // nodes that exist by then; those without a key are left out.
  const nodes = `Object.values(store.docPage.shapes).filter(({ sol }) => sol?.pivotRole === 'node' && sol.pivotKey)`;
  // Product is added while the nodes of Region are selected, so the selection has to come between
  // the two commands.
  await inPage(`run('pivotAddCategory', 'Region'); store.select(${nodes}.map(({ id }) => id));`);
  await inPage(`run('pivotAddCategory', 'Product'); run('fitWindow');`);
  const back = 'store.undo()';
  await measure('520 nodes of a PivotDiagram', `run('pivotAddTotal', { col: 'Sales', fn: 'sum' })`, { back });
  await inPage(`store.select([${nodes}[0].id])`);
  await measure('one of its branches sorted', `run('pivotSort', 'desc')`, { back });

  await inPage(`run('newPage')`);
  await fill(5000, BOX);
  await page.evaluate(() => __qv.run('shapeReports'));
  await page.getByText('Web page (HTML)').click();
  await answer(join(folder, 'report.html'));
  const time = await page.evaluate(
    () =>
      new Promise(done => {
        // The clock and the subscription are set up before the click, so the message cannot come
        // too early to be heard. The subscription ends itself at the first message that begins
        // with "Exported".
        const start = performance.now();
        const end = __qv.store.subscribe(() => {
          if (!__qv.store.toast?.text.startsWith('Exported')) return;
          end();
          done(performance.now() - start);
        });
        document.querySelector('[data-testid=dlg-ok]').click();
      }),
  );
  console.log(`${'report on 5,000 shapes'.padEnd(48)}${time.toFixed(0).padStart(6)}`);

  await inPage(`run('newPage')`);
  await fill(1000, `{ kind: 'shape', name: 'Panel', w: 1.9, h: 0.175, master: 'rack.patch1' }`);
  // The empty page added last makes the panels the last page but one. A round switches to them,
  // and taking back returns to the empty page, so each round has to show the panels anew.
  await inPage(`run('fitWindow'); store.select([]); run('newPage');`);
  const panels = `store.setPage(store.doc.pages.at(-2).id)`;
  await measure('1,000 patch panels', panels, { back: `store.setPage(store.doc.pages.at(-1).id)` });

  // The dirty flag is cleared first, so the old drawing does not count as unsaved when the new one
  // replaces it.
  await inPage(`store.dirty = false; run('new')`);
  for (let i = 0; i < 20; i++) {
    // The new document brings its first page along, so 19 more make 20.
    if (i > 0) await inPage(`run('newPage')`);
    await fill(200, BOX);
  }
  await measure('Check Diagram on 20 pages of 200 shapes', `run('checkDiagram')`);

  // 500 tasks and 500 flows make the 1,000 elements. The remainder leads the last flow from t499
  // back to t0. Task 26 stands in the second column and second row, at x 150 and y 120.
  const parts = Array.from({ length: 500 }, (_, i) => {
    const [x, y] = [(i % 25) * 150, Math.floor(i / 25) * 120];
    return {
      process: `<task id="t${i}" name="Task ${i}"/><sequenceFlow id="f${i}" sourceRef="t${i}" targetRef="t${(i + 1) % 500}"/>`,
      plane: `<d:BPMNShape bpmnElement="t${i}"><c:Bounds x="${x}" y="${y}" width="100" height="80"/></d:BPMNShape>`,
    };
  });
  const joined = part => parts.map(each => each[part]).join('');
  const OMG = 'http://www.omg.org/spec';
  const file = join(folder, 'process.bpmn');
  writeFileSync(
    file,
    `<definitions xmlns="${OMG}/BPMN/20100524/MODEL" xmlns:d="${OMG}/BPMN/20100524/DI" xmlns:c="${OMG}/DD/20100524/DC">
    <process id="p">${joined('process')}</process>
    <d:BPMNDiagram><d:BPMNPlane bpmnElement="p">${joined('plane')}</d:BPMNPlane></d:BPMNDiagram></definitions>`,
  );
  // The `return` hands over the promise of openPath(), so the time covers the whole opening.
  // Clearing the flag in each round lets the file replace what the round before opened.
  await measure('BPMN file of 1,000 elements', `store.dirty = false; return __qv.openPath(arg)`, {
    arg: file,
    rounds: 3,
  });
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
