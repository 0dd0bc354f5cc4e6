// node scripts/stencil-sheets.mjs FOLDER [STENCIL …]
// Draws every built-in stencil, or those named, as a sheet of its masters: FOLDER/STENCIL.png.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...named] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });

await withLooks(async open => {
  const page = await open('stencils.html', { viewport: { width: 1344, height: 800 } });
  const stencils = named.length ? named : await page.evaluate(() => globalThis.stencilIds());
  for (const id of stencils) {
    await page.evaluate(stencil => globalThis.showStencil(stencil), id);
    const sheet = page.locator('svg').first();
    await sheet.screenshot({ path: join(folder, `${id}.png`) });
  }
  console.log(`${stencils.length} sheets drawn.`);
});
