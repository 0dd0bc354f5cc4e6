// node scripts/drawing-sheet.mjs FOLDER
// Takes pictures of everything that the renderer can draw: page.png as the window shows it, file.png as pictures show it.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

const [folder] = process.argv.slice(2);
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
const browser = await chromium.launch({ executablePath: ensureBrowser() });
const page = await browser.newPage({ viewport: { width: 1520, height: 1000 }, deviceScaleFactor: 1.5 });
page.on('pageerror', error => console.error(error.message));
page.on('console', message => message.type() === 'error' && console.error(message.text()));
for (const name of ['page', 'file']) {
  await page.goto(`${vite.resolvedUrls.local[0]}tests/looks/drawing.html${name === 'file' ? '?picture' : ''}`);
  await page.waitForFunction(() => document.title === 'Ready');
  await page.screenshot({ path: join(folder, `${name}.png`), fullPage: true });
}
await browser.close();
await vite.close();
