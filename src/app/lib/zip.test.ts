import { expect, test } from 'vitest';
import { bytesOfText, readZip, textOfBytes, writeZip } from './zip.ts';

const text = 'A text that is long enough to be compressed, compressed and compressed. ';

test('entries come back, those asked for', () => {
  const bytes = writeZip({ 'a/ä.txt': text, b: Uint8Array.of(1, 2) }, path => path === 'b');
  expect(textOfBytes(readZip(bytes)['a/ä.txt']!)).toBe(text);
  expect(readZip(bytes, path => path === 'b')).toEqual({ b: Uint8Array.of(1, 2) });
  // As part of a larger buffer, which is how files arrive.
  const padded = new Uint8Array(bytes.length + 20);
  padded.set(bytes, 7);
  expect(Object.keys(readZip(padded.subarray(7, 7 + bytes.length)))).toEqual(['a/ä.txt', 'b']);
});

test('an entry of which a single letter changed is damaged', () => {
  const bytes = writeZip({ a: text }, () => true);
  const at = textOfBytes(bytes, true).indexOf('long');
  bytes[at] = bytesOfText('s')[0]!;
  expect(() => readZip(bytes)).toThrow('a is damaged');
});

test('a package whose directory names another entry or fewer entries is damaged', () => {
  const bytes = writeZip({ a: text, b: text });
  const directory = textOfBytes(bytes, true).lastIndexOf('PK\x01\x02');
  const change = (at: number, value: number) => Uint8Array.from(bytes, (byte, i) => (i === at ? value : byte));
  expect(() => readZip(change(directory + 46, 0x63))).toThrow('c is damaged');
  expect(() => readZip(change(bytes.length - 14, 1))).toThrow('directory');
});
