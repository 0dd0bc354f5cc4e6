import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { setPreferences } from './preferences.ts';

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
  expect(read()).toEqual({ ...first, partition: { other: 1 } });
  rmSync(folder, { recursive: true });
});
