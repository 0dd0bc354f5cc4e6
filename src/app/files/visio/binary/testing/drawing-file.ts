import { NO_ID, RECORD } from '../record-types.ts';
import { compoundFile } from './compound.ts';

type Value = readonly [at: number, kind: 'u8' | 'u16' | 'i16' | 'u32' | 'i32' | 'f64', value: number];

/** A body with values at their offsets. */
export function body(size: number, ...values: Value[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(size));
  for (const [at, kind, value] of values) {
    if (kind === 'u8') view.setUint8(at, value);
    else if (kind === 'u16') view.setUint16(at, value, true);
    else if (kind === 'i16') view.setInt16(at, value, true);
    else if (kind === 'u32') view.setUint32(at, value, true);
    else if (kind === 'i32') view.setInt32(at, value, true);
    else view.setFloat64(at, value, true);
  }
  return new Uint8Array(view.buffer);
}

/** Values with a unit code each, one after the other from an offset on. */
export const cells = (at: number, unit: number, ...values: number[]): Value[] =>
  values.flatMap((value, i): Value[] => [
    [at + 9 * i, 'u8', unit],
    [at + 9 * i + 1, 'f64', value],
  ]);

export const join = (...parts: (Uint8Array | number[])[]) => new Uint8Array(parts.flatMap(part => [...part]));

export const wide = (text: string) => new Uint8Array(Uint16Array.from(text, char => char.charCodeAt(0)).buffer);

/** A block behind the fixed part of a record. */
export const block = (type: number, idx: number, content: Uint8Array) =>
  join(body(6, [0, 'u32', 6 + content.length], [4, 'u8', type], [5, 'u8', idx]), content);

export const textBlock = (idx: number, text: string) => block(2, idx, join([0x60, 0], wide(text), [0, 0]));

/** A record of a run of chunks; `inside` stand below it. */
export interface Chunk {
  type: number;
  id?: number;
  data?: Uint8Array;
  inside?: Chunk[];
}

/** A sub-stream: a run of chunks, or a body with further sub-streams. */
export interface Stream {
  type: number;
  chunks?: Chunk[];
  data?: Uint8Array;
  kids?: Stream[];
  order?: number[];
  packed?: boolean;
  background?: boolean;
}

/** Bytes that stand behind the body of a record in version 11. */
const TRAILERS = new Map<number, number>([
  ...[101, 102, 105, 106, 107, 113].map(type => [type, 12] as const),
  ...[44, 112].map(type => [type, 8] as const),
  ...[100, 111, 146, 169, 180, 182, 185, 199].map(type => [type, 4] as const),
]);

function chunkBytes({ type, id = NO_ID, data = new Uint8Array(0), inside = [] }: Chunk, level = 0): Uint8Array {
  const head = body(
    19,
    [0, 'u32', type],
    [4, 'u32', id],
    [12, 'u32', data.length],
    [16, 'u16', level],
    [18, 'u8', 0x50],
  );
  const trailer = new Uint8Array(TRAILERS.get(type) ?? 0);
  return join(head, data, trailer, ...inside.map(chunk => chunkBytes(chunk, level + 1)));
}

/** Packs without looking for repetitions. */
function pack(bytes: Uint8Array): Uint8Array {
  const out: number[] = [];
  for (let at = 0; at < bytes.length; at += 8) out.push(0xff, ...bytes.subarray(at, at + 8));
  return new Uint8Array(out);
}

/** The document stream of a version 11 drawing. */
export function documentStream(root: Stream): Uint8Array {
  const parts: Uint8Array[] = [body(64)];
  let size = 64;
  /** Writes a sub-stream behind those it names, and gives the pointer to it. */
  const write = ({ type, chunks, data = new Uint8Array(4), kids, order = [], packed, background }: Stream) => {
    let bytes = data;
    if (chunks) bytes = join(...chunks.map(chunk => chunkBytes(chunk)));
    else if (kids) {
      const pointers = kids.map(write);
      bytes = join(data, body(12, [0, 'u32', order.length], [4, 'i32', kids.length]), ...pointers);
      bytes = join(bytes, new Uint8Array(new Uint32Array(order).buffer));
      new DataView(bytes.buffer).setUint32(0, data.length + 4, true);
      if (packed) bytes = join([0, 0, 0, 0], bytes);
    }
    if (packed) bytes = pack(bytes);
    const format = (chunks ? 0xd0 : kids ? 0x50 : 0x40) | (packed ? 2 : 0) | (background ? 0 : 1);
    parts.push(bytes);
    size += bytes.length;
    return body(18, [0, 'u32', type], [8, 'u32', size - bytes.length], [12, 'u32', bytes.length], [16, 'u16', format]);
  };
  const pointer = write(root);
  const head = parts[0]!;
  head.set(new TextEncoder().encode('Visio (TM) Drawing\r\n'));
  head[26] = 11;
  head.set(pointer, 36);
  return join(...parts);
}

/** A whole binary drawing with the given sub-streams below its top. */
export function drawingFile(kids: Stream[], others: Record<string, Uint8Array> = {}): Uint8Array {
  return compoundFile({ VisioDocument: documentStream({ type: 20, kids }), ...others });
}

interface ShapeHead {
  type?: number;
  parent?: number;
  master?: number;
  masterShape?: number;
  lineStyle?: number;
}

/** The sub-stream of a shape with the records inside it. */
export function shape(id: number, inside: Chunk[] = [], head: ShapeHead = {}): Stream {
  const { type = RECORD.SHAPE, parent = 0, master = NO_ID, masterShape = NO_ID, lineStyle = NO_ID } = head;
  const ids = [parent, master, masterShape, NO_ID, lineStyle, NO_ID];
  const data = body(54, ...[10, 18, 26, 34, 42, 50].map((at, i): Value => [at, 'u32', ids[i]!]));
  return { type, chunks: [{ type, id, data, inside }] };
}

export const xform = (x: number, y: number, width: number, height: number): Chunk => ({
  type: RECORD.XFORM,
  data: body(65, ...cells(0, 65, x, y, width, height, width / 2, height / 2, 0)),
});

export const text = (content: string): Chunk => ({
  type: RECORD.TEXT,
  data: join(new Uint8Array(8), wide(content), [0, 0]),
});
