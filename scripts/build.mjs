// Builds the editor page and the host process into one folder, which is moved into place when it is whole.
import { existsSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { buildFolder, ROOT, tool } from './setup.mjs';

const SOURCES = ['src', 'host', 'package.json', 'package-lock.json', 'vite.config.ts'];

function newest(path) {
  const about = statSync(path);
  if (!about.isDirectory()) return /\.test\.|\.md$/.test(path) ? 0 : about.mtimeMs;
  return readdirSync(path).reduce((latest, name) => Math.max(latest, newest(join(path, name))), about.mtimeMs);
}

/** Builds when a source is newer than the last build. */
export function ensureBuild() {
  const made = join(buildFolder(), 'host.mjs');
  if (existsSync(made) && statSync(made).mtimeMs >= Math.max(...SOURCES.map(name => newest(join(ROOT, name))))) return;
  build();
}

export function build() {
  console.log('Building …');
  const folder = buildFolder();
  const fresh = join(dirname(folder), `.build-${basename(folder)}-${process.pid}`);
  process.once('exit', () => rmSync(fresh, { recursive: true, force: true }));
  // Each build has a folder of its own, so several may run at once.
  const quiet = ['--bypass-lock', '--logLevel', 'warn', '--outDir'];
  tool('vite', ['build', ...quiet, join(fresh, 'page')]);
  tool('vite', ['build', '--mode', 'host', ...quiet, fresh]);
  rmSync(folder, { recursive: true, force: true });
  renameSync(fresh, folder);
}
