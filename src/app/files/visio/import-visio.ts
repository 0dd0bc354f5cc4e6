import { decodeText } from '../../lib/decode-text.ts';
import { readZip, type ZipFiles } from '../../lib/zip.ts';
import { isCompoundFile } from './binary/compound-file.ts';
import type { VsdModel } from './binary/model.ts';
import { readVsdModel } from './binary/model-reader.ts';
import { vsdxPartsFromModel } from './binary/package-parts.ts';
import type { ImportResult } from './import-result.ts';
import { readVisioPackage, UNREADABLE } from './package/read-package.ts';
import { readVdx } from './package/read-xml-drawing.ts';
import { snapConnectorEnds } from './package/snap-connector-ends.ts';
import { joinUnlistedMembers } from './package/unlisted-members.ts';

/** Reads a Visio file in any of its three forms; throws with a message for the user. */
export function importVisio(bytes: Uint8Array, path = ''): ImportResult {
  if (/^\s*</.test(decodeText(bytes.subarray(0, 16)))) return readVdx(decodeText(bytes), path);
  if (!isCompoundFile(bytes)) return readVisioPackage(unpack(bytes), path);
  const { parts, warnings } = vsdToVsdxParts(bytes);
  const result = readVisioPackage(parts, path);
  const doc = joinUnlistedMembers(snapConnectorEnds(result.doc));
  return { ...result, doc, warnings: [...new Set([...warnings, ...result.warnings])] };
}

/** The parts of a package; what is wrong with it is said in the user's words. */
function unpack(bytes: Uint8Array): ZipFiles {
  try {
    return readZip(bytes);
  } catch (error) {
    // The library numbers its own complaints.
    if (!(error instanceof Error) || 'code' in error || error instanceof RangeError) throw new Error(UNREADABLE);
    throw error;
  }
}

/** A binary Visio file as the parts of a package that says the same. */
function vsdToVsdxParts(bytes: Uint8Array): { parts: ZipFiles; warnings: string[]; model: VsdModel } {
  const model = readVsdModel(bytes);
  return { parts: vsdxPartsFromModel(model), warnings: model.warnings, model };
}
