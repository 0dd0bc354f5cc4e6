import {
  gunzipSync,
  Inflate,
  strFromU8,
  strToU8,
  type UnzipFileInfo,
  unzipSync,
  Zip,
  ZipDeflate,
  type Zippable,
  zipSync,
} from 'fflate';
import { crc32 } from './pictures/png.ts';
import type { Pieces } from './pieces.ts';

/** Entries by path. */
export type ZipFiles = Record<string, Uint8Array>;

/** Packs entries in their order; texts are written as UTF-8. Those named in `stored` are not compressed. */
export function writeZip(files: Record<string, Uint8Array | string>, stored: (path: string) => boolean = () => false) {
  const entries: Zippable = {};
  for (const [path, data] of Object.entries(files)) {
    const bytes = typeof data === 'string' ? strToU8(data) : data;
    entries[path] = [bytes, { level: stored(path) ? 0 : 6 }];
  }
  return zipSync(entries, { mtime: packingTime() });
}

/** The format knows the years 1980 to 2099, and clocks go wrong. */
function packingTime(): Date {
  const now = new Date();
  return now.getFullYear() >= 1980 && now.getFullYear() < 2100 ? now : new Date(1980, 0, 1);
}

/** Packs entries in their order, each made of texts that are asked for when their turn comes. */
export function* packParts(
  entries: Iterable<readonly [path: string, texts: Iterable<string>]>,
): Pieces<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = [];
  const zip = new Zip((error, part) => {
    if (error) throw error;
    parts.push(part);
  });
  for (const [path, texts] of entries) {
    const entry = new ZipDeflate(path, { level: 6 });
    entry.mtime = packingTime();
    zip.add(entry);
    let waiting = '';
    for (const text of texts) {
      waiting += text;
      if (waiting.length < SLICE) continue;
      entry.push(strToU8(waiting));
      waiting = '';
      yield;
    }
    entry.push(strToU8(waiting), true);
  }
  zip.end();
  return joined(parts);
}

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** Bytes that one file may unpack to: small files can be made that would fill any memory. */
export const LARGEST = 1 << 30;

const tooLarge = () => new Error('The file holds more than fits into memory');

/**
 * Reads a package; throws when it is no ZIP file, when one of its entries is damaged, and when entries are missing that it
 * once had.
 */
export function readZip(bytes: Uint8Array, wanted: (path: string) => boolean = () => true): ZipFiles {
  let size = 0;
  const measure = ({ name, originalSize }: UnzipFileInfo) => {
    if (wanted(name)) size += originalSize;
    return false;
  };
  unzipSync(bytes, { filter: measure });
  if (size > LARGEST) throw tooLarge();
  const files = unzipSync(bytes, { filter: entry => wanted(entry.name) });
  for (const [path, { checksum }] of directory(bytes)) {
    const data = Object.hasOwn(files, path) ? files[path] : undefined;
    if (data && crc32([data]) !== checksum) throw new Error(`${path} is damaged`);
  }
  return files;
}

/**
 * Gives what unpacks a single entry part by part, so that other work can go on between the parts; nothing for a path that
 * the package doesn't have. Throws as `readZip` does, for a damaged entry behind its last part.
 */
export function zipParts(bytes: Uint8Array): (path: string) => Generator<Uint8Array> | undefined {
  const paths = new Set<string>();
  const note = ({ name }: UnzipFileInfo) => {
    paths.add(name);
    return false;
  };
  unzipSync(bytes, { filter: note });
  const entries = directory(bytes);
  return path => (paths.has(path) ? unpacked(bytes, path, entries.get(path)) : undefined);
}

function* unpacked(bytes: Uint8Array, path: string, entry: Entry | undefined): Generator<Uint8Array> {
  if (!entry || entry.size === 0xffffffff) {
    yield readZip(bytes, wanted => wanted === path)[path]!;
    return;
  }
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const { at, size, method, checksum } = entry;
  const start = at + 30 + view.getUint16(at + 26, true) + view.getUint16(at + 28, true);
  const packed = bytes.subarray(start, start + size);
  if (method !== 0 && method !== 8) throw new Error(`${path} is packed in an unknown way`);
  const parts: Uint8Array[] = [];
  const stream = method === 8 && new Inflate(part => parts.push(part));
  let length = 0;
  let crc = 0;
  for (let from = 0; from === 0 || from < size; from += SLICE) {
    const slice = packed.subarray(from, from + SLICE);
    if (stream) stream.push(slice, from + SLICE >= size);
    else parts.push(slice);
    for (const part of parts.splice(0)) {
      length += part.length;
      if (length > LARGEST) throw tooLarge();
      crc = crc32([part], crc);
      yield part;
    }
  }
  if (crc !== checksum) throw new Error(`${path} is damaged`);
}

interface Entry {
  /** Place of its own header. */
  at: number;
  /** Packed. */
  size: number;
  method: number;
  checksum: number;
}

/** Goes through the package's directory; nothing is known of a package that is too large for its fields. */
function directory(bytes: Uint8Array): Map<string, Entry> {
  const found = new Map<string, Entry>();
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let end = bytes.length - 22;
  while (view.getUint32(end, true) !== 0x06054b50) end--;
  const count = view.getUint16(end + 8, true);
  let at = view.getUint32(end + 16, true);
  if (at === 0xffffffff) return found;
  let entries = 0;
  for (; at + 46 <= end && view.getUint32(at, true) === 0x02014b50; entries++) {
    const length = view.getUint16(at + 28, true);
    const name = bytes.subarray(at + 46, at + 46 + length);
    const isUtf8 = (view.getUint16(at + 8, true) & 0x800) !== 0;
    const path = strFromU8(name, !isUtf8);
    const entry = view.getUint32(at + 42, true);
    if (name.some((byte, i) => bytes[entry + 30 + i] !== byte))
      throw new Error(`The directory entry of ${path} is damaged`);
    found.set(path, {
      at: entry,
      size: view.getUint32(at + 20, true),
      method: view.getUint16(at + 10, true),
      checksum: view.getUint32(at + 16, true),
    });
    at += 46 + length + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
  if (entries !== count) throw new Error('The directory of the package is damaged');
  return found;
}

export const textOfBytes = strFromU8;
export const bytesOfText = strToU8;

/** Unpacks data that was packed with gzip; throws when it is damaged. */
export function gunzip(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const size = bytes.length < 4 ? 0 : new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4, true);
  if (size > LARGEST) throw tooLarge();
  return gunzipSync(bytes);
}

/** Unpacks data that was packed with DEFLATE alone; throws when it is damaged, or becomes longer than `limit`. */
export function inflate(bytes: Uint8Array, limit = LARGEST): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  let length = 0;
  const stream = new Inflate(part => {
    length += part.length;
    if (length > limit) throw tooLarge();
    parts.push(part);
  });
  for (let at = 0; at === 0 || at < bytes.length; at += SLICE)
    stream.push(bytes.subarray(at, at + SLICE), at + SLICE >= bytes.length);
  return joined(parts);
}

/** So much is unpacked at a time: a thousand times as much may come out. */
const SLICE = 1 << 15;
