import type { Doc } from '../../../core/types/index.ts';
import { notBuilt } from '../../../lib/not-built.ts';

/** The drawing as a Visio package; `withTheme` also writes its theme. */
export function writeVsdx(_doc: Doc, _kind: 'drawing' | 'template', _withTheme: boolean): Uint8Array<ArrayBuffer> {
  return notBuilt('save Visio files');
}
