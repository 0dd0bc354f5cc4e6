import {
  gunzipSync,
  gzipSync,
  Inflate,
  strFromU8,
  strToU8,
  type UnzipFileInfo,
  unzipSync,
  Zip,
  type ZipInputFile,
  type Zippable,
  zipSync,
} from 'fflate';
import { crc32 } from './pictures/png.ts';
import { turns } from './pieces.ts';

/** Entries by path. */
export type ZipFiles = Record<string, Uint8Array>;

/** Packs entries in their order; texts are written as UTF-8. Those named in `stored` are not compressed. */
export function writeZip(files: Record<string, Uint8Array | string>, stored: (path: string) => boolean = () => false) {
  const entries: Zippable = {};
  for (const [path, data] of Object.entries(files)) {
    const bytes = typeof data === 'string' ? strToU8(data) : data;
    entries[path] = [bytes, { level: stored(path) ? 0 : 6 }];
  }
  return zipSync(entries, { mtime: packingTime() });
}

/** The format knows the years 1980 to 2099, and clocks go wrong. */
function packingTime(): Date {
  const now = new Date();
  return now.getFullYear() >= 1980 && now.getFullYear() < 2100 ? now : new Date(1980, 0, 1);
}

/**
 * Packs entries in their order, each made of texts that are asked for when their turn comes; the window stays in use.
 * Those named in `stored` are not compressed.
 */
export async function packTexts(
  entries: Iterable<readonly [path: string, content: Iterable<string> | Uint8Array<ArrayBuffer>]>,
  stored: (path: string) => boolean = () => false,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = [];
  const zip = new Zip((error, part) => {
    if (error) throw error;
    parts.push(part);
  });
  for (const [filename, content] of entries) {
    const bytes = content instanceof Uint8Array;
    const entry: ZipInputFile = { filename, size: 0, crc: 0, compression: 8, mtime: packingTime() };
    if (bytes && stored(filename)) entry.compression = 0;
    zip.add(entry);
    if (bytes && !entry.compression) {
      entry.crc = crc32([content]);
      entry.size = content.length;
      entry.ondata!(null, content, true);
      continue;
    }
    const gzip: Uint8Array[] = [];
    for await (const part of streamed(new CompressionStream('gzip'), bytes ? slices(content) : inBytes(content)))
      gzip.push(part);
    const packed = joined(gzip);
    // Between the header and the trailer of a gzip file stands what a package holds.
    const trailer = new DataView(packed.buffer, packed.length - 8);
    entry.crc = trailer.getUint32(0, true);
    entry.size = trailer.getUint32(4, true);
    entry.ondata!(null, packed.subarray(GZIP_HEADER.length, -8), true);
  }
  zip.end();
  return joined(parts);
}

const GZIP_HEADER = Uint8Array.of(0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 255);

/** Texts as UTF-8, in parts that are neither small nor large. */
function* inBytes(texts: Iterable<string>): Generator<Uint8Array<ArrayBuffer>> {
  let waiting = '';
  for (const text of texts) {
    waiting += text;
    if (waiting.length < SLICE) continue;
    yield strToU8(waiting);
    waiting = '';
  }
  yield strToU8(waiting);
}

function* slices(bytes: Uint8Array<ArrayBuffer>): Generator<Uint8Array<ArrayBuffer>> {
  for (let at = 0; at < bytes.length; at += SLICE) yield bytes.subarray(at, at + SLICE);
}

/** What comes out of a stream for what goes in; the window stays in use. */
async function* streamed(
  { readable, writable }: CompressionStream | DecompressionStream,
  input: Iterable<Uint8Array<ArrayBuffer>>,
  limit = Number.POSITIVE_INFINITY,
): AsyncGenerator<Uint8Array> {
  const writer = writable.getWriter();
  const write = async () => {
    const turn = turns();
    for (const part of input) {
      await writer.write(part);
      await turn();
    }
    await writer.close();
  };
  // What fails here fails the reading.
  write().catch(error => writer.abort(error).catch(() => {}));
  const reader = readable.getReader();
  for (let length = 0; ; ) {
    const { done, value } = await reader.read();
    if (done) return;
    length += value.length;
    if (length > limit) {
      await reader.cancel();
      throw tooLarge();
    }
    yield value;
  }
}

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

