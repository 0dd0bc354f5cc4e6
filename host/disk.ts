import { mkdir, readdir, readFile, stat, unlink } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Handle } from './requests.ts';
import { writeWhole } from './whole-file.ts';

/** What pages ask about files. */
export function handleDisk(handle: Handle): void {
  handle('file:read', (_window, path: string) => readFile(path));
  handle('file:readText', (_window, path: string) => readFile(path, 'utf8'));
  handle('file:write', async (_window, path: string, data: string | Uint8Array) => {
    await writeWhole(path, data);
    return true;
  });
  handle('file:exists', async (_window, path: string) => (await statOf(path)) !== null);
  handle('file:stat', async (_window, path: string) => {
    const about = await statOf(path);
    if (!about) return null;
    const program = process.platform !== 'win32' && about.isFile() && (about.mode & 0o111) !== 0;
    return { size: about.size, mtime: about.mtimeMs, ...(program && { program }) };
  });
  handle('file:list', async (_window, folder: string, extensions?: string[] | null) => {
    const names = await readdir(folder).catch(() => []);
    return names
      .filter(name => !extensions || extensions.includes(extname(name).toLowerCase()))
      .map(name => join(folder, name));
  });
  handle('file:mkdir', async (_window, folder: string) => {
    await mkdir(folder, { recursive: true });
    return true;
  });
  handle('file:delete', (_window, path: string) =>
    unlink(path).then(
      () => true,
      () => false,
    ),
  );
  handle('file:pathFor', (window, ref: number) => window.filePath(ref).catch(() => ''));
}

const statOf = (path: string) => stat(path).catch(() => null);
