import type { Pieces } from '../pieces.ts';
import { zipParts } from '../zip.ts';

/** Gives what reads the entries of a package as text; nothing for a path that the package doesn't have. */
export function openPackage(bytes: Uint8Array): (path: string) => Pieces<string | undefined> {
  const partsOf = zipParts(bytes);
  return function* (path) {
    const parts = partsOf(path);
    if (!parts) return undefined;
    const decoder = new TextDecoder();
    const texts: string[] = [];
    for (const part of parts) {
      texts.push(decoder.decode(part, { stream: true }));
      yield;
    }
    return texts.join('') + decoder.decode();
  };
}
