/*
 * Checks the outline that pdfWithOutline adds to a PDF, on a small file whose table of objects has
 * true places. The outline is followed by pdfWithInfo, to show that two additions in a row still
 * form one readable file.
 */
import { expect, test } from 'vitest';
import { bytesOfText } from '../../lib/zip.ts';
import { pdfWithInfo } from './pdf-info.ts';
import { pdfWithOutline } from './pdf-outline.ts';

/** A PDF as browsers build it, of two leaves in one node and one beside it. */
function threePages(catalog = '<</Type /Catalog\n/Pages 2 0 R>>') {
  // The long note makes a page exceed the 1024 bytes that are read of an object at first, so that
  // reading has to go on.
  const page = (height: number) => `<</Type /Page\n/MediaBox [0 0 792 ${height}]\n/Note (${'x'.repeat(2000)})>>`;
  // Objects are numbered from 1 in this order. Node 2 holds node 3 and page 6, and node 3 holds
  // pages 4 and 5, so the pages are 4, 5, 6.
  const objects = [
    catalog,
    '<</Type /Pages\n/Kids [3 0 R 6 0 R]>>',
    '<</Type /Pages\n/Kids [4 0 R 5 0 R]>>',
    ...[612, 500.5, 400].map(page),
  ];
  let text = '%PDF-1.4\n';
  const places = objects.map((object, i) => {
    // The length of the text is the place in the file, as all of it is ASCII.
    const place = text.length;
    text += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 7\n0000000000 65535 f \n${places.join('')}trailer\n<</Size 7\n/Root 1 0 R>>\n`;
  return bytesOfText(`${text}${table}startxref\n${text.length}\n%%EOF\n`);
}

test('the outline names the pages and leads to their tops', () => {
  const outlined = pdfWithOutline(threePages(), ['A', 'B)', 'Ω'])!;
  const text = new TextDecoder('latin1').decode(pdfWithInfo(outlined, { Title: 'Plan' }));
  expect(text).toContain('1 0 obj\n<</Outlines 7 0 R\n/Type /Catalog\n/Pages 2 0 R>>');
  expect(text).toContain('/First 8 0 R /Last 10 0 R /Count 3');
  expect(text).toContain('<</Title <FEFF0041> /Parent 7 0 R /Next 9 0 R /Dest [4 0 R /XYZ 0 612 0]>>');
  expect(text).toContain('<FEFF00420029> /Parent 7 0 R /Prev 8 0 R /Next 10 0 R /Dest [5 0 R /XYZ 0 500.5 0]>>');
  expect(text).toContain('<FEFF03A9> /Parent 7 0 R /Prev 9 0 R /Dest [6 0 R /XYZ 0 400 0]>>');
  // The outline takes 7 and its entries 8 to 10, so the information added next gets 11 and the
  // size becomes 12.
  expect(text).toContain('<< /Size 12 /Root 1 0 R /Info 11 0 R');
  // Begins at the first end of file, so just the added tables are read. Object 1 is there again
  // because the catalog is replaced by one that names the outline.
  const places = [...text.slice(text.indexOf('%%EOF')).matchAll(/^(\d+) 1\n(\d{10}) 00000 n $/gm)];
  expect(places.map(([, number]) => number)).toEqual(['1', '7', '8', '9', '10', '11']);
  for (const [, number, place] of places) expect(text.slice(Number(place))).toMatch(new RegExp(`^${number} 0 obj\\n`));
});

test('a PDF that is built in another way gets none', () => {
  // Two names don't fit three pages.
  expect(pdfWithOutline(threePages(), ['A', 'B'])).toBeUndefined();
  // A catalog that already has an outline is left alone.
  expect(pdfWithOutline(threePages('<</Outlines 3 0 R /Pages 2 0 R>>'), ['A', 'B', 'C'])).toBeUndefined();
  expect(pdfWithOutline(bytesOfText('%PDF'), ['A'])).toBeUndefined();
});
