/*
 * Writes packages by hand whose headers are wrong in chosen ways and checks what salvageZip makes
 * of them. The results are read back with readZip, so the new package has to be readable too. The
 * last test changes a package of writeZip instead.
 */
import { deflateSync } from 'fflate';
import { expect, test } from 'vitest';
import { bytesOfText, readZip, textOfBytes, writeZip } from '../../lib/zip.ts';
import { salvageZip } from './salvage.ts';

/** An entry as it stands in a package; `streamed` ones have their size behind them. */
function entry(name: string, data: Uint8Array, { method = 0, streamed = false, size = data.length } = {}) {
  const header = new DataView(new ArrayBuffer(30));
  header.setUint32(0, 0x04034b50, true);
  header.setUint16(6, streamed ? 8 : 0, true);
  header.setUint16(8, method, true);
  // A streamed entry keeps 0 here; its end is found by the mark PK 7 8 that opens the descriptor.
  if (!streamed) header.setUint32(18, size, true);
  header.setUint16(26, name.length, true);
  const descriptor = streamed ? [0x50, 0x4b, 7, 8, ...new Uint8Array(12)] : [];
  return [...new Uint8Array(header.buffer), ...bytesOfText(name), ...data, ...descriptor];
}

const text = bytesOfText('Some text, some text');

test('entries are found by what precedes them', () => {
  const damaged = Uint8Array.from([
    ...bytesOfText('noise PK'),
    ...entry('streamed', deflateSync(text), { method: 8, streamed: true }),
    ...entry('folder/', new Uint8Array(0)),
    ...entry('longer than it says', text, { size: 5 }),
    ...entry('broken', text, { method: 8 }),
    ...entry('packed in another way', text, { method: 12 }),
    ...entry('twice', text),
    ...entry('twice', text.subarray(4)),
    ...entry('longer than the file', text).fill(255, 28, 30),
    ...entry('cut short', text, { size: 1000 }),
  ]);
  const { bytes, ...counts } = salvageZip(damaged)!;
  // Skipped are the broken one, the unknown method and the one whose extra length of 65535 passes
  // the end. The folder counts as neither.
  expect(counts).toMatchObject({ entries: 4, skipped: 3 });
  // The later of two equal names wins. The last entry keeps 17 of its 20 letters, as the search
  // for a boundary needs 4 bytes ahead.
  expect(Object.entries(readZip(bytes)).map(([name, data]) => [name, textOfBytes(data)])).toEqual([
    ['streamed', 'Some text, some text'],
    ['longer than it says', 'Some text, some text'],
    ['twice', ' text, some text'],
    ['cut short', 'Some text, some t'],
  ]);
  expect(salvageZip(bytesOfText('No package at all, though it is longer than one entry'))).toBeNull();
});

test('a package of many entries whose ends have to be looked for is gone through once', () => {
  const files = Object.fromEntries(Array.from({ length: 4000 }, (_, i) => [`${i}`, new Uint8Array(4000)]));
  const bytes = writeZip(files, () => true);
  const view = new DataView(bytes.buffer);
  for (let at = 0; view.getUint32(at, true) === 0x04034b50; ) {
    const next = at + 30 + view.getUint16(at + 26, true) + view.getUint32(at + 18, true);
    // With this flag the size is not used, so the end is searched for from the start of the data.
    view.setUint16(at + 6, 8, true);
    at = next;
  }
  expect(salvageZip(bytes)!.entries).toBe(4000);
});
