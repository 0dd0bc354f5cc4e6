// Where an installed browser is found that the editor can run in.
import { accessSync, constants, statSync } from 'node:fs';
import { posix, win32 } from 'node:path';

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

const WINDOWS_PLACES = [
  'Chromium\\Application\\chrome.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/**
 * With HOME set to /Users/me, Chromium is looked for in /Applications and then in
 * /Users/me/Applications. Without HOME the same three paths simply come twice.
 */
const usualPlaces = {
  darwin: ({ HOME }) =>
    ['', HOME ?? ''].flatMap(folder =>
      ['Chromium', 'Google Chrome', 'Microsoft Edge'].map(
        name => `${folder}/Applications/${name}.app/Contents/MacOS/${name}`,
      ),
    ),
  // Variables that are unset or empty are dropped first, since win32.join throws on undefined.
  win32: env =>
    [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA]
      .filter(Boolean)
      .flatMap(folder => WINDOWS_PLACES.map(place => win32.join(folder, place))),
  linux: () => ['/usr/bin/chromium', '/snap/bin/chromium', '/opt/google/chrome/chrome', '/opt/microsoft/msedge/msedge'],
};

/** Every place where a system may have a browser, the best first. */
export function browserPlaces(system, env) {
  // The path rules follow the system asked about, not the one this runs on, so Windows places can
  // be worked out on Linux too.
  const { delimiter, join } = system === 'win32' ? win32 : posix;
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean);
  const ending = system === 'win32' ? '.exe' : '';
  // The name counts for more than the folder: chromium in the last folder of PATH still comes
  // before google-chrome in the first.
  const onPath = NAMES.flatMap(name => folders.map(folder => join(folder, name + ending)));
  return [...onPath, ...(usualPlaces[system]?.(env) ?? [])];
}

export function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    // A folder can pass the test for execution as well, so only a regular file counts. A missing
    // path throws above and gives false.
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
