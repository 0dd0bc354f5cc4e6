// Opens the pages of tests/looks in the installed browser, straight from the sources.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

/**
 * Calls `work` with a function that opens a page by its name and query, and closes everything afterwards. A further
 * argument of that function holds options for a new tab.
 */
export async function withLooks(work, { mode = 'development', ...usual } = {}) {
  const cacheDir = mkdtempSync(join(tmpdir(), 'orvandel-looks-'));
  const vite = await createServer({
    root: ROOT,
    configFile: false,
    mode,
    cacheDir,
    server: { host: '127.0.0.1', port: 0, watch: null, hmr: false },
    logLevel: 'error',
    oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  });
  await vite.listen();
  const browser = await chromium.launch({ executablePath: ensureBrowser() });
  try {
    const tab = async options => {
      const page = await browser.newPage(options);
      page.on('pageerror', error => console.error(error.message));
      page.on('console', message => message.type() === 'error' && console.error(message.text()));
      return page;
    };
    let page = await tab(usual);
    await work(async (address, options) => {
      if (options) {
        await page.close();
        page = await tab(options);
      }
      await page.goto(`${vite.resolvedUrls.local[0]}tests/looks/${address}`);
      await page.waitForFunction(() => document.title.startsWith('Ready'), undefined, { timeout: 60_000 });
      return page;
    });
  } finally {
    await browser.close();
    await vite.close();
    rmSync(cacheDir, { recursive: true, force: true });
  }
}
