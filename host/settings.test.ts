/*
 * Runs the settings handlers against a real settings.json in a temporary folder, with an empty
 * object in place of a window. Every call of `start` loads the file anew, so a second one sees
 * what the first has put on the disk, as after a restart of the host.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { RecentEntry } from './bridge.ts';
import { requestTable } from './requests.ts';
import { handleSettings, loadSettings } from './settings.ts';
import type { ShellWindow } from './shell/window.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvandel-settings-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const file = () => join(folder, 'settings.json');
const onDisk = () => JSON.parse(readFileSync(file(), 'utf8'));

/** The host's settings as a window asks for them. */
function start(system?: NodeJS.Platform) {
  const { handle, answer } = requestTable();
  handleSettings(handle, loadSettings(folder), () => {}, system);
  return (channel: string, ...values: unknown[]) => answer({} as ShellWindow, channel, values);
}

test('settings are put over those stored before', async () => {
  const ask = start();
  expect(await ask('settings:get')).toEqual({});
  // The two calls overlap, and neither may lose the other's keys: each merges into the data in
  // memory before it waits for the write, so the theme stays and the later units win.
  await Promise.all([ask('settings:set', { theme: 'dark', units: 'us' }), ask('settings:set', { units: 'metric' })]);
  expect(onDisk()).toEqual({ app: { theme: 'dark', units: 'metric' } });
  expect(await start()('settings:get')).toEqual({ theme: 'dark', units: 'metric' });
});

test('an unreadable file is kept under another name', async () => {
  writeFileSync(file(), '{ "app": ');
  const ask = start();
  expect(await ask('settings:get')).toEqual({ setAside: `${file()}.unreadable` });
  await ask('settings:set', { theme: 'dark' });
  // The rename has freed the old name, so saving creates a new file and leaves the damaged one as
  // it was.
  expect(readdirSync(folder).sort()).toEqual(['settings.json', 'settings.json.unreadable']);
  expect(readFileSync(`${file()}.unreadable`, 'utf8')).toBe('{ "app": ');
});

test('values of a wrong kind count as missing', async () => {
  const entry = { path: '/a', name: 'a', time: 1 };
  // Only `x` goes from the window, because it is a string; `app` and `lastDir` go whole, and
  // `recent` keeps its one complete entry. The unknown key `later` passes through unchanged.
  const odd = { window: { x: '1', width: 800 }, app: [], recent: [null, entry, { path: 5 }], lastDir: {}, later: 1 };
  writeFileSync(file(), JSON.stringify(odd));
  expect(loadSettings(folder).data).toEqual({ window: { width: 800 }, recent: [entry], later: 1 });
  writeFileSync(file(), JSON.stringify({ recent: 'x', window: 5 }));
  expect(loadSettings(folder).data).toEqual({});
});

test('the 51st recent file pushes out the oldest that is not pinned', async () => {
  const ask = start();
  const add = (path: string) => ask('recent:add', { path, name: path }) as Promise<RecentEntry[]>;
  // One after the other, since each new entry goes to the front: "/49" ends up first and "/0"
  // last.
  for (let i = 0; i < 50; i++) await add(`/${i}`);
  const list = (await ask('recent:get')) as RecentEntry[];
  await ask(
    'recent:set',
    list.map(entry => (entry.path === '/0' ? { ...entry, pinned: true } : entry)),
  );
  // This makes 51 entries. The search for one to drop begins at the end, skips the pinned "/0" and
  // takes "/1".
  const next = await add('/new');
  expect(next).toHaveLength(50);
  expect([next[0]!.path, next.at(-1)?.path, next.some(({ path }) => path === '/1')]).toEqual(['/new', '/0', false]);
  expect((await add('/0'))[0]).toMatchObject({ path: '/0', pinned: true });
  // With all 50 pinned there is no unpinned entry to drop but the new one at index 0, which is
  // exempt. So the last in the list goes, pinned or not.
  await ask(
    'recent:set',
    next.map(entry => ({ ...entry, pinned: true })),
  );
  expect((await add('/last'))[0]!.path).toBe('/last');
});

// On Windows the second spelling replaces the first and is the one kept; elsewhere they are two
// files, the newest first.
test.each([
  ['win32', ['c:\\a']],
  ['linux', ['c:\\a', 'C:\\A']],
] as const)('one file is one recent file, on %s', async (system, paths) => {
  const ask = start(system);
  for (const path of ['C:\\A', 'c:\\a']) await ask('recent:add', { path, name: path });
  expect(((await ask('recent:get')) as RecentEntry[]).map(({ path }) => path)).toEqual(paths);
});
