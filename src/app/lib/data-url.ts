/*
 * Converts between bytes and data addresses. Reading splits the address at its first comma, then
 * decodes the body as Base64 or as percent-coded text, depending on the parameters.
 */
import { fromBase64, toBase64 } from './base64.ts';

export function bytesToDataUrl(bytes: Uint8Array, mime: string): string {
  return `data:${mime};base64,${toBase64(bytes)}`;
}

/** The type and bytes of a data address, which may carry parameters such as a charset; null for anything else. */
export function dataUrlToBytes(url: string): { mime: string; bytes: Uint8Array<ArrayBuffer> } | null {
  const comma = url.indexOf(',');
  if (comma < 0 || !/^data:/i.test(url)) return null;
  const [mime = '', ...parameters] = url.slice(5, comma).split(';');
  const body = url.slice(comma + 1);
  try {
    const coded = parameters.some(parameter => parameter.trim().toLowerCase() === 'base64');
    // Base64 signs may themselves be percent-coded, such as %3D for "=", and must be restored
    // first.
    return {
      mime: mime.trim() || 'text/plain',
      bytes: coded ? fromBase64(body.includes('%') ? decodeURIComponent(body) : body) : percentBytes(body),
    };
  } catch {
    // Broken Base64 or a malformed percent code ends here.
    return null;
  }
}

function percentBytes(text: string): Uint8Array<ArrayBuffer> {
  const raw = new TextEncoder().encode(text);
  const bytes = new Uint8Array(raw.length);
  let length = 0;
  for (let at = 0; at < raw.length; at++) {
    // 37 is "%". Past the end, zeros stand in, which are no hex digits, so a lone "%" is kept as
    // it is. "a%20b" becomes the three bytes 97, 32, 98.
    const hex = raw[at] === 37 ? String.fromCharCode(raw[at + 1] ?? 0, raw[at + 2] ?? 0) : '';
    const coded = /^[0-9a-f]{2}$/i.test(hex);
    bytes[length++] = coded ? Number.parseInt(hex, 16) : raw[at]!;
    if (coded) at += 2;
  }
  return bytes.slice(0, length);
}
