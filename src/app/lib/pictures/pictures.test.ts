/*
 * Tests the reading of TIFF, the writing of PNG and the finding of a picture's size. Fixtures
 * stand for files of other programs, while tiff builds tiny files in memory, so that a case can
 * change a few tags and leave the rest valid. Expected pixels are worked out by formula or by
 * hand, not taken from the decoder.
 */
import { readFileSync } from 'node:fs';
import { unzlibSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { pixelSize } from './pixel-size.ts';
import { encodePng } from './png.ts';
import { UPRIGHT_CAMERA } from './testing/upright-camera.ts';
import { decodeTiff, tiffToPng } from './tiff.ts';
import { decodeLzw, unpackBits } from './tiff-compression.ts';

const fixture = (name: string) => new Uint8Array(readFileSync(new URL(`fixtures/${name}`, import.meta.url)));

type Tags = Record<number, number | number[]>;

/** A little-endian TIFF of one uncompressed strip, one pixel unless the tags say otherwise. */
function tiff(data: number[], tags: Tags = {}): Uint8Array {
  // Given tags replace these. Number keys are listed in ascending order, so the directory is
  // sorted by tag, as TIFF wants it, however a test writes them. The strip at 8 directly follows
  // the header.
  const all: Tags = { 256: 1, 257: 1, 258: 8, 262: 1, 273: 8, 277: 1, 279: data.length, ...tags };
  const entries = Object.entries(all).map(([tag, value]) => [Number(tag), [value].flat()] as const);
  const directory = 8 + data.length;
  let free = directory + 2 + 12 * entries.length;
  // The spare bytes take the lists of values that don't fit into their entries.
  const view = new DataView(new ArrayBuffer(free + 2000));
  // Written little-endian, this gives the bytes 49 49 2A 00.
  view.setUint32(0, 0x002a4949, true);
  view.setUint32(4, directory, true);
  data.forEach((byte, i) => void view.setUint8(8 + i, byte));
  view.setUint16(directory, entries.length, true);
  entries.forEach(([tag, values], i) => {
    const at = directory + 2 + 12 * i;
    view.setUint16(at, tag, true);
    view.setUint16(at + 2, 3, true);
    view.setUint32(at + 4, values.length, true);
    // An entry has four bytes for its values, enough for two of 16 bits. Three, such as [8, 8, 8],
    // go behind the directory, and the entry holds their place.
    const start = values.length > 2 ? free : at + 8;
    if (values.length > 2) {
      view.setUint32(at + 8, free, true);
      free += 2 * values.length;
    }
    values.forEach((value, k) => void view.setUint16(start + 2 * k, value, true));
  });
  return new Uint8Array(view.buffer);
}

const pixels = (bytes: Uint8Array) => decodeTiff(bytes) && [...decodeTiff(bytes)!.rgba];

describe('TIFF', () => {
  it.each([
    ['lzw-predictor.tif', () => 255],
    ['zip-big-endian.tif', () => 255],
    ['packbits-alpha.tif', (_x: number, y: number) => 255 - y * 10],
    ['palette.tif', null],
  ])('%s, written by another program, has its pixels', (name, alpha) => {
    const { w, h, rgba } = decodeTiff(fixture(name))!;
    const expected: number[] = [];
    for (let y = 0; y < 12; y++) {
      for (let x = 0; x < 20; x++) {
        // The factors keep each sample within a byte for 20 by 12 pixels: the largest are 228, 220
        // and 240.
        if (alpha) expected.push(x * 12, y * 20, (x + y) * 8, alpha(x, y));
        else expected.push(...(x < 10 ? [255, 0, 0, 255] : [0, 0, 255, 255]));
      }
    }
    expect([w, h]).toEqual([20, 12]);
    expect([...rgba]).toEqual(expected);
  });

  it('reads small samples, large samples and alpha', () => {
    const black = [0, 0, 0, 255];
    const white = [255, 255, 255, 255];
    // With 262 at 0 a set bit is black, so 1, 0, 1 become black, white, black. The other five bits
    // only fill the byte.
    expect(pixels(tiff([0b10100000], { 256: 3, 258: 1, 262: 0 }))).toEqual([...black, ...white, ...black]);
    expect(pixels(tiff([0x34, 0x12], { 258: 16 }))).toEqual([0x12, 0x12, 0x12, 255]);
    // Colours already multiplied by alpha have to be divided again: 64 * 255 / 128 gives 128
    // rounded, and 200 would give 398, which is held at 255.
    const associated = { 258: [8, 8, 8, 8], 262: 2, 277: 4, 338: 1 };
    expect(pixels(tiff([64, 0, 200, 128], associated))).toEqual([128, 0, 255, 128]);
  });

  it.each<[string, Uint8Array]>([
    ['colours for print', fixture('cmyk.tif')],
    ['16-bit samples stored as differences', fixture('predictor16.tif')],
    ['brightness and colour difference', tiff([1, 2, 3], { 258: [8, 8, 8], 262: 6, 277: 3 })],
    ['12 bits', tiff([1, 2], { 258: 12 })],
    ['separate planes', tiff([1], { 284: 2 })],
    ['tiles', tiff([1], { 322: 16 })],
    ['no size', tiff([1], { 256: 0 })],
    ['a fax', tiff([1], { 259: 4 })],
    ['a broken zlib stream', tiff([1, 2, 3, 4, 5, 6, 7], { 259: 8 })],
    ['no TIFF at all', new Uint8Array(20)],
  ])('gives none for %s', (_what, bytes) => {
    expect(tiffToPng(bytes)).toBeNull();
  });

  it('unpacks runs and strings, and leaves the rest at 0', () => {
    // 0xfd repeats the 7 for 257 - 253 = 4 times, 0x80 does nothing, and 1 copies the two bytes
    // after it.
    expect([...unpackBits(new Uint8Array([0xfd, 7, 0x80, 1, 8, 9]), 8)]).toEqual([7, 7, 7, 7, 8, 9, 0, 0]);
    // Codes of 9 bits: clear, 65, the string being made (65 65), then one beyond the table.
    const codes = [256, 65, 258, 400].map(code => code.toString(2).padStart(9, '0')).join('');
    // Four codes make 36 bits, so the fifth byte is filled up with zeros.
    const bytes = codes.match(/.{1,8}/g)!.map(byte => Number.parseInt(byte.padEnd(8, '0'), 2));
    expect([...decodeLzw(new Uint8Array(bytes), 5)]).toEqual([65, 65, 65, 0, 0]);
  });

  it('answers for damaged files, and soon', () => {
    // A fixed seed makes the same damage in each run, so a failure can be repeated.
    let seed = 3;
    const random = (below: number) => {
      seed = (seed * 48271) % 2147483647;
      return seed % below;
    };
    for (const name of ['lzw-predictor.tif', 'zip-big-endian.tif', 'packbits-alpha.tif', 'palette.tif']) {
      const whole = fixture(name);
      for (let round = 0; round < 500; round++) {
        // Odd rounds also cut the file short. The slice is a copy, which leaves the fixture whole
        // for the next round.
        const bytes = whole.slice(0, round % 2 ? random(whole.length) : whole.length);
        // One to eight bytes change. A file cut to nothing needs the 1, as a remainder by 0 is
        // NaN.
        for (let change = random(8); change >= 0; change--) bytes[random(bytes.length || 1)] = random(256);
        try {
          decodeTiff(bytes);
        } catch (error) {
          // Damage may end in an error or in wrong pixels; anything thrown must be an Error.
          expect(error).toBeInstanceOf(Error);
        }
      }
    }
  });
});

describe('PNG', () => {
  it('has the size, the pixels and the right sums', () => {
    const png = encodePng({ w: 1, h: 1, rgba: new Uint8Array([1, 2, 3, 4]) });
    const view = new DataView(png.buffer);
    expect([...png.subarray(0, 8)]).toEqual([137, 80, 78, 71, 13, 10, 26, 10]);
    // The header's data begin behind 8 bytes of signature, 4 of length and 4 of type. Their sum
    // follows at 16 + 13 = 29.
    expect([...png.subarray(16, 29)]).toEqual([0, 0, 0, 1, 0, 0, 0, 1, 8, 6, 0, 0, 0]);
    expect(view.getUint32(29)).toBe(0x1f15c489);
    // The length of the pixel data is at 33 and the data at 41. The leading 0 is the row's filter
    // byte.
    expect([...unzlibSync(png.subarray(41, 41 + view.getUint32(33)))]).toEqual([0, 1, 2, 3, 4]);
    expect(view.getUint32(png.length - 4)).toBe(0xae426082);
  });
});

describe('The size of a picture', () => {
  // Height stands before width: 0, 30 and then 1, 0, which is 256. The JPEG case puts a C4 segment
  // ahead, which must not be taken for a frame.
  const frame = [0xff, 0xc0, 0, 17, 8, 0, 30, 1, 0];
  it.each([
    ['PNG', [...encodePng({ w: 3, h: 2, rgba: new Uint8ClampedArray(24) })], { w: 3, h: 2 }],
    ['GIF', [...Buffer.from('GIF89a'), 4, 1, 5, 0], { w: 260, h: 5 }],
    ['JPEG', [0xff, 0xd8, 0xff, 0xc4, 0, 2, ...frame], { w: 256, h: 30 }],
    ['upright photo', [0xff, 0xd8, ...UPRIGHT_CAMERA, ...frame], { w: 30, h: 256 }],
    ['JPEG cut short', [0xff, 0xd8, 0xff, 0xc4, 0, 2], undefined],
    ['text', [65], undefined],
  ])('is read from a %s', (_, bytes, size) => {
    expect(pixelSize(Uint8Array.from(bytes))).toEqual(size);
  });
});
