/*
 * Packs a drawing with `packAside`, writes the content out in pieces, loads the bytes with
 * `loadOrvandel` and compares the result with what went in. Size and type decide which pictures
 * `photosOf` may leave for `withStoredFiles` and which stay with `saveOrvandel`.
 */
import { expect, test } from 'vitest';
import type { MadeContent } from '../../../../host/bridge.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { loadOrvandel } from './native-package.ts';
import { packAside } from './pack-aside.ts';

/** The content as the host writes it. */
function written(content: MadeContent, piece: number): Uint8Array {
  const bytes = new Uint8Array(content.length);
  for (let at = 0; at < bytes.length; at += piece)
    bytes.set(content.subarray(at, Math.min(at + piece, bytes.length)), at);
  return bytes;
}

test('a drawing with large photos comes back as it was, in whatever pieces it is written', async () => {
  const photo = (mime: string, size: number) => ({
    mime,
    data: bytesToDataUrl(
      Uint8Array.from({ length: size }, (_, i) => (i * i) >> 5),
      mime,
    ),
  });
  const blanks = photo('image/png', 900_002);
  // Base64 makes four letters of three bytes, so 1,000,000 bytes exceed the 1 << 20 letters of
  // `LARGE`. The last group of three is full in `drawn`, one byte short in `odd` and two short in
  // `large`.
  const assets = {
    small: photo('image/png', 10),
    large: photo('image/jpeg', 1_000_000),
    odd: photo('image/png', 1_000_001),
    drawn: photo('image/bmp', 900_000),
    spaced: { ...blanks, data: blanks.data.replace(',', ', ') },
  };
  const shapes = Object.keys(assets).map(asset => [asset, box(1, 1, 1, 1, { image: { asset } })]);
  const doc = { ...drawing(Object.fromEntries(shapes)), assets };
  const content = await packAside(doc, Uint8Array.of(9));
  // 99,991 isn't a multiple of three, so pieces also begin inside a base64 group.
  for (const piece of [99_991, content.length]) {
    const loaded = loadOrvandel(written(content, piece));
    expect(loaded.doc.pages).toEqual(doc.pages);
    expect(loaded.doc.assets).toEqual({ ...assets, spaced: blanks });
    expect(loaded.thumbnail).toEqual(Uint8Array.of(9));
  }
});
