interface Base64Bytes {
  toBase64?: () => string;
}

interface Base64Target {
  setFromBase64?: (
    text: string,
    options?: { lastChunkHandling: 'stop-before-partial' },
  ) => { read: number; written: number };
}

/** Letters that are read at a time: for a whole photo browsers need three times as long. */
const PIECE = 1 << 18;
const WHOLE_GROUPS = { lastChunkHandling: 'stop-before-partial' } as const;

export function toBase64(bytes: Uint8Array): string {
  const direct = (bytes as Base64Bytes).toBase64;
  if (direct) return direct.call(bytes);
  let text = '';
  for (let at = 0; at < bytes.length; at += 0x8000) text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  return btoa(text);
}

/** Throws when the text is no Base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const padding = /=*$/.exec(text.slice(-2))![0].length;
  const bytes = new Uint8Array(Math.floor((3 * (text.length - padding)) / 4));
  if (!(bytes as Base64Target).setFromBase64) return bytesOfBinary(atob(text));
  let [at, length] = [0, 0];
  while (at < text.length) {
    const isLast = at + PIECE >= text.length;
    const rest = bytes.subarray(length) as Base64Target;
    const { read, written } = rest.setFromBase64!(text.slice(at, at + PIECE), isLast ? undefined : WHOLE_GROUPS);
    if (read === 0) throw new SyntaxError('This is no Base64.');
    at += isLast ? PIECE : read;
    length += written;
  }
  // Blanks among the letters stand for nothing.
  return length === bytes.length ? bytes : bytes.slice(0, length);
}

function bytesOfBinary(raw: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(raw.length);
  for (let at = 0; at < raw.length; at++) bytes[at] = raw.charCodeAt(at);
  return bytes;
}
