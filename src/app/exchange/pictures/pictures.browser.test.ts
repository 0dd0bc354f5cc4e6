/*
 * Checks picture files in a real browser, in two ways. Noise goes through the raster encoders and
 * must come back pixel by pixel; small drawings go through the whole export, after which colours
 * near the edges, sizes and resolution fields are read from the result. Most files are decoded by
 * the browser itself, while TIFF goes through the project's own decoder.
 */
import { expect, test } from 'vitest';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Pixels } from '../../lib/pictures/png.ts';
import { decodeTiff } from '../../lib/pictures/tiff.ts';
import type { PictureOptions } from '../export/export-options.ts';
import { encodeRaster } from './encode-raster.ts';
import { exportPicture, type PictureType } from './export-picture.ts';

async function decoded(file: Uint8Array, mime: string): Promise<Pixels> {
  const image = await createImageBitmap(new Blob([file as BlobPart], { type: mime }));
  const surface = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
  surface.drawImage(image, 0, 0);
  return { w: image.width, h: image.height, rgba: surface.getImageData(0, 0, image.width, image.height).data };
}

/** Pixels of the colours that every type can show, without any order. */
function noise(w: number, h: number): Pixels {
  const rgba = new Uint8Array(w * h * 4);
  for (let i = 0, seed = 1; i < rgba.length; i++) {
    // The same sequence comes on every run, so a failure can be repeated. The product stays far
    // below the largest exact integer.
    seed = (seed * 16807) % 2147483647;
    // Multiples of 51 are the levels of the GIF palette, so that its rounding loses nothing.
    // Opacity is always full.
    rgba[i] = i % 4 === 3 ? 255 : 51 * (seed % 6);
  }
  return { w, h, rgba };
}

const same = (found: Pixels, pixels: Pixels) =>
  found.w === pixels.w && found.h === pixels.h && found.rgba.every((value, i) => value === pixels.rgba[i]);

// Widths 1, 3 and 5 leave 1, 3 and 1 bytes of padding in a bitmap row, and 190 leaves 2.
test.each([
  [1, 1],
  [3, 2],
  [5, 3],
  // Its GIF fills the table of codes several times.
  [190, 131],
])('pixels of %i by %i come back from every type', async (w, h) => {
  const pixels = noise(w, h);
  expect(same(await decoded(encodeRaster(pixels, 96, 'bmp'), 'image/bmp'), pixels)).toBe(true);
  expect(same(await decoded(encodeRaster(pixels, 96, 'gif'), 'image/gif'), pixels)).toBe(true);
  expect(same(decodeTiff(encodeRaster(pixels, 96, 'tiff'))!, pixels)).toBe(true);
});

/**
 * Red fills the left half of a green page, so turning or mirroring shows in which side is red. At
 * 50 pixels per inch the picture is 200 by 50.
 */
const doc = drawing(
  { a: box(1, 0.5, 2, 1, { style: { fill: { type: 'solid', color: '#ff0000' }, line: { pattern: 0 } } }) },
  { w: 4, h: 1, fill: '#00ff00' },
);
const take = async (type: PictureType, options: PictureOptions) => exportPicture(doc, doc.pages[0]!, type, options);

/** The colours at the left, the right, the top and the bottom. */
function sides({ w, h, rgba }: Pixels): string[] {
  // Samples are taken two pixels inside the edge, where JPEG isn't involved and smoothing at the
  // border doesn't reach.
  const at = (x: number, y: number) => [...rgba.slice((y * w + x) * 4, (y * w + x) * 4 + 4)].join();
  const [middle, centre] = [w >> 1, h >> 1];
  return [at(2, centre), at(w - 3, centre), at(middle, 2), at(middle, h - 3)];
}
const [RED, GREEN, CLEAR] = ['255,0,0,255', '0,255,0,255', '0,0,0,0'];

test('pictures are turned, mirrored and transparent as asked', async () => {
  const shown = async (options: Partial<PictureOptions>) =>
    decoded(await take('png', { dpi: 50, ...options }), 'image/png');
  expect(sides(await shown({})).slice(0, 2)).toEqual([RED, GREEN]);
  expect(sides(await shown({ flipH: true })).slice(0, 2)).toEqual([GREEN, RED]);
  // A quarter turn clockwise brings the left side to the top and swaps width and height.
  const turned = await shown({ rotate: 90 });
  expect([turned.w, turned.h, ...sides(turned).slice(2)]).toEqual([50, 200, RED, GREEN]);
  expect(sides(await shown({ background: null }))[1]).toBe(CLEAR);
  // Only PNG keeps a missing background clear; a GIF falls back to the page's own colour.
  expect(sides(await decoded(await take('gif', { dpi: 50, background: null }), 'image/gif'))[1]).toBe(GREEN);
  expect(await shown({ w: 80, h: 40 })).toMatchObject({ w: 80, h: 40 });
});

test('every type but GIF says how many pixels make an inch, and one too large is made smaller as a whole', async () => {
  const png = await take('png', { dpi: 300 });
  const [jpg, bmp, tiff] = await Promise.all((['jpg', 'bmp', 'tiff'] as const).map(type => take(type, { dpi: 300 })));
  const view = (file: Uint8Array) => new DataView(file.buffer, file.byteOffset);
  // The chunk is put in at byte 33; its length takes four bytes, so its name is at 37 and its data
  // begin at 41.
  expect(String.fromCharCode(...png.subarray(37, 41))).toBe('pHYs');
  // 300 / 0.0254 rounds to 11811 pixels per metre, and the 1 after both numbers says that the unit
  // is the metre.
  expect([view(png).getUint32(41), view(png).getUint32(45), png[49]]).toEqual([11811, 11811, 1]);
  expect([jpg![13], view(jpg!).getUint16(14), view(jpg!).getUint16(16)]).toEqual([1, 300, 300]);
  // The field is at 24 in the bitmap header, which itself begins at 14.
  expect(view(bmp!).getUint32(38, true)).toBe(11811);
  expect(view(tiff!).getUint32(152, true)).toBe(300);
  expect(await decoded(jpg!, 'image/jpeg')).toMatchObject({ w: 1200, h: 300 });

  // Four inches at 8000 would be 32000 pixels wide. Halving both sides gives 16000 by 4000, and
  // the stated resolution halves as well, so the size in inches stays.
  const large = await take('png', { dpi: 8000 });
  expect([view(large).getUint32(16), view(large).getUint32(20)]).toEqual([16000, 4000]);
  expect(view(large).getUint32(41)).toBe(Math.round(4000 / 0.0254));
});

test('a member of a group is shown alone, where its group has it', async () => {
  const style = (color: string) => ({ style: { fill: { type: 'solid' as const, color }, line: { pattern: 0 } } });
  const doc = drawing({
    a: box(0.5, 0.5, 1, 1, style('#0000ff')),
    b: box(1.5, 0.5, 1, 1, style('#ff0000')),
    g: group(5, 4, 2, 1, ['a', 'b'], { angle: 90 }),
  });
  // One inch at 20 pixels without a margin gives 20 by 20. Red on all four sides shows that
  // neither the blue neighbour nor empty space got in, though the group is turned.
  const options = { area: 'selection', ids: ['b'], margin: 0, dpi: 20 };
  const found = await decoded(await exportPicture(doc, doc.pages[0]!, 'png', options), 'image/png');
  expect([found.w, found.h, ...sides(found)]).toEqual([20, 20, RED, RED, RED, RED]);
});
