import { ByteReader } from '../byte-reader.ts';
import { bytesToDataUrl } from '../data-url.ts';

/** Bytes of the header, colour masks and palette in front of a bitmap's pixels. */
function pixelOffset(dib: ByteReader): number {
  const header = dib.u32(0);
  if (header === 12) {
    const bits = dib.u16(10);
    return 12 + (bits <= 8 ? 3 * 2 ** bits : 0);
  }
  const bits = dib.u16(14);
  const colors = dib.u32(32) || (bits <= 8 ? 2 ** bits : 0);
  const masks = header === 40 ? ({ 3: 12, 6: 16 }[dib.u32(16)] ?? 0) : 0;
  return header + 4 * colors + masks;
}

/**
 * A bitmap as it stands in metafiles and on the clipboard, made a BMP file; a BMP file stays as it is. `head` is the
 * length of all that stands before the pixels, where the caller knows it.
 */
export function dibToBmp(dib: Uint8Array, head?: number): Uint8Array {
  if (dib[0] === 0x42 && dib[1] === 0x4d) return dib;
  const file = new Uint8Array(14 + dib.length);
  const view = new DataView(file.buffer);
  file[0] = 0x42;
  file[1] = 0x4d;
  view.setUint32(2, file.length, true);
  view.setUint32(10, 14 + (head ?? pixelOffset(new ByteReader(dib))), true);
  file.set(dib, 14);
  return file;
}

const FILE_HEADER = 14;
const PLAIN_HEADER = 40;
/** The header that says where a pixel has its opacity. */
const FULL_HEADER = 108;
const SRGB = 0x73524742;

/**
 * A BMP file as metafiles blend it with what is there: its colours are multiplied by their opacity already. Gives one
 * that every program reads; other bitmaps than those of 32 bits have no opacity and stay.
 */
export function blendedBmp(bmp: Uint8Array): Uint8Array {
  const reader = new ByteReader(bmp);
  if (reader.u32(FILE_HEADER) !== PLAIN_HEADER || reader.u16(28) !== 32 || reader.u32(30) !== 0) return bmp;
  const pixels = bmp.subarray(reader.u32(10));
  const start = FILE_HEADER + FULL_HEADER;
  const file = new Uint8Array(start + pixels.length);
  file.set(bmp.subarray(0, FILE_HEADER + PLAIN_HEADER));
  const view = new DataView(file.buffer);
  const masks = [0x00ff0000, 0x0000ff00, 0x000000ff, 0xff000000, SRGB];
  const fields = [
    [2, file.length],
    [10, start],
    [FILE_HEADER, FULL_HEADER],
    [30, 3],
    ...masks.map((mask, i) => [FILE_HEADER + PLAIN_HEADER + 4 * i, mask] as const),
  ] as const;
  for (const [at, value] of fields) view.setUint32(at, value, true);
  for (let i = 0; i + 3 < pixels.length; i += 4) {
    const opacity = pixels[i + 3]!;
    for (let c = 0; c < 3; c++) file[start + i + c] = opacity && Math.min(255, (pixels[i + c]! * 255) / opacity);
    file[start + i + 3] = opacity;
  }
  return file;
}

/** A BMP file of one bit a pixel with other colours for 0 and 1, both such as "#9400d3". */
export function inTwoColors(bmp: Uint8Array, zero: string, one: string): Uint8Array {
  const reader = new ByteReader(bmp);
  if (reader.u32(FILE_HEADER) !== PLAIN_HEADER || reader.u16(28) !== 1) return bmp;
  const start = FILE_HEADER + PLAIN_HEADER;
  const pixels = bmp.subarray(reader.u32(10));
  const file = new Uint8Array(start + 8 + pixels.length);
  file.set(bmp.subarray(0, start));
  const view = new DataView(file.buffer);
  view.setUint32(2, file.length, true);
  view.setUint32(10, start + 8, true);
  view.setUint32(46, 2, true);
  for (const [i, color] of [zero, one].entries()) {
    view.setUint32(start + 4 * i, Number.parseInt(color.slice(1), 16) || 0, true);
  }
  file.set(pixels, start + 8);
  return file;
}

/** Width and height in pixels of a BMP file. */
export function bmpSize(bmp: Uint8Array): { width: number; height: number } {
  const reader = new ByteReader(bmp);
  if (reader.u32(14) === 12) return { width: reader.u16(18), height: reader.u16(20) };
  return { width: Math.abs(reader.i32(18)), height: Math.abs(reader.i32(22)) };
}

export const bmpDataUrl = (bmp: Uint8Array) => bytesToDataUrl(bmp, 'image/bmp');
