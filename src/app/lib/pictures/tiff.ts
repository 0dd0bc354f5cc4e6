/*
 * Turns a TIFF picture into red, green, blue and alpha bytes, and those into a PNG file. The tags
 * of the first directory are read first, and size, depth and layout are checked by them before the
 * strips are unpacked into one image of packed rows. Differences between neighbours are then
 * undone in place, and the last loop spreads the samples over the pixels. A picture of a kind that
 * isn't read gives null, and `tiffToPng` turns thrown errors into null too.
 */
import { encodePng, type Pixels } from './png.ts';
import { decodeLzw, inflate, unpackBits } from './tiff-compression.ts';

const MAX_PIXELS = 40_000_000;
/**
 * Room for 8 bytes a pixel, as four samples of 16 bits need.
 */
const MAX_BYTES = 8 * MAX_PIXELS;
const MAX_VALUES = 2 ** 20;
/** Bytes that strips may inflate to beyond their size, all together. */
const MAX_EXCESS = 2 ** 26;
/** Bytes of one value by its type. */
const TYPE_SIZES = [1, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

const TAG = {
  width: 256,
  height: 257,
  bits: 258,
  compression: 259,
  photometric: 262,
  stripOffsets: 273,
  samples: 277,
  rowsPerStrip: 278,
  stripBytes: 279,
  planar: 284,
  predictor: 317,
  colorMap: 320,
  tileWidth: 322,
  extraSamples: 338,
};

/** The tags of the first image of a TIFF file; null when it is none. */
function readTags(bytes: Uint8Array): Map<number, number[]> | null {
  if (bytes.length < 8) return null;
  const order = String.fromCharCode(bytes[0]!, bytes[1]!);
  if (order !== 'II' && order !== 'MM') return null;
  const little = order === 'II';
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint16(2, little) !== 42) return null;
  const directory = view.getUint32(4, little);
  if (directory + 2 > bytes.length) return null;

  const values = (type: number, count: number, start: number): number[] => {
    const size = TYPE_SIZES[type] ?? 1;
    const list: number[] = [];
    // Stops at the end of the file or at `MAX_VALUES`, so a count that is too large gives a short
    // list instead of an error.
    for (let at = start; list.length < Math.min(count, MAX_VALUES) && at + size <= bytes.length; at += size) {
      if (type === 3) list.push(view.getUint16(at, little));
      else if (type === 4) list.push(view.getUint32(at, little));
      else if (type === 5) list.push(view.getUint32(at, little) / (view.getUint32(at + 4, little) || 1));
      else list.push(view.getUint8(at));
    }
    return list;
  };

  const tags = new Map<number, number[]>();
  const entries = view.getUint16(directory, little);
  for (let i = 0; i < entries; i++) {
    const at = directory + 2 + 12 * i;
    if (at + 12 > bytes.length) return null;
    const type = view.getUint16(at + 2, little);
    const count = view.getUint32(at + 4, little);
    // Up to four bytes stand in the entry itself, such as two values of type 3. Three of those
    // take 6 bytes, so the entry holds their place in the file instead.
    const inside = count * (TYPE_SIZES[type] ?? 1) <= 4;
    tags.set(view.getUint16(at, little), values(type, count, inside ? at + 8 : view.getUint32(at + 8, little)));
  }
  return tags;
}

/** The bytes of all strips, decompressed; null for a compression that is not read. */
function readStrips(
  bytes: Uint8Array,
  tags: Map<number, number[]>,
  rowSize: number,
  height: number,
): Uint8Array | null {
  const image = new Uint8Array(rowSize * height);
  // A missing or zero number makes one strip of the whole height.
  const rows = Math.min(tags.get(TAG.rowsPerStrip)?.[0] || height, height);
  const compression = tags.get(TAG.compression)?.[0] ?? 1;
  const counts = tags.get(TAG.stripBytes);
  let at = 0;
  let excess = 0;
  for (const [strip, offset] of (tags.get(TAG.stripOffsets) ?? []).entries()) {
    if (at >= image.length) break;
    // The last strip may be shorter: 10 rows in strips of 4 give 4, 4 and 2.
    const length = Math.min(rows * rowSize, image.length - at);
    const count = counts?.[strip] ?? bytes.length;
    // No compression doubles its input, so the rest can't belong to this strip.
    const data = bytes.subarray(offset, offset + Math.min(count, 2 * length + 1024));
    // Cut to its share, since more would run into the next strip or make `set` throw at the last
    // one.
    if (compression === 1) image.set(data.subarray(0, length), at);
    else if (compression === 32773) image.set(unpackBits(data, length), at);
    else if (compression === 5) image.set(decodeLzw(data, length), at);
    else if (compression === 8 || compression === 32946) {
      const inflated = inflate(data, length);
      image.set(inflated.out, at);
      excess += inflated.excess;
      if (excess > MAX_EXCESS) return null;
    } else return null;
    // Moves on by the full share even when the data was short, so later strips keep their rows and
    // the gap stays zero.
    at += length;
  }
  return image;
}

