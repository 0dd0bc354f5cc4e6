import type { Doc, Master } from '../../core/types/index.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** The masters as the bytes of a Visio stencil; pictures and styles that they name come from the document. */
export function exportVssx(_masters: readonly Master[], _doc: Doc): Uint8Array {
  return notBuilt('save Visio stencils');
}
