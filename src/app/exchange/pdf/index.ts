/*
 * Registers PDF as a format of export. Its entry asks for options where none are given, writes the
 * file through exportPdf, tells which pages are shown, and collects notes about what the reader
 * may miss. Writing, showing and the notes all take their pages from pagesOf, so that they speak
 * of the same ones.
 */
import { isForeground } from '../../core/pages/page-list.ts';
import type { Page } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { chosenPages } from '../export/chosen-pages.ts';
import { type ExportJob, registerExport } from '../export/export-types.ts';
import { exportPdf } from './export-pdf.ts';
import { withWholeLinks } from './whole-links.ts';

/** Inches that the format knows a page to be long at most; only newer programs show longer ones. */
const LONGEST = 200;

/**
 * A selection or "current" means the page of the job alone, even if a range is given too. Without
 * a choice it is all foreground pages, as backgrounds are no pages of their own here.
 */
function pagesOf({ doc, page, area, options: { pdf = {} } }: ExportJob): Page[] {
  const { pages, ...range } = pdf;
  if (area.ids || pages === 'current') return [page];
  return pages === 'range' ? chosenPages(doc, range) : doc.pages.filter(isForeground);
}

// Notes look for lost links unless links are turned off outright; leaving that option out counts
// as on, as it does in exportPdf.
registerExport('pdf', {
  asks: ({ pdf, selection }) => (pdf ? undefined : { dialog: 'pdfOptions', props: { selection } }),
  write: job => exportPdf(job.doc, pagesOf(job), { ids: job.area.ids, ...job.options.pdf }),
  shows: job => (job.options.pdf?.ids || job.area.ids ? [] : pagesOf(job)),
  notes: async job => {
    const { ids = job.area.ids, links } = job.options.pdf ?? {};
    const area = ids && { area: 'selection', ids };
    const pages = pagesOf(job);
    const isLong = pages
      .map(page => exportBounds(job.doc, page, area ?? {}))
      .some(({ w, h }) => Math.max(w, h) > LONGEST);
    const lost = links === false ? 0 : (await withWholeLinks(job.doc, pages)).lost;
    return [
      ...(isLong ? ["Many programs can't show pages longer than 5 m."] : []),
      ...(lost > 0
        ? [
            `${counted(lost, 'link')} to files beside the drawing ${lost === 1 ? 'is' : 'are'} missing: ${
              job.doc.props.noPersonal ? 'they would tell the folder that it lies in' : 'save the drawing first'
            }.`,
          ]
        : []),
    ];
  },
});
