import { linkedPage } from '../../core/pages/page-list.ts';
import { cssFontFamily } from '../../core/text/font-family.ts';
import type { Doc, HeaderFooter, Page, Rect } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { type ExportArea, pageSvg } from '../../render/page-svg.tsx';
import { printedPicture } from '../dxf/printed-picture.ts';
import { inGray } from './gray.ts';
import { headerText } from './header-text.ts';
import { type SheetFit, type Size, sheetLayout } from './sheets.ts';

export interface PrintOptions extends SheetFit {
  /** Only these shapes. */
  ids?: readonly string[];
  /** Only this part of the page, in page inches. */
  view?: Rect;
  /** Neither background pages nor the page's colour. */
  noBackground?: boolean;
  /** Hyperlinks between the printed pages work. */
  links?: boolean;
  /** The pages are named in the outline of a PDF. */
  bookmarks?: boolean;
  gray?: boolean;
  /** Without it each page gets a sheet of its own size. */
  paper?: Size;
  header?: HeaderFooter;
  fileName?: string;
  /** Makes no other sheet; its header counts them all the same. */
  firstSheetOnly?: boolean;
}

const STYLE = `
html, body { margin: 0; }
.pg { position: relative; overflow: hidden; break-after: page; }
.pg:last-child { break-after: auto; }
.pg > svg { position: absolute; }
.gray g:has(> image) { filter: grayscale(1); }
.anchor, .bookmark { position: absolute; top: 0; left: 0; margin: 0; color: transparent; font-size: 1px; }
.hf { position: absolute; z-index: 1; right: 0; left: 0; display: flex; padding: 0 0.4in; }
.hf > span { flex: 1 1 0; overflow: hidden; text-overflow: ellipsis; white-space: pre; }
.hf > :nth-child(2) { text-align: center; }
.hf > :nth-child(3) { text-align: right; }
`;

/** What of each page the options print. */
export const printedArea = ({ ids, view }: Pick<PrintOptions, 'ids' | 'view'>): ExportArea =>
  ids ? { area: 'selection', ids } : view ? { area: 'view', view } : {};

const inches = (length: number) => `${rounded(length, 4)}in`;

interface Sheet {
  page: Page;
  /** The page's place among the printed ones when this is its first sheet. */
  first?: number;
  paper: Size;
  paperClass: string;
  svg: string;
  at: { x: number; y: number };
}

/** Pages as sheets of paper, one block of HTML for each, and the style sheet that gives the printer their sizes. */
export function printHtml(doc: Doc, pages: readonly Page[], options: PrintOptions = {}): { html: string; css: string } {
  const paperClasses = new Map<string, string>();
  const sheets = pages.flatMap((page, n): Sheet[] => {
    const { svg, bounds } = pageSvg(doc, page, {
      prefix: `p${n}-`,
      printing: true,
      pictureAddress: printedPicture,
      ...printedArea(options),
      ...(options.noBackground && { noBackPages: true, background: '#ffffff' }),
      ...(options.links && { links: true, pageHref: sub => pageAnchor(pages, sub) }),
    });
    const paper = options.paper ?? { w: bounds.w, h: bounds.h };
    const rule = `size: ${paper.w.toFixed(3)}in ${paper.h.toFixed(3)}in`;
    const paperClass = paperClasses.get(rule) ?? `sz${paperClasses.size}`;
    paperClasses.set(rule, paperClass);
    const { scale, places } = sheetLayout(bounds, paper, options.paper ? options : { fit: 'fit' });
    const sized = resized(svg, bounds.w * scale, bounds.h * scale);
    const drawn = options.gray ? inGray(sized) : sized;
    return places.map((at, i) => ({
      page,
      ...(i === 0 && { first: n + 1 }),
      paper,
      paperClass,
      svg: drawn,
      at,
    }));
  });
  const rules = [...paperClasses].map(
    ([rule, name]) => `@page ${name} { ${rule}; margin: 0; } .${name} { page: ${name}; }`,
  );
  return {
    html: sheets
      .slice(0, options.firstSheetOnly ? 1 : undefined)
      .map((sheet, i) => sheetHtml(sheet, i + 1, sheets.length, options))
      .join(''),
    css: STYLE + rules.join('\n'),
  };
}

function pageAnchor(pages: readonly Page[], sub: string): string | undefined {
  const page = linkedPage(pages, sub);
  return page && `#pg-${pages.indexOf(page) + 1}`;
}

function resized(svg: string, w: number, h: number): string {
  return svg
    .slice(svg.indexOf('<svg'))
    .replace(/ width="[^"]*" height="[^"]*"/, ` width="${inches(w)}" height="${inches(h)}"`);
}

function sheetHtml(
  sheet: Sheet,
  number: number,
  count: number,
  { gray, links, bookmarks, header, fileName = '' }: PrintOptions,
) {
  const { page, first, paper, paperClass, svg, at } = sheet;
  const name = xmlEscape(page.name);
  // Browsers make a place in the PDF of what a link in HTML leads to; those of drawings don't count.
  const anchor = first && links ? `<a class="anchor" href="#pg-${first}"></a>` : '';
  const id = anchor && ` id="pg-${first}"`;
  const bookmark = first && bookmarks ? `<h1 class="bookmark">${name}</h1>` : '';
  const placed = svg.replace('<svg', `<svg style="left: ${inches(at.x)}; top: ${inches(at.y)}"`);
  const context = { page: number, pages: count, name: page.name, file: fileName };
  const rows = header ? headerRows(header, text => xmlEscape(headerText(text, context))) : '';
  const size = `width: ${inches(paper.w)}; height: ${inches(paper.h)}`;
  const classes = `pg ${paperClass}${gray ? ' gray' : ''}`;
  return `<div class="${classes}"${id} style="${size}">${anchor}${bookmark}${placed}${rows}</div>`;
}

function headerRows(header: HeaderFooter, show: (text: string) => string): string {
  const { hl, hc, hr, fl, fc, fr, hMargin = 0.25, fMargin = 0.25, font, size = 10, color = '' } = header;
  const look = [
    `font: ${Number(size) || 10}pt ${cssFontFamily(font)}`,
    `color: ${/^#[\da-f]{3,8}$/i.test(color) ? color : '#000'}`,
  ].join('; ');
  const row = (place: string, texts: (string | undefined)[]) => {
    if (!texts.some(Boolean)) return '';
    const cells = texts.map(text => `<span>${show(text ?? '')}</span>`).join('');
    return `<div class="hf" style="${xmlEscape(`${place}; ${look}`)}">${cells}</div>`;
  };
  return row(`top: ${inches(hMargin)}`, [hl, hc, hr]) + row(`bottom: ${inches(fMargin)}`, [fl, fc, fr]);
}
