import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { CrawlResult, NetAnswers } from './bridge.ts';
import { LocalAddressError, refuseLocal } from './local-address.ts';
import { VERSION, WEBSITE } from './product.ts';
import type { Handle } from './requests.ts';

const OFFLINE_MSG = 'Online features are turned off. Turn them on in File > Options > Trust Center.';
const NO_NETWORK = 'net::ERR_INTERNET_DISCONNECTED';
const HTTPS_ONLY = 'Only https addresses are allowed';
const AGENT = `Orvandel/${VERSION} (${WEBSITE})`;
const CRAWL_AGENT = `Orvandel/${VERSION} site map (${WEBSITE})`;
/** Milliseconds and bytes for one page of a site map. */
const CRAWL_TIMEOUT = 15_000;
const CRAWL_TEXT = 2 << 20;

export interface NetworkOptions {
  /** Whether the user has turned online features off. */
  onlineOff(): boolean;
  isTest: boolean;
  fetch?: typeof fetch;
}

/** Reads a file to be downloaded; `onBytes` hears the length of each part as it comes. */
export type FetchBytes = (address: string, onBytes?: (length: number) => void) => Promise<Buffer>;

/** A failed request says why in its cause alone. */
const reasonOf = ({ message, cause }: Error) => (cause as Error | undefined)?.message || message;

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

function plainReason(error: Error): string {
  if (error.name === 'TimeoutError') return 'Timed out';
  if (error instanceof LocalAddressError) return error.message;
  const code = String((error.cause as NodeJS.ErrnoException | undefined)?.code ?? '');
  return FAILURES.find(([pattern]) => pattern.test(code))?.[1] ?? 'The server does not answer as a web site does';
}

export function network({ onlineOff, isTest, fetch = globalThis.fetch }: NetworkOptions) {
  const offline = isTest && !!process.env.ORVANDEL_OFFLINE;

  const ask = async (url: URL) => {
    const response = await fetch(url, { headers: { 'User-Agent': AGENT } }).catch(error => {
      throw new Error(reasonOf(error));
    });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return response;
  };

  const fetchBytes: FetchBytes = async (address, onBytes) => {
    const url = new URL(address);
    if (isTest && url.protocol === 'file:') {
      const bytes = await readFile(fileURLToPath(url));
      onBytes?.(bytes.length);
      return bytes;
    }
    if (onlineOff()) throw new Error(OFFLINE_MSG);
    const isOwn = isTest && url.hostname === '127.0.0.1';
    if (url.protocol !== 'https:' && !isOwn) throw new Error(HTTPS_ONLY);
    return readBody(await ask(url), Number.POSITIVE_INFINITY, onBytes);
  };

  async function get(address: string, form: keyof NetAnswers): Promise<NetAnswers[keyof NetAnswers]> {
    if (offline) throw new Error(NO_NETWORK);
    if (onlineOff()) throw new Error(OFFLINE_MSG);
    const url = new URL(address);
    if (url.protocol !== 'https:') throw new Error(HTTPS_ONLY);
    const response = await ask(url);
    if (form === 'json') return response.json();
    if (form === 'text') return response.text();
    const mime = response.headers.get('content-type') ?? 'application/octet-stream';
    return { mime, data: new Uint8Array(await response.arrayBuffer()) };
  }

  async function crawl(address: string, method: string): Promise<CrawlResult> {
    const failed = (error: string) => ({ status: 0, url: address, error });
    if (offline) return failed(NO_NETWORK);
    if (onlineOff()) return failed(OFFLINE_MSG);
    if (!URL.canParse(address)) return failed('Not a web address');
    if (!/^https?:$/.test(new URL(address).protocol)) return failed('Only http and https addresses can be read');
    try {
      const result = method === 'HEAD' ? await crawlOnce(address, 'HEAD') : undefined;
      return result && result.status !== 405 && result.status !== 501 ? result : await crawlOnce(address, 'GET');
    } catch (error) {
      return failed(plainReason(error as Error));
    }
  }

  async function crawlOnce(address: string, method: 'HEAD' | 'GET'): Promise<CrawlResult> {
    const accept = method === 'GET' ? 'text/html,application/xhtml+xml,*/*;q=0.8' : '*/*';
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
      url = new URL(next, url);
      // A site may not send anybody to what only this machine and its network can see.
      if (url.hostname !== new URL(address).hostname) await refuseLocal(url);
      response = await fetch(url, init);
    }
    const type = (response.headers.get('content-type') ?? '').toLowerCase();
    const result: CrawlResult = { status: response.status, url: url.href, type };
    const size = Number(response.headers.get('content-length'));
    if (size > 0) result.size = size;
    if (method === 'GET' && (type === '' || /html|xml|text\/plain/.test(type)))
      result.text = (await readBody(response, CRAWL_TEXT)).toString('utf8');
    else await response.body?.cancel();
    return result;
  }

  return { fetchBytes, get, crawl };
}

const isRedirect = ({ status, headers }: Response): boolean =>
  [301, 302, 303, 307, 308].includes(status) && headers.has('location');

/** The body, or as much of it as is wanted; the rest is not read. */
async function readBody(response: Response, limit: number, onBytes?: (length: number) => void): Promise<Buffer> {
  const parts: Uint8Array[] = [];
  let length = 0;
  const reader = response.body?.getReader();
  while (reader && length < limit) {
    const { done, value } = await reader.read();
    if (done) break;
    parts.push(value);
    length += value.length;
    onBytes?.(value.length);
  }
  if (length >= limit) await reader?.cancel();
  return Buffer.concat(parts).subarray(0, limit);
}

export function handleNetwork(handle: Handle, { get, crawl }: ReturnType<typeof network>): void {
  handle('net:get', (_window, address: string, form: keyof NetAnswers) => get(address, form));
  handle('net:crawl', (_window, address: string, method: string) => crawl(address, method));
}
