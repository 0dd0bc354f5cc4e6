import { bytesToDataUrl, dataUrlToBytes } from '../data-url.ts';
import { pngChunk } from './png.ts';

/**
 * Pictures without what tells where and by whom they were made: places, owners, serial numbers, notes, small and earlier
 * versions. Pixels, colour profiles and how the camera was held stay as they are; nothing is encoded anew.
 */

const UPRIGHT = 1;
const ORIENTATION = 0x0112;

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

const isAt = (bytes: Uint8Array, at: number, text: string) =>
  [...text].every((sign, i) => bytes[at + i] === sign.charCodeAt(0));

const bytesOf = (text: string) => Uint8Array.from(text, sign => sign.charCodeAt(0));

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** Notes of a camera (TIFF directories) that say only how it was held; nothing when that was upright. */
function turnAlone(notes: Uint8Array): Uint8Array | undefined {
  const view = viewOf(notes);
  try {
    const little = view.getUint16(0) === 0x4949;
    const list = view.getUint32(4, little);
    for (let i = 0; i < view.getUint16(list, little); i++) {
      const entry = list + 2 + 12 * i;
      if (view.getUint16(entry, little) !== ORIENTATION) continue;
      const turn = view.getUint16(entry + 8, little);
      if (turn <= UPRIGHT || turn > 8) return undefined;
      return Uint8Array.of(77, 77, 0, 42, 0, 0, 0, 8, 0, 1, 1, 18, 0, 3, 0, 0, 0, 1, 0, turn, 0, 0, 0, 0, 0, 0);
    }
  } catch {
    // They end too early.
  }
  return undefined;
}

const EXIF = 'Exif\0\0';

/** What is left of a segment of a JPEG file that only applications read. */
function keptNote(marker: number, segment: Uint8Array): Uint8Array | undefined {
  if (marker === 0xe0 && isAt(segment, 4, 'JFIF\0') && segment.length >= 18) {
    if (segment.length === 18) return segment;
    // Behind it stands a small version.
    const alone = segment.slice(0, 18);
    alone.set([0, 16], 2);
    alone.set([0, 0], 16);
    return alone;
  }
  if (marker === 0xe1 && isAt(segment, 4, EXIF)) {
    const turn = turnAlone(segment.subarray(10));
    return turn && joined([Uint8Array.of(0xff, 0xe1, 0, 8 + turn.length), bytesOf(EXIF), turn]);
  }
  const isKept =
    (marker === 0xe2 && isAt(segment, 4, 'ICC_PROFILE\0')) || (marker === 0xee && isAt(segment, 4, 'Adobe'));
  return isKept ? segment : undefined;
}

function jpegParts(bytes: Uint8Array): Uint8Array[] {
  const parts = [bytes.subarray(0, 2)];
  for (let at = 2; at + 1 < bytes.length; ) {
    const marker = bytes[at + 1]!;
    // Between two parts there may be more of these signs, and what nobody reads.
    if (bytes[at] !== 0xff || marker === 0xff || marker === 0) {
      at++;
      continue;
    }
    const isAlone = marker === 0xd9 || marker === 1 || (marker >= 0xd0 && marker <= 0xd7);
    const end = at + 2 + (isAlone ? 0 : ((bytes[at + 2] ?? 0) << 8) + (bytes[at + 3] ?? 0));
    const segment = bytes.subarray(at, end);
    const isNote = (marker & 0xf0) === 0xe0 || marker === 0xfe;
    const kept = isNote ? keptNote(marker, segment) : segment;
    if (kept) parts.push(kept);
    // What follows the end is more pictures, films and notes of the camera.
    if (marker === 0xd9) break;
    at = end;
    if (marker !== 0xda) continue;
    for (;;) {
      at = bytes.indexOf(0xff, at);
      const next = bytes[at + 1] ?? 0xd9;
      if (at < 0) at = bytes.length;
      else if (next === 0 || (next >= 0xd0 && next <= 0xd7)) {
        at += 2;
        continue;
      }
      break;
    }
    parts.push(bytes.subarray(end, at));
  }
  return parts;
}

/** The chunks of a PNG file that say how it looks. */
const SHOWN = new Set(
  'IHDR PLTE IDAT IEND tRNS cHRM gAMA iCCP sBIT sRGB cICP mDCV cLLI bKGD hIST pHYs sPLT acTL fcTL fdAT'.split(' '),
);

const typeAt = (bytes: Uint8Array, at: number) => String.fromCharCode(...bytes.subarray(at, at + 4));

