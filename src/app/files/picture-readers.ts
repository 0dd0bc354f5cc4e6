/*
 * Registers readers that turn SVG files, packed or not, metafiles and other pictures into new
 * drawings. `readDrawing` asks readers in turn and the first that takes a file reads it, so the
 * general picture reader stands last.
 */
import type { Doc } from '../core/types/index.ts';
import { metafileToSvg } from '../lib/metafile/metafile.ts';
import { pictureType } from '../lib/pictures/picture-type.ts';
import { gunzip } from '../lib/zip.ts';
import { pictureFile } from '../ui/picture-files.ts';
import { pictureAsDrawing } from './picture-drawing.ts';
import { type FileToRead, type Reader, readers, UnknownFile } from './readers.ts';
import { svgAsDrawing } from './svg-drawing.ts';

/** Such files can't be saved as what they were, so they open as new drawings. */
function reader(takes: Reader['takes'], read: (file: FileToRead) => Doc | Promise<Doc>): void {
  readers.add({
    takes,
    read: async file => ({ doc: await read(file), format: 'orvandel', warnings: [], asCopy: true }),
  });
}

const SVG = 'image/svg+xml';
const isMetafile = (bytes: Uint8Array) => /[ew]mf$/.test(pictureType(bytes) ?? '');

/** The SVG file that was packed. */
function unpacked(bytes: Uint8Array): Uint8Array {
  try {
    const svg = gunzip(bytes);
    // Any gzip file gets this far, so what was inside has to prove to be SVG.
    if (pictureType(svg) === SVG) return svg;
  } catch {
    // Said below.
  }
  throw new UnknownFile();
}

// Plan.svgz goes on as Plan.svg, the name of what was unpacked.
reader(
  ({ bytes }) => bytes[0] === 0x1f && bytes[1] === 0x8b,
  ({ bytes, name }) => svgAsDrawing(unpacked(bytes), name.replace(/(?<=\.svg)z$/i, '')),
);
reader(
  ({ root }) => root === 'svg',
  ({ bytes, name }) => svgAsDrawing(bytes, name),
);
// Must come before the last reader, which takes metafiles as well and would skip the check below.
reader(
  ({ bytes }) => isMetafile(bytes),
  ({ bytes, name }) => {
    // The conversion serves only as a test here; the drawing gets the file's own bytes.
    if (metafileToSvg(bytes) === null) throw new Error('This metafile could not be read.');
    return pictureAsDrawing(pictureFile(name, bytes));
  },
);
reader(
  ({ bytes }) => pictureType(bytes) !== undefined,
  ({ bytes, name }) => pictureAsDrawing(pictureFile(name, bytes)),
);
