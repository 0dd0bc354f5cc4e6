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

/** Reads a package; throws when it is no ZIP file or one of its entries is damaged. */
export function readZip(bytes: Uint8Array, wanted?: (path: string) => boolean): ZipFiles {
  const files = unzipSync(bytes, wanted && { filter: entry => wanted(entry.name) });
  for (const [path, checksum] of new Map(checksums(bytes))) {
    const data = Object.hasOwn(files, path) ? files[path] : undefined;
    if (data && crc32([data]) !== checksum) throw new Error(`${path} is damaged`);
  }
  return files;
}

/** What the package's directory says of its entries; nothing for one too large for the fields. */
function* checksums(bytes: Uint8Array): Generator<[path: string, checksum: number]> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let end = bytes.length - 22;
  while (end >= 0 && view.getUint32(end, true) !== 0x06054b50) end--;
  if (end < 0) return;
  let at = view.getUint32(end + 16, true);
  while (at + 46 <= end && view.getUint32(at, true) === 0x02014b50) {
    const name = at + 46;
    const data = name + view.getUint16(at + 28, true);
    const isUtf8 = (view.getUint16(at + 8, true) & 0x800) !== 0;
    yield [strFromU8(bytes.subarray(name, data), !isUtf8), view.getUint32(at + 16, true)];
    at = data + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
}

export const textOfBytes = strFromU8;
export const bytesOfText = strToU8;

/** Unpacks data that was packed with gzip, or with DEFLATE alone; throws when it is damaged. */
export const gunzip = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => gunzipSync(bytes);
export const inflate = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => inflateSync(bytes);
