import type { Doc, Page } from '../core/types/index.ts';
import { type ExportArea, pageSvg } from './page-svg.tsx';
import { fontsFor, withFonts } from './picture-fonts.ts';

/** A page, or an area of it, as an SVG file for any program: it brings its fonts, and older words say what newer mean. */
export async function svgFile(doc: Doc, page: Page, area: ExportArea = {}): Promise<string> {
  const { svg } = pageSvg(doc, page, { ...area, portable: true });
  return withFonts(svg, await fontsFor(svg, { symbols: false }));
}
