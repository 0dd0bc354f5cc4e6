/*
 * Checks how the browser's preference file is created and edited, on real files in a temporary
 * folder. In each test the first call writes the file from nothing; then the test puts contents of
 * its own there and compares what later calls leave of them.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { disarmMenu, setPreferences } from './preferences.ts';

test('windows that were enlarged start at their normal size, and all else stays as it was', () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-preferences-'));
  const path = join(folder, 'Default', 'Preferences');
  const read = () => JSON.parse(readFileSync(path, 'utf8'));
  setPreferences(folder);
  const first = read();
  expect(first.translate).toEqual({ enabled: false });
  const partition = { per_host_zoom_levels: { x: { 'orvandel.localhost': { zoom_level: 0.5 } } }, other: 1 };
  writeFileSync(path, JSON.stringify({ ...first, partition }));
  setPreferences(folder);
  // `partition` itself stays, with what lay beside the zoom levels.
  expect(read()).toEqual({ ...first, partition: { other: 1 } });
  rmSync(folder, { recursive: true });
});

test("the browser's own menu can neither take the program away nor print its window, and all else stays", () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-preferences-'));
  const path = join(folder, 'Default', 'Preferences');
  const read = () => JSON.parse(readFileSync(path, 'utf8'));
  const page = 'http://orvandel.localhost/install.html';
  disarmMenu(folder, page, 'linux');
  expect(read().translate).toEqual({ enabled: false });
  // This also drops the `printing` that the first call wrote. The win32 call only adds values, so
  // it would leave an old one in place.
  writeFileSync(path, JSON.stringify({ profile: { name: 'x', web_app: { other: 1 } } }));
  disarmMenu(folder, page, 'win32');
  // Windows prints by the browser's own dialog.
  expect(read().printing).toBeUndefined();
  disarmMenu(folder, page, 'linux');
  const { profile, printing } = read();
  expect(printing).toEqual({ enabled: false });
  // Objects are merged level by level, so `install` lands beside `other`. `toMatchObject` passes
  // over the further fields of the entry.
  expect(profile).toMatchObject({ name: 'x', web_app: { other: 1, install: { forcelist: [{ url: page }] } } });
  rmSync(folder, { recursive: true });
});
