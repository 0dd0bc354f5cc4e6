/*
 * Registers, as soon as it is imported, a reader that opens DXF files as new documents and the
 * export of a page as DXF.
 */
import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import { readers } from '../../files/readers.ts';
import { base } from '../../lib/file-name.ts';
import { registerExport } from '../export/export-types.ts';
import { cadOf, drawingOf, readCad } from './cad-picture.ts';
import { isBinaryDxf } from './dxf-text.ts';
import { leftOutNote } from './left-out.ts';
import { pageDxf } from './page-dxf.ts';
import { sayingSo } from './reading.ts';

/** The first section, which comments may precede. */
const START = /^(?:\s*999[ \t]*\r?\n.*\r?\n)*\s*0[ \t]*(?:\r\n?|\n)[ \t]*SECTION\b/;

readers.add({
  // The text form is known by its first section, the binary one by its bytes, so the file's
  // extension plays no part.
  takes: ({ bytes, start }) => START.test(start) || isBinaryDxf(bytes),
  read: async ({ bytes, name }) => {
    const file = await sayingSo(name, bytes.length, () => readCad(bytes, name));
    const note = leftOutNote(file.model);
    return { doc: drawingOf(file), format: 'orvandel', warnings: note ? [note] : [], asCopy: true };
  },
});

registerExport('dxf', {
  onePage: true,
  write: ({ doc, page }) => pageDxf(doc, page),
  saved: (path, { page }) => {
    // Only a CAD drawing that takes part in the page calls for the message; other exports end
    // silently here.
    if (!Object.values(page.shapes).some(shape => cadOf(shape) && takesPart(page, shape))) return;
    store.showToast(
      `Exported ${base(path)}. It has only the frame of the CAD drawing: convert that first to bring it in.`,
    );
  },
});
