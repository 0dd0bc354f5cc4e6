/*
 * Measures how long a running editor takes to open a drawing of 5,000 shapes and to save it three
 * times. The drawing is written to disk first, then opened and saved by commands run inside the
 * page, and the milliseconds are printed.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test as base } from './fixture.ts';
import { saveOrvandel } from '../../src/app/files/package/native-package.ts';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });
test('probe', async ({ editor }) => {
  const { page, folder } = editor;
  const doc = drawing(Object.fromEntries(Array.from({ length: 5000 }, (_, i) => [`s${i + 1}`, box(i % 70, i / 70, 0.8, 0.6, `Shape ${i}`)])));
  const path = join(folder, 'big.orvandel');
  writeFileSync(path, saveOrvandel(doc));
  await page.waitForFunction(() => (globalThis as any).__qv);
  editor.answer(path, path);
  const times = await page.evaluate(async path => {
    const { store, run } = (globalThis as any).__qv;
    const out: any = {};
    let t = performance.now();
    await run('open'); out.open = performance.now() - t;
    out.shapes = Object.keys(store.docPage.shapes).length;
    for (let i = 0; i < 3; i++) {
      // Each round moves the first shape by 0.1, so that each save has a change to write; the
      // clock starts after the move.
      store.exec('Move', (_d: any, p: any) => { p.shapes[p.root[0]].x += 0.1; });
      t = performance.now();
      const ok = await run('save');
      out[`save${i}`] = [ok, performance.now() - t];
    }
    return out;
  }, path);
  console.log(JSON.stringify(times), editor.reports);
});
