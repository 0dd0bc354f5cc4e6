import type { CrawlResult } from '../../../../host/bridge.ts';
import { kindOfAddress, kindOfType, type NodeKind } from './kinds.ts';
import type { SiteMapOptions } from './options.ts';
import { pageLinks } from './page-links.ts';
import { robotsRules } from './robots.ts';

/** One address of a site. */
export interface SiteNode {
  url: string;
  /** The number of the page that linked to it first, -1 for the first page. */
  parent: number;
  depth: number;
  kind: NodeKind;
  /** HTTP status, 0 when it could not be reached; nothing when it was not read. */
  status?: number;
  error?: string;
  title: string;
}

export interface Site {
  nodes: SiteNode[];
  /** There are more links than were wanted. */
  limited: boolean;
  stopped: boolean;
}

export interface CrawlProgress {
  done: number;
  found: number;
  address: string;
  /** Set from outside: nothing more is read. */
  stopped: boolean;
}

/** Gives nothing when the user no longer waits for the answer. */
export type Ask = (address: string, method: 'HEAD' | 'GET') => Promise<CrawlResult | undefined>;

/** Requests that run at the same time. */
const CRAWL_POOL_SIZE = 4;

export const isBroken = ({ status }: { status?: number | null }): boolean =>
  typeof status === 'number' && (status === 0 || status >= 400);

/** The address that was typed; throws a message for the user when it is none. */
export function startAddress(typed: string): string {
  const text = /^[a-z][\w+.-]*:\/\//i.test(typed) ? typed : `https://${typed}`;
  if (!URL.canParse(text)) throw new Error('That is not a web address.');
  const url = new URL(text);
  if (!/^https?:$/.test(url.protocol)) throw new Error('Only http and https addresses can be read.');
  url.hash = '';
  return url.href;
}

async function inPool<T>(items: readonly T[], size: number, work: (item: T) => Promise<void>): Promise<void> {
  let next = 0;
  const worker = async () => {
    while (next < items.length) await work(items[next++]!);
  };
  await Promise.all(Array.from({ length: Math.min(size, items.length) }, worker));
}

/**
 * Follows the links of a site, level by level. Rejects with a message for the user when its first page can't be read, and
 * gives nothing when stopped before that.
 */
export async function crawlSite(options: SiteMapOptions, ask: Ask, progress: CrawlProgress): Promise<Site | undefined> {
  const start = startAddress(options.url);
  progress.address = start;
  progress.found = 1;
  const first = await ask(start, 'GET');
  if (!first) return undefined;
  if (first.status === 0) {
    const reason = first.error ? ` (${first.error})` : '';
    throw new Error(`Orvandel couldn't reach ${start}${reason}. Check the address and your internet connection.`);
  }
  progress.done = 1;
  const home = URL.canParse(first.url) ? new URL(first.url) : new URL(start);
  home.hash = '';
  const { origin } = home;
  const robots = progress.stopped ? undefined : await ask(`${origin}/robots.txt`, 'GET');
  const mayRead = robotsRules((robots?.status === 200 && robots.text) || '');

  const nodes: SiteNode[] = [{ url: home.href, parent: -1, depth: 0, kind: 'html', title: '' }];
  const seen = new Set([start, home.href]);
  /** What the pages read last link to, by the page's number. */
  let links = new Map<number, string[]>();
  const take = (number: number, result: CrawlResult) => {
    const node = nodes[number]!;
    node.status = result.status;
    if (result.error) node.error = result.error;
    const isRead = result.status > 0 && result.status < 400;
    if (isRead && (node.kind === 'html' || node.kind === 'other')) {
      node.kind = (result.type && kindOfType(result.type)) || node.kind;
    }
    if (!isRead || node.kind !== 'html' || !result.text) return;
    const address = result.url || node.url;
    if (!URL.canParse(address) || new URL(address).origin !== origin) return;
    const page = pageLinks(result.text, address);
    node.title = page.title;
    links.set(number, page.links);
  };
  take(0, first);

  let limited = false;
  for (let depth = 1; depth <= options.levels && links.size > 0 && !limited && !progress.stopped; depth++) {
    const fresh: number[] = [];
    const pages = [...links].sort(([a], [b]) => a - b);
    links = new Map();
    for (const [parent, url] of pages.flatMap(([page, found]) => found.map(link => [page, link] as const))) {
      if (seen.has(url)) continue;
      const kind = kindOfLink(new URL(url), origin);
      const isOutside = kind === 'mailto' || kind === 'external';
      if (isOutside ? !options.external : !isWanted(new URL(url), kind)) continue;
      if (nodes.length > options.maxLinks) {
        limited = true;
        break;
      }
      seen.add(url);
      if (!isOutside) fresh.push(nodes.length);
      nodes.push({ url, parent, depth, kind, title: '' });
    }
    progress.found += fresh.length;
    await inPool(fresh, CRAWL_POOL_SIZE, async number => {
      if (progress.stopped) return;
      const { url, kind } = nodes[number]!;
      progress.address = url;
      const result = await ask(url, kind === 'html' && depth < options.levels ? 'GET' : 'HEAD');
      if (!result) return;
      take(number, result);
      progress.done++;
    });
  }
  return { nodes, limited, stopped: progress.stopped };

  function isWanted({ pathname, search }: URL, kind: NodeKind): boolean {
    return (kind === 'html' || options.files) && mayRead(pathname + search);
  }
}

function kindOfLink(url: URL, origin: string): NodeKind {
  if (url.protocol === 'mailto:') return 'mailto';
  return url.origin === origin ? kindOfAddress(url) : 'external';
}
