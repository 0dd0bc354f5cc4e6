/*
 * Turns pages of a drawing into one HTML string. Each page is drawn as SVG first; then `contentOf`
 * gathers what may be told of the shapes that this SVG really holds, and the script gets that as
 * JSON. The position of a page in `pages` ties the parts together: sections, buttons, contents and
 * the targets of links all count by it, so the order must stay the same throughout. The options
 * cut both the markup of the panel and the data behind it.
 */
import { shownData } from '../../core/cells/stored.ts';
import { linkedPage } from '../../core/pages/page-list.ts';
import { proofLanguage } from '../../core/store/proof-language.ts';
import { writtenItems } from '../../core/style/writing.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { xmlEscape, xmlText } from '../../lib/xml.ts';
import { backPages } from '../../render/back-pages.ts';
import { withCutPictures } from '../../render/cut-pictures.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import { fontsFor } from '../../render/picture-fonts.ts';
import { ownPlace, wholeAddress } from '../../render/shape-link.ts';
import { shownWords } from '../../render/shown-words.ts';
import { chosenPages } from '../export/chosen-pages.ts';
import type { WebOptions } from '../export/export-options.ts';
import { type AddressPlace, pageBehaviour, type WebPageContent, type WebShape } from './page-behaviour.ts';
import style from './web-page.css?raw';

/** The foreground pages as one HTML file that needs nothing else, with a panel to find one's way by. */
export async function webPage(given: Doc, title: string, options: WebOptions = {}): Promise<string> {
  const { doc, pages } = await withCutPictures(given, chosenPages(given, options));
  // All drawings end up in one HTML document, so each gets a prefix of its own: `w0-`, `w1-` and
  // so on. Whatever stands before `<svg` is cut off, as it has no place inside a section.
  const drawings = pages.map((page, n) => {
    const { svg } = pageSvg(doc, page, { prefix: `w${n}-`, hitW: 0.05, meta: 'tips', portable: true });
    return svg.slice(svg.indexOf('<svg'));
  });
  const contents = pages.map((page, n) => contentOf(doc, page, drawings[n]!, pages, options));
  const sections = pages.map(
    ({ w, h }, n) => `<section style="--w: ${w}in; --h: ${h}in"${n ? ' hidden' : ''}>${drawings[n]}</section>`,
  );
  const fonts = await fontsFor(sections.join(''), { symbols: false });
  const data = JSON.stringify(contents).replaceAll('<', '\\u003c');
  // `pageBehaviour` is written out as its own source text and called in the browser. It can
  // therefore use nothing from its module or its imports, only its argument and what the browser
  // offers.
  return `<!doctype html>
<html lang="${xmlEscape(proofLanguage())}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="generator" content="Orvandel">
<title>${xmlText(title)}</title>
<style>${style}</style>
${fonts?.style ?? ''}
</head>
<body>
<header><h1>${xmlText(title)}</h1><span class="place"></span></header>
<div class="columns">
<main>${sections.join('\n')}<div class="frame" hidden></div></main>
${panel(pages, options)}
</div>
<script>(${pageBehaviour})(${data})</script>
</body>
</html>
`;
}

function panel(pages: readonly Page[], { details, goTo, search, panZoom }: WebOptions): string {
  const part = (title: string, content: string) => `<details open><summary>${title}</summary>${content}</details>`;
  const buttons = pages.map(({ name }) => `<button type="button">${xmlText(name)}</button>`).join('');
  // An option that is not given counts as on. A part that is left out gives `false`, which the
  // filter removes.
  const parts = [
    goTo !== false && pages.length > 1 && part('Go to Page', `<div class="pages">${buttons}</div>`),
    panZoom !== false &&
      part(
        'Pan and Zoom',
        '<div class="thumbnail"><div class="seen"></div></div><div><button type="button" class="out">Zoom out</button> ' +
          '<button type="button" class="in">Zoom in</button> <button type="button" class="fit">Fit</button></div>' +
          '<input type="range" class="range" min="10" max="400" aria-label="Zoom">',
      ),
    details !== false && part('Details', '<div class="details"><p>Click a shape to see its shape data.</p></div>'),
    search !== false &&
      part(
        'Search Pages',
        '<input type="search" class="search" placeholder="Find shapes by text or data" aria-label="Search Pages">' +
          '<div class="results"></div>',
      ),
  ].filter(Boolean);
  return parts.length ? `<nav aria-label="Navigation">${parts.join('')}</nav>` : '';
}

