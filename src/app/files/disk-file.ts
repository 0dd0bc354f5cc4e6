import type { FileStat } from '../../../host/bridge.ts';
import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { crc32 } from '../lib/pictures/png.ts';

/** What a file was like when it was read or written. */
export interface DiskFile {
  path: string;
  size: number;
  mtime: number;
  checksum: number;
}

/** The file of this window's drawing, as the drawing came from it or went there last. */
let known: DiskFile | null = null;

export const knownFile = (): DiskFile | null => known;

export function knowFile(file: DiskFile | null): void {
  known = file;
}

/** A file with its content. Look at it before reading, so that what is written in between counts as a change. */
export const diskFile = (path: string, about: FileStat | null, bytes: Uint8Array): DiskFile | null =>
  about && { path, size: about.size, mtime: about.mtime, checksum: crc32([bytes]) };

/** Size and time of a file; null when it is gone or can't be looked at. */
export async function lookAt(path: string): Promise<FileStat | null> {
  try {
    return (await bridge?.stat(path)) ?? null;
  } catch {
    return null;
  }
}

/** Whether somebody else has written the drawing's file since; one that is gone holds nothing to lose. */
export async function isChangedElsewhere(): Promise<boolean> {
  if (!bridge || !known || known.path !== store.filePath) return false;
  const now = await lookAt(known.path);
  if (!now || (now.size === known.size && now.mtime === known.mtime)) return false;
  // Some disks set the time of a file a little later.
  return now.size !== known.size || crc32([await bridge.readFile(known.path)]) !== known.checksum;
}
