/** What Windows-1252 means by the bytes 0x80 to 0x9F. */
const HIGH = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ';

/** Text in Windows-1252. */
export function decodeAnsi(bytes: Uint8Array): string {
  const text = new TextDecoder('windows-1252').decode(bytes);
  // Node 20 decodes these bytes as Latin-1; browsers leave none of them here.
  return text.replace(/[\u0080-\u009f]/g, char => HIGH[char.charCodeAt(0) - 0x80]!);
}

/** Text in UTF-16, low byte first; an odd last byte is ignored. */
export function decodeUtf16(bytes: Uint8Array): string {
  return new TextDecoder('utf-16le', { ignoreBOM: true }).decode(bytes.subarray(0, bytes.length & ~1));
}

/** The bytes before the first zero, or all. */
export function upToZero(bytes: Uint8Array, offset = 0): Uint8Array {
  const end = bytes.indexOf(0, offset);
  return bytes.subarray(offset, end < 0 ? undefined : end);
}

/** The Windows-1252 text up to the first zero byte or the end. */
export const ansiStringAt = (bytes: Uint8Array, offset = 0): string => decodeAnsi(upToZero(bytes, offset));

/** The UTF-16 text up to the first zero unit or the end. */
export function utf16StringAt(bytes: Uint8Array, offset = 0): string {
  let end = offset;
  while (end + 1 < bytes.length && (bytes[end] !== 0 || bytes[end + 1] !== 0)) end += 2;
  return decodeUtf16(bytes.subarray(offset, end));
}
