/*
 * Checks the decisions behind the setup with plain values for versions, systems, environments and
 * package lists, so that nothing is installed or started.
 */
import { expect, test } from 'vitest';
import { browserPlaces } from './browsers.mjs';
import { nodeProblem } from './node-version.mjs';
import { hasAll } from './setup.mjs';

test('only a Node that can run all tools will do', () => {
  const versions = '18.20.8 20.18.3 20.19.0 21.7.3 22.11.0 22.12.0 23.0.0 24.1.0'.split(' ');
  expect(versions.filter(version => !nodeProblem(version))).toEqual(['20.19.0', '22.12.0', '23.0.0', '24.1.0']);
});

test.each([
  ['linux', { PATH: '/usr/bin:/snap/bin' }, ['/usr/bin/chromium', '/snap/bin/chromium', '/usr/bin/google-chrome']],
  [
    'darwin',
    { HOME: '/Users/anna' },
    [
      '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
      '/Users/anna/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
    ],
  ],
  [
    'win32',
    { PATH: 'D:\\Tools;C:\\Windows', PROGRAMFILES: 'C:\\Program Files' },
    ['D:\\Tools\\chrome.exe', 'C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe'],
  ],
])('browsers are looked for where %s has them', (system, env, places) => {
  expect(browserPlaces(system, env)).toEqual(expect.arrayContaining(places));
});

test('packages are installed when one is missing or of another version, whatever the dates of files say', () => {
  const locked = { '': { version: '1.0.0' }, a: { version: '1.2.0' }, b: { version: '3.0.0', optional: true } };
  // The missing `b` is optional, `more` isn't locked and so isn't looked at, and the entry with
  // the empty path is skipped.
  expect(hasAll(locked, { a: { version: '1.2.0' }, more: { version: '1.0.0' } })).toBe(true);
  expect(hasAll(locked, { a: { version: '1.1.0' } })).toBe(false);
  // An optional package may be missing, but one that is there must have the locked version.
  expect(hasAll(locked, { a: { version: '1.2.0' }, b: { version: '2.0.0' } })).toBe(false);
  expect(hasAll(locked, {})).toBe(false);
});
