// node scripts/control-sheets.mjs FOLDER [THEME …]
// Takes pictures of the form controls, menus, pickers and icons in every window theme, at 100, 125 and 200 percent.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...named] = process.argv.slice(2);
const themes = named.length ? named : ['colorful', 'white', 'dark', 'black', 'contrast'];
mkdirSync(folder, { recursive: true });

await withLooks(async open => {
  for (const scale of [1, 1.25, 2]) {
    // The viewport is in CSS pixels and shrinks as the scale grows, so that every picture has 1280
    // by 800 real pixels: 1024 by 640 at 1.25, and 640 by 400 at 2.
    const viewport = { width: Math.round(1280 / scale), height: Math.round(800 / scale) };
    for (const theme of themes) {
      // Passing options makes open close the former tab and start a new one, so the dialog left
      // open at the end of a round doesn't reach the next.
      const page = await open(`controls.html?theme=${theme}`, { viewport, deviceScaleFactor: scale });
      const picture = name => page.screenshot({ path: join(folder, `${theme}-${scale * 100}-${name}.png`) });
      await picture('icons');
      // Without exact, the text would match any part of a longer one in either case, and
      // Playwright refuses to click when several elements match.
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
  }
});
