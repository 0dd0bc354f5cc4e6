/*
 * Makes real pictures in a browser and looks at their pixels, since scaling, colour schemes,
 * filters and fonts show there and not in the SVG text. Each test builds a page with one shape in
 * its middle, turns it into a file with `pagePng` or `renderThumbnail`, and decodes the bytes
 * again through `opened` or `pixels`. The resolution passed to `pagePng` is in pixels per inch,
 * mostly small, so that a pixel's place can be worked out by hand. Pixel data has four bytes per
 * pixel, row by row.
 */
import { beforeAll, expect, test } from 'vitest';
import { newDoc } from '../core/model/create.ts';
import { textOf } from '../core/model/rich-text.ts';
import { darkSystem } from '../core/testing/dark-system.ts';
import { loadFonts } from '../core/text/fonts.ts';
import { textWidth } from '../core/text/measure.ts';
import type { Doc, Shape } from '../core/types/index.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { type ExportArea, pageSvg } from './page-svg.tsx';
import { pagePng, renderThumbnail, svgToImage } from './picture-file.ts';

// Texts are both measured and painted here, so the fonts have to be there before the first test.
beforeAll(loadFonts);

/**
 * The page's size is in inches; `shape` is spread last and may replace the place and size set
 * here.
 */
function drawing(w: number, h: number, shape: Partial<Shape> = {}): Doc {
  const doc = newDoc({ pageW: w, pageH: h });
  const page = doc.pages[0]!;
  page.shapes.s1 = { id: 's1', kind: 'shape', name: '', x: w / 2, y: h / 2, w: 1, h: 1, ...shape };
  page.root.push('s1');
  return doc;
}
const opened = (bytes: Uint8Array<ArrayBuffer>) => createImageBitmap(new Blob([bytes]));
async function pixels(bytes: Uint8Array<ArrayBuffer>): Promise<ImageData> {
  const picture = await opened(bytes);
  const surface = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  surface.drawImage(picture, 0, 0);
  return surface.getImageData(0, 0, picture.width, picture.height);
}

test('a page too long for a picture becomes smaller as a whole', async () => {
  const doc = drawing(2, 400);
  const { width, height } = await opened(await pagePng(doc, doc.pages[0]!, 96));
  // At 96 pixels per inch the page would be 192 by 38400. Its height is held to 16000, which
  // leaves 40 pixels per inch, and the width shrinks with it to 80.
  expect([width, height]).toEqual([80, 16000]);
});

test('a thumbnail is 256 pixels long', async () => {
  const { width, height } = await opened(await renderThumbnail(drawing(11, 8.5)));
  // The longer side gets 256 pixels, and the other follows: 256 × 8.5 / 11 is 197.8, rounded to
  // 198.
  expect([width, height]).toEqual([256, 198]);
});

test('a thumbnail shows large photos', async () => {
  const noise = new OffscreenCanvas(600, 300);
  const surface = noise.getContext('2d')!;
  const data = surface.createImageData(600, 300);
  // Random values compress badly, which keeps the file large. Red stays at 200 or above, green and
  // blue below 60 and alpha at 255, so the photo can be told from white paper even after its
  // pixels are averaged.
  data.data.forEach((_, i, all) => {
    all[i] = i % 4 === 0 ? 200 + 55 * Math.random() : i % 4 === 3 ? 255 : 60 * Math.random();
  });
  surface.putImageData(data, 0, 0);
  const bytes = new Uint8Array(await (await noise.convertToBlob()).arrayBuffer());
  const doc = drawing(2, 1, { kind: 'image', w: 2, image: { asset: 'a' } });
  doc.assets = { a: { mime: 'image/png', data: bytesToDataUrl(bytes, 'image/png') } };
  expect(doc.assets.a!.data.length).toBeGreaterThan(300_000);
  const { data: shown, width } = await pixels(await renderThumbnail(doc));
  // The thumbnail is 256 by 128, so row 64 and column 128 is its middle.
  const [red, green] = shown.slice(4 * (64 * width + 128));
  expect([red! > 180, green! < 80]).toEqual([true, true]);
});

test('SVG pictures with labels of web pages are shown as on white paper where the system is dark', async () => {
  await darkSystem();
  // The square is red in a light scheme and black in a dark one, so its colour tells which scheme
  // the picture was drawn in.
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9" style="color-scheme:light dark">' +
    '<rect width="9" height="9" style="fill:light-dark(#f00,#000)"/>' +
    '<foreignObject width="9" height="9"><p xmlns="http://www.w3.org/1999/xhtml"/></foreignObject></svg>';
  const doc = drawing(1, 1, { kind: 'image', image: { asset: 'a' } });
  doc.assets = { a: { mime: 'image/svg+xml', data: `data:image/svg+xml,${encodeURIComponent(svg)}` } };
  const { data } = await pixels(await pagePng(doc, doc.pages[0]!, 9));
  // One inch at 9 pixels per inch gives 9 by 9 pixels; pixel 40 is row 4, column 4, the middle
  // one.
  expect([...data.slice(4 * 40, 4 * 40 + 3)]).toEqual([255, 0, 0]);
});

