import { gunzipSync, inflateSync, strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import { crc32 } from './pictures/png.ts';

/** Entries by path. */
export type ZipFiles = Record<string, Uint8Array>;

/** Packs entries in their order; texts are written as UTF-8. Those named in `stored` are not compressed. */
export function writeZip(files: Record<string, Uint8Array | string>, stored: (path: string) => boolean = () => false) {
  const entries: Zippable = {};
  for (const [path, data] of Object.entries(files)) {
    const bytes = typeof data === 'string' ? strToU8(data) : data;
    entries[path] = [bytes, { level: stored(path) ? 0 : 6 }];
  }
  return zipSync(entries);
}

/**
 * Reads a package; throws when it is no ZIP file, when one of its entries is damaged, and when entries are missing that it
 * once had.
 */
export function readZip(bytes: Uint8Array, wanted?: (path: string) => boolean): ZipFiles {
  const files = unzipSync(bytes, wanted && { filter: entry => wanted(entry.name) });
  for (const [path, checksum] of checksums(bytes)) {
    const data = Object.hasOwn(files, path) ? files[path] : undefined;
    if (data && crc32([data]) !== checksum) throw new Error(`${path} is damaged`);
  }
  return files;
}

/** Goes through the package's directory; nothing is known of a package that is too large for its fields. */
function checksums(bytes: Uint8Array): Map<string, number> {
  const found = new Map<string, number>();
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
    const entry = view.getUint32(at + 42, true) + 30;
    if (name.some((byte, i) => bytes[entry + i] !== byte)) throw new Error(`The directory entry of ${path} is damaged`);
    found.set(path, view.getUint32(at + 16, true));
    at += 46 + length + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
  if (entries !== count) throw new Error('The directory of the package is damaged');
  return found;
}

export const textOfBytes = strFromU8;
export const bytesOfText = strToU8;

/** Unpacks data that was packed with gzip, or with DEFLATE alone; throws when it is damaged. */
export const gunzip = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => gunzipSync(bytes);
export const inflate = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => inflateSync(bytes);
