// How long external data takes in the running editor, and for how long it holds the window up at most, in milliseconds.
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { startEditor } from '../scripts/editor.mjs';
import { ROOT } from '../scripts/setup.mjs';

/**
 * The writer is TypeScript from the app's own sources, so Vite transforms it and runs it here in
 * Node.
 */
const source = join(ROOT, 'src', 'app', 'lib', 'tables', 'write-xlsx.ts');
const { writeXlsx } = (await runnerImport(source, { configFile: false, logLevel: 'error' })).module;

const editor = await startEditor({ settings: { app: { startScreen: false } } });
const { page, folder } = editor;
const file = join(folder, 'table.xlsx');
/**
 * The body travels as text and sees `store` as its parameter. Values from this file must be
 * written into the text.
 */
const store = body => page.evaluate(`(store => { ${body} })(globalThis.__orvandel.store)`);

const write = async (rows, columns, factor = 1) => {
  // The first column is a key, N0, N1 and so on; the others depend on the factor. Row 3 has 6 in
  // its column for c = 2, and 12 with factor 2, under the same key N3.
  const row = r => [`N${r}`, ...Array.from({ length: columns - 1 }, (_, c) => String((r * c * factor) % 9973))];
  const header = Array.from({ length: columns }, (_, c) => `Column ${c}`);
  writeFileSync(file, await writeXlsx([header, ...Array.from({ length: rows }, (_, r) => row(r))]));
};

/** Waits for what the editor says when it has done something. */
async function measure(name, action, says) {
  // The old message is cleared, or one with the same beginning would end the wait at once. The
  // timer sets itself again without delay, so the longest gap between two ticks shows how long
  // other work kept the window from answering.
  await store(`
    store.set('toast', null);
    window.longest = 0;
    let last = performance.now();
    const tick = () => {
      const now = performance.now();
      window.longest = Math.max(window.longest, now - last);
      last = now;
      window.ticking = setTimeout(tick);
    };
    tick();`);
  const start = performance.now();
  await action();
  // Looking every 10 milliseconds makes the total that much coarser.
  await page.waitForFunction(text => globalThis.__orvandel.store.toast?.text.startsWith(text), says, { polling: 10 });
  const time = performance.now() - start;
  const longest = await page.evaluate(() => {
    clearTimeout(window.ticking);
    return window.longest;
  });
  console.log(`${name.padEnd(34)}${time.toFixed(0).padStart(6)}${longest.toFixed(0).padStart(6)}`);
}

const importFile = async () => {
  await editor.answer(file);
  await page.getByTestId('rb-quickImport').click();
};
const refresh = () => page.getByTestId('pane-externalData').getByLabel('Refresh').click();

try {
  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Data', exact: true }).click();
  await write(100_000, 20);
  await measure('import 100,000 rows of 20', importFile, 'Imported');
  // Takes the large table out again, so that the next import is the one that the shapes are linked
  // to.
  await store(`store.execDoc('Clear', doc => doc.recordsets.pop())`);

  // The texts N0 to N4999 equal the keys in the first column of the file that is written next.
  await store(`store.exec('Draw', (doc, page) => {
    for (let i = 0; i < 5000; i++) {
      const id = 's' + doc.nextId++;
      const at = { x: 1 + (i % 80) * 2, y: 1 + Math.floor(i / 80) * 2 };
      const text = { paras: [{ runs: [{ t: 'N' + i }] }] };
      page.shapes[id] = { id, kind: 'shape', name: id, ...at, w: 1, h: 0.5, geom: { t: 'preset', p: 'rect' }, text };
      page.root.push(id);
    }
  })`);
  await write(5000, 20);
  await measure('link 5,000 shapes', importFile, 'Imported');
  // Same path, same keys, other values: this gives the first refresh something to change. The
  // second one reads the file as it is.
  await write(5000, 20, 2);
  await measure('refresh 5,000 linked shapes', refresh, 'Refreshed');
  await measure('refresh without a change', refresh, 'Refreshed');
} finally {
  await editor.stop();
  rmSync(folder, { recursive: true, force: true });
}
