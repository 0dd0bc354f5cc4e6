// Who may import whom: a folder of src/app imports only itself and folders that stand earlier in this list.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { ROOT } from './setup.mjs';

const FLOORS = [
  'lib',
  'core',
  'generators',
  'library',
  'render',
  'ui',
  'canvas',
  'files',
  'exchange',
  'speller',
  'shell',
  'panes',
  'dialogs',
  'data',
  'solutions',
  'schedule',
  'window',
];

const IMPORT =
  /(?:^|\n)\s*(?:import|export)\s(?:[^'"`;]*?\sfrom\s)?\s*['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/g;

function sources(folder) {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return sources(path);
    return /\.tsx?$/.test(entry.name) ? [path] : [];
  });
}

function wrongImport(file, target, statement) {
  if (!target.startsWith('.')) {
    return target.startsWith('node:') && !/\.test\.tsx?$/.test(file) ? `the editor page has no ${target}` : undefined;
  }
  const app = join(ROOT, 'src', 'app');
  const to = relative(app, resolve(dirname(file), target)).replaceAll('\\', '/');
  if (to.startsWith('..')) {
    if (/host\/bridge(\.ts)?$/.test(to) && /(import|export)\s+type\s/.test(statement)) return undefined;
    return /\.test\.tsx?$/.test(file)
      ? undefined
      : `${target} is outside src/app; only types of host/bridge.ts may come in`;
  }
  const from = FLOORS.indexOf(relative(app, file).replaceAll('\\', '/').split('/')[0]);
  const floor = FLOORS.indexOf(to.split('/')[0]);
  if (from < 0 || floor <= from) return undefined;
  return `${FLOORS[from]} may not import ${FLOORS[floor]} (${target})`;
}

/** Every import that points the wrong way, as {file, message}. */
export function floorErrors() {
  return sources(join(ROOT, 'src', 'app')).flatMap(file => {
    const text = readFileSync(file, 'utf8');
    return [...text.matchAll(IMPORT)].flatMap(match => {
      const message = wrongImport(file, match[1] ?? match[2], match[0]);
      return message ? [{ file: relative(ROOT, file).replaceAll('\\', '/'), message }] : [];
    });
  });
}
