import type { FileToRead } from './file-to-read.ts';
import { openOrvandel } from './package/native-package.ts';
import { findPhotos } from './package/photos.ts';
import { readers } from './readers.ts';

/** Whether it is a drawing of our own, whatever its file is called. */
export const isDrawing = ({ parts }: Pick<FileToRead, 'parts'>): boolean =>
  parts.has('document.json') && !parts.has('[Content_Types].xml');

readers.add(
  {
    takes: isDrawing,
    async read({ bytes, path }) {
      const { doc, warnings } = await openOrvandel(bytes);
      findPhotos(path, doc, bytes);
      return { doc, format: 'orvandel', warnings, asCopy: false };
    },
  },
  'first',
);
