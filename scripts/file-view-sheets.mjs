// node scripts/file-view-sheets.mjs FOLDER [PAGE …]
// Takes pictures of the File view's pages, of a template in large and of the About dialogs: at several widths, and in
// every window theme.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...named] = process.argv.slice(2);
const pages = named.length ? named : 'home new open info saveas print share export account'.split(' ');
mkdirSync(folder, { recursive: true });

const VIEWS = [
  ['colorful', 1920, 1080],
  ['colorful', 1280, 800],
  ['colorful', 800, 600],
  ['white', 1280, 800],
  ['dark', 1280, 800],
  ['black', 1280, 800],
  ['contrast', 1280, 800],
];
await withLooks(async open => {
  for (const [theme, width, height] of VIEWS) {
    for (const name of pages) {
      const page = await open(`file-view.html?theme=${theme}&page=${name}`, { viewport: { width, height } });
      const picture = name => page.screenshot({ path: join(folder, `${name}-${theme}-${width}.png`) });
      await page.waitForTimeout(900);
      await picture(name);
      if (name !== 'home') continue;
      await page.locator('.template-tile').nth(2).click();
      await page.waitForTimeout(500);
      await picture('template');
    }
  }
});
