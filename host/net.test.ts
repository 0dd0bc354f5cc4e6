/*
 * Checks how web addresses are read and how a newer version is found. Pages are crawled from a
 * small HTTP server on this machine, which runs from before the first test until after the last.
 * The forms of an answer and the update check get a `fetch` passed in, so they need no connection.
 * A crawl that goes wrong gives a result with status 0 and a reason, while `get` and `fetchBytes`
 * reject.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { network } from './net.ts';
import type { Settings } from './settings.ts';
import { checkForUpdate, newer } from './update.ts';

const server = createServer((request, response) => {
  const { url, method } = request;
  if (url === '/moved') response.writeHead(302, { Location: '/page' }).end();
  else if (url === '/inside') response.writeHead(302, { Location: `http://localhost:${port()}/page` }).end();
  else if (url === '/no-head' && method === 'HEAD') response.writeHead(405).end();
  else if (url === '/large') response.setHeader('Content-Type', 'text/plain').end('x'.repeat(5_000_000));
  else if (url === '/picture') response.setHeader('Content-Type', 'image/png').end('png');
  else response.setHeader('Content-Type', 'Text/HTML').end(`<p>${request.headers['user-agent']}`);
});
/**
 * A function, since the server has no address until it listens.
 */
const port = () => (server.address() as AddressInfo).port;
let site: string;
beforeAll(async () => {
  // Port 0 lets the system choose a free one.
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done));
  site = `http://127.0.0.1:${port()}`;
});
afterAll(() => void server.close());

describe('one page of a web site', () => {
  const { crawl } = network({ onlineOff: () => false, isTest: false });

  test('is read as text, with the address that it really has', async () => {
    const page = await crawl(`${site}/moved`, 'GET');
    // The address is the one after the redirect, and the type comes in small letters though the
    // server sends 'Text/HTML'.
    expect(page).toMatchObject({ status: 200, url: `${site}/page`, type: 'text/html' });
    expect(page.text).toMatch(/^<p>Orvandel\/\S+ site map \(/);
    // Of 5,000,000 letters the first 2 MiB are kept: 2 × 1024 × 1024 = 2,097,152.
    expect((await crawl(`${site}/large`, 'GET')).text).toHaveLength(2_097_152);
    expect(await crawl(`${site}/picture`, 'GET')).not.toHaveProperty('text');
    expect(await crawl(`${site}/page`, 'HEAD')).not.toHaveProperty('text');
    // The server answers HEAD with 405 here, so status 200 and a text can only come from a second
    // request with GET.
    expect(await crawl(`${site}/no-head`, 'HEAD')).toMatchObject({ status: 200, text: expect.any(String) });
  });

  test.each([
    ['nonsense', 'Not a web address'],
    ['ftp://example.org/', 'Only http and https addresses can be read'],
    ['http://127.0.0.1:2/', 'The server refuses connections'],
  ])('%s gives no page but a reason', async (address, error) => {
    expect(await crawl(address, 'GET')).toEqual({ status: 0, url: address, error: expect.stringContaining(error) });
  });
});

test('a site can not send the crawler to another host in the local network', async () => {
  const { crawl } = network({ onlineOff: () => false, isTest: false });
  const refused = {
    status: 0,
    url: `${site}/inside`,
    error: expect.stringMatching(/^It leads to localhost, which is on/),
  };
  expect(await crawl(`${site}/inside`, 'GET')).toEqual(refused);
  // The port speaks plain HTTP, so the TLS handshake fails.
  expect(await crawl(site.replace('http:', 'https:'), 'GET')).toMatchObject({
    error: 'The site offers no secure connection',
  });
});

test('nothing is read while online features are off, nor from unsafe addresses', async () => {
  const off = network({ onlineOff: () => true, isTest: false });
  // An https address, so that only the setting can be the reason for the refusal.
  await expect(off.get('https://example.org/', 'text')).rejects.toThrow('Online features are turned off.');
  await expect(off.fetchBytes('https://example.org/')).rejects.toThrow('Online features are turned off.');
  expect(await off.crawl(`${site}/page`, 'GET')).toMatchObject({ status: 0 });
  const on = network({ onlineOff: () => false, isTest: false });
  // Plain http, which `crawl` accepts, is refused by these two.
  for (const address of [site, 'file:///etc/passwd']) {
    await expect(on.get(address, 'text')).rejects.toThrow('Only https addresses are allowed');
    await expect(on.fetchBytes(address)).rejects.toThrow('Only https addresses are allowed');
  }
});

test('an answer comes in the form that was asked for', async () => {
  // Makes a new Response for each call, because a body can be read only once.
  const fetch = async (url: URL | string) =>
    String(url).endsWith('gone') ? new Response('', { status: 404 }) : new Response('{"a":1}');
  const { get, fetchBytes } = network({
    onlineOff: () => false,
    isTest: false,
    fetch: fetch as typeof globalThis.fetch,
  });
  expect(await get('https://x.org/', 'json')).toEqual({ a: 1 });
  expect(await get('https://x.org/', 'text')).toBe('{"a":1}');
  expect(await get('https://x.org/', 'bytes')).toMatchObject({ data: new TextEncoder().encode('{"a":1}') });
  await expect(get('https://x.org/gone', 'text')).rejects.toThrow('HTTP 404');
  let heard = 0;
  const bytes = await fetchBytes('https://x.org/', length => {
    heard += length;
  });
  // The lengths reported on the way add up to the 7 bytes of the whole.
  expect([bytes.toString(), heard]).toEqual(['{"a":1}', 7]);
});

describe('a newer version', () => {
  // Parts compare as numbers: 10 comes after 9, though as text '1.10.0' would sort before '1.9.9'.
  // A part that is left out counts as 0, so 1.4 and 1.4.0 are equal.
  test.each([
    ['1.10.0', '1.9.9', true],
    ['1.4', '1.4.0', false],
    ['2', '1.9', true],
    ['1.x.1', '1.2.0', true],
    ['1.0.0', '1.0.1', false],
  ])('%s after %s: %s', (a, b, result) => expect(newer(a, b)).toBe(result));

  test('is looked for once in 20 hours, and not against the user’s will', async () => {
    // All checks below share these settings, so their order matters: each finds what the one
    // before has noted.
    const settings = { data: {}, save: async () => {} } as Settings;
    let asked = 0;
    const check = (answer: Response | Error) =>
      checkForUpdate(settings, {
        version: '1.0.0',
        fetch: async () => {
          asked++;
          if (answer instanceof Error) throw answer;
          return answer;
        },
      });
    const answer = () => Response.json({ version: '1.0.1', notes: 'n'.repeat(600) });
    expect(await check(new Error('offline'))).toBeUndefined();
    expect(await check(new Response('{', { status: 200 }))).toBeUndefined();
    // Neither a failed request nor broken JSON counts as a check, so the next one asks again at
    // once.
    expect(settings.data.lastUpdateCheck).toBeUndefined();
    // Notes of 600 letters are cut to 500.
    expect(await check(answer())).toEqual({ version: '1.0.1', notes: 'n'.repeat(500), store: false });
    expect(await check(answer())).toBeUndefined();
    // New data also drops the time of the last check, so only the user's choice can stop this one.
    settings.data = { app: { updates: false } };
    expect(await check(answer())).toBeUndefined();
    // The two failures and the first good answer; the last two checks ended before any request.
    expect(asked).toBe(3);
  });
});
