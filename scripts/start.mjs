// npm start: sets up what is missing and opens the editor. Further words are files to open.
import { spawn } from 'node:child_process';
import { join, resolve } from 'node:path';
import { buildFolder, ensureBrowser, ensurePackages, fail } from './setup.mjs';

if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY && !process.env.ORVANDEL_TEST)
  fail('Orvandel opens a window, and this terminal has no display: start it from a desktop.');
ensurePackages();
ensureBrowser();
const { ensureBuild } = await import('./build.mjs');
ensureBuild();

const files = process.argv.slice(2).map(word => (word.startsWith('-') ? word : resolve(word)));
const host = spawn(process.execPath, [join(buildFolder(), 'host.mjs'), ...files], { stdio: 'inherit' });
// Ctrl+C reaches the editor by itself, which then keeps what is unsaved. Sent from here it would end at once on Windows.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => host.kill('SIGTERM'));
host.on('exit', code => process.exit(code ?? 1));
