/*
 * Runs `withCutPictures` in a real browser, because it needs canvas, image decoding and layout.
 * Each case puts one picture on one shape, then looks at what is left of the stored data and at
 * the crop that the shape still has to apply.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../core/testing/drawing.ts';
import type { ImageSpec } from '../core/types/index.ts';
import { svgPicture } from '../lib/svg-picture.ts';
import { withCutPictures } from './cut-pictures.ts';

/** Four columns of ten pixels: red, green, blue and white. */
function columns(): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [40, 10];
  const surface = canvas.getContext('2d')!;
  for (const [i, color] of ['#f00', '#0f0', '#00f', '#fff'].entries()) {
    surface.fillStyle = color;
    surface.fillRect(10 * i, 0, 10, 10);
  }
  return canvas.toDataURL();
}

const uncut = { l: 0, t: 0, r: 0, b: 0 };

async function cut(data: string, image: Partial<ImageSpec>) {
  const doc = drawing({ a: box(2, 2, 1, 1, { image: { asset: 'p', ...image } }) });
  // The type is what stands between `data:` and the first `;` or `,`.
  doc.assets.p = { mime: data.slice(5, data.search(/[;,]/)), data };
  const result = await withCutPictures(doc, doc.pages);
  const shown = result.pages[0]!.shapes.a!.image!;
  return { isSame: result.doc === doc, crop: shown.crop, data: result.doc.assets[shown.asset]!.data };
}

async function sizeOf(data: string) {
  const image = new Image();
  image.src = data;
  // The natural size is 0 until the picture has loaded.
  await image.decode();
  return [image.naturalWidth, image.naturalHeight];
}

// The first crop keeps pixels 10 to 20.5 of 40. Whole pixels stay, so 10 to 21 are left, and half
// of one of these 11 is still to be cropped. In the second, a square frame filled by a 40 by 10
// picture shows its middle 10 columns, and no crop remains.
test.each<[string, Partial<ImageSpec>, number[], ImageSpec['crop']]>([
  [
    'between pixels',
    { crop: { l: 0.25, t: 0, r: 0.4875, b: 0.5 } },
    [11, 5],
    { ...uncut, r: expect.closeTo(0.5 / 11) },
  ],
  ['by a frame of its own', { box: { x: 0, y: 0, w: 1, h: 1 } }, [10, 10], undefined],
])('a picture leaves without what is cut away %s', async (_, image, size, crop) => {
  const { data, ...shown } = await cut(columns(), image);
  expect([shown.crop, await sizeOf(data)]).toEqual([crop, size]);
});

test('a whole picture leaves as it is', async () => {
  // A crop of zeros still leaves all pixels, so the very same `doc` object comes back.
  expect((await cut(columns(), { crop: uncut })).isSame).toBe(true);
});

test('an SVG picture leaves without the elements that are cut away, but for those that others show', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 50"><text x="60" y="20">Secret</text>' +
    '<line id="wide" x1="52" y1="0" x2="52" y2="50" stroke="#000" stroke-width="10"/><rect id="thin" x="52" width="9" height="9"/>' +
    '<rect id="copied" x="80" width="9" height="9"/><use href="#copied" x="-70"/></svg>';
  // Shows x up to 50. `wide` stands at 52, but its line reaches back to 47; `copied` stands at 80,
  // but `use` shows it at 10.
  const crop = { ...uncut, r: 0.5 };
  const { data, ...shown } = await cut(`data:image/svg+xml,${encodeURIComponent(svg)}`, { crop });
  // An SVG picture keeps its size, so the crop must stay as it was.
  expect(shown.crop).toEqual(crop);
  const left = Array.from(svgPicture(data)!.children, ({ id, localName }) => id || localName);
  expect(left).toEqual(['wide', 'copied', 'use']);
});
