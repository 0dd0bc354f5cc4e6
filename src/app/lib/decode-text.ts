import { decodeOld } from './old-text.ts';

/** Text of a file: UTF-16, else UTF-8, else that of an older program's code page. */
export function decodeText(bytes: Uint8Array): string {
  const [a, b, c, d] = bytes;
  // Without its mark, UTF-16 is known by the zeros beside its first two letters.
  if ((a === 0xff && b === 0xfe) || (a && b === 0 && c && d === 0)) return new TextDecoder('utf-16le').decode(bytes);
  if ((a === 0xfe && b === 0xff) || (a === 0 && b && c === 0 && d)) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return decodeOld(bytes);
  }
}
