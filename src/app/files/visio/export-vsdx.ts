import type { Doc } from '../../core/types/index.ts';
import { writeZip } from '../../lib/zip.ts';
import { packageParts, type WriteOptions } from './writer/write-package.ts';

/** Pictures are packed already. */
export const isStored = (path: string): boolean => /\.(?:png|jpeg|gif)$/.test(path);

export interface VisioFile {
  bytes: Uint8Array<ArrayBuffer>;
  /** Names of shapes and pages that didn't find room for all that they hold. */
  leftOut: string[];
}

/** The drawing as a Visio file, with what that lacks. */
export async function visioFile(doc: Doc, options: WriteOptions = {}): Promise<VisioFile> {
  const { parts, leftOut } = await packageParts(doc, options);
  return { bytes: writeZip(parts, isStored), leftOut };
}

/** The drawing as the bytes of a Visio drawing or template; `theme` keeps its colours tied to a theme. */
export const exportVsdx = async (
  doc: Doc,
  kind: 'drawing' | 'template' = 'drawing',
  options: Omit<WriteOptions, 'kind'> = {},
): Promise<Uint8Array<ArrayBuffer>> => (await visioFile(doc, { ...options, kind })).bytes;
