// node scripts/template-sheets.mjs FOLDER [TEMPLATE …]
// Takes a picture of every template, or of those named: FOLDER/TEMPLATE.png has its starter drawings, each on Letter
// and on A4 paper.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...named] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });

await withLooks(
  async open => {
    const page = await open('templates.html');
    const templates = named.length ? named : await page.evaluate(() => globalThis.templateIds());
    for (const id of templates) {
      await page.evaluate(template => globalThis.showTemplate(template), id);
      await page.locator('.sheet').screenshot({ path: join(folder, `${id}.png`) });
    }
  },
  { viewport: { width: 2400, height: 1000 }, deviceScaleFactor: 0.8 },
);
