import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { base } from '../../lib/file-name.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { chosenPages } from '../export/chosen-pages.ts';
import { type ExportJob, registerExport } from '../export/export-types.ts';
import { exportPdf } from './export-pdf.ts';
import { withWholeLinks } from './whole-links.ts';

/** Inches that the format knows a page to be long at most; only newer programs show longer ones. */
const LONGEST = 200;

function pagesOf({ doc, page, area, options: { pdf = {} } }: ExportJob): Page[] {
  const { pages, ...range } = pdf;
  if (area.ids || pages === 'current') return [page];
  return pages === 'range' ? chosenPages(doc, range) : doc.pages.filter(isForeground);
}

registerExport('pdf', {
  asks: ({ pdf, selection }) => (pdf ? undefined : { dialog: 'pdfOptions', props: { selection } }),
  write: job => exportPdf(job.doc, pagesOf(job), { ids: job.area.ids, ...job.options.pdf }),
  shows: job => (job.options.pdf?.ids || job.area.ids ? [] : pagesOf(job)),
  saved: async (path, job) => {
    const ids = job.options.pdf?.ids ?? job.area.ids;
    const area = ids && { area: 'selection', ids };
    const sizes = pagesOf(job).map(page => exportBounds(job.doc, page, area ?? {}));
    if (sizes.some(({ w, h }) => Math.max(w, h) > LONGEST))
      store.showToast(`Exported ${base(path)}. Many programs can't show pages longer than 5 m.`);
    if (job.options.pdf?.links === false) return;
    const { lost } = await withWholeLinks(job.doc, pagesOf(job));
    if (lost > 0)
      store.showToast(
        `Exported ${base(path)} without ${counted(lost, 'link')} to files beside the drawing. Save the drawing first.`,
      );
  },
});
