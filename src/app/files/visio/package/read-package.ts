import { notBuilt } from '../../../lib/not-built.ts';
import type { ZipFiles } from '../../../lib/zip.ts';
import type { ImportResult } from '../import-result.ts';

/** Reads the parts of a Visio package; the file's name tells what kind it is. */
export function readVisioPackage(_files: ZipFiles, _name: string): ImportResult {
  return notBuilt('open Visio files');
}
