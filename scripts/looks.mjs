// Opens the pages of tests/looks in the installed browser, straight from the sources.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

/** Calls `work` with a function that opens a page by its name and query, and closes everything afterwards. */
export async function withLooks(work, { mode = 'development', ...options } = {}) {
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
    const page = await browser.newPage(options);
    page.on('pageerror', error => console.error(error.message));
    await work(async address => {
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
