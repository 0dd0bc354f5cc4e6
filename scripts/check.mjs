// npm run check [-- FOLDER …]: types, order of folders, keys, format and lint.
import { ensurePackages, fail } from './setup.mjs';

ensurePackages();
const { check, isInProject, namedPaths } = await import('./code-checks.mjs');

const paths = namedPaths(process.argv.slice(2));
const strange = paths.find(path => !isInProject(path));
if (strange !== undefined) fail(`This project has no "${strange}" to check.`);
const started = performance.now();
const ok = await check(paths);
console.log(`${ok ? 'All well' : 'Not well'} after ${((performance.now() - started) / 1000).toFixed(1)} s.`);
process.exit(ok ? 0 : 1);
