/*
 * Checks the reading of binary drawings on small streams built in memory, from the header down to
 * single blocks. The tree tests run a whole stream through VisioStream, flatten its sub-streams
 * into records and nest these by level, while the last two tests call the unpacker and the block
 * search directly. Several tests overwrite single bytes at fixed offsets, so they depend on the
 * header layout.
 */
import { describe, expect, it } from 'vitest';
import { ByteReader } from '../../../lib/byte-reader.ts';
import { readBlocks } from './blocks.ts';
import { VisioStream } from './document-stream.ts';
import { flattenRecords, nestByLevel } from './records.ts';
import { block, body, documentStream, join } from './testing/drawing-file.ts';
import { unpackVisio } from './unpack.ts';

/**
 * The single body byte equals the id, so a test can tell from the data which record it got.
 */
const record = (type: number, id: number) => ({ type, id, data: new Uint8Array([id]) });

it('refuses other streams and unknown versions', () => {
  const stream = documentStream({ type: 20 });
  expect(() => new VisioStream(stream.subarray(0, 60))).toThrow('The Visio document stream is too short.');
  // 99 zero bytes are long enough to pass the length check, so it is the title check that throws.
  expect(() => new VisioStream(new Uint8Array(99))).toThrow('This file does not contain a Visio drawing.');
  stream[26] = 7;
  expect(() => new VisioStream(stream)).toThrow("Visio file version 7 isn't supported.");
});

describe('the tree of a drawing', () => {
  const read = (bytes: Uint8Array) => {
    const stream = new VisioStream(bytes);
    const [top] = nestByLevel(flattenRecords(stream.root, [], stream.version));
    return { stream, top: top! };
  };

  it('keeps the order that lists name, packed or not', () => {
    // Only the second kid is packed. The order names positions 2 and 0, so ids 3 and 1 come first
    // and the unnamed id 2 follows; its data also proves the unpacking.
    const kids = [1, 2, 3].map(id => ({ type: 150 + id, packed: id === 2, chunks: [record(150 + id, id)] }));
    const { stream, top } = read(documentStream({ type: 20, packed: true, kids, order: [2, 0] }));
    expect(stream.issues).toEqual([]);
    expect(top.kids.map(({ id }) => id)).toEqual([3, 1, 2]);
    expect([...top.kids[2]!.data]).toEqual([2]);
  });

  it('nests records by level and passes over what stands behind their bodies', () => {
    // In the newer versions type 105 has bytes behind its body and type 201 has none, so too long
    // a count would eat into the next header.
    const chunks = [{ ...record(105, 5), inside: [record(148, 6), record(148, 7)] }, record(201, 8), record(155, 9)];
    const { top } = read(documentStream({ type: 20, kids: [{ type: 72, chunks }] }));
    expect(top.kids.map(({ id, kids }) => [id, kids.map(kid => kid.id)])).toEqual([
      [5, [6, 7]],
      [8, []],
      [9, []],
    ]);
  });

  it('says when a record or a list is cut short', () => {
    const bytes = documentStream({ type: 20, kids: [{ type: 72, chunks: [record(155, 9)] }] });
    // The body length stands 12 bytes into a record header; 50 is far more than the one byte that
    // follows.
    new DataView(bytes.buffer).setUint32(64 + 12, 50, true);
    expect(new VisioStream(bytes).issues).toEqual(['A record (type 0x9b) runs past the end of its stream.']);
  });

  it('splits the lists of old files into their records', () => {
    // Two records of 4 bytes, at 0 and 4, and a table that names them with their types.
    const list = join([1, 0, 0, 0, 2, 0, 0, 0], [148, 0, 4, 0], [149, 0, 0, 0], [2, 0, 8, 0]);
    const chunk = join(body(12, [0, 'u16', 105], [2, 'u16', 3], [8, 'u32', list.length]), list);
    const head = documentStream({ type: 20 }).slice(0, 64);
    head[26] = 5;
    // The root pointer stands at 36. The upper half of 0xd1 is 13, a stream of records, and its
    // bit 2 is clear, so nothing is unpacked.
    head.set(body(18, [0, 'u16', 72], [2, 'u16', 0xd1], [8, 'u32', 64], [12, 'u32', chunk.length]), 36);
    const { root } = new VisioStream(join(head, chunk));
    // The table names 148 at 4 and then 149 at 0, so bodies are cut from the back: 4 to 8, then 0
    // to 4. Sorting by start gives 149 the id 0 and 148 the id 1, one level below their list.
    expect(root.chunks.map(({ type, id, level, data }) => [type, id, level, data[0]])).toEqual([
      [105, 3, 1, 1],
      [149, 0, 2, 1],
      [148, 1, 2, 2],
    ]);
  });
});

it('unpacks copies that overlap themselves, and ends where the input does', () => {
  // "ab", then 6 bytes from where "a" stands (the ring begins at 0, offsets count from 18 before it).
  const copy = [4078 & 0xff, ((4078 >> 8) << 4) | 3];
  // The flag bits 0b011 mean two plain bytes and then a copy. The copy is longer than what has
  // been written so far, so it must read bytes it has just produced: 2 + 6 = 8 letters.
  expect(new TextDecoder().decode(unpackVisio(new Uint8Array([0b011, 97, 98, ...copy])))).toBe(
    'ababababab'.slice(0, 8),
  );
  // The copy has just one of its two bytes, so it is dropped without an error.
  expect([...unpackVisio(new Uint8Array([0b001, 97, 5]))]).toEqual([97]);
});

it('finds blocks again behind a broken length', () => {
  const blocks = join(block(2, 7, new Uint8Array([1, 2])), block(3, 8, new Uint8Array([9])), [0, 0]);
  const found = (bytes: Uint8Array, at: number) => readBlocks(new ByteReader(bytes), at).map(({ idx }) => idx);
  expect(found(join([5, 5, 5], blocks), 3)).toEqual([7, 8]);
  // The search has to get past the six leading bytes and still report both blocks; the next case
  // has no block to find and must come to an end.
  expect(found(join([99, 0, 0, 99, 0, 0], blocks), 0)).toEqual([7, 8]);
  expect(found(new Uint8Array(40).fill(255), 0)).toEqual([]);
});
