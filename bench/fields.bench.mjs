// How long a change in a field of the running editor takes until it shows in the drawing, in milliseconds.
import { rmSync } from 'node:fs';
import { startEditor } from '../scripts/editor.mjs';

const { page, folder, stop } = await startEditor({ settings: { app: { startScreen: false, autoZoomText: false } } });

/** Shows a page with boxes, each with three words of which two are misspelt. */
const boxes = count =>
  page.evaluate(count => {
    const { store, run } = __qv;
    const shapes = {};
    for (let i = 0; i < count; i++) {
      const place = { x: 1 + (i % 50) * 1.5, y: 1 + Math.floor(i / 50), w: 1, h: 0.75 };
      const text = { paras: [{ runs: [{ t: `Ordr ${i} of custmer` }] }] };
      shapes[`s${i}`] = { id: `s${i}`, kind: 'shape', name: '', ...place, geom: { t: 'preset', p: 'rect' }, text };
    }
    const { doc } = store;
    store.setDoc({ ...doc, pages: [{ ...doc.pages[0], w: 76, h: count / 50 + 1, shapes, root: Object.keys(shapes) }] });
    run('fitWindow');
  }, count);

/** Sets a field to several values in the window, as the user would. Gives the median of the times until the next picture. */
const changeField = async (field, values) => {
  const times = [];
  for (const value of values) {
    const start = performance.now();
    if (field.isContentEditable) document.execCommand('insertText', false, value);
    else {
      field.value = value;
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }
    await new Promise(done => requestAnimationFrame(() => setTimeout(done)));
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)];
};

async function measure(name, selector, values) {
  const field = page.locator(selector).first();
  const time = await field.evaluate(changeField, values);
  console.log(`${name.padEnd(48)}${time.toFixed(0).padStart(6)}`);
}

try {
  await page.waitForFunction(() => '__qv' in globalThis);
  await boxes(5000);
  await page.evaluate(() => __qv.run('find'));
  const words = ['custmer', 'ordr 12'].flatMap(text => [...text].map((_, i) => text.slice(0, i + 1)));
  await measure('a letter typed into Find, 5,000 texts', '[data-testid=find-what]', words);
  await page.keyboard.press('Escape');

  for (const count of [100, 1000]) {
    await boxes(count);
    await page.evaluate(() => {
      const { store } = __qv;
      store.select(store.docPage.root);
      store.setPane('format', 'fill');
    });
    const steps = Array.from({ length: 20 }, (_, i) => String(i * 4));
    await measure(`transparency dragged, ${count} shapes`, '[data-testid=pane-format] input[type=range]', steps);
  }

  await page.locator('.marked-word').nth(1500).waitFor({ state: 'attached' });
  await page.evaluate(() => {
    const { store } = __qv;
    store.set('editing', { id: 's0', select: 'all' });
  });
  await measure('a letter typed, 1,000 texts with marked words', '.text-editor', [...'some wrods ar typd here']);
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
