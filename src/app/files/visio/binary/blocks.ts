import type { ByteReader } from '../../../lib/byte-reader.ts';
import { ansiStringAt, utf16StringAt } from '../../../lib/byte-text.ts';

/** A formula, text or value behind the fixed part of a record. */
export interface VisioBlock {
  type: number;
  idx: number;
  body: Uint8Array;
}

/**
 * The blocks from an offset on. When there is no sound list, the first sound one further on is taken; versions of a
 * format differ in what stands before it.
 */
export function readBlocks(reader: ByteReader, offset: number): VisioBlock[] {
  const { d, n } = reader;
  let zerosFrom = n;
  while (zerosFrom > 0 && d[zerosFrom - 1] === 0) zerosFrom--;
  // A list that runs into a place from where none was sound is not sound either.
  const unsound = new Set<number>();

  const listAt = (start: number): VisioBlock[] | null => {
    const blocks: VisioBlock[] = [];
    const visited: number[] = [];
    let at = start;
    while (at !== n) {
      if (n - at < 6) {
        if (n - at >= 0 && n - at <= 3 && at >= zerosFrom) return blocks;
        break;
      }
      const length = reader.u32(at);
      if (length === 0 && at >= zerosFrom) return blocks;
      if (length < 6 || at + length > n || unsound.has(at)) break;
      visited.push(at);
      blocks.push({ type: d[at + 4]!, idx: d[at + 5]!, body: d.subarray(at + 6, at + length) });
      at += length;
    }
    if (at === n) return blocks;
    for (const place of visited) unsound.add(place);
    return null;
  };

  const found = offset <= n ? listAt(offset) : null;
  if (found) return found;
  for (let start = offset + 1; start <= n - 7; start++) {
    const length = reader.u32(start);
    const type = d[start + 4]!;
    if (length < 6 || length > n - start || type < 1 || type > 8) continue;
    const blocks = listAt(start);
    if (blocks?.length) return blocks;
  }
  return [];
}

/** The blocks of old files, which have shorter heads. */
export function readShortBlocks(reader: ByteReader, offset: number): VisioBlock[] {
  const blocks: VisioBlock[] = [];
  let at = offset;
  while (reader.ok(at, 4)) {
    const length = reader.u16(at);
    if (length < 4 || !reader.ok(at, length)) break;
    blocks.push({ type: reader.u8(at + 2), idx: reader.u8(at + 3), body: reader.d.subarray(at + 4, at + length) });
    at += length;
  }
  return blocks;
}

/** The text that a block holds; empty when it holds something else. */
export function blockText(body: Uint8Array | undefined, wide: boolean): string {
  if (!body || body.length < 2 || body[0] !== 0x60) return '';
  return wide ? utf16StringAt(body, 2) : ansiStringAt(body, 2);
}
