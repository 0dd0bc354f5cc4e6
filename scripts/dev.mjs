// npm run dev: opens the editor and builds again whenever a source changes; reopen the window to see the change.

import { spawn } from 'node:child_process';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { keyClashes } from './key-clashes.mjs';
import { ensureBrowser, ensurePackages, ROOT } from './setup.mjs';

ensurePackages();
ensureBrowser();
const { ensureBuild } = await import('./build.mjs');
ensureBuild();
for (const { file, message } of keyClashes()) console.warn(`${file}: ${message}`);
const editor = spawn(process.execPath, [join(ROOT, 'scripts', 'start.mjs'), ...process.argv.slice(2)], {
  stdio: 'inherit',
});
editor.on('exit', code => process.exit(code ?? 0));
// Ctrl+C reaches the editor by itself, and this ends with it.
process.on('SIGINT', () => {});

let waiting;
const rebuild = () => {
  clearTimeout(waiting);
  waiting = setTimeout(() => {
    spawn(process.execPath, ['-e', "import('./scripts/build.mjs').then(({ build }) => build())"], {
      cwd: ROOT,
      stdio: 'inherit',
    });
  }, 200);
};
for (const folder of ['src', 'host']) watch(join(ROOT, folder), { recursive: true }, rebuild);
