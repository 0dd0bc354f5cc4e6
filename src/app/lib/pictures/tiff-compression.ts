import { Unzlib } from 'fflate';

/** Bytes that one inflate step is given, so that a short strip can't unfold into gigabytes at once. */
const STEP = 16_384;

/** Unpacks PackBits into a buffer of the given length; what is not there stays 0. */
export function unpackBits(data: Uint8Array, length: number): Uint8Array {
  const out = new Uint8Array(length);
  let at = 0;
  let size = 0;
  while (at < data.length && size < length) {
    const count = data[at++]!;
    if (count < 128) {
      out.set(data.subarray(at, at + Math.min(count + 1, length - size)), size);
      at += count + 1;
      size += count + 1;
    } else if (count > 128) {
      if (at < data.length) out.fill(data[at]!, size, size + 257 - count);
      at++;
      size += 257 - count;
    }
  }
  return out;
}

const CLEAR = 256;
const END = 257;
const CODES = 4096;

/** Decodes TIFF's LZW into a buffer of the given length; what is not there stays 0. */
export function decodeLzw(data: Uint8Array, length: number): Uint8Array {
  const out = new Uint8Array(length);
  // A string is its code's last byte behind the string of another code.
  const before = new Uint16Array(CODES);
  const last = new Uint8Array(CODES);
  const first = new Uint8Array(CODES);
  const sizes = new Uint16Array(CODES);
  for (let code = 0; code < 256; code++) {
    last[code] = code;
    first[code] = code;
    sizes[code] = 1;
  }
  let count = END + 1;
  let width = 9;
  let previous = -1;
  let bits = 0;
  let held = 0;
  let at = 0;
  let size = 0;

  while (size < length) {
    while (held < width && at < data.length) {
      bits = ((bits << 8) | data[at++]!) & 0xffffff;
      held += 8;
    }
    if (held < width) break;
    held -= width;
    const code = (bits >>> held) & ((1 << width) - 1);
    if (code === END) break;
    if (code === CLEAR) {
      count = END + 1;
      width = 9;
      previous = -1;
      continue;
    }
    if (code > count || (code === count && previous < 0)) break;
    const start = code === count ? first[previous]! : first[code]!;
    if (previous >= 0 && count < CODES) {
      before[count] = previous;
      last[count] = start;
      first[count] = first[previous]!;
      sizes[count] = sizes[previous]! + 1;
      count++;
    }
    const end = size + sizes[code]!;
    for (let to = end - 1, from = code; to >= size; to--, from = before[from]!) {
      if (to < length) out[to] = last[from]!;
    }
    size = end;
    previous = code;
    if (count + 1 >= 1 << width && width < 12) width++;
  }
  return out;
}

/**
 * Inflates a zlib stream into a buffer of the given length and says how much more there was; throws when the stream is
 * damaged.
 */
export function inflate(data: Uint8Array, length: number): { out: Uint8Array; excess: number } {
  const out = new Uint8Array(length);
  let size = 0;
  const stream = new Unzlib(chunk => {
    if (size < length) out.set(chunk.subarray(0, length - size), size);
    size += chunk.length;
  });
  for (let at = 0; at < data.length && size < length; at += STEP) {
    stream.push(data.subarray(at, at + STEP), at + STEP >= data.length);
  }
  return { out, excess: Math.max(0, size - length) };
}