function unzipped(bytes: Uint8Array, filter: (entry: UnzipFileInfo) => boolean): ZipFiles {
  try {
    return unzipSync(bytes, { filter });
  } catch (error) {
    throw new Error('The file is damaged or incomplete', { cause: error });
  }
}

/** Bytes that one file may unpack to: small files can be made that would fill any memory. */
export const LARGEST = 1 << 30;

/** What a file says of its size can be wrong as well. */
export class TooLarge extends Error {
  constructor() {
    super('The file is too large for the memory, or damaged.');
  }
}

const tooLarge = () => new TooLarge();

/** Texts become so many times smaller at most when they are packed; blanks alone, or the like, a thousand times. */
const PACKS_TO = 200;

/** Bytes that any text may have, however small it was packed. */
const SMALL_TEXT = 32 << 20;

/** Entries that are texts, whoever reads them. */
const TEXT = /\.(?:xml|rels|json)$/i;

/** Bytes that a text may unpack to which takes so many in the package. */
export const textRoom = (packed: number): number => Math.min(LARGEST, Math.max(SMALL_TEXT, PACKS_TO * packed));

/**
 * Reads a package; what stands in it uncompressed, such as photos, is not copied. Throws when it is no ZIP file, when one
 * of its entries is damaged or a text that is larger than texts are, and when entries are missing that it once had.
 */
export function readZip(bytes: Uint8Array, wanted: (path: string) => boolean = () => true): ZipFiles {
  let size = 0;
  const measure = ({ name, originalSize }: UnzipFileInfo) => {
    if (wanted(name)) size += originalSize;
    return false;
  };
  unzipped(bytes, measure);
  // What the file holds as it is fills no more memory than the file does.
  if (size - bytes.length > LARGEST) throw tooLarge();
  const entries = directory(bytes);
  for (const [path, entry] of entries) if (TEXT.test(path) && wanted(path)) checkText(entry);
  const packed = unzipped(bytes, ({ name }) => wanted(name) && entries.get(name)?.method !== 0);
  if (entries.size === 0) return packed;
  const files: ZipFiles = {};
  for (const [path, { at, size, method, checksum }] of entries) {
    if (!wanted(path)) continue;
    const start = method === 0 ? contentAt(bytes, at) : 0;
    const data = method === 0 ? bytes.subarray(start, start + size) : packed[path]!;
    if (crc32([data]) !== checksum) throw new Error(`${path} is damaged`);
    files[path] = data;
  }
  return files;
}

/**
 * Gives what reads single entries as text while the window stays in use; nothing for a path that the package doesn't
 * have. Throws as `readZip` does.
 */
export function zipTexts(bytes: Uint8Array): (path: string) => Promise<string | undefined> {
  const paths = new Set<string>();
  const note = ({ name }: UnzipFileInfo) => {
    paths.add(name);
    return false;
  };
  unzipped(bytes, note);
  const entries = directory(bytes);
  return async path => {
    if (!paths.has(path)) return undefined;
    const decoder = new TextDecoder();
    const texts = [];
    checkText(entries.get(path));
    for await (const part of unpacked(bytes, path, entries.get(path)))
      texts.push(decoder.decode(part, { stream: true }));
    return texts.join('') + decoder.decode();
  };
}

/** Throws before a text is unpacked that is larger than texts are. */
function checkText(entry: Entry | undefined): void {
  if (entry && entry.method !== 0 && entry.whole > textRoom(entry.size)) throw tooLarge();
}

/** A single entry as text, as `zipTexts` reads it, but at once. */
export function readZipText(bytes: Uint8Array, path: string): string | undefined {
  unzipped(bytes, () => false);
  checkText(directory(bytes).get(path));
  const data = readZip(bytes, name => name === path)[path];
  return data && strFromU8(data);
}

