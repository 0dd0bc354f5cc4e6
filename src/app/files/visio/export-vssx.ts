import type { Doc, Master } from '../../core/types/index.ts';
import { packageFile } from './export-vsdx.ts';
import { stencilParts } from './writer/stencil-package.ts';

/** The masters as the bytes of a Visio stencil; pictures and styles that they name come from the document. */
export async function exportVssx(masters: readonly Master[], doc: Doc): Promise<Uint8Array<ArrayBuffer>> {
  return packageFile((await stencilParts(masters, doc)).parts);
}
