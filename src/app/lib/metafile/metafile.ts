import { emfToSvg } from './emf.ts';
import { wmfToSvg } from './wmf.ts';

/** True for an enhanced metafile, which has " EMF" behind its first 40 bytes. */
export function isEmf(bytes: Uint8Array): boolean {
  return bytes.length > 44 && [0x20, 0x45, 0x4d, 0x46].every((byte, i) => bytes[40 + i] === byte);
}

/** A Windows metafile (EMF or WMF) as SVG text; null when it can't be read. */
export function metafileToSvg(bytes: Uint8Array): string | null {
  try {
    return isEmf(bytes) ? emfToSvg(bytes) : wmfToSvg(bytes);
  } catch {
    return null;
  }
}
