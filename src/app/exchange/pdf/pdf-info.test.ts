/*
 * Checks what pdfWithInfo adds behind a PDF, using small made-up files that have little more than
 * an end. A last test covers how inGray recolours SVG.
 */
import { expect, test } from 'vitest';
import { inGray } from '../print/gray.ts';
import { pdfWithInfo } from './pdf-info.ts';

/**
 * The filler pushes the first startxref and trailer out of the last 4096 bytes, which are all that
 * is searched, so just `end` counts.
 */
const pdf = (end: string) => new TextEncoder().encode(`%PDF-1.4\nstartxref\n1\ntrailer\n${'x'.repeat(5000)}\n${end}`);
const END = 'trailer\n<</Size 12\n/Root 3 0 R\n/Info 1 0 R>>\nstartxref\n4711\n%%EOF\n';

test('a PDF gets its title and author behind its end', () => {
  const old = pdf(END);
  const all = pdfWithInfo(old, { Title: ' Plan 𝄞 é ', Author: '  ', Subject: undefined, Creator: 'Orvandel' });
  const text = new TextDecoder('latin1').decode(all);
  expect(text.startsWith(new TextDecoder('latin1').decode(old))).toBe(true);
  // Spaces around the title are gone, and the clef, which lies beyond 16 bits, takes two units:
  // D834 DD1E.
  expect(text).toContain('/Title <FEFF0050006C0061006E0020D834DD1E002000E9> /Creator <');
  expect(text).not.toMatch(/\/(Author|Subject)/);
  // The new information takes the free number 12, so the size grows to 13, and it replaces the old
  // reference 1 0 R.
  expect(text).toContain('<< /Size 13 /Root 3 0 R /Info 12 0 R /Prev 4711 >>');
  // The places that the file names are those where the parts are.
  const place = Number(/^(\d{10}) 00000 n $/m.exec(text)![1]);
  expect(text.slice(place)).toMatch(/^12 0 obj\n/);
  expect(text.slice(Number(/startxref\n(\d+)\n%%EOF\n$/.exec(text)![1]))).toMatch(/^xref\n0 1\n/);
});

test.each([
  ['without a trailer', 'startxref\n4711\n%%EOF\n'],
  ['without a root', 'trailer\n<</Size 12>>\nstartxref\n4711\n%%EOF\n'],
  ['without a place', 'trailer\n<</Size 12 /Root 3 0 R>>\nstartxref\n%%EOF\n'],
  ['that is empty', ''],
])('a PDF %s stays as it is', (_, end) => {
  const old = pdf(end);
  // The very same array comes back, not a copy.
  expect(pdfWithInfo(old, { Title: 'a' })).toBe(old);
});

test('black and white takes the colours of a drawing and leaves its words', () => {
  const svg =
    '<g fill="#f00"><path stroke="#00ff0080" fill="none"/><stop stop-color="rgb(0, 0, 255)"/>' +
    '<text fill="url(#a)"> fill="#f00"</text></g>';
  // Alpha digits such as the last 80 stay, and so do "none", references and text that merely looks
  // like an attribute.
  expect(inGray(svg)).toBe(
    '<g fill="#363636"><path stroke="#b6b6b680" fill="none"/><stop stop-color="#121212"/>' +
      '<text fill="url(#a)"> fill="#f00"</text></g>',
  );
});
