import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.wasm': 'application/wasm',
};

/** A file as the browser wants it: its type, and its content in Base64. */
export interface ServedFile {
  type: string;
  body: string;
}

/** Reads the files of a folder for the pages; what was read stays in memory until the file changes. */
export function fileServer(folder: string): (path: string) => Promise<ServedFile | undefined> {
  const kept = new Map<string, ServedFile & { time: number }>();
  return async address => {
    const path = normalize(join(folder, decodeURIComponent(address)));
    if (!path.startsWith(folder + sep)) return undefined;
    const about = await stat(path).catch(() => undefined);
    if (!about?.isFile()) return undefined;
    const old = kept.get(path);
    if (old?.time === about.mtimeMs) return old;
    const file = {
      type: TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream',
      body: (await readFile(path)).toString('base64'),
      time: about.mtimeMs,
    };
    kept.set(path, file);
    return file;
  };
}

/** Reads a page with its scripts and styles before somebody asks for them, as long as there is nothing else to do. */
export async function readAhead(served: ReturnType<typeof fileServer>, address: string): Promise<void> {
  const page = await served(address);
  const text = Buffer.from(page?.body ?? '', 'base64').toString();
  for (const [, part = ''] of text.matchAll(/"(\/assets\/[^"]+)"/g)) await served(part);
}
