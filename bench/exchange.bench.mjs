// How long drawings take to go out and come in, in milliseconds: the best of three.
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startEditor } from '../scripts/editor.mjs';

const { page, folder, answer, stop } = await startEditor({ settings: { app: { startScreen: false } } });

/**
 * The action gives its own time, so it can do preparations in each round that are not counted.
 */
async function measure(name, action) {
  const times = [];
  for (let i = 0; i < 3; i++) times.push(await action());
  console.log(
    `${name.padEnd(44)}${Math.min(...times)
      .toFixed(0)
      .padStart(6)}`,
  );
}

/**
 * Gives a function, so that measure() can repeat it. A reply for the file dialog is laid ready in
 * each round; the clock runs in the page and does not include that.
 */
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
      // Takes a plain copy of the first page without its shapes and their order. What is left, its
      // settings, serves as the pattern for all 20 pages.
      const [{ shapes: _shapes, root: _root, ...first }] = JSON.parse(JSON.stringify(doc.pages));
      doc.pages = Array.from({ length: 20 }, (_, number) => {
        // Twenty shapes in a row: number 23 lies at x 2.1 and y 1.3. The ids come from the
        // document's counter, so they differ across the pages too.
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
    // Every fifth element is a text, the others are squares: 1000 and 4000. Number 205 is a text
    // at x 50 with its baseline at 28, 8 below the top of its cell.
    return i % 5 ? `<path d="M${x} ${y}h8v8h-8z" class="a"/>` : `<text x="${x}" y="${y + 8}" font-size="6">Text</text>`;
  });
  const svg = join(folder, 'large.svg');
  const start =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1000 500"><style>.a{fill:#abc;stroke:red}</style>';
  writeFileSync(svg, `${start}${rows.join('')}</svg>`);
  const opened = path => () =>
    page.evaluate(async path => {
      // Each round opens a file over the last drawing, so that one must not count as unsaved. The
      // time ends when openPath() is done, without waiting for a frame.
      __qv.store.dirty = false;
      const start = performance.now();
      await __qv.openPath(path);
      return performance.now() - start;
    }, path);
  await measure('SVG file of 5,000 elements as shapes', opened(svg));

  await page.evaluate(() => {
    __qv.store.execDoc('Draw', doc => {
      const page = doc.pages[0];
      // Replaces whatever page the opened file left. 75 columns and 67 rows of shapes fit into 55
      // by 55.
      Object.assign(page, { w: 55, h: 55, shapes: {}, root: [] });
      for (let i = 0; i < 5000; i++) {
        const id = `s${doc.nextId++}`;
        const place = { x: 1 + (i % 75) * 0.7, y: 1 + Math.floor(i / 75) * 0.7, w: 0.5, h: 0.5 };
        const text = { paras: [{ runs: [{ t: `N${i}` }] }] };
        page.shapes[id] = { id, kind: 'shape', name: '', ...place, geom: { t: 'preset', p: 'rect' }, text };
        page.root.push(id);
      }
    });
  });
  await measure('Visio file of 5,000 shapes written', exported('vsdx', {}));
  // Opens the file that the export just before has written, so the two must stay in this order.
  await measure('the same opened', opened(join(folder, 'drawing.vsdx')));

  const cad = (name, count) => {
    const lines = Array.from({ length: count }, (_, i) => {
      // Lines start on a grid of 500 columns: number 501 at 350001.2345 and 540001.2345. The size
      // of the numbers matters, as they need many digits both in the file and when read.
      const [x, y] = [350_000 + (i % 500) * 1.2345, 540_000 + Math.floor(i / 500) * 1.2345];
      const places = `10\n${x}\n20\n${y}\n30\n0.0\n11\n${x + 1.0625}\n21\n${y + 0.8125}\n31\n0.0\n`;
      // DXF is made of pairs of lines, a group code and its value: 5 is the handle, 8 the layer,
      // 10 to 30 the start and 11 to 31 the end. A line more or less would shift all pairs after
      // it.
      return `0\nLINE\n5\n${i + 256}\n330\n1F\n100\nAcDbEntity\n8\nLayer ${i % 20}\n100\nAcDbLine\n${places}`;
    });
    const path = join(folder, `${name}.dxf`);
    writeFileSync(path, `0\nSECTION\n2\nENTITIES\n${lines.join('')}0\nENDSEC\n0\nEOF\n`);
    return path;
  };
  await measure('CAD file of 10 MB', opened(cad('site', 66_000)));
  await measure('CAD file of 50 MB', opened(cad('town', 330_000)));
  const plan = cad('plan', 25_000);
  await measure('25,000 lines of a CAD drawing as shapes', async () => {
    // Converting changes the drawing, so each round opens the file again first. The clock starts
    // after that and runs until the next frame.
    await opened(plan)();
    return page.evaluate(async () => {
      const start = performance.now();
      await __qv.convertCad(__qv.store.docPage.root[0]);
      await new Promise(done => requestAnimationFrame(() => setTimeout(done)));
      return performance.now() - start;
    });
  });
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
