import { readers } from '../../files/readers.ts';
import { cadAsDrawing, readCad } from './cad-picture.ts';
import { isBinaryDxf } from './dxf-text.ts';
import { leftOutNote } from './left-out.ts';
import { sayingSo } from './reading.ts';

/** The first section, which comments may precede. */
const START = /^(?:\s*999[ \t]*\r?\n.*\r?\n)*\s*0[ \t]*(?:\r\n?|\n)[ \t]*SECTION\b/;

readers.add({
  takes: ({ bytes, start }) => START.test(start) || isBinaryDxf(bytes),
  read: async ({ bytes, name }) => {
    const file = await sayingSo(name, bytes.length, () => readCad(bytes, name));
    const note = leftOutNote(file.model);
    return { doc: cadAsDrawing(file), format: 'orvandel', warnings: note ? [note] : [], asCopy: true };
  },
});
