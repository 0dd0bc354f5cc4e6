import { bytesOfText } from '../../lib/zip.ts';

/** How much of a PDF's end is searched for its trailer. */
const TAIL = 4096;

/** A PDF with its title, author and the like, added behind its end; one that can't be read stays as it is. */
export function pdfWithInfo(
  pdf: Uint8Array<ArrayBuffer>,
  entries: Readonly<Record<string, string | undefined>>,
): Uint8Array<ArrayBuffer> {
  const tail = new TextDecoder('latin1').decode(pdf.subarray(-TAIL));
  const startAt = tail.lastIndexOf('startxref');
  const trailer = tail.slice(tail.lastIndexOf('trailer', startAt), startAt);
  const previous = Number(/^startxref\s+(\d+)/.exec(tail.slice(startAt))?.[1]);
  const size = Number(/\/Size\s+(\d+)/.exec(trailer)?.[1]);
  const root = /\/Root\s+(\d+\s+\d+\s+R)/.exec(trailer)?.[1];
  if (startAt < 0 || !trailer.startsWith('trailer') || !(previous > 0) || !(size > 0) || !root) return pdf;

  const date = `(D:${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}Z)`;
  const texts = Object.entries({ ...entries, Producer: 'Orvandel' }).flatMap(([key, value]) =>
    value?.trim() ? [`/${key} ${hexText(value.trim())}`] : [],
  );
  const object = `\n${size} 0 obj\n<< ${texts.join(' ')} /CreationDate ${date} /ModDate ${date} >>\nendobj\n`;
  const table = [
    'xref',
    '0 1',
    '0000000000 65535 f ',
    `${size} 1`,
    `${String(pdf.length + 1).padStart(10, '0')} 00000 n `,
    'trailer',
    `<< /Size ${size + 1} /Root ${root} /Info ${size} 0 R /Prev ${previous} >>`,
    'startxref',
    String(pdf.length + object.length),
    '%%EOF',
    '',
  ].join('\n');
  const added = bytesOfText(object + table);
  const whole = new Uint8Array(pdf.length + added.length);
  whole.set(pdf);
  whole.set(added, pdf.length);
  return whole;
}

/** Any text as ASCII: its UTF-16 characters in hexadecimal digits. */
function hexText(text: string): string {
  const codes = Array.from({ length: text.length }, (_, i) => text.charCodeAt(i));
  return `<FEFF${codes.map(code => code.toString(16).toUpperCase().padStart(4, '0')).join('')}>`;
}
