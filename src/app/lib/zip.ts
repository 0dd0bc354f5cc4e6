import { strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';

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
  return unzipSync(bytes, wanted && { filter: entry => wanted(entry.name) });
}

export const textOfBytes = strFromU8;
export const bytesOfText = strToU8;
