// Which keys two commands ask for: the second would never hear them.
import { readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { sources } from './floors.mjs';
import { ROOT } from './setup.mjs';

const KEY = String.raw`((?:Ctrl\+|Alt\+|Shift\+)+[^'\s]+|F\d+)`;
/** def('copy', { … keys: 'Ctrl+C' …, a row of a table such as ['bold', 'Bold', 'Ctrl+B'], and 'Ctrl+B': 'bold'. */
const ASKED = [
  new RegExp(String.raw`\bdef\('(?<id>[\w.]+)', \{(?:(?!\bdef\()[^])*?\bkeys: '${KEY}'`, 'g'),
  new RegExp(String.raw`^ *\['(?<id>\w+)', .*'${KEY}'`, 'gm'),
  new RegExp(String.raw`^ *'?${KEY}'?: '(?<id>[#\w.]+)'`, 'gm'),
];

const SHIFTED = { '>': '.', '<': ',' };
/** Commands of one name mean the same: "tool.crop" and "crop", "#save" and "save". */
const nameOf = id => id.replace(/^.*[.#]/, '').toLowerCase();

/** Every key that is asked for twice, as {file, message}. */
export function keyClashes() {
  const owners = new Map();
  const clashes = [];
  for (const path of sources(join(ROOT, 'src', 'app'))) {
    if (/\.test\.tsx?$|[\\/]dialogs[\\/]about[\\/]/.test(path)) continue;
    const text = readFileSync(path, 'utf8');
    const file = relative(ROOT, path).replaceAll('\\', '/');
    for (const match of ASKED.flatMap(pattern => [...text.matchAll(pattern)])) {
      const { id } = match.groups;
      const key = match.slice(1).find(part => part !== id);
      const plain = key.replace(/[<>]$/, sign => SHIFTED[sign]);
      const owner = owners.get(plain);
      if (!owner) owners.set(plain, { id, file });
      else if (nameOf(owner.id) !== nameOf(id)) {
        clashes.push({ file, message: `${key} is asked for by ${id}, and by ${owner.id} in ${owner.file}` });
      }
    }
  }
  return clashes;
}
