/*
 * Runs the picture commands in a real browser, because they decode and draw actual images. The
 * tests put pictures into the store's document, run a command, and then look at the decoded width
 * of the asset, the crop on the shape and the undo steps. They cover compressing, automatic
 * balance, replacing a picture, turning an SVG into shapes, and putting symbols and fields into
 * text that is being edited. Commands that decode or read pictures are awaited, since their result
 * reaches the store only afterwards.
 */
import { h, render } from 'preact';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { commitTextEdit } from '../../canvas/text/commit.ts';
import { TextEditor } from '../../canvas/text/text-editor.tsx';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { ImageSpec, Rect, Shape } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { enabled, run } from '../../ui/commands.ts';
import { balanceOf } from './pictures.ts';
import './index.ts';

const shape = (id: string): Shape => store.docPage.shapes[id]!;
const asset = (id: string) => store.doc.assets[id]!;

/** A noisy picture as a data address: its size hardly depends on how well it is packed. */
function noise(w: number, h: number, mime = 'image/png'): string {
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  const surface = canvas.getContext('2d')!;
  const pixels = surface.createImageData(w, h);
  // The numbers come from a fixed seed, so each run gets the same picture. The products stay far
  // below the limit for exact integers, and the seed never becomes 0. Every fourth byte is the
  // alpha value and is set to opaque.
  for (let i = 0, seed = 1; i < pixels.data.length; i++) {
    seed = (seed * 16807) % 2147483647;
    pixels.data[i] = i % 4 === 3 ? 255 : seed % 256;
  }
  surface.putImageData(pixels, 0, 0);
  // The quality of 0.9 counts for JPEG; PNG ignores it.
  return canvas.toDataURL(mime, 0.9);
}

/**
 * Decodes the data and measures it, so a test sees the pixels that are really stored and not a
 * size noted somewhere.
 */
const widthOf = async (data: string) => {
  const image = new Image();
  image.src = data;
  await image.decode();
  return image.naturalWidth;
};

/**
 * Gives each picture a shape with the same id as its asset, 1 by 1 inch in size. That makes the
 * sums simple: at 96 pixels per inch such a shape needs 96 pixels. The mime type is cut out of the
 * data address, between "data:" and the first semicolon.
 */
function open(pictures: Record<string, string>, image: Partial<ImageSpec> = {}): void {
  const shapes = Object.keys(pictures).map(id => [id, box(2, 2, 1, 1, { image: { asset: id, ...image } })]);
  const doc = drawing(Object.fromEntries(shapes));
  for (const [id, data] of Object.entries(pictures)) doc.assets[id] = { mime: data.slice(5, data.indexOf(';')), data };
  store.setDoc(doc);
}