/** Reads a baseline TIFF picture; null for one of another kind. */
export function decodeTiff(bytes: Uint8Array): Pixels | null {
  const tags = readTags(bytes);
  if (!tags) return null;
  const tag = (name: keyof typeof TAG, missing: number) => Math.floor(tags.get(TAG[name])?.[0] ?? missing);
  const w = tag('width', 0);
  const h = tag('height', 0);
  const samples = tag('samples', 1);
  const depths = tags.get(TAG.bits) ?? [1];
  const bits = depths[0] ?? 1;
  const photometric = tag('photometric', samples >= 3 ? 2 : 1);
  const predictor = tag('predictor', 1);
  // Each row begins at a whole byte: 10 samples of 1 bit take 2 bytes.
  const rowSize = Math.ceil((w * samples * bits) / 8);
  // Must come before `readStrips`, which allocates the image by these sizes.
  if (!w || !h || !samples || w * h > MAX_PIXELS || rowSize * h > MAX_BYTES) return null;
  if (![1, 2, 4, 8, 16].includes(bits) || depths.some(depth => depth !== bits)) return null;
  if (photometric > 3 || (predictor !== 1 && !(predictor === 2 && bits === 8))) return null;
  if (tag('planar', 1) !== 1 || tags.has(TAG.tileWidth) || !tags.get(TAG.stripOffsets)) return null;

  const image = readStrips(bytes, tags, rowSize, h);
  if (!image) return null;
  if (predictor === 2) {
    for (let row = 0; row < image.length; row += rowSize) {
      // Goes from left to right because each sum needs its finished neighbour: 10, 5, 5 becomes
      // 10, 15, 20. The byte array wraps sums at 256.
      for (let at = row + samples; at < row + rowSize; at++) image[at] = image[at]! + image[at - samples]!;
    }
  }

  const highByte = bytes[0] === 0x49 ? 1 : 0;
  const most = 2 ** Math.min(bits, 8) - 1;
  /** A sample of one row by its number, of 16 bits the upper 8. */
  const sample = (row: number, index: number): number => {
    if (bits === 8) return image[row + index]!;
    if (bits === 16) return image[row + 2 * index + highByte]!;
    const bit = index * bits;
    // With 4 bits, index 3 begins at bit 12: the second byte of the row, shifted by 0, so its
    // lower half.
    return (image[row + (bit >> 3)]! >> (8 - bits - (bit & 7))) & most;
  };
  const light = (row: number, index: number) => {
    const value = sample(row, index);
    return most === 255 ? value : Math.round((value * 255) / most);
  };

  const rgba = new Uint8ClampedArray(4 * w * h);
  const colorMap = photometric === 3 ? tags.get(TAG.colorMap) : undefined;
  const colored = photometric === 2 && samples >= 3;
  const associated = colored && samples >= 4 && tag('extraSamples', 0) === 1;
  let at = 0;
  for (let y = 0; y < h; y++) {
    const row = y * rowSize;
    for (let x = 0; x < w; x++, at += 4) {
      const first = x * samples;
      if (colored) {
        const alpha = samples >= 4 ? light(row, first + 3) : 255;
        for (let i = 0; i < 3; i++) {
          const value = light(row, first + i);
          // Colours already multiplied by alpha are divided by it again: 64 at alpha 128 becomes
          // 128. Alpha 0 can't divide, and the clamped array caps results above 255.
          rgba[at + i] = associated && alpha ? Math.round((value * 255) / alpha) : value;
        }
        rgba[at + 3] = alpha;
      } else if (colorMap) {
        const index = sample(row, first);
        // The map lists all reds, then all greens, then all blues: of 768 entries, the green of
        // index 5 is number 261.
        const third = Math.floor(colorMap.length / 3);
        for (let i = 0; i < 3; i++) rgba[at + i] = (colorMap[i * third + index] ?? 0) >> 8;
        rgba[at + 3] = 255;
      } else {
        const value = light(row, first);
        rgba.fill(photometric === 0 ? 255 - value : value, at, at + 3);
        rgba[at + 3] = samples >= 2 ? light(row, first + 1) : 255;
      }
    }
  }
  return { w, h, rgba };
}

/** A TIFF picture as a PNG file; null when it can't be read. */
export function tiffToPng(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  try {
    const picture = decodeTiff(bytes);
    return picture && encodePng(picture);
  } catch {
    return null;
  }
}
