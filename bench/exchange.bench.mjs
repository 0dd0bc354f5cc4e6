// How long drawings take to go out and come in, in milliseconds: the best of three.
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startEditor } from '../scripts/editor.mjs';

const { page, folder, answer, stop } = await startEditor({ settings: { app: { startScreen: false } } });

async function measure(name, action) {
  const times = [];
  for (let i = 0; i < 3; i++) times.push(await action());
  console.log(
    `${name.padEnd(44)}${Math.min(...times)
      .toFixed(0)
      .padStart(6)}`,
  );
}

const exported = (type, options) => async () => {
  await answer(join(folder, `drawing.${type}`));
  return page.evaluate(
    async ([type, options]) => {
      const start = performance.now();
      await __qv.exportAs(type, options);
      return performance.now() - start;
    },
    [type, options],
  );
};

try {
  await page.waitForFunction(() => globalThis.__qv);
  await page.evaluate(() => {
    const { store } = __qv;
    store.execDoc('Draw', doc => {
      const [{ shapes: _shapes, root: _root, ...first }] = JSON.parse(JSON.stringify(doc.pages));
      doc.pages = Array.from({ length: 20 }, (_, number) => {
        const drawn = Array.from({ length: 200 }, (_, i) => ({
          id: `s${doc.nextId++}`,
          kind: 'shape',
          name: '',
          x: 0.6 + (i % 20) * 0.5,
          y: 0.6 + Math.floor(i / 20) * 0.7,
          w: 0.4,
          h: 0.4,
          geom: { t: 'preset', p: i % 2 ? 'rect' : 'ellipse' },
          text: { paras: [{ runs: [{ t: `N${i}` }] }] },
        }));
        const shapes = Object.fromEntries(drawn.map(shape => [shape.id, shape]));
        return { ...first, id: `p${number}`, name: `P${number}`, w: 11, h: 8.5, shapes, root: Object.keys(shapes) };
      });
    });
  });
  await measure('PDF of 20 pages with 200 shapes each', exported('pdf', { pdf: {} }));
  await measure('web page of the same', exported('html', { web: {} }));
  await measure('picture of a page at 300 pixels per inch', exported('png', { pic: { dpi: 300 } }));
  await measure('metafile of a page', exported('emf', {}));

  const rows = Array.from({ length: 5000 }, (_, i) => {
    const [x, y] = [(i % 100) * 10, Math.floor(i / 100) * 10];
    return i % 5 ? `<path d="M${x} ${y}h8v8h-8z" class="a"/>` : `<text x="${x}" y="${y + 8}" font-size="6">Text</text>`;
  });
  const svg = join(folder, 'large.svg');
  const start =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1000 500"><style>.a{fill:#abc;stroke:red}</style>';
  writeFileSync(svg, `${start}${rows.join('')}</svg>`);
  await measure('SVG file of 5,000 elements as shapes', () =>
    page.evaluate(async path => {
      __qv.store.dirty = false;
      const start = performance.now();
      await __qv.openPath(path);
      return performance.now() - start;
    }, svg),
  );
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
