/*
 * Turns pages of a drawing into one HTML text with a block for each sheet of paper, and into the
 * CSS that names the paper sizes. printHtml draws a page once, at the scale that pageSheets gives,
 * and repeats that drawing on all of the page's sheets. sheetHtml then shifts it so that only the
 * part for its sheet shows, and adds the header and footer. Anchors number pages by their place in
 * the printed list, headers by their place in the document.
 */
import { isForeground, linkedPage } from '../../core/pages/page-list.ts';
import { cssFontFamily } from '../../core/text/font-family.ts';
import type { Doc, HeaderFooter, Page, Rect } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import { printedPicture } from '../dxf/printed-picture.ts';
import { inGray } from './gray.ts';
import { headerText } from './header-text.ts';
import { type PageSheetsOptions, pageSheets } from './page-sheets.ts';
import type { SheetPlace, Size } from './sheets.ts';

export interface PrintOptions extends PageSheetsOptions {
  /** Hyperlinks between the printed pages work. */
  links?: boolean;
  /** The pages are named in the outline of a PDF. */
  bookmarks?: boolean;
  gray?: boolean;
  header?: HeaderFooter;
  fileName?: string;
  /** Makes no other sheet. */
  firstSheetOnly?: boolean;
}

const STYLE = `
html, body { margin: 0; }
.pg { position: relative; overflow: hidden; break-after: page; }
.pg:last-child { break-after: auto; }
.part { position: absolute; overflow: hidden; }
.part > svg { position: absolute; }
.gray g:has(> image) { filter: grayscale(1); }
.anchor, .bookmark { position: absolute; top: 0; left: 0; margin: 0; color: transparent; font-size: 1px; }
.hf { position: absolute; z-index: 1; right: 0; left: 0; display: flex; padding: 0 0.4in; }
.hf > span { flex: 1 1 0; overflow: hidden; text-overflow: ellipsis; white-space: pre; }
.hf > :nth-child(2) { text-align: center; }
.hf > :nth-child(3) { text-align: right; }
`;

const inches = (length: number) => `${rounded(length, 4)}in`;

interface Sheet {
  page: Page;
  /** The page's place among the printed ones when this is its first sheet. */
  first?: number;
  paper: Size;
  paperClass: string;
  svg: string;
  place: SheetPlace;
}

/** Pages as sheets of paper, one block of HTML for each, and the style sheet that gives the printer their sizes. */
export function printHtml(doc: Doc, pages: readonly Page[], options: PrintOptions = {}): { html: string; css: string } {
  // The key is the size rule with three decimals, so papers that round to the same size share a
  // class. The first rule becomes sz0, the next new one sz1.
  const paperClasses = new Map<string, string>();
  const sheets = pages.flatMap((page, n): Sheet[] => {
    const { area, paper, scale, places } = pageSheets(doc, page, options);
    const { svg, bounds } = pageSvg(doc, page, {
      prefix: `p${n}-`,
      printing: true,
      pictureAddress: printedPicture,
      ...area,
      ...(options.noBackground && { noBackPages: true, background: '#ffffff' }),
      ...(options.links && { links: true, pageHref: sub => pageAnchor(pages, sub) }),
    });
    const rule = `size: ${paper.w.toFixed(3)}in ${paper.h.toFixed(3)}in`;
    const paperClass = paperClasses.get(rule) ?? `sz${paperClasses.size}`;
    paperClasses.set(rule, paperClass);
    // Bounds of 17 by 11 at a scale of 0.5 become 8.5in by 5.5in; the viewBox stays as it is, so
    // the drawing shrinks along.
    const sized = resized(svg, bounds.w * scale, bounds.h * scale);
    const drawn = options.gray ? inGray(sized) : sized;
    return places.map((place, i) => ({
      page,
      ...(i === 0 && { first: n + 1 }),
      paper,
      paperClass,
      svg: drawn,
      place,
    }));
  });
  const rules = [...paperClasses].map(
    ([rule, name]) => `@page ${name} { ${rule}; margin: 0; } .${name} { page: ${name}; }`,
  );
  // The other sheets are dropped only here, so the CSS still holds the paper sizes of all pages.
  return {
    html: sheets
      .slice(0, options.firstSheetOnly ? 1 : undefined)
      .map(sheet => sheetHtml(doc, sheet, options))
      .join(''),
    css: STYLE + rules.join('\n'),
  };
}

