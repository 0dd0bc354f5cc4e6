/*
 * Adds a reader for Visio files to the shared readers as soon as the module is loaded. Whether it
 * takes a file is decided by content, not by extension; reading hands the bytes to importVisio and
 * adds the format and the flags for copies and macros.
 */
import type { FileToRead } from './file-to-read.ts';
import { readers } from './readers.ts';
import { CompoundFile, isCompoundFile } from './visio/binary/compound-file.ts';
import { importVisio } from './visio/import-visio.ts';

const TEMPLATES = new Set(['vstx', 'vstm', 'vst', 'vtx']);

const NO_PAGE = 'It has no page that can be read. The file is damaged, or something in it is nested too deeply.';

/** Whether the file is a Visio drawing, stencil or template in any of its three forms. */
export function isVisio({ bytes, root, parts }: FileToRead): boolean {
  if (root === 'VisioDocument') return true;
  // A compound file is judged by its streams alone, and one that can't be opened counts as not
  // Visio.
  if (isCompoundFile(bytes)) return holdsVisioStream(bytes);
  for (const path of parts) if (path.startsWith('visio/')) return true;
  return false;
}

function holdsVisioStream(bytes: Uint8Array): boolean {
  try {
    return new CompoundFile(bytes).childrenOf(0).some(({ name }) => name.toLowerCase() === 'visiodocument');
  } catch {
    return false;
  }
}

readers.add({
  takes: isVisio,
  read({ bytes, name, ext, parts }) {
    const { doc, warnings, kind, incomplete = false, lacksPages } = importVisio(bytes, name);
    // An empty page in its place would look like the drawing.
    if (lacksPages && kind !== 'stencil') throw new Error(NO_PAGE);
    // The extension alone is enough to open a file as a copy. Macros are told by a part named
    // vbaProject.bin in any folder.
    return {
      doc,
      warnings,
      incomplete,
      format: 'vsdx',
      asCopy: kind === 'template' || TEMPLATES.has(ext),
      hasMacros: [...parts].some(path => /(?:^|\/)vbaProject\.bin$/i.test(path)),
    };
  },
});
