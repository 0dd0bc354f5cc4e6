// node scripts/control-sheets.mjs FOLDER [THEME …]
// Takes pictures of the form controls, menus, pickers and icons in every window theme, at 100, 125 and 200 percent.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

const [folder, ...named] = process.argv.slice(2);
const themes = named.length ? named : ['colorful', 'white', 'dark', 'black', 'contrast'];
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
const address = `${vite.resolvedUrls.local[0]}tests/looks/controls.html`;
const browser = await chromium.launch({ executablePath: ensureBrowser() });

for (const scale of [1, 1.25, 2]) {
  const viewport = { width: Math.round(1280 / scale), height: Math.round(800 / scale) };
  const page = await browser.newPage({ viewport, deviceScaleFactor: scale });
  page.on('pageerror', error => console.error(error.message));
  page.on('console', message => message.type() === 'error' && console.error(message.text()));
  for (const theme of themes) {
    const picture = name => page.screenshot({ path: join(folder, `${theme}-${scale * 100}-${name}.png`) });
    await page.goto(`${address}?theme=${theme}`);
    await page.getByText('Dialog').waitFor();
    await picture('icons');
    await page.getByText('Menu', { exact: true }).click();
    await page.keyboard.press('ArrowUp');
    await page.getByText('Order', { exact: true }).hover();
    await picture('menu');
    await page.keyboard.press('Escape');
    await page.getByText('Colors', { exact: true }).click();
    await picture('colors');
    await page.keyboard.press('Escape');
    await page.getByTestId('styles-more').click();
    await picture('gallery');
    await page.keyboard.press('Escape');
    await page.getByText('Dialog').click();
    await picture('dialog');
  }
  await page.close();
}
await browser.close();
await vite.close();
