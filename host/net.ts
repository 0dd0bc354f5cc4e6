/*
 * Gives the program its network access: downloads as bytes, single https requests answered as
 * JSON, text or data, and a crawl made by siteReader. The first two share one helper that sends
 * the user agent and turns failed statuses into errors. The user's online setting is read through
 * a function rather than stored, so a change counts for later requests. Windows reach get and
 * crawl through handleNetwork, while fetchBytes is left to the host's own code.
 */
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { NetAnswers } from './bridge.ts';
import { VERSION, WEBSITE } from './product.ts';
import { readBody } from './read-body.ts';
import type { Handle } from './requests.ts';
import { siteReader } from './site-pages.ts';

const OFFLINE_MSG = 'Online features are turned off. Turn them on in File > Options > Trust Center.';
const NO_NETWORK = 'net::ERR_INTERNET_DISCONNECTED';
const HTTPS_ONLY = 'Only https addresses are allowed';
const AGENT = `Orvandel/${VERSION} (${WEBSITE})`;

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

export function network({ onlineOff, isTest, fetch = globalThis.fetch }: NetworkOptions) {
  // Read once, when the network is set up. It is looked at for get and crawl, but not for
  // fetchBytes.
  const offline = isTest && !!process.env.ORVANDEL_OFFLINE;

  const ask = async (url: URL) => {
    const response = await fetch(url, { headers: { 'User-Agent': AGENT } }).catch(error => {
      throw new Error(reasonOf(error));
    });
    // fetch resolves for a 404 or 503 too, so the catch above doesn't see them.
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return response;
  };

  const fetchBytes: FetchBytes = async (address, onBytes) => {
    const url = new URL(address);
    // Comes before the online check, so a test can take files from a folder even with online
    // features off.
    if (isTest && url.protocol === 'file:') {
      const bytes = await readFile(fileURLToPath(url));
      onBytes?.(bytes.length);
      return bytes;
    }
    if (onlineOff()) throw new Error(OFFLINE_MSG);
    // hostname leaves out the port, so a test server passes on whatever port it listens.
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

  // crawl gets the bare fetch, not ask, so the header and the status check above don't apply to
  // it.
  const { crawl } = siteReader({ whyOff: () => (offline ? NO_NETWORK : onlineOff() ? OFFLINE_MSG : undefined), fetch });
  return { fetchBytes, get, crawl };
}

export function handleNetwork(handle: Handle, { get, crawl }: ReturnType<typeof network>): void {
  handle('net:get', (_window, address: string, form: keyof NetAnswers) => get(address, form));
  handle('net:crawl', (_window, address: string, method: string) => crawl(address, method));
}