describe('compressing', () => {
  test('leaves as many pixels as the shown part needs', async () => {
    open({ png: noise(400, 400), jpeg: noise(400, 200, 'image/jpeg'), small: noise(98, 98) });
    const before = store.doc;
    await run('compressPictures', { ppi: 96, all: true });
    expect([await widthOf(asset('png').data), await widthOf(asset('jpeg').data)]).toEqual([96, 96]);
    expect([asset('png').mime, asset('jpeg').mime]).toEqual(['image/png', 'image/jpeg']);
    // With 98 pixels for the 96 needed there is too little to gain, so the asset stays the same
    // object.
    expect(asset('small')).toBe(before.assets.small);
    store.undo();
    expect(store.doc).toBe(before);

    // A quarter is cut off on either side, so 200 by 400 pixels are shown. Bringing the 400 down
    // to 96 takes the 200 to 48, and since the hidden parts are gone from the asset, the crop goes
    // back to zero.
    open({ png: noise(400, 400) }, { crop: { l: 0.25, r: 0.25, t: 0, b: 0 } });
    store.select(['png']);
    await run('compressPictures', { ppi: 96 });
    // Half of it is left, 96 pixels high.
    expect([await widthOf(asset('png').data), shape('png').image!.crop]).toEqual([48, { l: 0, t: 0, r: 0, b: 0 }]);
  });

  test('cuts away what no shape shows, in one step', async () => {
    const whole = { l: 0, t: 0, r: 0, b: 0 };
    open({ png: noise(40, 40) }, { crop: { ...whole, l: 0.5 } });
    store.exec('Another', (_, page) => {
      // The first shape shows the right half of the picture and this one the quarter to the left
      // of it. Together they need everything from 0.25 to 1, which is 30 of the 40 pixels.
      const image = { asset: 'png', crop: { ...whole, l: 0.25, r: 0.5 } };
      page.shapes.more = { ...JSON.parse(JSON.stringify(shape('png'))), id: 'more', image };
      page.root.push('more');
    });
    const before = store.doc;
    await run('compressPictures', { ppi: 96, all: true });
    expect(await widthOf(asset('png').data)).toBe(30);
    const crops = [shape('png'), shape('more')].map(({ image }) => image!.crop);
    // The crops are now counted in the smaller picture: the first hides 0.25 of the remaining 0.75
    // at the left, a third, and the second hides 0.5 of 0.75 at the right, two thirds.
    expect(crops).toEqual([
      { ...whole, l: expect.closeTo(1 / 3) },
      { ...whole, r: expect.closeTo(2 / 3) },
    ]);
    store.undo();
    expect(store.doc).toBe(before);
  });

  test('minds larger uses of a selected picture', async () => {
    open({ png: noise(400, 400) });
    store.exec('Larger', (_, page) => {
      // This shape uses the same asset at a width of 3 inches and is not selected. It still sets
      // the size, 3 × 96 = 288, because compressing for the small shape alone would blur it.
      page.shapes.wide = { ...JSON.parse(JSON.stringify(shape('png'))), id: 'wide', w: 3 };
      page.root.push('wide');
    });
    store.select(['png']);
    await run('compressPictures', { ppi: 96 });
    expect(await widthOf(asset('png').data)).toBe(288);
  });
});

test('balance: an even grey gets all the contrast there is, unseen pixels do not count', () => {
  // The grey is 51 / 255 = 0.2, so brightness is (0.5 - 0.2) × 0.6 = 0.18. There is no spread of
  // tones, and contrast ends at its upper limit of 0.8. The white pixel has no alpha; if it
  // counted, both values would differ.
  expect(balanceOf(new Uint8ClampedArray([51, 51, 51, 255, 255, 255, 255, 0]))).toEqual({
    brightness: 0.18,
    contrast: 0.8,
  });
  // Black and white have their mean in the middle and use the whole range, so nothing is left to
  // correct. The four zero bytes below are one unseen pixel, which gives no balance at all.
  expect(balanceOf(new Uint8ClampedArray([0, 0, 0, 255, 255, 255, 255, 255]))).toEqual({ brightness: 0, contrast: 0 });
  expect(balanceOf(new Uint8ClampedArray(4))).toBeNull();
});

