// node scripts/drawing-sheet.mjs FOLDER
// Takes pictures of everything that the renderer can draw: page.png as a window shows it, file.png as pictures show it,
// masters.png the previews of all built-in masters.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });
const sheets = { page: 'drawing.html', file: 'drawing.html?picture', masters: 'masters.html' };
await withLooks(
  async open => {
    for (const [name, address] of Object.entries(sheets)) {
      await (await open(address)).screenshot({ path: join(folder, `${name}.png`), fullPage: true });
    }
  },
  { viewport: { width: 1520, height: 1000 }, deviceScaleFactor: 1.5 },
);
