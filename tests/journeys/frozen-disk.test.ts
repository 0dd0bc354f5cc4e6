/*
 * Mounts a small ext4 image, freezes it so that writes to it wait, and checks that the editor can
 * still save elsewhere and exit. This needs the right to mount and freeze; on a machine that
 * doesn't grant it the test is skipped. The cleanup is registered before anything is mounted, so
 * it runs even when the set-up stops halfway, and it thaws the disk before it unmounts it.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { loadOrvandel } from '../../src/app/files/package/native-package.ts';
import { test as base } from './fixture.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

/**
 * A program that can't be started has the status null, so it counts as a failure.
 */
const succeeds = (program: string, ...args: string[]) => spawnSync(program, args).status === 0;

/** A disk of its own, where this machine lets us have one. */
function disk(): string | undefined {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-disk-'));
  const [image, place] = [join(folder, 'image'), join(folder, 'disk')];
  onTestFinished(() => {
    spawnSync('fsfreeze', ['-u', place]);
    spawnSync('umount', ['-l', place]);
    rmSync(folder, { recursive: true, force: true });
  });
  mkdirSync(place);
  const isThere =
    succeeds('truncate', '-s', '16M', image) &&
    succeeds('mkfs.ext4', '-q', image) &&
    succeeds('mount', '-o', 'loop', image, place);
  return isThere ? place : undefined;
}

test('a disk that doesn’t answer stops neither other saves nor the end of the program', async ({ editor, skip }) => {
  const { page, host, folder } = editor;
  const place = disk();
  if (!place || !succeeds('fsfreeze', '-f', place)) return skip('no right to mount a disk');
  await page.waitForFunction(() => globalThis.__qv);
  await page.evaluate(() => {
    __qv.store.execDoc('Rename', doc => {
      doc.props.title = 'Mine';
    });
  });
  // Nobody awaits these writes, as they can't finish while the disk is frozen.
  await page.evaluate(place => {
    for (let i = 0; i < 5; i++) globalThis.orvandel!.writeFile(`${place}/${i}`, 'x').catch(() => {});
  }, place);
  // The first place doesn't answer; the user is told, and saves in another one.
  const path = join(folder, 'plan.orvandel');
  // First a path on the frozen disk, then button 0 of the message about it, then the path that
  // works.
  await editor.answer(join(place, 'plan.orvandel'), 0, path);
  await page.evaluate(() => __qv.run('saveAs'));
  // The last report is the second save dialog, so the message is the one before it.
  expect(editor.reports.at(-2)).toMatchObject(['message', { message: "The disk with plan.orvandel doesn't answer." }]);
  expect(loadOrvandel(readFileSync(path)).doc.props.title).toBe('Mine');

  const ended = new Promise(done => host.once('exit', done));
  await page.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
});