test('lines of an SVG picture that are some pixels wide at any scale are thin on the page', async () => {
  // With this `vector-effect` the stroke's width is in screen pixels. Scaled with the picture, 2
  // of 9 units would be 20 of the 90 pixels.
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M1 0V9" stroke="#f00" stroke-width="2" vector-effect="non-scaling-stroke"/></svg>';
  const doc = drawing(1, 1, {
    kind: 'image',
    geom: { t: 'none' },
    image: { asset: 'a', crop: { l: 0, t: 0, r: 0, b: 0.5 } },
  });
  doc.assets = { a: { mime: 'image/svg+xml', data: `data:image/svg+xml,${encodeURIComponent(svg)}` } };
  const { data, width } = await pixels(await pagePng(doc, doc.pages[0]!, 90));
  const reds = Array.from({ length: width }, (_, x) => data[4 * (45 * width + x)]! > 200).filter(Boolean);
  expect(reds.length).toBeGreaterThan(0);
  expect(reds.length).toBeLessThan(4);
});

test('more contrast in a picture leaves its middle grey as it is', async () => {
  const doc = drawing(1, 1, { kind: 'image', image: { asset: 'a', contrast: 0.4 } });
  const data =
    'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="9" height="9"%3E%3Crect width="9" height="9" fill="%23808080"/%3E%3C/svg%3E';
  doc.assets = { a: { mime: 'image/svg+xml', data } };
  const { data: shown, width } = await pixels(await pagePng(doc, doc.pages[0]!, 48));
  // `#808080` is 128 in each channel, the value around which contrast spreads the others; the
  // tolerance leaves room for rounding in the filter.
  expect(Math.abs(shown[4 * (24 * width + 24)]! - 128)).toBeLessThan(4);
});

test('soft edges leave the middle of a shape as it is, also where it shows through', async () => {
  const colors = [0, 0.5, 0.8].map(async transparency => {
    const fill = { type: 'solid', color: '#0000ff', transparency } as const;
    const doc = drawing(2, 2, { style: { fill, line: { pattern: 0 }, effects: { softEdges: 8 } } });
    const { data } = await pixels(await pagePng(doc, doc.pages[0]!, 50));
    // Reads the red of the middle pixel. Blue has none, so what is there comes from the white
    // page: 0.5 × 255 is 127.5, which becomes 13, and 0.8 × 255 is 204, which becomes 20. Tens
    // hide small differences in blending.
    return Math.round(data[4 * (50 * 100 + 50)]! / 10);
  });
  expect(await Promise.all(colors)).toEqual([0, 13, 20]);
});

test('a thumbnail of many shapes leaves out their texts, also those without letters', async () => {
  const doc = drawing(11, 8.5);
  const page = doc.pages[0]!;
  for (let i = 0; i < 1001; i++) {
    // Every other text has a second line with nothing but a tab, so that blank text is among what
    // has to be dealt with.
    const text = textOf(i % 2 ? 'one' : 'one\n\t');
    page.shapes[`t${i}`] = { id: `t${i}`, kind: 'shape', name: '', x: 2, y: 2, w: 1, h: 1, text };
    page.root.push(`t${i}`);
  }
  const { width } = await opened(await renderThumbnail(doc));
  expect(width).toBe(256);
});

test('where nothing is drawn, a PNG can be transparent and a JPEG is white', async () => {
  // XML 1.0 doesn't allow the character U+0001, even escaped, so the picture can't be made unless
  // it is kept out of the SVG.
  const doc = drawing(2, 2, { text: textOf('one\u0001two') });
  const area: ExportArea = { background: null };
  const corner = async (mime: string) => [
    ...(await pixels(await pagePng(doc, doc.pages[0]!, 20, area, mime))).data.slice(0, 4),
  ];
  expect(await corner('image/png')).toEqual([0, 0, 0, 0]);
  // JPEG has no transparency and loses some precision, so the corner need only be nearly white.
  expect(Math.min(...(await corner('image/jpeg')))).toBeGreaterThan(245);
});

test('texts are as wide in a picture as they are measured', async () => {
  const text = 'Wide words 123 ✓';
  const doc = drawing(6, 1, {
    w: 6,
    geom: { t: 'none' },
    text: textOf(text),
    style: { char: { font: 'Calibri', size: 36, color: '#000000' } },
  });
  const { data, width } = await pixels(await pagePng(doc, doc.pages[0]!, 72));
  // Finds the columns with dark pixels. The shape has no outline and its letters are black, so the
  // first and last of them are the edges of the text.
  const columns = Array.from({ length: data.length / 4 }, (_, i) => i)
    .filter(i => data[i * 4]! < 128)
    .map(i => i % width);
  const shown = Math.max(...columns) - Math.min(...columns);
  // At 72 pixels per inch a pixel is one point, so the two widths compare directly. Six pixels
  // allow for the empty space beside the outer letters and for soft edges.
  expect(Math.abs(shown - textWidth(text, { font: 'Calibri', size: 36 }))).toBeLessThan(6);
});

test('what is no SVG fails with a message', async () => {
  await expect(svgToImage('<svg', 10, 10)).rejects.toThrow('The drawing could not be turned into a picture.');
  expect(pageSvg(drawing(1, 1), drawing(1, 1).pages[0]!).svg).toMatch(
    /^<\?xml version="1.0" encoding="UTF-8"\?>\n<svg version="1.1" /,
  );
});
