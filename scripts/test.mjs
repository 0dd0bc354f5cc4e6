// npm test [-- FOLDER …]: types, format and lint, then every test, or those below the folders.
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBrowser, ensurePackages, ROOT, tool } from './setup.mjs';

ensurePackages();
ensureBrowser();
const { check, namedPaths } = await import('./code-checks.mjs');
const { ensureBuild } = await import('./build.mjs');

const folders = namedPaths(process.argv.slice(2));
const well = await check(folders);
if (!well && folders.length === 0) process.exit(1);
if (folders.length === 0 || folders.some(folder => folder.startsWith('tests'))) ensureBuild();
if (folders.length === 0) process.env.ORVANDEL_TESTS = 'all';
// With its slash "host/" means the folder alone, and no file of that name elsewhere.
const isFolder = path => statSync(join(ROOT, path), { throwIfNoEntry: false })?.isDirectory();
tool('vitest', ['run', ...folders.map(path => (isFolder(path) ? `${path}/` : path))]);
process.exit(well ? 0 : 1);
