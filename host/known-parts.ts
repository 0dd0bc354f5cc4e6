import { open } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { crc32 } from 'node:zlib';
import type { KnownPart, KnownPlace } from './bridge.ts';

/** Milliseconds after which bytes are no longer looked for on a disk. */
const PATIENCE = 3000;

/** Gives what finds bytes that a file had once, unless it is another one now. Places that are slow are asked once. */
export function finder(): (part: KnownPart) => Promise<Uint8Array | undefined> {
  const slow = new Set<string>();
  return async ({ length, checksum, places }) => {
    for (const place of places) {
      const { path } = place;
      if (slow.has(path)) continue;
      const late = pause(PATIENCE, 'late' as const, { ref: false });
      const bytes = await Promise.race([bytesOf(place, length).catch(() => undefined), late]);
      if (bytes === 'late') slow.add(path);
      else if (bytes && crc32(bytes) === checksum) return bytes;
    }
    return undefined;
  };
}

async function bytesOf({ path, at, mtime }: KnownPlace, length: number): Promise<Uint8Array | undefined> {
  const file = await open(path);
  try {
    // The checksum alone doesn't tell: a PNG file has checksums inside, and with them many pictures get the same.
    if (mtime !== undefined && Math.floor((await file.stat()).mtimeMs) !== Math.floor(mtime)) return undefined;
    const bytes = Buffer.allocUnsafe(length);
    const { bytesRead } = await file.read(bytes, 0, length, at);
    return bytes.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}
