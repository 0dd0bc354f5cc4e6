// What the check looks at: types, order of folders, keys, written forms, format and lint.
import { spawn } from 'node:child_process';
import { existsSync, realpathSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { floorErrors } from './floors.mjs';
import { keyClashes } from './key-clashes.mjs';
import { ROOT, toolArgs } from './setup.mjs';
import { formErrors } from './written-forms.mjs';

function output(name, args) {
  return new Promise(done => {
    const child = spawn(process.execPath, toolArgs(name, args), { cwd: ROOT, windowsHide: true });
    let text = '';
    child.stdout.on('data', part => (text += part));
    child.stderr.on('data', part => (text += part));
    child.on('error', error => done({ text: `${name} could not be started: ${error.message}`, ok: false }));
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
  const typeErrors = types.text.split(/\r?\n/).filter(line => {
    if (/^\s/.test(line)) return shown;
    shown = line !== '' && (inFolders(line.split('(')[0]) || !/^[\w./-]+\(/.test(line));
    return shown;
  });
  // It has ended without a look at the types.
  if (!types.ok && !/\berror TS\d/.test(types.text)) typeErrors.push('The types could not be checked.');
  const others = [...floorErrors(), ...keyClashes(), ...formErrors()].filter(error => inFolders(error.file));
  for (const line of typeErrors) console.log(line);
  for (const { file, message } of others) console.log(`${file}: ${message}`);
  if (!lint.ok) console.log(lint.text);
  return typeErrors.length === 0 && others.length === 0 && lint.ok;
}

/** Folders and files as the user names them, relative to the root of the project; none when that is one of them. */
export function namedPaths(words) {
  const paths = words.map(word => {
    const path = resolve(word);
    return relative(ROOT, existsSync(path) ? realpathSync(path) : path).replaceAll('\\', '/');
  });
  return paths.includes('') ? [] : paths;
}

/** Whether the project has something of this name to check. */
export const isInProject = path => !path.startsWith('..') && existsSync(join(ROOT, path));
