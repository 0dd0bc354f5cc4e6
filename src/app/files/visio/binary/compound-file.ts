import { ByteReader } from '../../../lib/byte-reader.ts';
import { decodeUtf16 } from '../../../lib/byte-text.ts';

const SIGNATURE = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const FREE = 0xffffffff;
/** Every sector number from here on ends a chain. */
const END = 0xfffffffe;

export interface CompoundEntry {
  name: string;
  /** 1 storage, 2 stream, 5 root. */
  type: number;
  /** Entry numbers; 0xFFFFFFFF is none. */
  left: number;
  right: number;
  child: number;
  start: number;
  size: number;
}

export function isCompoundFile(bytes: Uint8Array): boolean {
  return bytes.length >= SIGNATURE.length && SIGNATURE.every((byte, i) => bytes[i] === byte);
}

/** One array of the given length with the parts in order, cut where they do not fit. */
export function joinChunks(parts: readonly Uint8Array[], length: number): Uint8Array {
  const all = new Uint8Array(length);
  let at = 0;
  for (const part of parts) {
    if (at >= length) break;
    all.set(part.subarray(0, length - at), at);
    at += part.length;
  }
  return all;
}

/** Follows sectors from `start` until they end, come round again, lie outside or hold `limit` bytes. */
function readChain(source: Uint8Array, links: Uint32Array, start: number, limit: number, at: (n: number) => number) {
  const parts: Uint8Array[] = [];
  const seen = new Set<number>();
  const size = at(1) - at(0);
  let length = 0;
  for (let sector = start; sector < END && length < limit && !seen.has(sector); sector = links[sector] ?? END) {
    const from = at(sector);
    if (from >= source.length) break;
    seen.add(sector);
    const part = source.subarray(from, from + size);
    parts.push(part);
    length += part.length;
  }
  return joinChunks(parts, Math.min(length, limit));
}

/** A compound file: a small file system inside one file, with streams of bytes by name. */
export class CompoundFile {
  readonly bytes: Uint8Array;
  readonly sectorSize: number;
  readonly miniSectorSize: number;
  /** Streams smaller than this live in the mini stream. */
  readonly miniCutoff: number;
  /** The next sector of each sector. */
  readonly fat: Uint32Array;
  readonly miniFat: Uint32Array = new Uint32Array(0);
  readonly miniStream: Uint8Array = new Uint8Array(0);
  /** In directory order; the first is the root. */
  readonly entries: CompoundEntry[] = [];

  constructor(bytes: Uint8Array) {
    if (bytes.length < 512 || !isCompoundFile(bytes)) throw new Error('This is not an OLE compound file.');
    const file = new ByteReader(bytes);
    this.bytes = bytes;
    this.sectorSize = 2 ** file.u16(30);
    this.miniSectorSize = 2 ** Math.min(file.u16(32), 12);
    this.miniCutoff = file.u32(56) || 4096;
    if (this.sectorSize !== 512 && this.sectorSize !== 4096) throw new Error('Unsupported compound file sector size.');

    this.fat = this.readFat(file);
    const directory = new ByteReader(this.chain(file.u32(48), Number.POSITIVE_INFINITY));
    for (let at = 0; at + 128 <= directory.n; at += 128) this.entries.push(entryAt(directory, at));
    const root = this.entries[0];
    if (root) {
      this.miniStream = this.chain(root.start, root.size);
      const links = new ByteReader(this.chain(file.u32(60), file.u32(64) * this.sectorSize));
      this.miniFat = Uint32Array.from({ length: links.n >> 2 }, (_, i) => links.u32(4 * i));
    }
  }

  private sectorAt(sector: number): number {
    return (sector + 1) * this.sectorSize;
  }

  private readFat(file: ByteReader): Uint32Array {
    // A file can't have more sectors of links than sectors.
    const count = Math.min(file.u32(44), Math.ceil(file.n / this.sectorSize));
    const sectors: number[] = [];
    const add = (sector: number) => {
      if (sector !== FREE && sectors.length < count) sectors.push(sector);
    };
    for (let i = 0; i < 109; i++) add(file.u32(76 + 4 * i));

    const perSector = this.sectorSize / 4;
    const seen = new Set<number>();
    let next = file.u32(68);
    while (next < END && !seen.has(next) && seen.size < file.u32(72) && sectors.length < count) {
      seen.add(next);
      const at = this.sectorAt(next);
      for (let i = 0; i < perSector - 1; i++) add(this.link(file, at + 4 * i));
      next = this.link(file, at + 4 * (perSector - 1));
    }

    const fat = new Uint32Array(sectors.length * perSector);
    for (let i = 0; i < fat.length; i++) {
      fat[i] = this.link(file, this.sectorAt(sectors[Math.floor(i / perSector)]!) + 4 * (i % perSector));
    }
    return fat;
  }

  private link(file: ByteReader, at: number): number {
    return file.ok(at, 4) ? file.u32(at) : FREE;
  }

  private chain(start: number, limit: number): Uint8Array {
    return readChain(this.bytes, this.fat, start, limit, sector => this.sectorAt(sector));
  }

  /** The bytes of an entry; fewer than its size when its chain ends early. */
  read(entry: CompoundEntry): Uint8Array {
    if (entry === this.entries[0] || entry.size >= this.miniCutoff) return this.chain(entry.start, entry.size);
    const at = (sector: number) => sector * this.miniSectorSize;
    return readChain(this.miniStream, this.miniFat, entry.start, entry.size, at);
  }

  /** The entries of a storage in the order of its tree. */
  childrenOf(storage: number): CompoundEntry[] {
    const found: CompoundEntry[] = [];
    const seen = new Set<number>();
    const open: number[] = [];
    let next = this.entries[storage]?.child ?? FREE;
    for (;;) {
      while (next < this.entries.length && !seen.has(next)) {
        seen.add(next);
        open.push(next);
        next = this.entries[next]!.left;
      }
      const entry = open.pop();
      if (entry === undefined) return found;
      found.push(this.entries[entry]!);
      next = this.entries[entry]!.right;
    }
  }

  /** The bytes of the stream of that name directly below the root, whatever its case. */
  stream(name: string): Uint8Array | null {
    const wanted = name.toLowerCase();
    const entry = this.childrenOf(0).find(({ type, name }) => type === 2 && name.toLowerCase() === wanted);
    return entry ? this.read(entry) : null;
  }
}

function entryAt(directory: ByteReader, at: number): CompoundEntry {
  const units = Math.max(0, Math.ceil((Math.min(directory.u16(at + 64), 64) - 2) / 2));
  return {
    name: decodeUtf16(directory.d.subarray(at, at + 2 * units)),
    type: directory.u8(at + 66),
    left: directory.u32(at + 68),
    right: directory.u32(at + 72),
    child: directory.u32(at + 76),
    start: directory.u32(at + 116),
    size: directory.u32(at + 120),
  };
}
