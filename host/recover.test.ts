/*
 * Runs the recovery requests against real files in a temporary folder, through a request table as
 * a page would reach them. What the handlers know of windows and of copies beside drawings lives
 * in memory, while the copies and their records are on disk. A new table with new handlers on the
 * same folder therefore stands for another start of the program.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { RecoverEntry } from './bridge.ts';
import { openAtEnd } from './open-at-end.ts';
import { handleRecover } from './recover.ts';
import { requestTable } from './requests.ts';
import type { ShellWindow } from './shell/window.ts';
import { disk } from './testing-disk.ts';

let parent: string;
let folder: string;
let ask: (channel: string, ...values: unknown[]) => Promise<unknown>;
beforeEach(() => {
  parent = mkdtempSync(join(tmpdir(), 'orvandel-recover-'));
  // Not created here: listing must cope with a missing folder, and the first save has to bring it
  // about.
  folder = join(parent, 'AutoRecover');
  const { handle, answer } = requestTable();
  handleRecover(handle, disk, folder);
  // Each request comes from a new empty object, since the handlers only compare windows and never
  // look into them.
  ask = (channel, ...values) => answer({} as ShellWindow, channel, values);
});
afterEach(() => rmSync(parent, { recursive: true, force: true }));

const list = (...open: string[]) => ask('recover:list', open) as Promise<RecoverEntry[]>;

test('a kept drawing is offered until it is cleared, unless it is open', async () => {
  expect(await list()).toEqual([]);
  await ask('recover:save', 'doc1', 'Plan', Uint8Array.of(1, 2));
  const [entry] = await list();
  // An id of up to 80 letters, digits, underscores and hyphens is used as the file name unchanged.
  expect(entry).toMatchObject({ id: 'doc1', name: 'Plan', path: join(folder, 'doc1.orvandel') });
  expect([...readFileSync(entry!.path)]).toEqual([1, 2]);
  expect(await list('doc1')).toEqual([]);
  await ask('recover:clear', 'doc1');
  expect(readdirSync(folder)).toEqual([]);
});

test('an id out of a file never leads out of the folder', async () => {
  // This is where "../x" would lead if it were joined to the folder as it is.
  const outside = join(parent, 'x.orvandel');
  writeFileSync(outside, 'mine');
  // None of these fits the pattern for a file name, so each is kept under its SHA-256 hash in
  // hexadecimal, and only the record still holds the original text as the name.
  for (const id of ['../x', '..', '', 'a/b', 'x'.repeat(200), 'nul\0']) {
    await ask('recover:save', id, id, Uint8Array.of(1));
    expect(await list(id)).toHaveLength(0);
    const { id: kept, name } = (await list())[0]!;
    expect(name).toBe(id);
    // The hash fits the pattern itself and is not hashed again, so the id from the list finds the
    // same files.
    await ask('recover:clear', kept);
    expect(await list()).toEqual([]);
  }
  await ask('recover:clear', '../x');
  expect(readdirSync(parent).sort()).toEqual(['AutoRecover', 'x.orvandel']);
  expect(existsSync(outside)).toBe(true);
});

test('a damaged or missing record hides no drawing', async () => {
  for (const id of ['good', 'damaged', 'alone']) await ask('recover:save', id, `The ${id}`, Uint8Array.of(1));
  // A record that can't be parsed counts as empty: the name falls back to the id, and the time to
  // that of the drawing file.
  writeFileSync(join(folder, 'damaged.json'), '{');
  rmSync(join(folder, 'alone.json'));
  // An unfinished write must not show up as a drawing; its name doesn't end in the extension of
  // one.
  writeFileSync(join(folder, 'half.orvandel.orvandel-tmp'), '');
  const found = (await list()).sort((a, b) => a.id.localeCompare(b.id));
  expect(found.map(({ name }) => name)).toEqual(['alone', 'damaged', 'The good']);
  expect(found.every(({ time }) => Math.abs(time - Date.now()) < 600_000)).toBe(true);
});

test('files that were open at an unexpected end are named where no copy was kept of them', async () => {
  await ask('recover:save', 'left', 'plan.orvandel', Uint8Array.of(1));
  const record = join(parent, 'open.json');
  openAtEnd(disk, record).note(['/a/plan.orvandel', '/a/other.vsdx']);
  // The note reaches the disk some time after the call, and the next start must find it there.
  await expect.poll(() => existsSync(record)).toBe(true);
  const { handle, answer } = requestTable();
  handleRecover(handle, disk, folder, openAtEnd(disk, record).before);
  const lost = (await answer({} as ShellWindow, 'recover:lost', [])) as RecoverEntry[];
  // The kept copy stands for the first file because their names are equal. The second has no copy,
  // so the file itself is named.
  expect(lost.map(({ name, isFile }) => [name, isFile])).toEqual([
    ['plan.orvandel', undefined],
    ['other.vsdx', true],
  ]);
  // The start above has used up the list, so the files are not reported again.
  expect(openAtEnd(disk, record).before).toEqual([]);
});

test('a copy is kept beside the drawing where the folder takes none, and offered at the next start', async () => {
  const [plan, record] = [join(parent, 'plan.vsdx'), join(parent, 'open.json')];
  const mine = join(parent, 'plan (unsaved changes).orvandel');
  writeFileSync(mine, 'older');
  // A file in place of the folder makes every write into it fail.
  writeFileSync(folder, 'in the way');
  await expect(ask('recover:save', 'doc', 'plan.vsdx', Uint8Array.of(1))).rejects.toThrow();
  const kept = await ask('recover:save', 'doc', 'plan.vsdx', Uint8Array.of(1), plan);
  // An existing copy is never overwritten by a drawing's first save beside its file; the number
  // goes up to the first free name.
  expect(kept).toBe(join(parent, 'plan (unsaved changes 2).orvandel'));
  openAtEnd(disk, record).note([plan]);
  await expect.poll(() => existsSync(record)).toBe(true);
  const { handle, answer } = requestTable();
  handleRecover(handle, disk, folder, openAtEnd(disk, record).before);
  const lost = (await answer({} as ShellWindow, 'recover:lost', [])) as RecoverEntry[];
  expect(lost.map(({ path, isFile }) => [path, isFile])).toEqual([
    [mine, undefined],
    [kept, undefined],
  ]);
  // Its id is a hash of the path, and clearing it must leave the older copy alone.
  await answer({} as ShellWindow, 'recover:clear', [lost[1]!.id]);
  expect([existsSync(mine), existsSync(kept as string)]).toEqual([true, false]);

  rmSync(folder);
  // These handlers still remember the path from the first save and write there again, without
  // looking for a free name.
  await ask('recover:save', 'doc', 'plan.vsdx', Uint8Array.of(1), plan);
  // Once the usual folder takes the copy, the one beside the drawing is removed.
  await ask('recover:save', 'doc', 'plan.vsdx', Uint8Array.of(2));
  expect(existsSync(kept as string)).toBe(false);
});

test('what an earlier start left is offered to the first window, once', async () => {
  await ask('recover:save', 'left', 'Plan', Uint8Array.of(1));
  const startAgain = () => {
    const { handle, answer } = requestTable();
    handleRecover(handle, disk, folder);
    return () => answer({} as ShellWindow, 'recover:lost', []);
  };
  const lost = startAgain();
  expect(await lost()).toMatchObject([{ id: 'left', name: 'Plan', isEarlier: true }]);
  // Here the handlers remember that a window has asked; at the next start it is the mark in the
  // record on disk that keeps the copy back.
  expect(await lost()).toBeNull();
  expect(await startAgain()()).toBeNull();
  expect(await list()).toHaveLength(1);
  // Saving writes a new record without that mark, so the copy is offered again.
  await ask('recover:save', 'left', 'Plan', Uint8Array.of(2));
  expect(await startAgain()()).toHaveLength(1);
});
