import { pdfText, readPdfEnd, withObjects } from './pdf-end.ts';

/** A PDF with its title, author and the like, added behind its end; one that can't be read stays as it is. */
export function pdfWithInfo(
  pdf: Uint8Array<ArrayBuffer>,
  entries: Readonly<Record<string, string | undefined>>,
): Uint8Array<ArrayBuffer> {
  const end = readPdfEnd(pdf);
  if (!end) return pdf;
  const date = `(D:${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}Z)`;
  const texts = Object.entries({ ...entries, Producer: 'Orvandel' }).flatMap(([key, value]) =>
    value?.trim() ? [`/${key} ${pdfText(value.trim())}`] : [],
  );
  const info = `<< ${texts.join(' ')} /CreationDate ${date} /ModDate ${date} >>`;
  return withObjects(pdf, { ...end, info: `${end.size} 0 R` }, new Map([[end.size, info]]));
}
