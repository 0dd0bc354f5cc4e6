/*
 * Feeds pictures through `readDrawing` in a real browser and checks the size of the page, the
 * shapes and the refusals. The imported modules register themselves when they load, so the tests
 * need no setup beyond `slots.svgToShapes`, which decides whether an SVG file becomes shapes or
 * one picture. The last test goes through the store instead, with pictures whose parts multiply at
 * each level of nesting.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { newDoc } from '../core/model/create.ts';
import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import { box } from '../core/testing/drawing.ts';
import './endless-pictures.ts';
import './picture-readers.ts';
import { readDrawing } from './readers.ts';

const svg = (attributes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}><rect width="9" height="9"/></svg>`;
const read = (data: BlobPart, path: string) =>
  new Response(new Blob([data])).bytes().then(bytes => readDrawing(bytes, path));

async function png(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  // Nothing is drawn, but some browsers refuse to convert a canvas that has no context.
  canvas.getContext('2d');
  return canvas.convertToBlob();
}

// The slot is shared by the whole module, so a converter left in it would change the tests that
// follow.
afterEach(() => {
  slots.svgToShapes = undefined;
});

test('a picture opens in its own size on a page around it', async () => {
  const { doc, asCopy } = await read(await png(288, 96), '/d/Photo 1.PNG');
  const [page] = doc.pages;
  expect(asCopy).toBe(true);
  // At 96 pixels to the inch the picture is 3 by 1; one inch more each way gives 4 by 2, with the
  // picture's centre at 2, 1.
  expect([page!.w, page!.h]).toEqual([4, 2]);
  expect(page!.shapes.s1).toMatchObject({ kind: 'image', name: 'Photo 1', x: 2, y: 1, w: 3, h: 1 });
  expect(doc.assets).toMatchObject({ img1: { mime: 'image/png', name: 'Photo 1.PNG' } });
  // 9600 pixels would be 100 inches, so the scale drops to 40 / 9600; the height of about 0.04 is
  // then raised to 0.25.
  expect((await read(await png(9600, 10), 'wide.png')).doc.pages[0]!.shapes.s1).toMatchObject({ w: 40, h: 0.25 });
});

test('an SVG file opens as shapes', async () => {
  slots.svgToShapes = (_doc, page, _svg, { x, y, w, h }) => {
    page.shapes.s5 = box(x, y, w, h)('s5', page);
    return ['s5'];
  };
  // The height follows from the viewBox: 2 inches at 20 to 10 is 1. Half an inch of room on each
  // side makes the page 3 by 2.
  const { doc } = await read(svg('width="2in" viewBox="0 0 20 10"'), 'Plan.svg');
  expect(doc.props.title).toBe('Plan');
  expect(doc.pages[0]).toMatchObject({ w: 3, h: 2, root: ['s5'], shapes: { s5: { x: 0.5, y: 0.5, w: 2, h: 1 } } });
});

test('an SVG file without shapes that can be read opens as one picture in its own size, packed or not', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A converter that throws must not lose the file: it is shown as a picture instead.
  slots.svgToShapes = () => {
    throw new Error('no shapes');
  };
  const packed = new Blob([svg('viewBox="0 0 384 96"')]).stream().pipeThrough(new CompressionStream('gzip'));
  // The sizes come from a viewBox alone (384 / 96 = 4), from units (72pt is 1 inch) and from a
  // bare width. The last file has no extension and a `>` inside both an entity and a comment, so
  // only its root element tells what it is.
  const files: [BlobPart, string, number, number][] = [
    [await new Response(packed).blob(), 'Plan.svgz', 4, 1],
    [svg('width="2in" height="72pt"'), 'Plan.svg', 2, 1],
    [`<?xml version="1.0"?><!DOCTYPE svg [<!ENTITY a "b>">]><!-- > -->${svg('width="96"')}`, 'drawing', 1, 3],
  ];
  for (const [data, path, w, h] of files) {
    const [page] = (await read(data, path)).doc.pages;
    expect(page!.shapes.s1).toMatchObject({ kind: 'image', w: expect.closeTo(w), h: expect.closeTo(h) });
    expect([page!.w, page!.h]).toEqual([w + 1, h + 1]);
  }
});

/** An SVG picture that would show 10 to the power of `depth` lines. */
function copiesOfCopies(depth: number): string {
  // The text grows by one group per level while the lines multiply by ten: g2 shows g1 ten times,
  // which is 100 lines.
  const group = (i: number) => `<g id="g${i}">${`<use href="#g${i - 1}"/>`.repeat(10)}</g>`;
  const groups = Array.from({ length: depth }, (_, i) => group(i + 1)).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg"><path id="g0" d="M0 0h9"/>${groups}</svg>`;
}

