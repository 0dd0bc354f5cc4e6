import type { ImportResult } from '../import-result.ts';

/** Reads a Visio drawing that is one XML text. */
export function readVdx(_text: string): ImportResult {
  throw new Error("This version of Orvandel can't open Visio files yet.");
}
