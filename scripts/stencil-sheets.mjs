// node scripts/stencil-sheets.mjs FOLDER [STENCIL …]
// Draws every built-in stencil, or those named, as a sheet of its masters: FOLDER/STENCIL.png.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

const [folder, ...named] = process.argv.slice(2);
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
const page = await browser.newPage({ viewport: { width: 1344, height: 800 } });
page.on('pageerror', error => console.error(error.message));
await page.goto(`${vite.resolvedUrls.local[0]}tests/looks/stencils.html`);
await page.waitForFunction(() => 'showStencil' in globalThis);

const stencils = named.length ? named : await page.evaluate(() => globalThis.stencilIds());
for (const id of stencils) {
  await page.evaluate(stencil => globalThis.showStencil(stencil), id);
  await page
    .locator('svg')
    .first()
    .screenshot({ path: join(folder, `${id}.png`) });
}
await browser.close();
await vite.close();
console.log(`${stencils.length} sheets drawn.`);
