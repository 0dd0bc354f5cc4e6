import type { KnownPart, MadeContent } from '../../../../host/bridge.ts';
import { bytesOfText } from '../../lib/zip.ts';
import { joinedContent } from './made-content.ts';

/** A file that a package holds as it is. */
export interface StoredFile {
  path: string;
  content: MadeContent;
  /** CRC-32 of the content. */
  checksum: number;
  /** Where files on the disk have the content. */
  places: KnownPart['places'];
}

/** Bytes of the parts of a package, without the names that belong to them. */
const [HEADER, ENTRY, END] = [30, 46, 22];

/** The package with further files, whose content is made only when the package is written. */
export function withStoredFiles(zip: Uint8Array, files: readonly StoredFile[]): MadeContent {
  const end = zip.slice(-END);
  const about = new DataView(end.buffer);
  const directory = about.getUint32(16, true);
  const parts: MadeContent[] = [zip.subarray(0, directory)];
  const entries: Uint8Array[] = [zip.subarray(directory, -END)];
  const known: KnownPart[] = [];
  let at = directory;
  for (const { path, content, checksum, places } of files) {
    const name = bytesOfText(path);
    const entry = new Uint8Array(ENTRY + name.length);
    const view = new DataView(entry.buffer);
    view.setUint32(0, 0x02014b50, true);
    view.setUint16(4, 20, true);
    view.setUint16(6, 20, true);
    // The time is that of the other files.
    entry.set(zip.subarray(10, 14), 12);
    view.setUint32(16, checksum, true);
    view.setUint32(20, content.length, true);
    view.setUint32(24, content.length, true);
    view.setUint16(28, name.length, true);
    view.setUint32(42, at, true);
    entry.set(name, ENTRY);
    entries.push(entry);

    const header = new Uint8Array(HEADER + name.length);
    new DataView(header.buffer).setUint32(0, 0x04034b50, true);
    header.set(entry.subarray(6, 6 + HEADER - 4), 4);
    header.set(name, HEADER);
    parts.push(header, content);
    known.push({ at: at + header.length, length: content.length, checksum, places });
    at += header.length + content.length;
  }
  const count = about.getUint16(10, true) + files.length;
  about.setUint16(8, count, true);
  about.setUint16(10, count, true);
  about.setUint32(12, joinedContent(entries).length, true);
  about.setUint32(16, at, true);
  return { ...joinedContent([...parts, ...entries, end]), known };
}
