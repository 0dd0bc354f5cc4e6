import { ByteReader } from '../../../lib/byte-reader.ts';
import { joinChunks } from './compound-file.ts';
import { isListType, type VisioStreamNode } from './document-stream.ts';
import { NO_ID, RECORD, SHAPE_RECORD_TYPES } from './record-types.ts';

/** A chunk in its place in the tree of the drawing. */
export interface VisioRecord {
  type: number;
  id: number;
  level: number;
  list: number;
  data: Uint8Array;
  kids: VisioRecord[];
  node: VisioStreamNode;
  /** The body of a sub-stream that is no run of chunks. */
  head: boolean;
  /** Ids of kids in the order in which they count; may be empty. */
  order: number[];
}

/** Records nest less than ten deep in sound files; deeper ones join the last that counts. */
const MAX_NESTING = 100;
const FIRST_KIDS: ReadonlySet<number> = new Set([
  RECORD.NAME_LIST2,
  RECORD.NAMEIDX123,
  RECORD.NAMEIDX,
  RECORD.FONTFACES,
]);

/** Appends the records of a sub-stream and of those below it, in reading order. */
export function flattenRecords(node: VisioStreamNode, records: VisioRecord[], version: number): VisioRecord[] {
  for (const [i, { type, id, level, list, data, trailer }] of node.chunks.entries()) {
    const order = version >= 6 && (list || trailer.length) && isListType(type) ? listOrder(data, trailer) : [];
    records.push({ type, id, level, list, data, kids: [], node, head: i === 0 && node.format >> 4 < 8, order });
  }

  const byIdx = new Map(node.kids.map(kid => [kid.idx, kid]));
  const named = node.order.flatMap(idx => byIdx.get(idx) ?? []);
  const first = node.kids.filter(kid => FIRST_KIDS.has(kid.type));
  for (const kid of new Set([...first, ...named, ...node.kids])) flattenRecords(kid, records, version);
  return records;
}

function listOrder(data: Uint8Array, trailer: Uint8Array): number[] {
  if (data.length < 8) return [];
  const reader = new ByteReader(joinChunks([data, trailer], data.length + trailer.length));
  const start = 8 + reader.u32(0);
  const size = reader.u32(4);
  const order: number[] = [];
  for (let at = 0; at < size && reader.ok(start + at, 4); at += 4) order.push(reader.u32(start + at));
  return order;
}

/** Puts each record below the nearest one before it of a lower level, and gives those that stand alone. */
export function nestByLevel(records: readonly VisioRecord[]): VisioRecord[] {
  const roots: VisioRecord[] = [];
  const open: VisioRecord[] = [];
  for (const record of records) {
    while (open.length && open.at(-1)!.level >= record.level) open.pop();
    (open.at(-1)?.kids ?? roots).push(record);
    if (open.length < MAX_NESTING) open.push(record);
  }
  return roots;
}

/** All records of a type below a record, in reading order; those inside shapes are not looked for. */
export function findNodes(record: VisioRecord, type: number): VisioRecord[] {
  const found: VisioRecord[] = [];
  const visit = (kids: readonly VisioRecord[]) => {
    for (const kid of kids) {
      if (kid.type === type) found.push(kid);
      if (!SHAPE_RECORD_TYPES.has(kid.type)) visit(kid.kids);
    }
  };
  visit(record.kids);
  return found;
}

/** Items by the place of their id in the order; the others follow by id. */
export function sortedBy<T>(items: readonly T[], order: readonly number[], idOf: (item: T) => number): T[] {
  const places = new Map<number, number>();
  for (const [place, id] of order.entries()) if (!places.has(id)) places.set(id, place);
  const placeOf = (item: T) => places.get(idOf(item)) ?? order.length;
  return [...items].sort((a, b) => placeOf(a) - placeOf(b) || (placeOf(a) < order.length ? 0 : idOf(a) - idOf(b)));
}

export function kidsInOrder(record: VisioRecord): VisioRecord[] {
  return record.order.length ? sortedBy(record.kids, record.order, kid => kid.id) : record.kids;
}

/** A record's own id, or else its place among the sub-streams. */
export const recordId = (record: VisioRecord) => (record.id === NO_ID ? record.node.idx : record.id);
