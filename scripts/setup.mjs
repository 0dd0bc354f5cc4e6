// What every command needs first: the locked packages and a browser. Runs before anything is installed,
// so it uses Node's built-ins alone.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** Where the built program is or will be. */
export const buildFolder = () => process.env.ORVANDEL_BUILD || join(ROOT, 'dist');

/** Runs a program with its output on this terminal; ends this process when it fails. */
export function run(program, args, options = {}) {
  const result = spawnSync(program, args, { cwd: ROOT, stdio: 'inherit', ...options });
  if (result.error) fail(`${program} could not be started: ${result.error.message}`);
  if (result.status !== 0) process.exit(result.status ?? 1);
}

/** A tool out of node_modules, run with this Node. */
export function tool(name, args, options) {
  run(join(ROOT, 'node_modules', '.bin', process.platform === 'win32' ? `${name}.cmd` : name), args, options);
}

export function fail(message) {
  console.error(message);
  process.exit(1);
}

/** Installs the locked packages when they are missing or older than the lock file. */
export function ensurePackages() {
  const installed = join(ROOT, 'node_modules', '.package-lock.json');
  const locked = join(ROOT, 'package-lock.json');
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(locked).mtimeMs) return;
  console.log('Installing packages …');
  run(process.platform === 'win32' ? 'npm.cmd' : 'npm', ['ci', '--no-fund', '--no-audit'], {
    shell: process.platform === 'win32',
  });
}

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'msedge',
];

const USUAL_PLACES = {
  darwin: [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
    .filter(Boolean)
    .flatMap(folder => [
      join(folder, 'Chromium', 'Application', 'chrome.exe'),
      join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
      join(folder, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
    ]),
  linux: ['/usr/bin/chromium', '/snap/bin/chromium', '/opt/google/chrome/chrome', '/opt/microsoft/msedge/msedge'],
};

function runnable(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The path of an installed browser that the editor can run in, or undefined. */
export function findBrowser() {
  const wanted = process.env.ORVANDEL_BROWSER;
  if (wanted) return runnable(wanted) ? wanted : fail(`ORVANDEL_BROWSER names no program: ${wanted}`);
  const ending = process.platform === 'win32' ? '.exe' : '';
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .flatMap(folder => NAMES.map(name => join(folder, name + ending)));
  const byName = NAMES.flatMap(name => onPath.filter(path => path.endsWith(`${name}${ending}`)));
  return [...byName, ...(USUAL_PLACES[process.platform] ?? [])].find(runnable);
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
