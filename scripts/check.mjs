// npm run check [-- FOLDER …]: types, order of folders, keys, format and lint.
import { spawn } from 'node:child_process';
import { join, relative, resolve } from 'node:path';
import { floorErrors } from './floors.mjs';
import { keyClashes } from './key-clashes.mjs';
import { ensurePackages, ROOT } from './setup.mjs';

ensurePackages();

function output(name, args) {
  return new Promise(done => {
    const child = spawn(join(ROOT, 'node_modules', '.bin', name), args, {
      cwd: ROOT,
      shell: process.platform === 'win32',
    });
    let text = '';
    child.stdout.on('data', part => (text += part));
    child.stderr.on('data', part => (text += part));
    child.on('close', code => done({ text, ok: code === 0 }));
  });
}

/** Checks the whole tree, or names only what is wrong below the given folders. Gives whether all is well. */
export async function check(folders) {
  const inFolders = path =>
    folders.length === 0 || folders.some(folder => path === folder || path.startsWith(`${folder}/`));
  const [types, lint] = await Promise.all([
    output('tsc', ['--pretty', 'false']),
    output('biome', [
      'check',
      '--max-diagnostics=50',
      '--no-errors-on-unmatched',
      ...(folders.length ? folders : ['.']),
    ]),
  ]);

  let shown = false;
  const typeErrors = types.text.split('\n').filter(line => {
    if (/^\s/.test(line)) return shown;
    shown = line !== '' && (inFolders(line.split('(')[0]) || !/^[\w./-]+\(/.test(line));
    return shown;
  });
  const others = [...floorErrors(), ...keyClashes()].filter(error => inFolders(error.file));
  for (const line of typeErrors) console.log(line);
  for (const { file, message } of others) console.log(`${file}: ${message}`);
  if (!lint.ok) console.log(lint.text);
  return typeErrors.length === 0 && others.length === 0 && lint.ok;
}

/** Folders and files as the user names them, relative to the root of the project. */
export const namedPaths = words => words.map(word => relative(ROOT, resolve(word)).replaceAll('\\', '/'));

if (process.argv[1] === import.meta.filename) {
  const started = performance.now();
  const ok = await check(namedPaths(process.argv.slice(2)));
  console.log(`${ok ? 'All well' : 'Not well'} after ${((performance.now() - started) / 1000).toFixed(1)} s.`);
  process.exit(ok ? 0 : 1);
}
