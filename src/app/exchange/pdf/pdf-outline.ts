import { pdfText, readPdfEnd, withObjects } from './pdf-end.ts';

/**
 * A PDF with an outline that names its pages in order, added behind its end. Nothing for one that is built otherwise than
 * browsers do it without tags.
 */
export function pdfWithOutline(
  pdf: Uint8Array<ArrayBuffer>,
  names: readonly string[],
): Uint8Array<ArrayBuffer> | undefined {
  const end = readPdfEnd(pdf);
  const objectOf = end && objectReader(pdf, end.table);
  const catalog = objectOf?.(end!.root);
  const tree = /\/Pages (\d+ 0 R)/.exec(catalog ?? '')?.[1];
  if (!end || !objectOf || !catalog || !tree || /\/Outlines|[^\n -~]/.test(catalog)) return undefined;
  const pages = pagesBelow(tree, objectOf);
  if (pages.length !== names.length) return undefined;

  const objects = new Map<number, string>();
  const first = end.size + 1;
  const last = end.size + names.length;
  objects.set(Number.parseInt(end.root, 10), catalog.replace(/^<</, `<</Outlines ${end.size} 0 R\n`));
  objects.set(end.size, `<</Type /Outlines /First ${first} 0 R /Last ${last} 0 R /Count ${names.length}>>`);
  for (const [i, name] of names.entries()) {
    const [page, height] = pages[i]!;
    const beside = `${i > 0 ? ` /Prev ${first + i - 1} 0 R` : ''}${first + i < last ? ` /Next ${first + i + 1} 0 R` : ''}`;
    const place = `/Dest [${page} /XYZ 0 ${height} 0]`;
    objects.set(first + i, `<</Title ${pdfText(name)} /Parent ${end.size} 0 R${beside} ${place}>>`);
  }
  return withObjects(pdf, end, objects);
}

type ObjectReader = (reference: string) => string | undefined;

/** Finds objects by the table at a place, which lists all of them from 0 on in lines of 20 characters. */
function objectReader(pdf: Uint8Array, table: number): ObjectReader | undefined {
  const textAt = (place: number, length: number) =>
    new TextDecoder('latin1').decode(pdf.subarray(place, place + length));
  const head = /^xref\n0 (\d+)\n/.exec(textAt(table, 40));
  if (!head) return undefined;
  return reference => {
    const number = Number.parseInt(reference, 10);
    const place = number < Number(head[1]) && Number(textAt(table + head[0].length + 20 * number, 10));
    if (!place) return undefined;
    for (let length = 1024; ; length *= 4) {
      const text = textAt(place, length);
      const found = /^\d+ 0 obj\s+([\s\S]*?)\s+endobj/.exec(text);
      if (found) return found[1];
      if (text.length < length) return undefined;
    }
  };
}

/** The references and heights of all pages below a node of their tree. */
function pagesBelow(node: string, objectOf: ObjectReader, depth = 0): [page: string, height: string][] {
  const object = objectOf(node) ?? '';
  const kids = /\/Kids \[([^\]]*)\]/.exec(object)?.[1];
  if (kids === undefined) {
    const height = /\/MediaBox \[\S+ \S+ \S+ ([\d.]+)\]/.exec(object)?.[1];
    return height ? [[node, height]] : [];
  }
  return depth > 20 ? [] : (kids.match(/\d+ 0 R/g) ?? []).flatMap(kid => pagesBelow(kid, objectOf, depth + 1));
}
