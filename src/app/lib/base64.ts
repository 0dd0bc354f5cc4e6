interface Base64Bytes {
  toBase64?: () => string;
}

interface Base64Reader {
  fromBase64?: (text: string) => Uint8Array<ArrayBuffer>;
}

interface Base64Target {
  setFromBase64: (
    text: string,
    options: { lastChunkHandling: 'stop-before-partial' },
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
  const direct = (Uint8Array as Base64Reader).fromBase64;
  if (!direct) return bytesOfBinary(atob(text));
  if (text.length <= PIECE) return direct(text);
  const padding = /=*$/.exec(text.slice(-2))![0].length;
  const bytes = new Uint8Array(Math.floor((3 * (text.length - padding)) / 4));
  let [at, length] = [0, 0];
  while (text.length - at > PIECE) {
    const rest = bytes.subarray(length) as Uint8Array & Base64Target;
    const { read, written } = rest.setFromBase64(text.slice(at, at + PIECE), WHOLE_GROUPS);
    // There was little else than blanks.
    if (read === 0) break;
    at += read;
    length += written;
  }
  const end = direct(text.slice(at));
  bytes.set(end, length);
  length += end.length;
  // Blanks among the letters stand for nothing.
  return length === bytes.length ? bytes : bytes.slice(0, length);
}

function bytesOfBinary(raw: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(raw.length);
  for (let at = 0; at < raw.length; at++) bytes[at] = raw.charCodeAt(at);
  return bytes;
}
