import type { Doc, Page } from '../core/types/index.ts';
import { withCutPictures } from './cut-pictures.ts';
import { type ExportArea, pageSvg } from './page-svg.tsx';
import { fontsFor, withFonts } from './picture-fonts.ts';

/** A page, or an area of it, as an SVG file for any program: it brings its fonts, and older words say what newer mean. */
export async function svgFile(doc: Doc, page: Page, area: ExportArea = {}): Promise<string> {
  const cut = await withCutPictures(doc, [page]);
  const { svg } = pageSvg(cut.doc, cut.pages[0]!, {
    title: page.alt?.title || doc.props.title,
    ...area,
    portable: true,
  });
  return withFonts(svg, await fontsFor(svg, { symbols: false }));
}
