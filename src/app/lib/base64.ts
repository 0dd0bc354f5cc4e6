interface Base64Bytes {
  toBase64?: () => string;
}

interface Base64Reader {
  fromBase64?: (text: string) => Uint8Array<ArrayBuffer>;
}

export function toBase64(bytes: Uint8Array): string {
  const direct = (bytes as Base64Bytes).toBase64;
  if (direct) return direct.call(bytes);
  let text = '';
  for (let at = 0; at < bytes.length; at += 0x8000) text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  return btoa(text);
}

/** Throws when the text is no Base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const direct = (Uint8Array as Base64Reader).fromBase64;
  if (direct) return direct(text);
  const raw = atob(text);
  const bytes = new Uint8Array(raw.length);
  for (let at = 0; at < raw.length; at++) bytes[at] = raw.charCodeAt(at);
  return bytes;
}