function pngParts(bytes: Uint8Array): Uint8Array[] {
  const parts = [bytes.subarray(0, 8)];
  const view = viewOf(bytes);
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 12 + view.getUint32(at);
    const type = typeAt(bytes, at + 4);
    const turn = type === 'eXIf' ? turnAlone(bytes.subarray(at + 8, end - 4)) : undefined;
    if (SHOWN.has(type)) parts.push(bytes.subarray(at, end));
    else if (turn) parts.push(pngChunk(type, turn));
    if (type === 'IEND') break;
    at = end;
  }
  return parts;
}

const WEBP = new Set(['VP8X', 'VP8 ', 'VP8L', 'ALPH', 'ANIM', 'ANMF', 'ICCP']);

function webpParts(bytes: Uint8Array): Uint8Array[] {
  const parts: Uint8Array[] = [];
  const view = viewOf(bytes);
  let flags: Uint8Array | undefined;
  let isTurned = false;
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true);
    const end = at + 8 + size + (size & 1);
    const type = typeAt(bytes, at);
    if (type === 'VP8X') flags = bytes.slice(at, end);
    if (WEBP.has(type)) parts.push(type === 'VP8X' ? flags! : bytes.subarray(at, end));
    else if (type === 'EXIF') {
      const turn = turnAlone(bytes.subarray(at + 8 + (isAt(bytes, at + 8, EXIF) ? 6 : 0), end));
      if (turn) parts.push(bytesOf('EXIF'), Uint8Array.of(turn.length, 0, 0, 0), turn);
      isTurned ||= turn !== undefined;
    }
    at = end;
  }
  if (flags) flags[8] = (flags[8]! & ~0x0c) | (isTurned ? 0x08 : 0);
  const head = bytes.slice(0, 12);
  viewOf(head).setUint32(4, 4 + parts.reduce((sum, { length }) => sum + length, 0), true);
  return [head, ...parts];
}

/** What programs add to GIF pictures that says how they look. */
const GIF_SHOWN = ['NETSCAPE2.0', 'ANIMEXTS1.0', 'ICCRGBG1012'];

function gifParts(bytes: Uint8Array): Uint8Array[] {
  const colors = (flags = 0) => (flags & 0x80 ? 3 << ((flags & 7) + 1) : 0);
  const start = 13 + colors(bytes[10]);
  const parts = [bytes.subarray(0, start)];
  for (let at = start; at < bytes.length; ) {
    const [kind, label] = [bytes[at], bytes[at + 1]];
    let end = at + (kind === 0x2c ? 11 + colors(bytes[at + 9]) : 2);
    if (kind === 0x21 || kind === 0x2c) while (bytes[end]) end += 1 + bytes[end]!;
    const isNote = kind === 0x21 && (label === 0xfe || label === 0xff);
    if (!isNote || GIF_SHOWN.some(name => isAt(bytes, at + 3, name))) parts.push(bytes.subarray(at, end + 1));
    if (kind !== 0x21 && kind !== 0x2c) {
      // The end, or what no program can read.
      parts[parts.length - 1] = bytes.subarray(at, at + 1);
      break;
    }
    at = end + 1;
  }
  return parts;
}

/** The boxes between two places of a file in the form of MP4. */
function* boxes(view: DataView, from: number, to: number): Generator<{ type: number; from: number; to: number }> {
  for (let at = from; at + 8 <= to; ) {
    const size = view.getUint32(at);
    const isLong = size === 1;
    const end = isLong ? at + Number(view.getBigUint64(at + 8)) : size === 0 ? to : at + size;
    if (end < at + 8 || end > to) return;
    yield { type: view.getUint32(at + 4), from: at + (isLong ? 16 : 8), to: end };
    at = end;
  }
}

const [META, IINF, INFE, ILOC, EXIF_ITEM, MIME_ITEM] = ['meta', 'iinf', 'infe', 'iloc', 'Exif', 'mime'].map(name =>
  viewOf(bytesOf(name)).getUint32(0),
);

