// npm run bench [-- NAME …]: runs the scripts of bench/, one after the other, and prints what they measured.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBrowser, ensurePackages, ROOT, run } from './setup.mjs';

ensurePackages();
ensureBrowser();
const { ensureBuild } = await import('./build.mjs');
ensureBuild();
const wanted = process.argv.slice(2);
for (const file of readdirSync(join(ROOT, 'bench')).filter(name => name.endsWith('.bench.mjs'))) {
  if (wanted.length && !wanted.some(name => file.startsWith(name))) continue;
  console.log(`\n${file.replace('.bench.mjs', '')}`);
  run(process.execPath, [join(ROOT, 'bench', file)]);
}
