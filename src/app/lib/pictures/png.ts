import { zlibSync } from 'fflate';

/** A picture as pixels: red, green, blue and alpha bytes, row by row from the top. */
export interface Pixels {
  w: number;
  h: number;
  rgba: Uint8Array | Uint8ClampedArray;
}

/** What becomes of a byte, and after it of the same byte followed by one, two and three zeros. */
let tables: Uint32Array | undefined;

function makeTables(): Uint32Array {
  const made = new Uint32Array(4 * 256);
  for (let byte = 0; byte < 256; byte++) {
    let value = byte;
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
    made[byte] = value;
  }
  for (let i = 256; i < made.length; i++) made[i] = made[made[i - 256]! & 0xff]! ^ (made[i - 256]! >>> 8);
  return made;
}

/** CRC-32 (ISO 3309) over byte arrays in turn, as PNG has it; `before` is that of what stands before them. */
export function crc32(parts: readonly Uint8Array[], before = 0): number {
  tables ??= makeTables();
  const of = tables;
  let crc = ~before;
  for (const part of parts) {
    let at = 0;
    // Four bytes at a time: drawings with photos are large.
    for (const end = part.length - 3; at < end; at += 4) {
      crc ^= part[at]! | (part[at + 1]! << 8) | (part[at + 2]! << 16) | (part[at + 3]! << 24);
      crc =
        of[768 + (crc & 0xff)]! ^ of[512 + ((crc >>> 8) & 0xff)]! ^ of[256 + ((crc >>> 16) & 0xff)]! ^ of[crc >>> 24]!;
    }
    for (; at < part.length; at++) crc = of[(crc ^ part[at]!) & 0xff]! ^ (crc >>> 8);
  }
  return ~crc >>> 0;
}

/** A part of a PNG file, with its length and checksum. */
export function pngChunk(type: string, data: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(12 + data.length);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, data.length);
  for (let i = 0; i < 4; i++) bytes[4 + i] = type.charCodeAt(i);
  bytes.set(data, 8);
  view.setUint32(8 + data.length, crc32([bytes.subarray(4, 8 + data.length)]));
  return bytes;
}

/** A PNG file of 8-bit RGBA pixels. */
export function encodePng({ w, h, rgba }: Pixels): Uint8Array<ArrayBuffer> {
  const row = 4 * w;
  const raw = new Uint8Array(h * (row + 1));
  for (let y = 0; y < h; y++) raw.set(rgba.subarray(y * row, (y + 1) * row), y * (row + 1) + 1);

  const header = new Uint8Array(13);
  const view = new DataView(header.buffer);
  view.setUint32(0, w);
  view.setUint32(4, h);
  header[8] = 8;
  header[9] = 6;

  const signature = new Uint8Array([137, 80, 78, 71, 13, 10, 26, 10]);
  const image = pngChunk('IDAT', zlibSync(raw, { level: 6 }));
  const parts = [signature, pngChunk('IHDR', header), image, pngChunk('IEND', new Uint8Array(0))];
  const file = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let at = 0;
  for (const part of parts) {
    file.set(part, at);
    at += part.length;
  }
  return file;
}
