const LINKS =
  'a[href], area[href], link[href], script[src], img[src], iframe[src], frame[src], video[src], audio[src], source[src], embed[src]';
/** Addresses that lead to something on the web, or to someone. */
const LEADING = /^(https?|mailto):$/;

export interface PageLinks {
  title: string;
  /** Whole addresses without what stands behind "#", each once. */
  links: string[];
}

/** What a web page links to and shows. */
export function pageLinks(html: string, address: string): PageLinks {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const from = page.querySelector('base[href]')?.getAttribute('href') ?? '';
  const base = URL.canParse(from, address) ? new URL(from, address).href : address;
  const links = new Set<string>();
  for (const element of page.querySelectorAll(LINKS)) {
    if (element.localName === 'link' && !/stylesheet|icon/i.test(element.getAttribute('rel') ?? '')) continue;
    const link = (element.getAttribute('href') ?? element.getAttribute('src') ?? '').trim();
    if (!link || link.startsWith('#') || !URL.canParse(link, base)) continue;
    const url = new URL(link, base);
    url.hash = '';
    if (LEADING.test(url.protocol)) links.add(url.href);
  }
  const title = page.querySelector('title')?.textContent ?? '';
  return { title: title.replace(/\s+/g, ' ').trim(), links: [...links] };
}
