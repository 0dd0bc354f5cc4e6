import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { allWritten, writeWhole } from './whole-file.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvandel-disk-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('a file appears whole in a new folder, with nothing beside it', async () => {
  const path = join(folder, 'a', 'b', 'plan.orvandel');
  await writeWhole(path, 'Grüße');
  expect(readFileSync(path, 'utf8')).toBe('Grüße');
  expect(readdirSync(join(folder, 'a', 'b'))).toEqual(['plan.orvandel']);
});

test('writes to one path end in their order', async () => {
  const path = join(folder, 'one');
  for (let i = 0; i < 20; i++) writeWhole(path, String(i).repeat(i % 2 ? 1 : 500_000));
  await allWritten();
  expect(readFileSync(path, 'utf8')).toBe('19');
  expect(readdirSync(folder)).toEqual(['one']);
});

test.skipIf(process.platform === 'win32')('a link stays a link, and rights stay as they were', async () => {
  const [real, link] = [join(folder, 'real'), join(folder, 'link')];
  writeFileSync(real, 'old');
  chmodSync(real, 0o640);
  symlinkSync(real, link);
  await writeWhole(link, 'new');
  expect(readFileSync(real, 'utf8')).toBe('new');
  expect(statSync(real).mode & 0o777).toBe(0o640);
});

/** A disk of its own, where this machine lets us have one. */
function mount(options: string): string | undefined {
  const disk = join(folder, 'disk');
  mkdirSync(disk);
  return spawnSync('mount', ['-t', 'tmpfs', '-o', options, 'tmpfs', disk]).status === 0 ? disk : undefined;
}

describe('a disk that takes no more', () => {
  afterEach(() => {
    spawnSync('umount', [join(folder, 'disk')]);
  });

  test('keeps the old file, and no part of the new one', async ({ skip }) => {
    const disk = mount('size=64k');
    if (!disk) return skip('no right to mount a disk');
    const path = join(disk, 'plan');
    await writeWhole(path, 'old');
    await expect(writeWhole(path, 'x'.repeat(200_000))).rejects.toThrow('ENOSPC');
    expect(readdirSync(disk)).toEqual(['plan']);
    expect(readFileSync(path, 'utf8')).toBe('old');
    await writeWhole(path, 'small');
    expect(readFileSync(path, 'utf8')).toBe('small');
  });

  test('which cannot be written says so', async ({ skip }) => {
    const disk = mount('size=64k');
    if (!disk) return skip('no right to mount a disk');
    writeFileSync(join(disk, 'plan'), 'old');
    spawnSync('mount', ['-o', 'remount,ro', disk]);
    await expect(writeWhole(join(disk, 'plan'), 'new')).rejects.toThrow('EROFS');
    expect(readFileSync(join(disk, 'plan'), 'utf8')).toBe('old');
  });
});
