/*
 * Starts a real browser and tries to open pages by name, while a local server listens both as a
 * site and as the proxy named in the environment. Each navigation has to fail at the name, and the
 * server must hear nothing.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startBrowser } from './browser.ts';

test('the browser finds nobody in the network by itself, neither by name nor by way of a proxy', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-browser-'));
  const heard: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    heard.push(url);
    response.end();
  }).on('connect', ({ url }, socket) => {
    // A browser asks a proxy for an https page with CONNECT, which never reaches the request
    // handler above.
    heard.push(url);
    socket.end();
  });
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done));
  // Port 0 lets the system choose a free one, so it is known only once the server listens.
  const place = `localhost:${(server.address() as AddressInfo).port}`;
  vi.stubEnv('http_proxy', `http://${place}`);
  vi.stubEnv('https_proxy', `http://${place}`);
  const flags = ['--headless=new', '--no-startup-window'];
  const browser = await startBrowser(process.env.ORVANDEL_BROWSER || 'chromium', folder, flags, () => {});
  try {
    const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', { url: 'about:blank' });
    const target = { targetId, flatten: true };
    const { sessionId } = await browser.send<{ sessionId: string }>('Target.attachToTarget', target);
    for (const url of [`http://${place}/`, 'http://example.com/', 'https://example.com/']) {
      const { errorText } = await browser.send<{ errorText?: string }>('Page.navigate', { url }, sessionId);
      expect(errorText).toBe('net::ERR_NAME_NOT_RESOLVED');
    }
    expect(heard).toEqual([]);
  } finally {
    // The browser must have ended before its folder is removed.
    await browser.quit();
    server.close();
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
});
