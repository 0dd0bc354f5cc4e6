// What every command needs first: the locked packages and a browser. Runs before anything is installed,
// so it uses Node's built-ins alone.
import './node-version.mjs';
import { spawnSync } from 'node:child_process';
import { existsSync, lstatSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { browserPlaces, isProgram } from './browsers.mjs';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** Where the built program is or will be. */
export const buildFolder = () => process.env.ORVANDEL_BUILD || join(ROOT, 'dist');

/** Runs a program with its output on this terminal; ends this process when it fails. */
export function run(program, args, options = {}) {
  const result = spawnSync(program, args, { cwd: ROOT, stdio: 'inherit', ...options });
  if (result.error) fail(`${program} could not be started: ${result.error.message}`);
  if (result.status !== 0) process.exit(result.status ?? 1);
}

const PACKAGES = { biome: '@biomejs/biome', tsc: 'typescript' };

/**
 * The arguments with which Node runs a tool out of node_modules. What stands in its .bin folder is for a shell on
 * Windows, which takes blanks and other signs for its own.
 */
export function toolArgs(name, args) {
  const folder = join(ROOT, 'node_modules', PACKAGES[name] ?? name);
  const { bin } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  return [join(folder, typeof bin === 'string' ? bin : bin[name]), ...args];
}

/** Runs a tool out of node_modules to its end. */
export const tool = (name, args) => run(process.execPath, toolArgs(name, args));

export function fail(message) {
  console.error(message);
  process.exit(1);
}

/** Whether a list of installed packages has all that is locked. Optional ones may be for other systems. */
export const hasAll = (locked, installed) =>
  Object.entries(locked).every(([path, { version, optional }]) => {
    const there = installed[path];
    return path === '' || (there ? there.version === version : optional === true);
  });

/** Installs the locked packages when some are missing or of another version. */
export function ensurePackages() {
  const folder = join(ROOT, 'node_modules');
  const listed = path => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {});
  if (hasAll(listed(join(ROOT, 'package-lock.json')), listed(join(folder, '.package-lock.json')))) return;
  // An installation empties the folder, and somebody else's must stay as it is.
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) {
    fail('node_modules is a link to a folder that lacks packages. Install them there, or remove the link.');
  }
  console.log('Installing packages …');
  // On Windows npm is a script for a shell.
  run('npm ci --no-fund --no-audit', [], { shell: true });
}

/** The path of an installed browser that the editor can run in, or undefined. */
export function findBrowser() {
  const wanted = process.env.ORVANDEL_BROWSER;
  if (wanted) return isProgram(wanted) ? wanted : fail(`ORVANDEL_BROWSER names no program: ${wanted}`);
  return browserPlaces(process.platform, process.env).find(isProgram);
}

const isDebianRoot = () => existsSync('/etc/debian_version') && process.getuid?.() === 0;

/** Finds a browser and sets ORVANDEL_BROWSER to it; on Debian as root it installs one first where none is found. */
export function ensureBrowser() {
  let browser = findBrowser();
  if (!browser && isDebianRoot()) {
    console.log('Installing chromium …');
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    run('apt-get', ['update', '-qq'], { env });
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], {
      env,
      stdio: ['ignore', 'ignore', 'inherit'],
    });
    browser = findBrowser();
  }
  if (!browser) fail('Orvandel needs Chromium, Chrome or Edge: install one, or name it in ORVANDEL_BROWSER.');
  process.env.ORVANDEL_BROWSER = browser;
  return browser;
}
