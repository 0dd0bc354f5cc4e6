// How long charts of the diagram types that arrange themselves take in the running editor, in milliseconds.
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startEditor } from '../scripts/editor.mjs';

/**
 * The settings passed here turn the start screen off, so the commands below meet an open drawing.
 */
const editor = await startEditor({ settings: { app: { startScreen: false } } });
const { page, folder } = editor;

/** Runs a command on the selected shape of a text; `best` of several. */
const measure = async (name, rounds, command, arg, text) => {
  // All rounds run in one call inside the page, so the clock leaves out the way between Node and
  // the editor. The page function can't see Node's variables, hence the array of arguments.
  const times = await page.evaluate(
    ([rounds, command, arg, text]) => {
      const { store, run } = __qv;
      const textOf = shape => shape.text?.paras[0]?.runs[0]?.t;
      return Array.from({ length: rounds }, () => {
        // Selecting happens before the clock starts and again in each round. Without a text the
        // selection stays as it is. The whole first run must be equal: "Person 7" doesn't pick
        // "Person 70".
        if (text)
          store.select(
            Object.values(store.docPage.shapes)
              .filter(shape => textOf(shape) === text)
              .map(({ id }) => id),
          );
        const start = performance.now();
        run(command, arg);
        const time = performance.now() - start;
        // Done after the time is taken: undoing each round keeps ten rounds from piling up ten
        // lanes or topics, which would make later rounds work on a larger page.
        store.set('editing', null);
        store.undo();
        return time;
      });
    },
    [rounds, command, arg, text],
  );
  console.log(
    `${name.padEnd(48)}${Math.min(...times)
      .toFixed(0)
      .padStart(6)}`,
  );
};

const boxes = count =>
  page.evaluate(count => {
    const { store } = __qv;
    store.exec('Draw', (doc, page) => {
      for (let i = 0; i < count; i++) {
        const id = `s${doc.nextId++}`;
        // Rows of 50, 1.5 apart: box 51 gets x = 40 + 1 × 1.5 = 41.5 and y = 2 + 1 × 1.5 = 3.5.
        const [x, y] = [40 + (i % 50) * 1.5, 2 + Math.floor(i / 50) * 1.5];
        page.shapes[id] = { id, kind: 'shape', name: id, x, y, w: 1, h: 0.75, geom: { t: 'preset', p: 'rect' } };
        page.root.push(id);
      }
    });
  }, count);

const fresh = () => page.evaluate(() => __qv.run('newPage'));

try {
  await page.waitForFunction(() => '__qv' in globalThis);
  const file = join(folder, 'people.csv');
  // Person 0 has no manager, and each manager has up to six people: 1 to 6 report to Person 0, 7
  // to 12 to Person 1.
  const manager = i => (i === 0 ? '' : `Person ${Math.floor((i - 1) / 6)}`);
  const rows = Array.from({ length: 2000 }, (_, i) => `Person ${i},${manager(i)},Title ${i % 30},Rome`);
  writeFileSync(file, ['Name,Reports To,Title,Office', ...rows].join('\n'));
  await page.evaluate(() => __qv.run('orgImport'));
  // Sent before the click, since a dialog takes an answer that is already waiting.
  await editor.answer(file);
  await page.getByTestId('org-browse').click();
  await page.getByText('people.csv').waitFor();
  await page.evaluate(() => {
    window.begun = performance.now();
    // Subscribed before the click, so that no change is missed, and kept on `window` for a later
    // call to await. It ends at the first change that leaves 2,000 shapes on the page.
    window.made = new Promise(done => {
      const end = __qv.store.subscribe(() => {
        if (Object.keys(__qv.store.docPage.shapes).length < 2000) return;
        end();
        done(performance.now() - window.begun);
      });
    });
    document.querySelector('[data-testid=dlg-ok]').click();
  });
  const time = await page.evaluate(() => window.made);
  console.log(`${'organization chart of 2,000 from a table'.padEnd(48)}${time.toFixed(0).padStart(6)}`);
  await measure('its layout', 5, 'orgLayout', 'vr');
  await measure('its layout, side by side', 5, 'orgLayout', 'side3');
  await measure('a team of 43 hidden', 5, 'orgSubordinates', 'hide', 'Person 7');

  await fresh();
  await boxes(2000);
  // Run once untimed, so the rounds below measure the command on a page where it has already been
  // used.
  await page.evaluate(() => __qv.run('cffAddLane'));
  await measure('a lane on a page of 2,000', 10, 'cffAddLane', undefined);

  await fresh();
  await boxes(1800);
  await page.evaluate(() => {
    const { store, run } = __qv;
    run('bsMainTopic');
    store.set('editing', null);
    const numbers = (name, count) => Array.from({ length: count }, (_, i) => `${name}${i}`).join('\n');
    run('bsMultipleSubtopics', numbers('t', 10));
    // Copied, because the loop changes the selection while it goes through these topics.
    const topics = [...store.sel];
    for (const [i, id] of topics.entries()) {
      store.select([id]);
      // One main topic, 10 below it and 10 × 19 below those make 201. Names such as "t3-0" leave
      // "t3" to a single topic.
      run('bsMultipleSubtopics', numbers(`t${i}-`, 19));
    }
  });
  await measure('a topic on a map of 201, on a page of 2,000', 10, 'bsSubtopic', undefined, 't3');
} finally {
  await editor.stop();
  rmSync(folder, { recursive: true, force: true });
}
