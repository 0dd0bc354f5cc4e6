/*
 * Checks on a real file system that what is put at a path arrives complete or not at all. Each
 * test works in a fresh temporary folder, which is deleted after it. Writing goes by way of a
 * temporary file beside the target, so many tests also list the folder: nothing of that kind may
 * remain, whether the write succeeded or failed. Tests that need links or mounts are skipped where
 * the system has no such thing or does not permit it.
 */
import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { FileStat } from './bridge.ts';
import { write } from './disk.ts';
import { disk } from './testing-disk.ts';
import { allWritten, checkUntouched, writeWhole } from './whole-file.ts';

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

// Even numbers are repeated 500,000 times and odd ones written once, so a short write would
// overtake the long one before it if they did not wait for each other. Failures don't show in
// `allWritten`, which settles either way; the content has to prove that 19 came last.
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
  // Set separately because the umask may take rights away when a file is created. The replacement
  // is a new file and has these rights only because `replace` copies them.
  chmodSync(real, 0o640);
  symlinkSync(real, link);
  await writeWhole(link, 'new');
  // Had the link itself been replaced, the real file would still hold the old text.
  expect(readFileSync(real, 'utf8')).toBe('new');
  expect(statSync(real).mode & 0o777).toBe(0o640);
});

test('a protected file stays, and so does what is no file', async () => {
  const [file, other] = [join(folder, 'file'), join(folder, 'folder')];
  // 0o444 has no write bit, which is enough for a refusal even when the tests run as root, who
  // could write anyway.
  writeFileSync(file, 'old', { mode: 0o444 });
  mkdirSync(other);
  await expect(writeWhole(file, 'new')).rejects.toThrow('The file is read-only.');
  await expect(writeWhole(other, 'new')).rejects.toThrow('not a file');
  expect(readFileSync(file, 'utf8')).toBe('old');
  expect(readdirSync(folder).sort()).toEqual(['file', 'folder']);
});

// The first name takes 123 * 2 + 9 = 255 bytes, so nothing can be added to it. Its temporary file
// begins with a hash instead: 64 + 1 + 12 + 13 = 90 bytes.
test.each([
  ['of the greatest length', `${'ü'.repeat(123)}.orvandel`],
  ['with signs and blanks', ` 'b' $(c) %d;.orvandel`],
  // Windows has no such names.
  ...(process.platform === 'win32' ? [] : [['with quotes and a line end', `"a" \\ \n.orvandel`]]),
])('a name %s is as good as any', async (_what, name) => {
  for (const text of ['old', 'new']) await writeWhole(join(folder, name), text);
  expect(readdirSync(folder)).toEqual([name]);
  expect(readFileSync(join(folder, name), 'utf8')).toBe('new');
});

test.skipIf(process.platform === 'win32')('two paths to one file, and a link to none yet', async () => {
  const [real, link, later] = [join(folder, 'real'), join(folder, 'link'), join(folder, 'later')];
  symlinkSync('real', link);
  symlinkSync(folder, later);
  // All three paths lead to `real`, which the first write creates. Each path keeps its own order
  // and ends with nines, so whichever write is the very last leaves nines.
  for (let i = 0; i < 10; i++)
    for (const path of [link, real, join(later, 'link')]) writeWhole(path, `${i}`.repeat(100_000));
  await allWritten();
  expect(readFileSync(link, 'utf8')).toBe('9'.repeat(100_000));
  expect([lstatSync(link).isSymbolicLink(), lstatSync(real).isFile()]).toEqual([true, true]);
  expect(readdirSync(folder).sort()).toEqual(['later', 'link', 'real']);
  // No end can be reached from here: `fileOf` follows 40 links and then gives up.
  symlinkSync('b', join(folder, 'a'));
  symlinkSync('a', join(folder, 'b'));
  await expect(writeWhole(join(folder, 'a'), 'x')).rejects.toThrow('back to itself');
});

