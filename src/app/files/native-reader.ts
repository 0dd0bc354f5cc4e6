import { readZip } from '../lib/zip.ts';
import { loadOrvandel } from './package/native-package.ts';
import { readers } from './readers.ts';

/** Whether the bytes are a drawing of our own, whatever its file is called. */
export function holdsDrawing(bytes: Uint8Array): boolean {
  const names = new Set<string>();
  try {
    readZip(bytes, name => {
      names.add(name);
      return false;
    });
  } catch {
    return false;
  }
  return names.has('document.json') && !names.has('[Content_Types].xml');
}

readers.add(
  {
    takes: ({ ext, bytes }) => ext === 'orvandel' || holdsDrawing(bytes),
    read({ bytes }) {
      const { doc, warnings } = loadOrvandel(bytes);
      return { doc, format: 'orvandel', warnings, asCopy: false };
    },
  },
  'first',
);
