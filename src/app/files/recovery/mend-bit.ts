import { inflateSync } from 'fflate';
import { shapeRecord } from '../../core/records/shape.ts';
import { crc32 } from '../../lib/pictures/png.ts';
import { textOfBytes } from '../../lib/zip.ts';
import { inflateDamaged, NOTED } from './inflate-damaged.ts';
import { SHAPE, valueAt } from './rescue-document.ts';

/** Milliseconds that the search for one wrong bit may take. */
const PATIENCE = 5000;

/** Bits by which the fault may lie outside of the place where it shows. */
const MARGIN = 200;

/**
 * The packed text of a document with its only wrong bit put right, unpacked; nothing when there are more of them. The bit
 * is looked for near the first shape that makes no sense: size and checksum of the text tell when it is found.
 */
export function mendedDocument(data: Uint8Array, size: number, checksum: number): Uint8Array | undefined {
  const notes: number[] = [];
  const place = faultIn(textOfBytes(inflateDamaged(data, 2 * size, notes), true));
  if (!place) return undefined;
  const bitAt = (byte: number) => notes[Math.min(notes.length - 1, Math.floor(byte / NOTED))] ?? 0;
  const first = Math.max(0, bitAt(place.begin) - MARGIN);
  const last = Math.min(8 * data.length, bitAt(place.end + NOTED) + MARGIN);
  const bytes = data.slice();
  const out = new Uint8Array(size);
  const late = performance.now() + PATIENCE;
  for (let bit = first; bit < last && performance.now() < late; bit++) {
    const mask = 1 << (bit & 7);
    bytes[bit >> 3]! ^= mask;
    try {
      const mended = inflateSync(bytes, { out });
      if (mended.length === size && crc32([mended]) === checksum) return mended;
    } catch {
      // Not this one.
    }
    bytes[bit >> 3]! ^= mask;
  }
  return undefined;
}

/** Where, in the text of a document, the first shape stands that is not as shapes are written. */
function faultIn(text: string): { begin: number; end: number } | undefined {
  let end: number | undefined;
  for (const { 0: head, index } of text.matchAll(SHAPE)) {
    // Between two shapes of a page there is a comma.
    const isNext = end === undefined || index === end + 1 || text.startsWith('},"root":[', end);
    if (!isNext) return { begin: end!, end: index };
    const read = valueAt(text, index + head.indexOf(':{') + 1);
    const lost: string[] = [];
    const shape = read && shapeRecord(read.value, lost);
    const isSound = shape && lost.length === 0 && Object.keys(shape).every(name => shapeRecord.fields.has(name));
    if (!isSound) return { begin: index, end: read?.end ?? index + 1000 };
    end = read.end;
  }
  // Without any shape the fault is in what comes first: how the rest is packed.
  if (end === undefined) return { begin: 0, end: 1000 };
  return text.startsWith('},"root":[', end) ? undefined : { begin: end, end: end + 1000 };
}
