/*
 * Writes small files into a temporary folder of each test's own and asks the finder for bytes by
 * place, length and checksum. The first test varies the places, the second the time of change that
 * a place may carry.
 */
import { mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { finder } from './known-parts.ts';

function emptyFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-known-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

test('bytes are found where a file still has them, and nowhere else', async () => {
  const folder = emptyFolder();
  const write = (name: string, text: string) => {
    writeFileSync(join(folder, name), text);
    return join(folder, name);
  };
  const find = finder();
  const look = async (...places: [path: string, at: number][]) => {
    const given = places.map(([path, at]) => ({ path, at }));
    return (await find({ at: 0, length: 5, checksum: crc32('photo'), places: given }))?.toString();
  };
  const [same, moved, short] = [write('same', 'A photo'), write('moved', 'My photo'), write('short', 'A ph')];
  expect(await look([same, 2])).toBe('photo');
  // The first can't be opened, the second has ' phot' at 2, the third gives only 'ph'. A failed
  // place counts as a miss, not as an error.
  expect(await look([join(folder, 'gone'), 2], [moved, 2], [short, 2])).toBeUndefined();
  expect(await look([moved, 2], [same, 2])).toBe('photo');
});

test('a file that has changed is another one, though the checksum be the same', async () => {
  const path = join(emptyFolder(), 'photo');
  const look = async (mtime: number) => {
    const part = { at: 0, length: 8, checksum: crc32('plumless'), places: [{ path, at: 0, mtime }] };
    return (await finder()(part))?.toString();
  };
  writeFileSync(path, 'plumless');
  const { mtimeMs } = statSync(path);
  // Both sides are cut to whole milliseconds, so a time noted without its fraction still fits.
  expect([await look(mtimeMs), await look(Math.floor(mtimeMs))]).toEqual(['plumless', 'plumless']);
  // Both words have 8 letters and the same CRC-32, so only the time can tell them apart. It is set
  // 2 seconds ahead, as both writes may fall into one millisecond.
  writeFileSync(path, 'buckeroo');
  utimesSync(path, 0, mtimeMs / 1000 + 2);
  expect(await look(mtimeMs)).toBeUndefined();
});