async function* unpacked(bytes: Uint8Array, path: string, entry: Entry | undefined): AsyncGenerator<Uint8Array> {
  if (entry?.method !== 8 || entry.size === 0xffffffff) {
    yield readZip(bytes, wanted => wanted === path)[path]!;
    return;
  }
  const { at, size, whole, checksum } = entry;
  const start = contentAt(bytes, at);
  const file = new Uint8Array(GZIP_HEADER.length + size + 8);
  file.set(GZIP_HEADER);
  file.set(bytes.subarray(start, start + size), GZIP_HEADER.length);
  const trailer = new DataView(file.buffer, file.length - 8);
  trailer.setUint32(0, checksum, true);
  trailer.setUint32(4, whole, true);
  try {
    yield* streamed(new DecompressionStream('gzip'), slices(file), textRoom(size));
  } catch (error) {
    throw error instanceof TypeError ? new Error(`${path} is damaged`) : error;
  }
}

/** Where the bytes of entries are that aren't compressed, by path. */
export function storedEntries(bytes: Uint8Array): Map<string, { at: number; length: number; checksum: number }> {
  const stored = [...directory(bytes)].filter(([, { method }]) => method === 0);
  return new Map(
    stored.map(([path, { at, size, checksum }]) => [path, { at: contentAt(bytes, at), length: size, checksum }]),
  );
}

/** Where the content of an entry begins, whose own header is at a place. */
function contentAt(bytes: Uint8Array, header: number): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return header + 30 + view.getUint16(header + 26, true) + view.getUint16(header + 28, true);
}

interface Entry {
  /** Place of its own header. */
  at: number;
  /** Packed. */
  size: number;
  /** Unpacked. */
  whole: number;
  method: number;
  checksum: number;
}

/** Goes through the package's directory; nothing is known of a package that is too large for its fields. */
function directory(bytes: Uint8Array): Map<string, Entry> {
  const found = new Map<string, Entry>();
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let end = bytes.length - 22;
  while (view.getUint32(end, true) !== 0x06054b50) end--;
  const count = view.getUint16(end + 8, true);
  let at = view.getUint32(end + 16, true);
  if (at === 0xffffffff) return found;
  let entries = 0;
  for (; at + 46 <= end && view.getUint32(at, true) === 0x02014b50; entries++) {
    const length = view.getUint16(at + 28, true);
    const name = bytes.subarray(at + 46, at + 46 + length);
    const isUtf8 = (view.getUint16(at + 8, true) & 0x800) !== 0;
    const path = strFromU8(name, !isUtf8);
    const entry = view.getUint32(at + 42, true);
    if (name.some((byte, i) => bytes[entry + 30 + i] !== byte))
      throw new Error(`The directory entry of ${path} is damaged`);
    found.set(path, {
      at: entry,
      size: view.getUint32(at + 20, true),
      whole: view.getUint32(at + 24, true),
      method: view.getUint16(at + 10, true),
      checksum: view.getUint32(at + 16, true),
    });
    at += 46 + length + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
  if (entries !== count) throw new Error('The directory of the package is damaged');
  return found;
}

export const textOfBytes = strFromU8;
export const bytesOfText = strToU8;

/** Packs data with gzip. */
export const gzip = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => gzipSync(bytes);

/** Unpacks data that was packed with gzip; throws when it is damaged. */
export function gunzip(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const size = bytes.length < 4 ? 0 : new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4, true);
  if (size > LARGEST) throw tooLarge();
  return gunzipSync(bytes);
}

/**
 * Unpacks data that was packed with DEFLATE alone; throws when it is damaged, or becomes longer than `limit`, which may
 * grow with the bytes that were read.
 */
export function inflate(
  bytes: Uint8Array,
  limit: number | ((read: number) => number) = LARGEST,
): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  let length = 0;
  let read = 0;
  const stream = new Inflate(part => {
    length += part.length;
    if (length > (typeof limit === 'number' ? limit : limit(read))) throw tooLarge();
    parts.push(part);
  });
  while (read === 0 || read < bytes.length) {
    const part = bytes.subarray(read, read + STEP);
    read += STEP;
    stream.push(part, read >= bytes.length);
  }
  return joined(parts);
}

/** So much is unpacked at a time: a thousand times as much may come out. */
const SLICE = 1 << 15;
const STEP = 1 << 13;
