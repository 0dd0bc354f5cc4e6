import { isForeground } from '../../core/pages/page-list.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { chosenPages } from '../export/chosen-pages.ts';
import type { PdfOptions } from '../export/export-options.ts';
import { registerExport } from '../export/export-types.ts';
import { exportPdf } from './export-pdf.ts';

function pagesOf(doc: Doc, page: Page, { pages, ...range }: PdfOptions): Page[] {
  if (pages === 'current') return [page];
  return pages === 'range' ? chosenPages(doc, range) : doc.pages.filter(isForeground);
}

registerExport('pdf', {
  asks: ({ pdf, selection }) => (pdf ? undefined : { dialog: 'pdfOptions', props: { selection } }),
  write: ({ doc, page, area: { ids }, options: { pdf = {} } }) =>
    exportPdf(doc, ids ? [page] : pagesOf(doc, page, pdf), { ids, ...pdf }),
});
