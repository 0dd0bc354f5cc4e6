import type { Doc } from '../core/types/index.ts';
import { metafileToSvg } from '../lib/metafile/metafile.ts';
import { bytesOfText, gunzip } from '../lib/zip.ts';
import { pictureAsDrawing } from './picture-drawing.ts';
import { type FileToRead, type OpenResult, readers } from './readers.ts';
import { svgAsDrawing } from './svg-drawing.ts';

/** Pictures that open as a drawing of one picture, by extension. */
export const PICTURE_MIME: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
};

/** Such files can't be saved as what they were, so they open as new drawings. */
function reader(extensions: readonly string[], read: (file: FileToRead) => Doc | Promise<Doc>): void {
  readers.add({
    takes: ({ ext }) => extensions.includes(ext),
    read: async (file): Promise<OpenResult> => ({
      doc: await read(file),
      format: 'orvandel',
      warnings: [],
      asCopy: true,
    }),
  });
}

reader(['svg'], ({ bytes, name }) => svgAsDrawing(bytes, name));
reader(['svgz'], ({ bytes, name }) => svgAsDrawing(gunzip(bytes), name.slice(0, -1)));
reader(Object.keys(PICTURE_MIME), ({ bytes, name, ext }) => pictureAsDrawing(bytes, PICTURE_MIME[ext]!, name));
reader(['emf', 'wmf'], ({ bytes, name }) => {
  const svg = metafileToSvg(bytes);
  if (svg === null) throw new Error('This metafile could not be read.');
  return pictureAsDrawing(bytesOfText(svg), 'image/svg+xml', name);
});
