import { withoutLeftovers } from '../../core/model/without-leftovers.ts';
import type { Doc } from '../../core/types/index.ts';
import { packTexts } from '../../lib/zip.ts';
import { packageParts, type WriteOptions, type WrittenPackage } from './writer/write-package.ts';

/** Pictures that are packed already. */
const isStored = (path: string): boolean => /\.(?:png|jpeg|gif)$/.test(path);

/** The file of a package: texts and pictures by their path. */
export const packageFile = (parts: WrittenPackage['parts']): Promise<Uint8Array<ArrayBuffer>> =>
  packTexts(
    Object.entries(parts).map(([path, part]) => [path, typeof part === 'string' ? [part] : part]),
    isStored,
  );

export interface VisioFile {
  bytes: Uint8Array<ArrayBuffer>;
  /** Names of shapes and pages that didn't find room for all that they hold. */
  leftOut: string[];
}

/** The drawing as a Visio file, with what that lacks. */
export async function visioFile(doc: Doc, options: WriteOptions = {}): Promise<VisioFile> {
  const { parts, leftOut } = await packageParts(withoutLeftovers(doc), options);
  return { bytes: await packageFile(parts), leftOut };
}

/** The drawing as the bytes of a Visio drawing or template; `theme` keeps its colours tied to a theme. */
export const exportVsdx = async (
  doc: Doc,
  kind: 'drawing' | 'template' = 'drawing',
  options: Omit<WriteOptions, 'kind'> = {},
): Promise<Uint8Array<ArrayBuffer>> => (await visioFile(doc, { ...options, kind })).bytes;
