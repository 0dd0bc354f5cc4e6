/*
 * Round trips and rejections for the Base64 helpers, with sizes chosen around the length at which
 * fromBase64 starts to read in pieces.
 */
import { expect, test } from 'vitest';
import { fromBase64, toBase64 } from './base64.ts';

/** The text in lines. */
const inLines = (text: string) => text.replace(/.{76}/g, '$&\r\n');

test('bytes of any length come back, from texts in lines too', () => {
  // 196,608 bytes make exactly 1 << 18 letters, the most that is read at once; one byte more needs
  // a second read.
  for (const length of [0, 1, 2, 3, 196_607, 196_608, 196_609, 500_000]) {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * i) >> 5);
    const text = toBase64(bytes);
    // The blanks outnumber a whole piece, so the first piece holds only two letters, less than a
    // group.
    const spaced = text.slice(0, 2) + ' '.repeat(1 << 19) + text.slice(2);
    for (const given of [text, text.replace(/=+$/, ''), `${text}\n`, inLines(text), spaced])
      expect(toBase64(fromBase64(given)) === text, `${length} bytes, ${given.length} letters`).toBe(true);
  }
});

test.each(['A', 'AAAAA', 'AAAA!', 'AA=', 'AAAA=', '*'])('%s is no Base64', text => {
  expect(() => fromBase64(text)).toThrow();
  // The valid letters fill one piece, which leaves the bad ending to the last read.
  expect(() => fromBase64('A'.repeat(1 << 18) + text)).toThrow();
});
