import { altTextOf } from '../../core/model/alt-text.ts';
import { printSheetSize } from '../../core/model/paper.ts';
import { proofLanguage } from '../../core/store/proof-language.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { backPages } from '../../render/back-pages.ts';
import { withCutPictures } from '../../render/cut-pictures.ts';
import { fontsFor } from '../../render/picture-fonts.ts';
import { baseName } from '../../ui/selection.ts';
import type { PdfOptions } from '../export/export-options.ts';
import { type PrintOptions, printHtml } from '../print/print-html.ts';
import { pdfWithInfo } from './pdf-info.ts';
import { pdfWithOutline } from './pdf-outline.ts';
import { withWholeLinks } from './whole-links.ts';

/** Pages, or the given shapes of them, as the bytes of a PDF with a sheet of its own size for each. */
export async function exportPdf(doc: Doc, pages: readonly Page[], options: PdfOptions): Promise<Uint8Array> {
  if (!bridge) throw new Error('PDF files are made by the desktop program.');
  const { ids, noBackground, gray, links = true, props: withInfo = true } = options;
  const paper = options.fit ? pages[0] && printSheetSize(pages[0]) : undefined;
  const bookmarks = (options.bookmarks ?? true) && pages.length > 1;
  const { author, subject, keywords } = doc.props;
  const title = doc.props.title || baseName();
  // Selected shapes fill their sheet, which has no room for more.
  const header = ids ? undefined : doc.headerFooter;
  const { fileName } = store;
  const linked = links ? (await withWholeLinks(doc, pages)).doc : doc;
  const shown = pages.map(page => linked.pages.find(({ id }) => id === page.id) ?? page);
  const cut = await withCutPictures(linked, shown);
  const pdf = await printed(cut.doc, cut.pages, title, {
    ...{ ids, noBackground, gray, links, bookmarks, header, fileName },
    ...(paper && { paper, fit: 'fit', ownWay: true }),
  });
  if (!withInfo) return pdf;
  const info = { Title: title, Author: author, Subject: subject, Keywords: keywords, Creator: 'Orvandel' };
  return pdfWithInfo(pdf, info);
}

/** Whether somebody wrote what a page or a shape on it shows. */
const isDescribed = (page: Page): boolean => [page, ...Object.values(page.shapes)].some(altTextOf);

/**
 * Tags say what pages show, to those who can't see them. Where nobody wrote that, they only make a file many times as large;
 * the browser needs them for an outline, so that is added here.
 */
async function printed(doc: Doc, pages: readonly Page[], title: string, options: PrintOptions) {
  const print = async (tagged: boolean) => {
    const { html, css } = printHtml(doc, pages, { ...options, bookmarks: tagged && options.bookmarks });
    const fonts = await fontsFor(html);
    // Browsers take the attributes of a later beginning for those of the page.
    const heading = `<html lang="${xmlEscape(proofLanguage())}"><title>${xmlEscape(title)}</title>`;
    return bridge!.printToPDF(`${heading}${fonts?.style ?? ''}${html}`, { css, outline: tagged });
  };
  if (pages.some(page => [page, ...backPages(doc, page)].some(isDescribed))) return print(true);
  const pdf = await print(false);
  if (!options.bookmarks) return pdf;
  const names = pages.map(({ name }) => name);
  return pdfWithOutline(pdf, names) ?? print(true);
}