/** What the panel tells of the shapes that a page's drawing shows. */
function contentOf(doc: Doc, page: Page, drawing: string, pages: readonly Page[], options: WebOptions): WebPageContent {
  const shapes: WebPageContent['shapes'] = {};
  const drawn = new Set(Array.from(drawing.matchAll(/ data-sid="([^"]*)"/g), found => found[1]));
  for (const from of [page, ...backPages(doc, page)]) {
    for (const shape of Object.values(from.shapes)) {
      const found = webShape(doc, from, shape, pages, options);
      // The ids were read from markup, where they are escaped: `a&b` stands there as `a&amp;b`.
      // Shapes that the drawing leaves out are not told of.
      if (found && drawn.has(xmlEscape(shape.id)))
        shapes[shape.id] = from === page ? found : { ...found, behind: true };
    }
  }
  return { name: page.name, shapes };
}

/** No more than what the panel can show or find: everybody can read the source of a page. */
function webShape(
  doc: Doc,
  page: Page,
  shape: Shape,
  pages: readonly Page[],
  { details = true, search = true }: WebOptions,
): WebShape | undefined {
  const links = webLinks(shape, pages);
  // Links are followed without a panel too, so they stay when nothing else is needed.
  if (!details && !search) return links && { links };
  const text = shownWords(doc, page, shape).trim();
  const data = shape.data
    ?.filter(({ hidden, value }) => !hidden && value)
    .map(field => {
      const value = shownData(field);
      const links = details ? addressesIn(value) : [];
      // The third entry is there only when the value holds addresses.
      return [field.label || field.key, value, ...(links.length ? [links] : [])];
    });
  const written = writtenItems(doc, shape);
  if (!text && !written.length && !data?.length && !links) return undefined;
  // `JSON.stringify` drops what is undefined. A shape without a title goes by its name less a
  // number at the end: `Router.12` becomes `Router`.
  return {
    name: written.find(({ isTitle }) => isTitle)?.text || shape.name.replace(/\.\d+$/, '') || undefined,
    text: text || undefined,
    written: (search && written.map(item => item.text).join('\n')) || undefined,
    data: data?.length ? (data as WebShape['data']) : undefined,
    links,
  };
}

/** What says that it is an address: words and versions have points, too. */
const ADDRESS =
  /^(?:https?:\/\/|mailto:|www\.)[^\s]+$|^[^\s@/:]+@[^\s@/:]+\.\p{L}{2,}$|^(?!255\.|0\.)(?:\d{1,3}\.){3}\d{1,3}(?::\d+)?$/iu;

/** A word of a text, without the brackets, quotes and stops around it. */
const WORD = /(?<!\S)[(<"]*(\S+?)[)>",;.]*(?!\S)/dg;

/** The places of addresses in a value, and where they lead. */
const addressesIn = (value: string): AddressPlace[] =>
  [...value.matchAll(WORD)].flatMap(({ 1: word = '', indices }) => {
    const target = ADDRESS.test(word) ? wholeAddress(word) : '';
    // `indices` gives start and end of the word without its brackets: a mail address of 15
    // characters that follows 9 others gives 9, 24 and the target.
    return /^(https?|mailto):/i.test(target) ? [[...indices![1]!, target]] : [];
  });

/** Where the links of a shape lead, that which is followed first; nothing when none leads anywhere from a web page. */
function webLinks(shape: Shape, pages: readonly Page[]): WebShape['links'] {
  // The default link moves to the front and the others keep their order. `toSorted` makes a new
  // array, so the drawing is not changed.
  const links = shape.links
    ?.toSorted((a, b) => Number(b.isDefault ?? false) - Number(a.isDefault ?? false))
    .flatMap((link): NonNullable<WebShape['links']> => {
      const { address = '', desc } = link;
      const sub = ownPlace(link);
      const page = sub ? linkedPage(pages, sub) : undefined;
      // A page of this export wins over an address. If `sub` names none of them, the address is
      // tried instead.
      if (page) return [{ label: desc || page.name, to: pages.indexOf(page) }];
      const target = wholeAddress(address);
      return /^(https?|mailto):/i.test(target) ? [{ label: desc || address, to: target }] : [];
    });
  return links?.length ? links : undefined;
}
