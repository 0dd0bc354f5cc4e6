/*
 * Lays out BMP and TIFF files byte by byte from RGBA pixels and passes GIF on to its own encoder.
 * The bitmap header and rows are built apart from the BMP file header, so that metafiles can take
 * the same parts, plain or with opacity. Numbers are little-endian, and offsets are worked out by
 * hand, so a header's size and the offsets behind it must change together.
 */
import type { Pixels } from '../../lib/pictures/png.ts';
import { encodeGif } from './encode-gif.ts';

/** A file of opaque pixels that says how many of them make an inch; a GIF has no place for that. */
export function encodeRaster(pixels: Pixels, pixelsPerInch: number, type: 'bmp' | 'tiff' | 'gif'): Uint8Array {
  if (type === 'bmp') return encodeBmp(pixels, pixelsPerInch);
  return type === 'tiff' ? encodeTiff(pixels, pixelsPerInch) : encodeGif(pixels);
}

/** Bytes of a row of a Windows bitmap with 24 bits for each pixel. */
const bitmapRow = (w: number): number => Math.ceil((w * 3) / 4) * 4;

/** The header of a Windows bitmap and its pixels, bottom row first, as metafiles have them too. */
export function bitmapParts(
  { w, h, rgba }: Pixels,
  pixelsPerInch = 0,
): { header: Uint8Array<ArrayBuffer>; bits: Uint8Array<ArrayBuffer> } {
  const row = bitmapRow(w);
  // Rows are padded to a multiple of four bytes: 3 pixels need 9 bytes and get 12, of which the
  // last 3 stay zero.
  const bits = new Uint8Array(row * h);
  for (let y = 0; y < h; y++) {
    let to = (h - 1 - y) * row;
    for (let from = y * w * 4; from < (y + 1) * w * 4; from += 4) {
      bits[to++] = rgba[from + 2]!;
      bits[to++] = rgba[from + 1]!;
      bits[to++] = rgba[from]!;
    }
  }
  return { header: bitmapHeader({ w, h }, 24, bits.length, pixelsPerInch), bits };
}

/** The same with the opacity of each pixel, by which its colours are multiplied: metafiles blend such bitmaps. */
export function blendedParts({ w, h, rgba }: Pixels): ReturnType<typeof bitmapParts> {
  const bits = new Uint8Array(4 * w * h);
  for (let y = 0; y < h; y++) {
    let to = (h - 1 - y) * w * 4;
    for (let from = y * w * 4; from < (y + 1) * w * 4; from += 4) {
      const opacity = rgba[from + 3]!;
      // Blue comes first, as in the plain bitmap. A red of 200 at opacity 128 is stored as 100.
      // Four bytes a pixel need no padding.
      for (const channel of [2, 1, 0]) bits[to++] = Math.round((rgba[from + channel]! * opacity) / 255);
      bits[to++] = opacity;
    }
  }
  return { header: bitmapHeader({ w, h }, 32, bits.length), bits };
}

/**
 * Fields that aren't set stay zero, which stands for no compression and no palette. A positive
 * height means that the bottom row comes first.
 */
function bitmapHeader({ w, h }: Omit<Pixels, 'rgba'>, bitsPerPixel: number, size: number, pixelsPerInch = 0) {
  const header = new Uint8Array(40);
  const view = new DataView(header.buffer);
  // An inch is 0.0254 metres: 96 pixels per inch become 3780 per metre.
  const perMetre = Math.round(pixelsPerInch / 0.0254);
  for (const [at, value] of [
    [0, 40],
    [4, w],
    [8, h],
    [20, size],
    [24, perMetre],
    [28, perMetre],
  ] as const)
    view.setUint32(at, value, true);
  view.setUint16(12, 1, true);
  view.setUint16(14, bitsPerPixel, true);
  return header;
}

function encodeBmp(pixels: Pixels, pixelsPerInch: number): Uint8Array {
  const { header, bits } = bitmapParts(pixels, pixelsPerInch);
  const start = 14 + header.length;
  const file = new Uint8Array(start + bits.length);
  const view = new DataView(file.buffer);
  view.setUint16(0, 0x4d42, true);
  view.setUint32(2, file.length, true);
  view.setUint32(10, start, true);
  file.set(header, 14);
  file.set(bits, start);
  return file;
}

const SHORT = 3;
const LONG = 4;
const RATIONAL = 5;

function encodeTiff({ w, h, rgba }: Pixels, pixelsPerInch: number): Uint8Array {
  // The directory starts at 8 and takes 2 + 11 × 12 + 4 bytes, so it ends at 146. Three shorts and
  // two rationals of 8 bytes follow, then the pixels at 168. One more entry moves all four by 12.
  const [bitsAt, acrossAt, downAt, start] = [146, 152, 160, 168];
  const size = w * h * 3;
  const file = new Uint8Array(start + size);
  const view = new DataView(file.buffer);
  // TIFF wants its entries in ascending order of tags. A value of more than four bytes is replaced
  // by its offset, as for the three bit depths and both resolutions.
  const entries = [
    [256, LONG, 1, w],
    [257, LONG, 1, h],
    [258, SHORT, 3, bitsAt],
    [259, SHORT, 1, 1],
    [262, SHORT, 1, 2],
    [273, LONG, 1, start],
    [277, SHORT, 1, 3],
    [278, LONG, 1, h],
    [279, LONG, 1, size],
    [282, RATIONAL, 1, acrossAt],
    [283, RATIONAL, 1, downAt],
  ] as const;
  view.setUint16(0, 0x4949, true);
  view.setUint16(2, 42, true);
  view.setUint32(4, 8, true);
  view.setUint16(8, entries.length, true);
  for (const [i, [tag, type, count, value]] of entries.entries()) {
    const at = 10 + 12 * i;
    view.setUint16(at, tag, true);
    view.setUint16(at + 2, type, true);
    view.setUint32(at + 4, count, true);
    view.setUint32(at + 8, value, true);
  }
  for (let i = 0; i < 3; i++) view.setUint16(bitsAt + 2 * i, 8, true);
  for (const at of [acrossAt, downAt]) {
    view.setUint32(at, Math.round(pixelsPerInch), true);
    view.setUint32(at + 4, 1, true);
  }
  for (let from = 0, to = start; from < w * h * 4; from += 4) {
    file[to++] = rgba[from]!;
    file[to++] = rgba[from + 1]!;
    file[to++] = rgba[from + 2]!;
  }
  return file;
}
