/*
 * Packs small packages, then alters single bytes or header fields to see that reading refuses
 * them. Places are found by decoding the bytes as Latin-1, where one character is one byte, so an
 * index in the string is an offset in the package.
 */
import { deflateSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { bytesOfText, inflate, LARGEST, packTexts, readZip, textOfBytes, writeZip } from './zip.ts';

const text = 'A text that is long enough to be compressed, compressed and compressed. ';

test('entries come back, those asked for', () => {
  const bytes = writeZip({ 'a/ä.txt': text, b: Uint8Array.of(1, 2) }, path => path === 'b');
  expect(textOfBytes(readZip(bytes)['a/ä.txt']!)).toBe(text);
  expect(readZip(bytes, path => path === 'b')).toEqual({ b: Uint8Array.of(1, 2) });
  // As part of a larger buffer, which is how files arrive.
  const padded = new Uint8Array(bytes.length + 20);
  // The offset of 7 catches code that reads from the start of the underlying buffer and ignores
  // byteOffset.
  padded.set(bytes, 7);
  expect(Object.keys(readZip(padded.subarray(7, 7 + bytes.length)))).toEqual(['a/ä.txt', 'b']);
});

test('texts and bytes that are packed in turns come back', async () => {
  const pixels = new Uint8Array(100_000);
  const entries: Parameters<typeof packTexts>[0] = [
    ['a', ['ä ', text]],
    ['b.bmp', pixels],
    ['c.png', pixels],
  ];
  const bytes = await packTexts(entries, path => path === 'c.png');
  expect(textOfBytes(readZip(bytes).a!)).toBe(`ä ${text}`);
  expect(readZip(bytes)).toMatchObject({ 'b.bmp': pixels, 'c.png': pixels });
  // The stored entry alone takes 100,000 bytes, while the same zeros compressed add only a few
  // hundred.
  expect(bytes.length).toBeGreaterThan(100_000);
  expect(bytes.length).toBeLessThan(102_000);
});

test('an entry of which a single letter changed is damaged', () => {
  const bytes = writeZip({ a: text }, () => true);
  const at = textOfBytes(bytes, true).indexOf('long');
  // The entry is stored, so its letters stand readable in the package; "long" becomes "song" and
  // the checksum no longer fits.
  bytes[at] = bytesOfText('s')[0]!;
  expect(() => readZip(bytes)).toThrow('a is damaged');
});

test('a package whose directory names another entry or fewer entries is damaged', () => {
  const bytes = writeZip({ a: text, b: text });
  const directory = textOfBytes(bytes, true).lastIndexOf('PK\x01\x02');
  const change = (at: number, value: number) => Uint8Array.from(bytes, (byte, i) => (i === at ? value : byte));
  // A name begins 46 bytes into its directory entry, so "b" turns into "c" there but not in the
  // entry's own header.
  expect(() => readZip(change(directory + 46, 0x63))).toThrow('c is damaged');
  // The number of entries stands 14 bytes before the end; it now says 1 where two are found.
  expect(() => readZip(change(bytes.length - 14, 1))).toThrow('directory');
});

test('a package that would fill the memory is refused before it does', () => {
  const bytes = writeZip({ a: new Uint8Array(2_000_000) });
  const directory = textOfBytes(bytes, true).lastIndexOf('PK\x01\x02');
  const end = bytes.length - 22;
  // The directory names the same entry a thousand times.
  const many = new Uint8Array(directory + (end - directory) * 1000 + 22);
  many.set(bytes.subarray(0, directory));
  for (let i = 0; i < 1000; i++) many.set(bytes.subarray(directory, end), directory + (end - directory) * i);
  many.set(bytes.subarray(end), many.length - 22);
  new DataView(many.buffer).setUint16(many.length - 14, 1000, true);
  // A thousand times 2,000,000 bytes is more than LARGEST, 1,073,741,824, though each entry alone
  // is allowed.
  expect(() => readZip(many)).toThrow('memory');
  expect(() => inflate(deflateSync(new Uint8Array(2_000_000)), 1_000_000)).toThrow('memory');
});

test('a part of a foreign drawing that holds millions of blanks is refused before it is unpacked', () => {
  const bytes = writeZip({ 'visio/document.xml': new Uint8Array(40_000_000).fill(32), b: text });
  // 40,000,000 is above the 33,554,432 bytes that any text may have, and 200 times the packed size
  // is less still.
  expect(() => readZip(bytes)).toThrow('memory');
  expect(Object.keys(readZip(bytes, path => path === 'b'))).toEqual(['b']);
});

test('photos that stand in a package as they are may be more than others unpack to', () => {
  const bytes = writeZip({ a: text }, () => true);
  const directory = textOfBytes(bytes, true).lastIndexOf('PK\x01\x02');
  const large = new Uint8Array(LARGEST + bytes.length);
  large.set(bytes.subarray(directory), LARGEST + directory);
  const view = new DataView(large.buffer);
  // The entry claims one byte more than LARGEST, but the package is larger than that itself, so
  // the size check lets it pass.
  view.setUint32(LARGEST + directory + 24, LARGEST + 1, true);
  view.setUint32(large.length - 6, LARGEST + directory, true);
  // Its size is no fault; going through the content would take seconds, so there is none.
  expect(() => readZip(large)).toThrow('The directory entry of a is damaged');
});

// ZIP dates span 1980 to 2099; for a clock outside these years writeZip uses the start of 1980.
test.each(['1970-01-01', '2199-01-01'])('a clock that says %s keeps nothing from being saved', date => {
  vi.useFakeTimers({ now: new Date(date) });
  try {
    expect(Object.keys(readZip(writeZip({ a: text })))).toEqual(['a']);
  } finally {
    vi.useRealTimers();
  }
});