/** Where an AVIF picture keeps its notes. How it is turned stands elsewhere. */
function avifNotes(bytes: Uint8Array): { at: number; length: number }[] {
  const view = viewOf(bytes);
  const meta = [...boxes(view, 0, bytes.length)].find(({ type }) => type === META);
  const inner = meta ? [...boxes(view, meta.from + 4, meta.to)] : [];
  const list = inner.find(({ type }) => type === IINF);
  const places = inner.find(({ type }) => type === ILOC);
  if (!list || !places) return [];
  const notes = new Set<number>();
  for (const { type, from } of boxes(view, list.from + (bytes[list.from] ? 8 : 6), list.to)) {
    const isWide = bytes[from] === 3;
    const kind = type === INFE ? view.getUint32(from + (isWide ? 10 : 8)) : 0;
    if (kind === EXIF_ITEM || kind === MIME_ITEM)
      notes.add(isWide ? view.getUint32(from + 4) : view.getUint16(from + 4));
  }

  let at = places.from;
  const read = (size: number) => {
    at += size;
    if (size === 8) return Number(view.getBigUint64(at - 8));
    return size === 4 ? view.getUint32(at - 4) : size === 2 ? view.getUint16(at - 2) : 0;
  };
  const version = bytes[at]!;
  const sizes = [bytes[at + 4]! >> 4, bytes[at + 4]! & 15, bytes[at + 5]! >> 4, version ? bytes[at + 5]! & 15 : 0];
  const [ofOffset = 0, ofLength = 0, ofBase = 0, ofIndex = 0] = sizes;
  at += 6;
  const found: { at: number; length: number }[] = [];
  for (let left = read(version < 2 ? 2 : 4); left > 0; left--) {
    const id = read(version < 2 ? 2 : 4);
    // Others lie within the list itself.
    const isInFile = !version || (read(2) & 15) === 0;
    read(2);
    const base = read(ofBase);
    for (let parts = read(2); parts > 0; parts--) {
      read(ofIndex);
      const place = { at: base + read(ofOffset), length: read(ofLength) };
      if (isInFile && notes.has(id)) found.push(place);
    }
  }
  return found;
}

/** An AVIF picture with nothing where its notes stood: places in the file are counted from its beginning. */
function avifWithoutNotes(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  try {
    const notes = avifNotes(bytes).filter(({ at, length }) => bytes.subarray(at, at + length).some(Boolean));
    const copy = notes.length > 0 ? bytes.slice() : bytes;
    for (const { at, length } of notes) copy.fill(0, at, at + length);
    return copy;
  } catch {
    // It ends too early.
    return bytes;
  }
}

/** Who saved a CAD drawing last: a line of its own in the head of the file. */
const SAVED_BY = /(\$LASTSAVEDBY\s+1\r?\n)([^\r\n]*\S[^\r\n]*)/;
const CAD_HEAD = 1 << 16;

/** The same CAD drawing saved by nobody; itself when it names none. */
function savedByNobody(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const found = SAVED_BY.exec(new TextDecoder('latin1').decode(bytes.subarray(0, CAD_HEAD)));
  if (!found) return bytes;
  const at = found.index + found[1]!.length;
  return bytes.slice().fill(32, at, at + found[2]!.length);
}

/** A picture file without traces of its maker: itself when it has none. */
export function withoutTraces(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const read = isAt(bytes, 0, '\xff\xd8')
    ? jpegParts
    : isAt(bytes, 0, '\x89PNG')
      ? pngParts
      : isAt(bytes, 0, 'RIFF') && isAt(bytes, 8, 'WEBP')
        ? webpParts
        : isAt(bytes, 0, 'GIF8')
          ? gifParts
          : undefined;
  if (isAt(bytes, 4, 'ftypavi')) return avifWithoutNotes(bytes);
  if (!read) return savedByNobody(bytes);
  const parts = read(bytes);
  return parts.reduce((sum, { length }) => sum + length, 0) === bytes.length ? bytes : joined(parts);
}

/** Names of files and folders that drawing programs keep in their pictures, and what they say about the maker. */
const SVG_TRACES =
  /<metadata\b[^>]*(?:\/>|>[\s\S]*?<\/metadata\s*>)|\s(?:inkscape:export-filename|sodipodi:(?:docname|docbase|absref))\s*=\s*(?:"[^"]*"|'[^']*')/gi;
const INNER_PHOTO = /data:image\/(?:jpe?g|png|webp|gif|avif);base64,[a-z\d+/=\s]+/gi;

/** The same for a data address. */
export function dataWithoutTraces(data: string): string {
  const content =
    /^data:(?:image\/(?:jpe?g|png|webp|gif|avif|svg)|application\/dxf)/i.test(data) && dataUrlToBytes(data);
  if (!content) return data;
  if (!/svg/i.test(content.mime)) {
    const bytes = withoutTraces(content.bytes);
    return bytes === content.bytes ? data : bytesToDataUrl(bytes, content.mime);
  }
  const text = new TextDecoder().decode(content.bytes);
  const kept = text.replace(SVG_TRACES, '').replace(INNER_PHOTO, dataWithoutTraces);
  return kept === text ? data : bytesToDataUrl(new TextEncoder().encode(kept), content.mime);
}
