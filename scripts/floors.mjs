// Who may import whom: a folder of src/app imports only itself and folders that stand earlier in this list, and no files
// import each other.
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative, resolve } from 'node:path';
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

/** The order inside of floors with many rooms. Files beside the rooms may import and be imported everywhere. */
const ROOMS = {
  core: [
    'types',
    'geometry',
    'text',
    'theme',
    'formula',
    'registries',
    'presets',
    'catalogue',
    'model',
    'style',
    'records',
    'process',
    'connectors',
    'pages',
    'layout',
    'cells',
    'masters',
    'recalc',
    'store',
    'view',
  ],
  canvas: ['gesture', 'boolean', 'text', 'clipboard', 'snap', 'tools', 'view', 'overlay', 'points', 'ink', 'menus'],
};

const IMPORT =
  /(?:^|\n)\s*(?:import|export)\s(?:[^'"`;]*?\sfrom\s)?\s*['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/g;

/** All TypeScript files below a folder. */
export function sources(folder) {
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
  const [floor, room] = relative(app, file).replaceAll('\\', '/').split('/');
  const [toFloor, toRoom] = to.split('/');
  if (floor !== toFloor) return wrongWay(FLOORS, floor, toFloor, target);
  const isTest = /\.test\.tsx?$|\/testing\//.test(file.replaceAll('\\', '/'));
  return isTest ? undefined : wrongWay(ROOMS[floor] ?? [], room, toRoom, target);
}

function wrongWay(order, from, to, target) {
  const at = order.indexOf(from);
  return at >= 0 && order.indexOf(to) > at ? `${from} may not import ${to} (${target})` : undefined;
}

/** The files that a file imports, types included. */
function imported(file, text) {
  const named = [...text.matchAll(IMPORT)].map(match => match[1] ?? match[2]);
  return named.filter(target => target.startsWith('.')).map(target => resolve(dirname(file), target));
}

/** Types that name each other: a drawing holds masters, and a master shapes of drawings. */
const isOfTypes = file => /[\\/]core[\\/]types[\\/]/.test(file);

/** Files that import each other in a ring, so that none can be read by itself: the import that closes it, once for each. */
function rings(texts) {
  const found = [];
  const done = new Set();
  const path = [];
  const visit = file => {
    path.push(file);
    for (const next of imported(file, texts.get(file))) {
      if (path.includes(next)) found.push(path.slice(path.indexOf(next)));
      else if (texts.has(next) && !done.has(next)) visit(next);
    }
    done.add(path.pop());
  };
  for (const file of texts.keys()) if (!done.has(file)) visit(file);
  return found.filter(ring => !ring.every(isOfTypes));
}

/** Every import that points the wrong way or closes a ring, as {file, message}. */
export function floorErrors() {
  const inProject = file => relative(ROOT, file).replaceAll('\\', '/');
  const texts = new Map(sources(join(ROOT, 'src', 'app')).map(file => [file, readFileSync(file, 'utf8')]));
  const wrong = [...texts].flatMap(([file, text]) =>
    [...text.matchAll(IMPORT)].flatMap(match => {
      const message = wrongImport(file, match[1] ?? match[2], match[0]);
      return message ? [{ file: inProject(file), message }] : [];
    }),
  );
  const closing = rings(texts).map(ring => {
    const names = [...ring, ring[0]].map(file => basename(file)).join(' > ');
    return { file: inProject(ring.at(-1)), message: `files import each other in a ring (${names})` };
  });
  return [...wrong, ...closing];
}
