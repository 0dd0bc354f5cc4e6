import { extOf } from '../../lib/file-name.ts';

const EXTENSIONS: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/svg+xml': 'svg',
  'image/webp': 'webp',
  'image/bmp': 'bmp',
  'image/emf': 'emf',
  'image/wmf': 'wmf',
  'application/dxf': 'dxf',
};

const TYPES = Object.fromEntries(Object.entries(EXTENSIONS).map(([mime, extension]) => [extension, mime]));

/** The extension under which a package keeps a file of this type. */
export const extensionOf = (mime: string): string => EXTENSIONS[mime] ?? 'bin';

/** The type of a file of a package, from the end of its path. */
export const mimeOfPath = (path: string): string => TYPES[extOf(path)] ?? 'application/octet-stream';
