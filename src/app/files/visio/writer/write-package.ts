import type { Doc } from '../../../core/types/index.ts';

/** The drawing as a Visio package; `withTheme` also writes its theme. */
export function writeVsdx(_doc: Doc, _kind: 'drawing' | 'template', _withTheme: boolean): Uint8Array<ArrayBuffer> {
  throw new Error("This version of Orvandel can't save Visio files yet.");
}
