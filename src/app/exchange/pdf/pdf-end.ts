import { bytesOfText } from '../../lib/zip.ts';

/** How much of a PDF's end is searched for its trailer. */
const TAIL = 4096;

/** What a PDF says at its end. */
export interface PdfEnd {
  /** The number of the next new object. */
  size: number;
  /** References, such as "3 0 R". */
  root: string;
  info?: string;
  /** Where the table begins that gives the places of its objects. */
  table: number;
}

/** Nothing for a file without a plain trailer. */
export function readPdfEnd(pdf: Uint8Array): PdfEnd | undefined {
  const tail = new TextDecoder('latin1').decode(pdf.subarray(-TAIL));
  const startAt = tail.lastIndexOf('startxref');
  const trailer = tail.slice(tail.lastIndexOf('trailer', startAt), startAt);
  const table = Number(/^startxref\s+(\d+)/.exec(tail.slice(startAt))?.[1]);
  const size = Number(/\/Size\s+(\d+)/.exec(trailer)?.[1]);
  const root = /\/Root\s+(\d+\s+\d+\s+R)/.exec(trailer)?.[1];
  if (startAt < 0 || !trailer.startsWith('trailer') || !(table > 0) || !(size > 0) || !root) return undefined;
  return { size, root, info: /\/Info\s+(\d+\s+\d+\s+R)/.exec(trailer)?.[1], table };
}

/** A PDF with objects, in ASCII, added behind its end; one whose number is taken replaces the older. */
export function withObjects(
  pdf: Uint8Array<ArrayBuffer>,
  { size, root, info, table }: PdfEnd,
  objects: ReadonlyMap<number, string>,
): Uint8Array<ArrayBuffer> {
  let text = '\n';
  const places = [...objects].map(([number, object]) => {
    const place = String(pdf.length + text.length).padStart(10, '0');
    text += `${number} 0 obj\n${object}\nendobj\n`;
    return `${number} 1\n${place} 00000 n \n`;
  });
  const about = `/Size ${Math.max(size, ...[...objects.keys()].map(number => number + 1))} /Root ${root}`;
  const end =
    `xref\n0 1\n0000000000 65535 f \n${places.join('')}trailer\n<< ${about}${info ? ` /Info ${info}` : ''} /Prev ${table} >>\n` +
    `startxref\n${pdf.length + text.length}\n%%EOF\n`;
  const added = bytesOfText(text + end);
  const whole = new Uint8Array(pdf.length + added.length);
  whole.set(pdf);
  whole.set(added, pdf.length);
  return whole;
}

/** Any text as ASCII: its UTF-16 characters in hexadecimal digits. */
export function pdfText(text: string): string {
  const codes = Array.from({ length: text.length }, (_, i) => text.charCodeAt(i));
  return `<FEFF${codes.map(code => code.toString(16).toUpperCase().padStart(4, '0')).join('')}>`;
}
