// Draws 5,000 labelled boxes and 2,500 connectors into an empty page; `bench/drawing.bench.mjs` prints how long it takes.
import { render } from 'preact';
import { newDoc } from '../../src/app/core/model/create.ts';
import { textOf } from '../../src/app/core/model/rich-text.ts';
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import type { Doc, Shape } from '../../src/app/core/types/index.ts';
import { renderContext } from '../../src/app/render/context.ts';
import { renderShapes } from '../../src/app/render/render-shape.tsx';

const COLUMNS = 100;

/**
 * Builds a new document on each call, so no round draws shapes that an earlier round has already
 * used. The boxes fill 100 columns and 50 rows, which is just the page of 150 by 50.
 */
function drawing(): Doc {
  const doc = newDoc({ pageW: COLUMNS * 1.5, pageH: 50 });
  const page = doc.pages[0]!;
  const add = (shape: Partial<Shape>) => {
    const id = `s${doc.nextId++}`;
    page.shapes[id] = { id, kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 0.6, ...shape };
    page.root.push(id);
  };
  // The center of box i: box 101 stands in the second column of the second row, at x 2.25 and y
  // 1.5.
  const place = (i: number) => ({ x: (i % COLUMNS) * 1.5 + 0.75, y: Math.floor(i / COLUMNS) + 0.5 });
  for (let i = 0; i < 5000; i++) add({ ...place(i), text: textOf(`Step ${i}`) });
  // Joins each even box to its right neighbor, from the right edge at x + 0.5 to the neighbor's
  // left edge at x + 1. The last even column is 98, so a neighbor in the same row is always there.
  for (let i = 0; i < 5000; i += 2) {
    const { x, y } = place(i);
    const route = [
      { x: x + 0.5, y },
      { x: x + 0.75, y },
      { x: x + 0.75, y: y + 0.1 },
      { x: x + 1, y: y + 0.1 },
    ];
    add({ kind: 'line', begin: route[0], end: route[3], route, conn: { route: 'rightAngle', dynamic: true } });
  }
  return doc;
}

/**
 * The frame callback runs before the browser paints and the timeout after it, so waiting for both
 * lets a frame pass.
 */
const settled = () => new Promise<void>(done => requestAnimationFrame(() => setTimeout(done)));

await loadFonts();
document.body.style.margin = '0';
const rounds: Record<string, number>[] = [];
for (let round = 0; round < 5; round++) {
  const doc = drawing();
  const page = doc.pages[0]!;
  const host = document.createElement('div');
  // Removes the drawing of the round before; the two waits that follow keep that work out of the
  // measured time.
  document.body.replaceChildren(host);
  await settled();
  await settled();
  const start = performance.now();
  const shapes = renderShapes(renderContext(doc, page, { hitW: 0.05 }), page.root);
  const trees = performance.now();
  render(
    <svg width={1600} height={900} viewBox={`0 0 ${page.w} ${page.h}`}>
      {shapes}
    </svg>,
    host,
  );
  const elements = performance.now();
  await settled();
  await settled();
  const pixels = performance.now();
  rounds.push({ trees: trees - start, elements: elements - trees, pixels: pixels - elements, all: pixels - start });
}
Object.assign(window, { rounds });
document.title = 'Ready';
