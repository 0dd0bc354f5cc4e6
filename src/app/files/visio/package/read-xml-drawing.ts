import { notBuilt } from '../../../lib/not-built.ts';
import type { ImportResult } from '../import-result.ts';

/** Reads a Visio drawing that is one XML text. */
export function readVdx(_text: string): ImportResult {
  return notBuilt('open Visio files');
}