test('what a killed program left goes when it is old; another one may still be writing', async () => {
  const path = join(folder, 'plan');
  const old = `${path}.0123456789ab.orvandel-tmp`;
  const young = `${path}.ba9876543210.orvandel-tmp`;
  // This belongs to a file called "plan.b". It is as old as the first one, so only its name saves
  // it: after "plan." the 12 hex digits don't follow at once.
  const other = `${path}.b.0123456789ab.orvandel-tmp`;
  for (const left of [old, young, other]) writeFileSync(left, 'half');
  for (const left of [old, other]) utimesSync(left, 0, 0);
  await writeWhole(path, 'new');
  expect(readdirSync(folder).sort()).toEqual([basename(path), basename(other), basename(young)].sort());
});

test('what another program has written meanwhile stays', async () => {
  const path = join(folder, 'file');
  async function* pieces() {
    yield Buffer.from('new');
    // Runs when the writer asks for the next piece, so after `replace` found no file at the path
    // and before it looks again for the check.
    writeFileSync(path, 'of others');
  }
  await expect(writeWhole(path, pieces(), checkUntouched)).rejects.toThrow('Another program');
  expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([['file'], 'of others']);
});

test('what another program has written since somebody looked stays, and what this one has is replaced', async () => {
  const path = join(folder, 'seen');
  writeFileSync(path, 'one');
  const seen = (await disk.ask('file:stat', [path])) as FileStat;
  // Another file of the same length, a little later.
  writeFileSync(`${path}-2`, 'two');
  // The length gives nothing away, and files written this quickly may bear the same time on a disk
  // that keeps it coarsely.
  utimesSync(`${path}-2`, new Date(), new Date(Date.now() + 1000));
  renameSync(`${path}-2`, path);
  await expect(write(disk, path, 'new', null, seen)).rejects.toThrow('Another program');
  expect(readFileSync(path, 'utf8')).toBe('two');
  await write(disk, path, 'own');
  // The stat is as outdated as before, but what lies there now was written by this process, so it
  // no longer stands in the way.
  await write(disk, path, 'new', null, seen);
  expect(readFileSync(path, 'utf8')).toBe('new');
});

test('a file that another program has open for a moment is replaced after it', async ({ skip }) => {
  const [file, other] = [join(folder, 'file'), join(folder, 'other')];
  for (const path of [file, other]) writeFileSync(path, 'old');
  // Nothing can take the place of a file that another one is mounted on.
  if (spawnSync('mount', ['--bind', other, file]).status !== 0) return skip('no right to mount a file');
  // Until then the rename fails, and `putInPlace` tries again every 50 ms. It would give up after
  // 5000.
  setTimeout(() => spawnSync('umount', [file]), 300);
  await writeWhole(file, 'new');
  expect([file, other].map(path => readFileSync(path, 'utf8'))).toEqual(['new', 'old']);
});

/** A disk of its own, where this machine lets us have one. */
function mount(options: string): string | undefined {
  const disk = join(folder, 'disk');
  mkdirSync(disk);
  // Where there is no such program, the status is null, and the test is skipped as well.
  return spawnSync('mount', ['-t', 'tmpfs', '-o', options, 'tmpfs', disk]).status === 0 ? disk : undefined;
}

describe('a disk that takes no more', () => {
  // Comes before the outer `afterEach`, which could not delete the folder while a disk is mounted
  // in it.
  afterEach(() => {
    spawnSync('umount', [join(folder, 'disk')]);
  });

  test('keeps the old file, and no part of the new one', async ({ skip }) => {
    const disk = mount('size=64k');
    if (!disk) return skip('no right to mount a disk');
    const path = join(disk, 'plan');
    await writeWhole(path, 'old');
    // 200,000 bytes don't fit into 64 KiB, so writing the temporary file fails. It must be deleted
    // then, or the small write below might find no room.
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
    // The mode of the file still allows writing, so the refusal has to come from the system and
    // reach the caller unchanged.
    await expect(writeWhole(join(disk, 'plan'), 'new')).rejects.toThrow('EROFS');
    expect(readFileSync(join(disk, 'plan'), 'utf8')).toBe('old');
  });
});