/**
 * The number must match `first` in printHtml, so both count from 1 over the same list.
 */
function pageAnchor(pages: readonly Page[], sub: string): string | undefined {
  const page = linkedPage(pages, sub);
  return page && `#pg-${pages.indexOf(page) + 1}`;
}

/**
 * Finds the size only where width and height stand side by side in this order; otherwise the
 * drawing keeps its own.
 */
function resized(svg: string, w: number, h: number): string {
  return svg
    .slice(svg.indexOf('<svg'))
    .replace(/ width="[^"]*" height="[^"]*"/, ` width="${inches(w)}" height="${inches(h)}"`);
}

const boxStyle = ({ x, y, w, h }: Rect) =>
  `left: ${inches(x)}; top: ${inches(y)}; width: ${inches(w)}; height: ${inches(h)}`;

function sheetHtml(doc: Doc, sheet: Sheet, { gray, links, bookmarks, header, fileName = '' }: PrintOptions): string {
  const { page, first, paper, paperClass, svg, place } = sheet;
  const name = xmlEscape(page.name);
  // Browsers make a place in the PDF of what a link in HTML leads to; those of drawings don't count.
  const anchor = first && links ? `<a class="anchor" href="#pg-${first}"></a>` : '';
  // Empty along with the anchor, so the further sheets of a page don't repeat its id.
  const id = anchor && ` id="pg-${first}"`;
  const bookmark = first && bookmarks ? `<h1 class="bookmark">${name}</h1>` : '';
  const { at, frame } = place;
  // Both places count from the paper's corner, but the drawing lies inside the frame's box. With
  // at.x -7.75 and frame.x 0.25 it begins 8in to the left of that box.
  const placed = svg.replace('<svg', `<svg style="left: ${inches(at.x - frame.x)}; top: ${inches(at.y - frame.y)}"`);
  const part = `<div class="part" style="${boxStyle(frame)}">${placed}</div>`;
  // Counted as in the drawing, whichever of its pages are printed, and on however many sheets.
  const all = doc.pages.filter(isForeground);
  // A page that isn't in the foreground is not found, and -1 + 1 = 0 then falls back to 1.
  const context = {
    page: all.findIndex(({ id }) => id === page.id) + 1 || 1,
    pages: all.length,
    name: page.name,
    file: fileName,
  };
  // Escaping comes after the codes are filled in, so that it covers page and file names too.
  const rows = header ? headerRows(header, text => xmlEscape(headerText(text, context))) : '';
  const size = `width: ${inches(paper.w)}; height: ${inches(paper.h)}`;
  const classes = `pg ${paperClass}${gray ? ' gray' : ''}`;
  return `<div class="${classes}"${id} style="${size}">${anchor}${bookmark}${part}${rows}</div>`;
}

function headerRows(header: HeaderFooter, show: (text: string) => string): string {
  const { hl, hc, hr, fl, fc, fr, hMargin = 0.25, fMargin = 0.25, font, size = 10, color = '' } = header;
  // A size of 0 or one that is no number becomes 10, and a colour that isn't written in hex
  // becomes black.
  const look = [
    `font: ${Number(size) || 10}pt ${cssFontFamily(font)}`,
    `color: ${/^#[\da-f]{3,8}$/i.test(color) ? color : '#000'}`,
  ].join('; ');
  // A row without texts is left out, but one text is enough for all three cells, since the style
  // sheet aligns them by their position.
  const row = (place: string, texts: (string | undefined)[]) => {
    if (!texts.some(Boolean)) return '';
    const cells = texts.map(text => `<span>${show(text ?? '')}</span>`).join('');
    return `<div class="hf" style="${xmlEscape(`${place}; ${look}`)}">${cells}</div>`;
  };
  return row(`top: ${inches(hMargin)}`, [hl, hc, hr]) + row(`bottom: ${inches(fMargin)}`, [fl, fc, fr]);
}
