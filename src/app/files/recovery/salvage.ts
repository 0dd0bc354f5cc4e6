import { crc32 } from '../../lib/pictures/png.ts';
import {
  bytesOfText,
  inflate,
  LARGEST,
  TooLarge,
  textOfBytes,
  textRoom,
  writeZip,
  type ZipFiles,
} from '../../lib/zip.ts';
import { DOCUMENT } from '../package/native-package.ts';
import { inflateDamaged } from './inflate-damaged.ts';
import { mendedDocument } from './mend-bit.ts';
import { type Rescue, rescueDocument } from './rescue-document.ts';

export interface Salvage {
  /** A new package of what was rescued. */
  bytes: Uint8Array<ArrayBuffer>;
  /** How many entries were rescued, and how many were found but could not be read. */
  entries: number;
  skipped: number;
  /** Names of rescued entries that are not what was once written. */
  altered: string[];
}

/** Length of the fixed part that precedes each entry. */
const HEADER = 30;

/** Whether a package's next entry, its directory or the end of that begins here. */
const isBoundary = (bytes: Uint8Array, at: number) =>
  bytes[at] === 0x50 &&
  bytes[at + 1] === 0x4b &&
  ((bytes[at + 2] === 3 && bytes[at + 3] === 4) ||
    (bytes[at + 2] === 1 && bytes[at + 3] === 2) ||
    (bytes[at + 2] === 5 && bytes[at + 3] === 6) ||
    (bytes[at + 2] === 7 && bytes[at + 3] === 8));

/**
 * Collects the entries of a damaged ZIP package by what precedes each; its directory is not needed. Null when nothing
 * can be rescued.
 */
export function salvageZip(bytes: Uint8Array): Salvage | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const files: ZipFiles = {};
  const altered = new Set<string>();
  let skipped = 0;
  let room = LARGEST;
  let at = 0;
  while (at + HEADER <= bytes.length) {
    if (view.getUint32(at, true) !== 0x04034b50) {
      at++;
      continue;
    }
    const streamed = (view.getUint16(at + 6, true) & 8) !== 0;
    const method = view.getUint16(at + 8, true);
    const checksum = view.getUint32(at + 14, true);
    const size = view.getUint32(at + 18, true);
    const nameEnd = at + HEADER + view.getUint16(at + 26, true);
    const start = nameEnd + view.getUint16(at + 28, true);
    if (start > bytes.length) {
      // A damaged length, or the last thing in a file that was cut short.
      skipped++;
      at += 4;
      continue;
    }
    const name = textOfBytes(bytes.subarray(at + HEADER, nameEnd));

    // A size is believed only when something of the package follows the data.
    let end = start + size;
    if (streamed || size === 0 || end > bytes.length || (end < bytes.length && !isBoundary(bytes, end))) {
      end = start;
      while (end + 4 <= bytes.length && !isBoundary(bytes, end)) end++;
    }
    if (!name.endsWith('/')) {
      const packed = bytes.subarray(start, end);
      let data = unpacked(packed, method, room, name === DOCUMENT);
      const whole = view.getUint32(at + 22, true);
      if (name === DOCUMENT && data && method === 8 && whole < room && crc32([data]) !== checksum)
        data = mendedDocument(packed, whole, checksum) ?? data;
      if (data) {
        // The others are parts of the file itself.
        if (method === 8) room -= data.length;
        files[name] = data;
        if (!streamed && crc32([data]) !== checksum) altered.add(name);
        else altered.delete(name);
      } else skipped++;
    }
    at = Math.max(end, at + 4);
  }
  const rescue = files[DOCUMENT] && rescueFrom(files[DOCUMENT]);
  if (rescue) {
    altered.add(DOCUMENT);
    files[DOCUMENT] = bytesOfText(JSON.stringify(rescue.doc));
    skipped += rescue.lost;
  }
  const entries = Object.keys(files).length;
  return entries > 0 ? { bytes: writeZip(files), entries, skipped, altered: [...altered] } : null;
}

/** What can be read of a document whose text is no longer whole. */
function rescueFrom(data: Uint8Array): Rescue | undefined {
  const text = textOfBytes(data);
  try {
    JSON.parse(text);
    return undefined;
  } catch {
    return rescueDocument(text);
  }
}

/** `isText`: what can be read of it is better than nothing. */
function unpacked(data: Uint8Array, method: number, room: number, isText: boolean): Uint8Array | undefined {
  if (method === 0) return data;
  if (method !== 8) return undefined;
  try {
    return inflate(data, read => Math.min(room, textRoom(read)));
  } catch (error) {
    return isText && !(error instanceof TooLarge)
      ? inflateDamaged(data, Math.min(room, textRoom(data.length)))
      : undefined;
  }
}
