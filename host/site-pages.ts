/*
 * Fetches single pages for a site map and reports each as a status, final address, type and, where
 * it is readable, text. The reader first turns down what it cannot or may not fetch, then follows
 * redirects by hand so that a hop to another host can be checked before it is requested. Failures
 * while fetching come back as a result with status 0 and a reason in plain words.
 */
import type { CrawlResult } from './bridge.ts';
import { LocalAddressError, refuseLocal } from './local-address.ts';
import { VERSION, WEBSITE } from './product.ts';
import { readBody } from './read-body.ts';

const CRAWL_AGENT = `Orvandel/${VERSION} site map (${WEBSITE})`;
/** Milliseconds and bytes for one page of a site map. */
const CRAWL_TIMEOUT = 15_000;
const CRAWL_TEXT = 2 << 20;

/**
 * Up to 11 requests for one method; a redirect still left after that is itself the result.
 */
const MOST_REDIRECTS = 10;

/** Why a web site could not be read, for people, by the code of the failure. */
const FAILURES: readonly (readonly [code: RegExp, reason: string])[] = [
  [/^ENOTFOUND$/, 'There is no web site at this address'],
  [/^EAI_AGAIN$|^ENETUNREACH$|^EHOSTUNREACH$/, 'The network does not lead there'],
  [/^ECONNREFUSED$/, 'The server refuses connections'],
  [/TIMEOUT|^ETIMEDOUT$/, 'Timed out'],
  [/CERT|SIGNATURE|ISSUER/, "The site's certificate is not valid"],
  [/^EPROTO$|SSL|TLS/, 'The site offers no secure connection'],
];

/**
 * Network failures of fetch carry their code in `cause`. The first matching pattern wins, so
 * ERR_TLS_CERT_ALTNAME_INVALID is reported as a certificate problem, not by the later TLS entry.
 */
function plainReason(error: Error): string {
  if (error.name === 'TimeoutError') return 'Timed out';
  if (error instanceof LocalAddressError) return error.message;
  const code = String((error.cause as NodeJS.ErrnoException | undefined)?.code ?? '');
  return FAILURES.find(([pattern]) => pattern.test(code))?.[1] ?? 'The server does not answer as a web site does';
}

interface ReaderOptions {
  /** Why no page can be read now, if so. */
  whyOff(): string | undefined;
  fetch: typeof fetch;
}

/** Reads the pages of a web site for its map. */
export function siteReader({ whyOff, fetch }: ReaderOptions) {
  async function crawl(address: string, method: string): Promise<CrawlResult> {
    const failed = (error: string) => ({ status: 0, url: address, error });
    const off = whyOff();
    if (off) return failed(off);
    if (!URL.canParse(address)) return failed('Not a web address');
    if (!/^https?:$/.test(new URL(address).protocol)) return failed('Only http and https addresses can be read');
    try {
      const result = method === 'HEAD' ? await crawlOnce(address, 'HEAD') : undefined;
      // Servers that answer HEAD with 405 or 501 don't support it, so the page is asked for again
      // with GET. A HEAD that throws is not repeated.
      return result && result.status !== 405 && result.status !== 501 ? result : await crawlOnce(address, 'GET');
    } catch (error) {
      return failed(plainReason(error as Error));
    }
  }

  async function crawlOnce(address: string, method: 'HEAD' | 'GET'): Promise<CrawlResult> {
    const accept = method === 'GET' ? 'text/html,application/xhtml+xml,*/*;q=0.8' : '*/*';
    // The signal is shared by all hops and the reading of the body, so the 15 seconds cover them
    // together.
    const init: RequestInit = {
      method,
      headers: { 'User-Agent': CRAWL_AGENT, Accept: accept },
      signal: AbortSignal.timeout(CRAWL_TIMEOUT),
      redirect: 'manual',
    };
    let url = new URL(address);
    let response = await fetch(url, init);
    for (let count = 0; count < MOST_REDIRECTS && isRedirect(response); count++) {
      const next = response.headers.get('location')!;
      await response.body?.cancel();
      if (!URL.canParse(next, url.href)) break;
      // A relative location counts from the current hop, not from the first address.
      url = new URL(next, url);
      // A site may not send anybody to what only this machine and its network can see.
      if (url.hostname !== new URL(address).hostname) await refuseLocal(url);
      response = await fetch(url, init);
    }
    const type = (response.headers.get('content-type') ?? '').toLowerCase();
    const result: CrawlResult = { status: response.status, url: url.href, type };
    // A missing header gives 0 and a malformed one NaN; both leave the size out.
    const size = Number(response.headers.get('content-length'));
    if (size > 0) result.size = size;
    if (method === 'GET' && (type === '' || /html|xml|text\/plain/.test(type)))
      result.text = (await readBody(response, CRAWL_TEXT)).toString('utf8');
    else await response.body?.cancel();
    return result;
  }

  return { crawl };
}

/**
 * Requiring the header here is what lets the redirect loop read `location` without a check.
 */
const isRedirect = ({ status, headers }: Response): boolean =>
  [301, 302, 303, 307, 308].includes(status) && headers.has('location');
