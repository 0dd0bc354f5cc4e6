import { ByteReader } from '../../../lib/byte-reader.ts';
import { RECORD } from './record-types.ts';
import { unpackVisio } from './unpack.ts';

/** A piece of the drawing with a type and a body. */
export interface VisioChunk {
  type: number;
  id: number;
  list: number;
  level: number;
  flag: number;
  data: Uint8Array;
  /** Bytes after the body. */
  trailer: Uint8Array;
}

/** A sub-stream of the drawing, reached through a pointer. */
export interface VisioStreamNode {
  type: number;
  /** Its position in the pointer list that names it; 0 for the root. */
  idx: number;
  /** Bit 2 packed, bit 1 clear a background page, from bit 4 on the kind of its content. */
  format: number;
  offset: number;
  chunks: VisioChunk[];
  kids: VisioStreamNode[];
  /** Positions of kids in the order in which they count; may be empty. */
  order: number[];
  compressed: boolean;
}

interface VisioPointer {
  type: number;
  format: number;
  offset: number;
  length: number;
}

const TITLE = 'Visio (TM) Drawing';
const VERSIONS = [1, 2, 3, 4, 5, 6, 11];
const MAX_DEPTH = 32;
/** No record has a higher one. */
const MAX_TYPE = 255;
const MAX_POINTERS = 100_000;
const MAX_CHUNKS = 1_000_000;
/** Sub-streams don't overlap in sound files; all together, unpacked, they may hold this many times the file. */
const MAX_OVERLAP = 20;
const EMPTY = new Uint8Array(0);

/** Where the pointer list of an old file begins, by the type of its node. */
const OLD_LIST_AT = new Map([
  [20, 130],
  [21, 66],
  [24, 46],
  [26, 18],
  [29, 30],
  [78, 30],
  [30, 54],
]);
/** Chunks of old files that hold further records. */
const OLD_LISTS = new Set([50, 101, 102, 104, 105, 106, 107, 108]);

// Which records have bytes behind their body.
const V11_LISTED = new Set([44, 101, 102, 105, 106, 107, 112, 113]);
const V11_LONGER = new Set([100, 101, 102, 105, 106, 107, 111, 113, 146, 169, 180, 182, 185, 199]);
const V11_NONE = new Set([31, 45, 201, 209]);

/** The "VisioDocument" stream of a binary drawing as a tree of sub-streams. */
export class VisioStream {
  readonly version: number;
  readonly pointerSize: 16 | 18;
  /** What was damaged and is left out. */
  readonly issues: string[] = [];
  /** Whether something didn't make sense, which may be nothing but an oddity of the program that wrote it. */
  hasDoubts = false;
  readonly root: VisioStreamNode;

  private readonly old: boolean;
  private readonly bytes: Uint8Array;
  private readonly listsRead = new Set<number>();
  private left: number;

  /** Throws for a stream that is no drawing, or one of an unknown version. */
  constructor(bytes: Uint8Array) {
    if (bytes.length < 64) throw new Error('The Visio document stream is too short.');
    if (!TITLE.split('').every((letter, i) => bytes[i] === letter.charCodeAt(0))) {
      throw new Error('This file does not contain a Visio drawing.');
    }
    this.version = bytes[26]!;
    if (!VERSIONS.includes(this.version)) throw new Error(`Visio file version ${this.version} isn't supported.`);
    this.old = this.version <= 5;
    this.pointerSize = this.old ? 16 : 18;
    this.bytes = bytes;
    this.left = MAX_OVERLAP * bytes.length;
    this.root = this.readNode(this.pointer(new ByteReader(bytes), 36), 0, 0);
  }

  private pointer(reader: ByteReader, at: number): VisioPointer {
    const type = this.old ? reader.u8(at) : reader.u32(at);
    const format = this.old ? reader.u8(at + 2) : reader.u16(at + 16);
    return { type, format, offset: reader.u32(at + 8), length: reader.u32(at + 12) };
  }

  private readNode(pointer: VisioPointer, idx: number, depth: number): VisioStreamNode {
    const { type, format, offset, length } = pointer;
    const compressed = (format & 2) !== 0;
    const kind = format >> 4;
    const node: VisioStreamNode = { type, idx, format, offset, chunks: [], kids: [], order: [], compressed };
    let bytes = this.bytes.subarray(offset, offset + length);
    this.spend(bytes.length);
    this.hasDoubts ||= bytes.length < length || type > MAX_TYPE;
    if (compressed) {
      try {
        bytes = unpackVisio(bytes);
      } catch {
        bytes = EMPTY;
        this.issues.push('A packed stream could not be unpacked.');
      }
      this.spend(bytes.length);
    }

    const skip = compressed ? 4 : 0;
    if (kind === 0 || kind === 4 || kind === 5) {
      if (bytes.length > skip) {
        const data = bytes.subarray(skip);
        node.chunks.push({ type, id: idx, list: 0, level: depth + 1, flag: 0, data, trailer: EMPTY });
      }
      if (kind === 5 && type !== RECORD.COLORS && depth < MAX_DEPTH && !this.listsRead.has(offset)) {
        this.listsRead.add(offset);
        this.readList(node, new ByteReader(bytes), skip, depth + 1);
      }
    } else if (kind === 8 || kind === 12 || kind === 13) {
      node.chunks = this.split(bytes, depth + 1);
    } else this.hasDoubts = true;
    return node;
  }

