/*
 * Browser tests for the notices text, the release list and the shortcut search, run against the
 * real package.json and the shared command registry.
 */
import { expect, test } from 'vitest';
import { dependencies, version } from '../../../../package.json';
import { def } from '../../ui/commands.ts';
import { COMPONENTS, thirdPartyNotices } from './notices.ts';
import { RELEASES } from './releases.ts';
import { commandRows } from './shortcuts.tsx';

test('the notices name every package that is shipped, with its license', async () => {
  const notices = await thirdPartyNotices();
  const folders = COMPONENTS.map(([, folder]) => folder);
  // A package listed in COMPONENTS goes by its display title, so it is left out here. The others
  // must stand in the notices under their npm name, alone on a line, as the FURTHER entries do.
  const others = Object.keys(dependencies).filter(name => !folders.includes(name));
  expect(others.filter(name => !notices.includes(`\n${name}\n`))).toEqual([]);
  expect(notices).toMatch(/Preact \d+\.\d+\.\d+\n-{80}\n\n.*MIT/s);
});

test('the newest release is this version', () => {
  expect(RELEASES[0].version).toBe(version);
});

test('shortcuts are found by label, keys and id', () => {
  def('zz.one', { label: 'Second', keys: 'Ctrl+9', run: () => undefined });
  def('zz.two', { label: 'First', keys: 'Alt+9', run: () => undefined });
  def('zz.three', { label: 'Third', run: () => undefined });
  // The third command has no keys, so it gets no row.
  expect(commandRows('ZZ.').map(([, label]) => label)).toEqual(['First', 'Second']);
  for (const search of ['ctrl+9', ' Ctrl + 9']) expect(commandRows(search)).toEqual([['Ctrl+9', 'Second']]);
});
