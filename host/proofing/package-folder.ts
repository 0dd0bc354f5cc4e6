import { createHash } from 'node:crypto';
import { readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { InstallResult } from '../bridge.ts';
import type { FetchBytes } from '../net.ts';
import { removeWhole, writeWhole } from '../whole-file.ts';
import type { Package, PackageFile } from './dictionaries.ts';

/** Public places that serve the files of packages. */
const PUBLIC_PLACES = ['https://cdn.jsdelivr.net/npm', 'https://unpkg.com'];

export interface PackageSource {
  fetchBytes: FetchBytes;
  /** The address of a place of the user's own that serves packages, if there is one. */
  place(): unknown;
  /** The address of a folder with just the files of this package, to take them from there and nowhere else. */
  mirror?: string;
}

const withoutSlash = (address: string): string => address.replace(/\/+$/, '');

type Progress = (done: number, total: number) => void;

const isWhole = (bytes: Uint8Array, { size, sha256 }: PackageFile): boolean =>
  bytes.length === size && createHash('sha256').update(bytes).digest('hex') === sha256;

/** The folder of one package that can be downloaded. */
export function packageFolder(folder: string, info: Package, { fetchBytes, place, mirror }: PackageSource) {
  const files = Object.entries(info.files);
  const total = files.reduce((sum, [, { size }]) => sum + size, 0);
  const listeners = new Set<Progress>();
  let running: Promise<InstallResult> | undefined;

  const isThere = async (name: string, { size }: PackageFile) =>
    (await stat(join(folder, name)).catch(() => undefined))?.size === size;

  async function isInstalled(): Promise<boolean> {
    for (const [name, file] of files) if (!(await isThere(name, file))) return false;
    return files.length > 0;
  }

  /** The addresses of folders that may serve the files. */
  function sources(): string[] {
    if (mirror) return [withoutSlash(mirror)];
    const own = place();
    const places = typeof own === 'string' && own ? [withoutSlash(own)] : PUBLIC_PLACES;
    return places.map(address => `${address}/${info.pkg}@${info.version}`);
  }

  async function fetchFile(name: string, file: PackageFile, onBytes: (length: number) => void): Promise<Uint8Array> {
    let reason = 'no connection';
    for (const from of sources()) {
      let length = 0;
      try {
        const bytes = await fetchBytes(`${from}/${name}`, more => {
          length += more;
          onBytes(length);
        });
        if (isWhole(bytes, file)) return bytes;
        reason = `${name} arrived damaged`;
      } catch (error) {
        reason = (error as Error).message || reason;
      }
    }
    throw new Error(`Couldn't download ${info.title} (${reason}). Check the internet connection and try again.`);
  }

  async function download(): Promise<InstallResult> {
    let before = 0;
    let told = -1;
    const tell = (length: number) => {
      const done = Math.min(total, before + length);
      const percent = Math.floor((100 * done) / total);
      if (percent === told) return;
      told = percent;
      for (const listener of listeners) listener(done, total);
    };
    try {
      for (const [name, file] of files) {
        if (!(await isThere(name, file))) await writeWhole(join(folder, name), await fetchFile(name, file, tell));
        before += file.size;
        tell(0);
      }
      return { ok: true };
    } catch (error) {
      return { ok: false, error: (error as Error).message };
    }
  }

  return {
    isInstalled,

    /** Downloads what is missing. Whoever asks meanwhile gets the same answer. */
    async install(onProgress: Progress): Promise<InstallResult> {
      listeners.add(onProgress);
      running ??= download().finally(() => {
        running = undefined;
      });
      const result = await running;
      listeners.delete(onProgress);
      return result;
    },

    async remove(): Promise<void> {
      await running;
      await rm(folder, { recursive: true, force: true });
    },

    /** The content of a file, if it is as it must be; a damaged one is deleted, so that it is downloaded again. */
    async read(name: string): Promise<Buffer<ArrayBuffer> | undefined> {
      const bytes = await readFile(join(folder, name)).catch(() => undefined);
      if (!bytes || isWhole(bytes, info.files[name]!)) return bytes;
      await removeWhole(join(folder, name));
      return undefined;
    },
  };
}
