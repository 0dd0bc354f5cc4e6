/*
 * Covers three kinds of conversion: foreign bytes to text, text to XML, and data addresses to
 * bytes and back. Most checks are tables of an input and its expected result. Samples in old code
 * pages are encoded here, since TextEncoder writes only UTF-8.
 */
import { expect, test } from 'vitest';
import { bytesToDataUrl, dataUrlToBytes } from './data-url.ts';
import { decodeText } from './decode-text.ts';
import { xmlEscape, xmlText } from './xml.ts';

const bytes = (...values: number[]) => new Uint8Array(values);

test.each([
  ['UTF-16, low byte first', bytes(0xff, 0xfe, 0xac, 0x20), '€'],
  ['UTF-16, high byte first', bytes(0xfe, 0xff, 0x20, 0xac), '€'],
  ['UTF-16 without its mark', bytes(0x61, 0, 0x62, 0, 0xac, 0x20), 'ab€'],
  ['UTF-16 without its mark, high byte first', bytes(0, 0x61, 0, 0x62, 0x20, 0xac), 'ab€'],
  ['UTF-8 with its mark', bytes(0xef, 0xbb, 0xbf, 0xe2, 0x82, 0xac), '€'],
  ['Windows-1252', bytes(0x80, 0x20, 0xe9), '€ é'],
])('text in %s', (_, coded, text) => {
  expect(decodeText(coded)).toBe(text);
});

/** A text in the code page of an older program. */
function inCodePage(text: string, page: number): Uint8Array {
  const decoder = new TextDecoder(`windows-${page}`);
  // Each of the 256 bytes is decoded alone, so a letter's index in this table is its byte: in
  // windows-1252 "€" is found at 0x80.
  const letters = Array.from({ length: 256 }, (_, byte) => decoder.decode(bytes(byte)));
  // A letter that the page lacks would give -1, stored as 255, so samples may hold only letters of
  // their page.
  return bytes(...[...text].map(letter => letters.indexOf(letter)));
}

test.each([
  ['Name;Ort\nJiří Dvořák;Plzeň\nJane;Brno', 1250],
  ['Łukasz Żółć, Gdańsk', 1250],
  ['Иван Петров;Москва;IT', 1251],
  ['Jörg Müller;Straße', 1252],
  ['José Peña;São Paulo', 1252],
])('%j from an older program is read in its own code page', (text, page) => {
  expect(decodeText(inCodePage(text, page))).toBe(text);
});

test('what XML forbids is dropped, and line ends survive in attributes', () => {
  // U+0001 and the lone surrogate vanish, while the surrogate pair of U+1F600 stays whole.
  expect(xmlEscape('a\u0001<&"\'>\n\t\ud800b\u{1f600}')).toBe('a&lt;&amp;&quot;&apos;&gt;&#10;&#9;b\u{1f600}');
  expect(xmlText('a\n\ufffe<b>')).toBe('a\n&lt;b&gt;');
});

// A "%" without two hex digits stands for itself, and an address without a type counts as
// text/plain.
test.each([
  ['data:image/png;base64,AQID', 'image/png', [1, 2, 3]],
  ['data:image/svg+xml;charset=utf-8;base64,AQID', 'image/svg+xml', [1, 2, 3]],
  ['data:image/svg+xml;charset=utf-8,%3Ca%20b%3E%', 'image/svg+xml', [...new TextEncoder().encode('<a b>%')]],
  ['data:,', 'text/plain', []],
])('bytes of %s', (url, mime, expected) => {
  const read = dataUrlToBytes(url);
  expect([read?.mime, [...read!.bytes]]).toEqual([mime, expected]);
});

test('bytes come back from a data address; other addresses hold none', () => {
  const all = Uint8Array.from({ length: 70_000 }, (_, i) => i % 256);
  expect(dataUrlToBytes(bytesToDataUrl(all, 'a/b'))?.bytes).toEqual(all);
  expect([dataUrlToBytes('http://a,b'), dataUrlToBytes('data:a;base64,*')]).toEqual([null, null]);
});