  private spend(size: number) {
    this.left -= size;
    if (this.left < 0) throw new Error('The sub-streams overlap.');
  }

  private readList(node: VisioStreamNode, reader: ByteReader, skip: number, depth: number) {
    let at: number;
    let count: number;
    let ordered = 0;
    if (this.old) {
      const head = skip + (OLD_LIST_AT.get(node.type) ?? (node.type > 69 ? 30 : 10));
      count = reader.i16(head);
      at = head + 2;
    } else {
      const head = reader.u32(skip) + skip - 4;
      if (!reader.ok(skip, 4) || !reader.ok(head, 12)) {
        this.hasDoubts = true;
        return;
      }
      ordered = reader.u32(head);
      count = reader.i32(head + 4);
      at = head + 12;
    }
    if (count <= 0 || count > MAX_POINTERS) {
      this.hasDoubts ||= count !== 0;
      return;
    }

    for (let i = 0; i < count; i++, at += this.pointerSize) {
      if (!reader.ok(at, this.pointerSize)) {
        this.issues.push('A pointer list was cut short.');
        return;
      }
      const pointer = this.pointer(reader, at);
      if (!pointer.type) continue;
      try {
        node.kids.push(this.readNode(pointer, i, depth));
      } catch (error) {
        this.issues.push((error as Error).message);
      }
    }
    if (ordered > 1) {
      for (let i = 0; i < ordered && reader.ok(at, 4); i++, at += 4) node.order.push(reader.u32(at));
    }
  }

  private split(bytes: Uint8Array, level: number): VisioChunk[] {
    const reader = new ByteReader(bytes);
    const head = this.old ? 12 : 19;
    const chunks: VisioChunk[] = [];
    let at = 0;
    for (let count = 0; count < MAX_CHUNKS; count++) {
      while (bytes[at] === 0) at++;
      if (!reader.ok(at, head)) break;
      const chunk = this.old ? oldHeader(reader, at) : newHeader(reader, at);
      const length = reader.u32(at + (this.old ? 8 : 12));
      at += head;
      if (!reader.ok(at, length)) {
        this.issues.push(`A record (type 0x${chunk.type.toString(16)}) runs past the end of its stream.`);
      }
      chunk.data = bytes.subarray(at, at + length);
      at += chunk.data.length;
      chunk.trailer = bytes.subarray(at, at + this.trailerLength(chunk));
      at += chunk.trailer.length;
      chunk.level += level;
      chunks.push(chunk);
      if (this.old && OLD_LISTS.has(chunk.type)) chunks.push(...subRecords(chunk));
    }
    return chunks;
  }

  private trailerLength({ type, list, level, flag }: VisioChunk): number {
    if (this.old) return 0;
    if (this.version === 6) {
      if (type === 31 || type === 201) return 0;
      return list || type === 13 || type === 44 || isListType(type) ? 8 : 0;
    }
    if (V11_NONE.has(type)) return 0;
    let length = list || V11_LISTED.has(type) ? 8 : 0;
    const longer =
      (level === 2 && (flag === 0x55 || (flag === 0x54 && type === 170))) ||
      (level === 3 && flag !== 0x50 && flag !== 0x54);
    if (list || longer) length += 4;
    if (V11_LONGER.has(type) && length !== 12 && length !== 4) length += 4;
    return length;
  }
}

/** True for records that list others and may say in which order. */
export const isListType = (type: number) => (type >= 100 && type <= 115) || type === 118;

function oldHeader(reader: ByteReader, at: number): VisioChunk {
  const id = reader.u16(at + 2);
  return {
    type: reader.u16(at),
    id: id === 0xffff ? 0xffffffff : id,
    list: 0,
    level: reader.u8(at + 4),
    flag: reader.u8(at + 5),
    data: EMPTY,
    trailer: EMPTY,
  };
}

function newHeader(reader: ByteReader, at: number): VisioChunk {
  return {
    type: reader.u32(at),
    id: reader.u32(at + 4),
    list: reader.u32(at + 8),
    level: reader.u16(at + 16),
    flag: reader.u8(at + 18),
    data: EMPTY,
    trailer: EMPTY,
  };
}

/** The records inside a list of an old file: a table at its end says where each begins. */
function subRecords({ data, level }: VisioChunk): VisioChunk[] {
  const reader = new ByteReader(data);
  const count = reader.u16(data.length - 4);
  const table = data.length - 4 * (count + 1);
  if (data.length < 4 || table <= 0) return [];
  const found: { type: number; from: number; to: number }[] = [];
  let end = Math.min(reader.u16(data.length - 2), table);
  for (let i = 0; i < count; i++) {
    const type = reader.u16(table + 4 * i);
    const start = reader.u16(table + 4 * i + 2);
    const from = (start + 3) & ~3;
    if (from >= end) continue;
    found.push({ type, from, to: end });
    end = start;
  }
  found.sort((a, b) => a.from - b.from);
  return found.map(({ type, from, to }, id) => ({
    type,
    id,
    list: 0,
    level: level + 1,
    flag: 0,
    data: data.subarray(from, to),
    trailer: EMPTY,
  }));
}
