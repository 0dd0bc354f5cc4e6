import { clamp } from '../../core/geometry/rect.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import type { PdfOptions } from '../export/export-options.ts';
import { registerExport } from '../export/export-types.ts';
import { exportPdf } from './export-pdf.ts';

function pagesOf(doc: Doc, page: Page, { pages, from = 1, to }: PdfOptions): Page[] {
  if (pages === 'current') return [page];
  const all = doc.pages.filter(isForeground);
  if (pages !== 'range') return all;
  const first = clamp(from, 1, all.length);
  return all.slice(first - 1, clamp(to ?? all.length, first, all.length));
}

registerExport('pdf', {
  asks: ({ pdf, selection }) => (pdf ? undefined : { dialog: 'pdfOptions', props: { selection } }),
  write: ({ doc, page, area: { ids }, options: { pdf = {} } }) =>
    exportPdf(doc, ids ? [page] : pagesOf(doc, page, pdf), { ids, ...pdf }),
});
