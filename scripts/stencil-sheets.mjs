// node scripts/stencil-sheets.mjs FOLDER [STENCIL …]
// Draws every built-in stencil, or those named, as two sheets of its masters: FOLDER/STENCIL.png as they are dropped, and
// FOLDER/STENCIL-used.png with a word in every shape and a connector at every point.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...named] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });

await withLooks(async open => {
  const page = await open('stencils.html', { viewport: { width: 1344, height: 800 } });
  const stencils = named.length ? named : await page.evaluate(() => globalThis.stencilIds());
  for (const id of stencils) {
    for (const used of [false, true]) {
      await page.evaluate(([stencil, used]) => globalThis.showStencil(stencil, used), [id, used]);
      const sheet = page.locator('svg').first();
      await sheet.screenshot({ path: join(folder, `${id}${used ? '-used' : ''}.png`) });
    }
  }
  console.log(`${2 * stencils.length} sheets drawn.`);
});
