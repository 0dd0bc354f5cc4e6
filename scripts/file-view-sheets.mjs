// node scripts/file-view-sheets.mjs FOLDER [PAGE …]
// Takes pictures of the File view's pages, of a template in large and of the About dialogs: at several widths, and in
// every window theme.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

const [folder, ...named] = process.argv.slice(2);
const pages = named.length ? named : 'home new open info saveas print share export account'.split(' ');
mkdirSync(folder, { recursive: true });

const vite = await createServer({
  root: ROOT,
  configFile: false,
  cacheDir: join(folder, '.vite'),
  server: { host: '127.0.0.1', port: 0, watch: null, hmr: false },
  logLevel: 'error',
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
});
await vite.listen();
const address = `${vite.resolvedUrls.local[0]}tests/looks/file-view.html`;
const browser = await chromium.launch({ executablePath: ensureBrowser() });

const views = [
  ['colorful', 1920, 1080],
  ['colorful', 1280, 800],
  ['colorful', 800, 600],
  ['white', 1280, 800],
  ['dark', 1280, 800],
  ['black', 1280, 800],
  ['contrast', 1280, 800],
];
for (const [theme, width, height] of views) {
  const page = await browser.newPage({ viewport: { width, height } });
  page.on('pageerror', error => console.error(error.message));
  page.on('console', message => ['error', 'warning'].includes(message.type()) && console.error(message.text()));
  const picture = name => page.screenshot({ path: join(folder, `${name}-${theme}-${width}.png`) });
  for (const name of pages) {
    await page.goto(`${address}?theme=${theme}&page=${name}`);
    await page.locator('.file-view h1').waitFor();
    await page.waitForTimeout(900);
    await picture(name);
    if (name !== 'home') continue;
    await page.locator('.template-tile').nth(2).click();
    await page.waitForTimeout(500);
    await picture('template');
  }
  await page.close();
}
await browser.close();
await vite.close();
