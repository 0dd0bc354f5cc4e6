// npm test [-- FOLDER …]: types, format and lint, then every test, or those below the folders.
import { ensureBrowser, ensurePackages, tool } from './setup.mjs';

ensurePackages();
ensureBrowser();
const { check, namedPaths } = await import('./check.mjs');
const { ensureBuild } = await import('./build.mjs');

const folders = namedPaths(process.argv.slice(2));
const well = await check(folders);
if (!well && folders.length === 0) process.exit(1);
if (folders.length === 0 || folders.some(folder => folder.startsWith('tests'))) ensureBuild();
tool('vitest', ['run', ...folders]);
process.exit(well ? 0 : 1);