/** The same with patterns that are filled with patterns, which their elements or a style sheet name. */
function fillsOfFills(depth: number, inSheet: boolean): string {
  // `part(0)` names a pattern that doesn't exist, which ends the chain.
  const part = (i: number) => `<path d="M0 0h9v9" ${inSheet ? 'class="f' : 'fill="url(#p'}${i}${inSheet ? '' : ')'}"/>`;
  const fills = Array.from({ length: depth }, (_, i) => `<pattern id="p${i + 1}">${part(i).repeat(10)}</pattern>`);
  const rules = Array.from({ length: depth + 1 }, (_, i) => `.f${i} { fill: url('#p${i}') }`).join('\n');
  return `<svg xmlns="http://www.w3.org/2000/svg"><style>${rules}</style>${fills.join('')}${part(depth)}</svg>`;
}

/** The same with marks at the corners of marks. */
function marksOfMarks(depth: number): string {
  // Ten points have eight between the ends, and `marker-mid` marks just those: depth 3 gives 8 * 8
  // * 8 = 512 innermost lines, depth 9 over 134 million.
  const line = (i: number) => `<path d="M0 0${'L1 1'.repeat(9)}" marker-mid="url(#m${i})"/>`;
  const marks = Array.from({ length: depth }, (_, i) => `<marker id="m${i + 1}">${line(i)}</marker>`);
  return `<svg xmlns="http://www.w3.org/2000/svg">${marks.join('')}${line(depth)}</svg>`;
}

// The first four are refused by messages for their kind. The last two end in `UnknownFile`, the
// gzip file because `unpacked` gives that error for whatever can't be unpacked.
test.each([
  ['photo.jpg', '\xff\xd8\xff cut short', 'This picture could not be read.'],
  ['drawing.svg', '<svg xmlns="http://www.w3.org/2000/svg"><rect', 'This picture could not be read.'],
  ['endless.svg', copiesOfCopies(30), 'This picture could not be read.'],
  ['old.wmf', '\x01\0\x09\0 cut', 'This metafile could not be read.'],
  ['photo.png', 'no picture', 'The file is damaged, or of a kind'],
  ['plan.svgz', '\x1f\x8b broken', 'The file is damaged, or of a kind'],
])('%s that is damaged is refused', async (name, text, message) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Each letter becomes one byte, so `\xff` stays 0xff and isn't encoded as UTF-8.
  await expect(
    read(
      Uint8Array.from(text, char => char.charCodeAt(0)),
      name,
    ),
  ).rejects.toThrow(message);
});

test('a drawing with pictures that nobody can draw opens without them', () => {
  const address = (text: string) => `data:image/svg+xml,${encodeURIComponent(text)}`;
  const picture = (text: string) => ({ mime: 'image/svg+xml', data: address(text) });
  // These nest too, but only to 10,000 fills and 512 marks, so nesting alone must not cost a
  // picture its data.
  const sound = {
    plain: picture(svg('width="9"')),
    filled: picture(fillsOfFills(4, true)),
    marked: picture(marksOfMarks(3)),
  };
  const endless = {
    copies: picture(copiesOfCopies(30)),
    fills: picture(fillsOfFills(12, false)),
    rules: picture(fillsOfFills(12, true)),
    marks: picture(marksOfMarks(9)),
    inner: picture(`<svg xmlns="http://www.w3.org/2000/svg"><image href="${address(copiesOfCopies(30))}"/></svg>`),
  };
  store.setDoc({ ...newDoc(), assets: { ...sound, ...endless } });
  // The entries stay under their ids with empty data, so shapes that name them still find an
  // asset.
  const lost = Object.keys(endless).map(id => [id, { mime: 'image/svg+xml', data: '' }]);
  expect(store.doc.assets).toEqual({ ...sound, ...Object.fromEntries(lost) });
});