describe('a picture', () => {
  let restore = () => {};
  // The arrow function looks restore up when it runs, so it calls the one that a test has set in
  // the meantime, even when that test failed halfway.
  afterEach(() => restore());

  test('gives its frame and adjustments to the one that replaces it, which fills the frame undistorted', async () => {
    const bytes = new Uint8Array(await (await fetch(noise(40, 80))).arrayBuffer());
    const openDialog = (async () => '/pictures/tall.png') as never;
    // Stands in for the file dialog and the disk, so that the command gets a picture of 40 by 80
    // pixels without asking anyone.
    restore = setBridge({ openDialog, readFile: async () => bytes, stat: async () => null });
    const whole = { l: 0, t: 0, r: 0, b: 0 };
    // Each row has the old picture's settings and the crop expected afterwards. A square frame
    // shows 40 of the 80 rows, so a quarter goes at top and bottom. In the third row the old crop
    // showed a quarter of the picture; 20 by 20 pixels around the same centre give 0.625 at the
    // top and 0.125 at the bottom. With a box there is no crop to set.
    for (const [image, shown] of [
      [{ brightness: 0.2 }, { ...whole, t: 0.25, b: 0.25 }],
      [{ crop: { ...whole, l: 0.5 } }, { ...whole, t: 0.25, b: 0.25 }],
      [{ crop: { l: 0.5, t: 0.5, r: 0, b: 0 } }, { l: 0.5, t: 0.625, r: 0, b: 0.125 }],
      [{ box: { x: 0, y: 0, w: 0.5, h: 1 }, round: true }, undefined],
    ] satisfies [Partial<ImageSpec>, ImageSpec['crop']][]) {
      open({ png: noise(10, 10) }, image);
      const before = shape('png');
      store.select(['png']);
      await run('changePicture');
      const { asset: changed, ...rest } = shape('png').image!;
      expect(asset(changed).name).toBe('tall.png');
      expect(shape('png')).toMatchObject({ x: 2, y: 2, w: before.w, h: before.h });
      expect(rest).toEqual({ ...image, ...(shown && { crop: shown }) });
    }
  });

  test('becomes shapes in a group that all connectors hold on to, with what was cut away', () => {
    const crop = { l: 0.5, t: 0, r: 0, b: 0 };
    const doc = drawing({
      a: box(3, 3, 2, 1, { angle: 30, image: { asset: 'svg', crop } }),
      b: box(7, 3),
      l: line('a', 'b'),
    });
    doc.assets.svg = { mime: 'image/svg+xml', data: `data:image/svg+xml,${encodeURIComponent('<svg>é</svg>')}` };
    store.setDoc(doc);
    store.select(['a']);
    // The command is off as long as nothing fills the slot that it hands the SVG to.
    expect(enabled('convertToShapes')).toBe(false);
    const svgToShapes = vi.fn((draft, page, _svg: string, _box: Rect) => {
      const id = `s${draft.nextId++}`;
      page.shapes[id] = { id, kind: 'shape', name: 'Path', x: 1, y: 0.5, w: 2, h: 1 };
      return [id];
    });
    slots.svgToShapes = svgToShapes;
    run('convertToShapes');
    slots.svgToShapes = undefined;
    // Half of the picture is cut away and the rest is 2 wide, so the whole is 4 by 1. The SVG
    // arrives decoded, with its accented letter intact.
    expect(svgToShapes.mock.calls[0]!.slice(2)).toEqual(['<svg>é</svg>', { x: 0, y: 0, w: 4, h: 1 }]);
    expect(shape('a')).toMatchObject({ kind: 'group', angle: 30, w: 4, h: 1, children: ['s1000'] });
    // The group keeps the id of the picture, and that is why the connector is still attached to
    // it.
    expect([shape('s1000').parent, 'image' in shape('a'), shape('l').conn!.begin]).toEqual([
      'a',
      false,
      { shape: 'a' },
    ]);
    expect(store.toast!.text).toBe('Made 1 shape. Ungroup to work with them one by one.');
  });
});

test('symbols and fields go to the caret of the edited text, in its format', async () => {
  const place = document.createElement('div');
  document.body.append(place);
  store.setDoc(drawing({ a: box(2, 2, 3, 1, { text: { paras: [{ runs: [{ t: 'ab', s: { bold: true } }] }] } }) }));
  // The text must be in editing, with the caret at its end, before the editor is drawn; the
  // insertions then land behind "ab" and take over its bold.
  store.set('editing', { id: 'a', select: 'end' });
  render(h(TextEditor, null), place);
  run('insertSymbol', { ch: '<', font: `Wing"dings'` });
  run('insertSymbol', '→');
  // The key holds quotes, an ampersand and angle brackets, which would break if they were read as
  // markup on the way through the editor. In the result the field is whole, and the sample is not
  // stored as its text.
  const f = { type: 'prop', arg: 'A "quoted" & <odd> key' };
  run('insertField', { f, sample: 'x < y' });
  run('insertSymbol', '.');
  // The insertions live in the editor until this call writes them to the shape.
  commitTextEdit();
  const s = { bold: true };
  expect(shape('a').text!.paras).toEqual([
    {
      runs: [
        { t: 'ab', s },
        { t: '<', s: { ...s, font: 'Wingdings' } },
        { t: '→', s },
        { t: '', f, s },
        { t: '.', s },
      ],
    },
  ]);
  place.remove();
});
