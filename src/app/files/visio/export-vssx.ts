import type { Doc, Master } from '../../core/types/index.ts';
import { writeZip } from '../../lib/zip.ts';
import { isStored } from './export-vsdx.ts';
import { stencilParts } from './writer/stencil-package.ts';

/** The masters as the bytes of a Visio stencil; pictures and styles that they name come from the document. */
export async function exportVssx(masters: readonly Master[], doc: Doc): Promise<Uint8Array<ArrayBuffer>> {
  return writeZip((await stencilParts(masters, doc)).parts, isStored);
}
