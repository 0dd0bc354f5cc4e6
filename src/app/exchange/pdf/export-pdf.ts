import { pageAltText } from '../../core/pages/page-list.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { fontsFor } from '../../render/picture-fonts.ts';
import { baseName } from '../../ui/selection.ts';
import type { PdfOptions } from '../export/export-options.ts';
import { printHtml } from '../print/print-html.ts';
import { pdfWithInfo } from './pdf-info.ts';

/** Pages, or the given shapes of them, as the bytes of a PDF with a sheet of its own size for each. */
export async function exportPdf(doc: Doc, pages: readonly Page[], options: PdfOptions): Promise<Uint8Array> {
  if (!bridge) throw new Error('PDF files are made by the desktop program.');
  const { ids, noBackground, gray, links = true, props: withInfo = true } = options;
  const bookmarks = (options.bookmarks ?? true) && pages.length > 1;
  const { html, css } = printHtml(doc, pages, { ids, noBackground, gray, links, bookmarks });
  const fonts = await fontsFor(html);
  const { author, subject, keywords } = doc.props;
  const title = doc.props.title || baseName();
  const heading = `<title>${xmlEscape(title)}</title>`;
  // What is said of a page stands in the tags of a document.
  const outline = bookmarks || pages.some(page => pageAltText(page));
  const pdf = await bridge.printToPDF(`${heading}${fonts?.style ?? ''}${html}`, { css, outline });
  if (!withInfo) return pdf;
  const info = { Title: title, Author: author, Subject: subject, Keywords: keywords, Creator: 'Orvandel' };
  return pdfWithInfo(pdf, info);
}
