import type { Pixels } from '../../lib/pictures/png.ts';

/** Steps of red, green and blue in the palette that every file has. */
const STEPS = 6;
const STEP = 51;
const CLEAR = 256;
const END = 257;
const CODES = 4096;

/** A GIF file of opaque pixels, in 216 colours. */
export function encodeGif({ w, h, rgba }: Pixels): Uint8Array {
  const head = new Uint8Array(13 + 256 * 3 + 11).fill(255, 13);
  const view = new DataView(head.buffer);
  head.set([...'GIF89a'].map(letter => letter.charCodeAt(0)));
  head.set([247, 0, 0], 10);
  for (let i = 0; i < STEPS ** 3; i++) {
    const levels = [Math.floor(i / STEPS ** 2), Math.floor(i / STEPS) % STEPS, i % STEPS];
    head.set(
      levels.map(level => level * STEP),
      13 + 3 * i,
    );
  }
  const frame = head.length - 11;
  head.set([44, 0, 0, 0, 0, 0, 0, 0, 0, 0, 8], frame);
  for (const at of [6, frame + 5]) {
    view.setUint16(at, w, true);
    view.setUint16(at + 2, h, true);
  }
  const data = inBlocks(packed(indices(rgba, w * h)));
  const file = new Uint8Array(head.length + data.length + 1);
  file.set(head);
  file.set(data, head.length);
  file[file.length - 1] = 59;
  return file;
}

function indices(rgba: Pixels['rgba'], count: number): Uint8Array {
  const level = Uint8Array.from({ length: 256 }, (_, value) => Math.round(value / STEP));
  const found = new Uint8Array(count);
  for (let i = 0, at = 0; i < count; i++, at += 4)
    found[i] = level[rgba[at]!]! * STEPS ** 2 + level[rgba[at + 1]!]! * STEPS + level[rgba[at + 2]!]!;
  return found;
}

/** LZW with codes of 9 to 12 bits, least significant bit first. */
function packed(values: Uint8Array): Uint8Array {
  // Every value takes 12 bits at most, and every full table one more code.
  const out = new Uint8Array(Math.ceil(values.length * 1.51) + 16);
  let size = 0;
  let bits = 0;
  let waiting = 0;
  let width = 9;
  const emit = (code: number) => {
    bits |= code << waiting;
    for (waiting += width; waiting >= 8; waiting -= 8) {
      out[size++] = bits & 255;
      bits >>>= 8;
    }
  };
  // What follows a code by one more value: its own code, with the number of the table that it belongs to above it.
  const longer = new Uint32Array(CODES * 256);
  let table = 1;
  let next = END + 1;
  emit(CLEAR);
  let current = values[0] ?? 0;
  for (let i = 1; i < values.length; i++) {
    const value = values[i]!;
    const place = current * 256 + value;
    const known = longer[place]!;
    if (known >>> 12 === table) {
      current = known & (CODES - 1);
      continue;
    }
    emit(current);
    if (next < CODES) {
      longer[place] = (table << 12) | next++;
      if (next > 1 << width && width < 12) width++;
    } else {
      emit(CLEAR);
      table++;
      next = END + 1;
      width = 9;
    }
    current = value;
  }
  emit(current);
  emit(END);
  if (waiting > 0) out[size++] = bits & 255;
  return out.subarray(0, size);
}

/** Blocks of up to 255 bytes, each behind its length, and an empty one. */
function inBlocks(data: Uint8Array): Uint8Array {
  const blocks = new Uint8Array(data.length + Math.ceil(data.length / 255) + 1);
  let to = 0;
  for (let from = 0; from < data.length; from += 255) {
    const block = data.subarray(from, from + 255);
    blocks[to++] = block.length;
    blocks.set(block, to);
    to += block.length;
  }
  return blocks;
}
