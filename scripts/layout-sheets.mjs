// node scripts/layout-sheets.mjs FOLDER [DIAGRAM:STYLE …]
// Takes pictures of diagrams as the automatic layouts arrange them.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { withLooks } from './looks.mjs';

const [folder, ...wanted] = process.argv.slice(2);
const USUAL = [
  'tree:tree-tb',
  'tree:flow-tb',
  'tree:compact',
  'process:flow-tb',
  'process:flow-lr',
  'organization:tree-tb',
  'organization:tree-lr',
  'organization:flow-tb',
  'map:radial',
  'map:circular',
  'loose:grid',
];
mkdirSync(folder, { recursive: true });
// The one viewport given at the end serves all sheets: open gets no options below, so it loads
// each address in the same tab.
await withLooks(
  async open => {
    for (const sheet of wanted.length ? wanted : USUAL) {
      // "tree:flow-tb" becomes the diagram "tree" and the style "flow-tb", and its picture is
      // tree-flow-tb.png. Names from the command line replace the usual list rather than add to
      // it.
      const [diagram, style] = sheet.split(':');
      const page = await open(`layouts.html?diagram=${diagram}&style=${style}`);
      await page.screenshot({ path: join(folder, `${diagram}-${style}.png`) });
    }
  },
  { viewport: { width: 1800, height: 1400 } },
);
