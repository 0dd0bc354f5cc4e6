import { type Tag, tagsOf } from './tags-of.ts';

/** Elements that lead to something, by the attribute that says where. */
const LINKS: Readonly<Record<string, 'href' | 'src'>> = {
  a: 'href',
  area: 'href',
  link: 'href',
  script: 'src',
  img: 'src',
  iframe: 'src',
  frame: 'src',
  video: 'src',
  audio: 'src',
  source: 'src',
  embed: 'src',
};
/** Addresses that lead to something on the web, or to someone. */
const LEADING = /^(https?|mailto):$/;

export interface PageLinks {
  title: string;
  /** Whole addresses without what stands behind "#", each once. */
  links: string[];
}

/** What a web page links to and shows. */
export function pageLinks(html: string, address: string): PageLinks {
  const tags = [...tagsOf(html)];
  const from = tags.find(({ name, href }) => name === 'base' && href !== undefined)?.href ?? '';
  const base = URL.canParse(decoded(from), address) ? new URL(decoded(from), address).href : address;
  const links = new Set<string>();
  for (const tag of tags) {
    const link = linkOf(tag);
    if (!link || link.startsWith('#') || !URL.canParse(link, base)) continue;
    const url = new URL(link, base);
    url.hash = '';
    if (LEADING.test(url.protocol)) links.add(url.href);
  }
  const title = decoded(tags.find(({ name }) => name === 'title')?.text ?? '');
  return { title: title.replace(/\s+/g, ' ').trim(), links: [...links] };
}

function linkOf(tag: Tag): string {
  const attribute = Object.hasOwn(LINKS, tag.name) ? LINKS[tag.name] : undefined;
  if (!attribute || (tag.name === 'link' && !/stylesheet|icon/i.test(tag.rel ?? ''))) return '';
  return decoded(tag[attribute] ?? '').trim();
}

/** A text with its entities read, such as "&amp;". */
function decoded(text: string): string {
  if (!text.includes('&')) return text;
  const page = new DOMParser().parseFromString(text.replaceAll('<', '&lt;'), 'text/html');
  return page.body.textContent ?? '';
}
