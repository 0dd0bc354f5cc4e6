/*
 * Follows pictures from the bytes of a file to a shape on the page, and checks that a failed save
 * is reported. Bytes are turned into data addresses by `pictureFile`, either directly or through
 * `pickPictures` with a made-up host. Placing and sizing are tested apart from that, with short
 * addresses and plain numbers. The host is shared state of the module, so it is taken away again
 * after each test.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, test, vi } from 'vitest';
import type { Bridge } from '../../../host/bridge.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import { edit } from '../core/testing/edit.ts';
import { setBridge } from '../lib/bridge.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../lib/data-url.ts';
import { sourceOf } from '../lib/pictures/source-files.ts';
import { addPicture } from './add-picture.ts';
import { mimeOf, pickPictures, pictureFile } from './picture-files.ts';
import { fitPictureSize } from './picture-size.ts';
import { saveFile } from './save-file.ts';

// Without this, a host set by one test would stay for the next, and the first expectation on
// `pickPictures` needs there to be none.
afterEach(() => setBridge(undefined));

const bytes = (text: string) => new TextEncoder().encode(text);
const fixture = (path: string) => new Uint8Array(readFileSync(new URL(`../lib/${path}`, import.meta.url)));

test('metafiles and TIFF pictures become what the page can show, whatever they are called', () => {
  const { mime, data } = pictureFile('plan.png', fixture('metafile/fixtures/drawing.emf'));
  expect(mime).toBe('image/svg+xml');
  expect(new TextDecoder().decode(dataUrlToBytes(data)!.bytes)).toMatch(/^<svg/);
  expect(pictureFile('plan.wmf', fixture('metafile/fixtures/drawing.wmf')).mime).toBe('image/svg+xml');
  // The first four bytes are the signature of a little-endian TIFF, so the file is taken for one
  // and fails only when it is converted.
  expect(() => pictureFile('scan.tif', bytes('II*\0 broken'))).toThrow('The picture "scan.tif" can\'t be read.');
});

test('files of any name are taken for what they hold; what is no picture is refused', () => {
  // These bytes begin a JPEG file; the name has no extension that could help.
  expect(pictureFile('photo', new Uint8Array([0xff, 0xd8, 0xff, 0xe0])).mime).toBe('image/jpeg');
  expect(pictureFile('plan.xml', bytes('<?xml version="1.0"?>\n<svg width="1">')).mime).toBe('image/svg+xml');
  expect(() => pictureFile('notes.txt', bytes('Buy milk'))).toThrow('"notes.txt" is no picture.');
});

test('chosen files are read in order; a missing host and a cancelled dialog give none', async () => {
  expect(await pickPictures()).toEqual([]);
  // The first call of the dialog gives two paths, the second gives null as a cancelled one does.
  const openDialog = vi.fn().mockResolvedValueOnce(['C:\\a\\One.JPEG', '/b/two.gif']).mockResolvedValueOnce(null);
  const stat = async () => ({ size: 1, mtime: 7 });
  // Each file holds its own path as text, which has no picture signature, so the type comes from
  // the extension, in capitals too.
  setBridge({ openDialog, readFile: async (path: string) => bytes(path), stat } as Partial<Bridge>);
  expect((await pickPictures()).map(({ name, mime }) => [name, mime])).toEqual([
    ['One.JPEG', 'image/jpeg'],
    ['two.gif', 'image/gif'],
  ]);
  // The source is filed under the data address, so building the same address from the same bytes
  // and type finds it.
  expect(sourceOf(bytesToDataUrl(bytes('/b/two.gif'), 'image/gif'))).toEqual({ path: '/b/two.gif', mtime: 7 });
  expect(await pickPictures()).toEqual([]);
  expect(mimeOf('scan.tif')).toBe('image/png');
});

test('a picture is stored once, lies in front and joins the active layers', () => {
  const layer = { print: true, visible: true, lock: false, snap: true, glue: true, color: null };
  const layers = ['x', 'y', 'z'].map(id => ({ ...layer, id, name: id, active: id !== 'y' }));
  const page = edit(drawing({ a: box(2, 2) }, { layers }), (doc, draft) => {
    addPicture(doc, draft, 'data:,1', 'image/png', 'Logo.final.png', { x: 1, y: 2 }, 3, 4);
    // The same address again must share the asset, and a name that is nothing but an extension
    // falls back to `Picture`.
    addPicture(doc, draft, 'data:,1', 'image/png', '.png', { x: 1, y: 2 }, 3, 4);
    expect(Object.keys(doc.assets)).toHaveLength(1);
  });
  // The box drawn first is skipped; the pictures come after it in `root`, which puts them in
  // front.
  const [, first, second] = page.root.map(id => page.shapes[id]!);
  expect([first!.name, second!.name, first!.layers]).toEqual(['Logo.final', 'Picture', ['x', 'z']]);
  expect(first!.image).toEqual(second!.image);
});

test('a large picture shrinks into its part of the view, a small one keeps its size', () => {
  // At 96 pixels to the inch this is 10 by 5 inches. The width may take 0.8 of 8.5, which is 6.8,
  // so the scale is 0.68 and the height 3.4.
  expect(fitPictureSize({ w: 960, h: 480 }, { w: 8.5, h: 11 })).toEqual({
    w: expect.closeTo(6.8),
    h: expect.closeTo(3.4),
  });
  // One pixel is about 0.01 inch high, so the least height of 0.1 applies while the width stays at
  // 1 inch.
  expect(fitPictureSize({ w: 96, h: 1 }, { w: 8.5, h: 11 })).toEqual({ w: 1, h: 0.1 });
});

test('a file that could not be written is no saved file', async () => {
  const writeFile = vi.fn().mockRejectedValue(new Error('The disk is full.'));
  setBridge({ saveDialog: async () => '/tmp/x.csv', writeFile } as Partial<Bridge>);
  // The error of the host has to come through; a path given back here would pass for a finished
  // save.
  await expect(saveFile('x.csv', 'a', { name: 'CSV', extensions: ['csv'] })).rejects.toThrow('The disk is full.');
});
