/*
 * Checks how a window begins: blank with a title that shows changes, with files dropped on it, or
 * with a file that doesn't arrive. The first two tests take their editor from the fixture. The
 * last one starts its own, because the file must exist before the start and be passed to it, and
 * so has to stop it and delete its folder itself.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { startEditor } from './editor.ts';
import { test as base } from './fixture.ts';
import { removeFolder } from './remove-folder.ts';

const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: the runner wants the pattern
  options: async ({}, use) => use({ settings: { app: { startScreen: false, units: 'metric' } } }),
});

/** Drops files on the middle of a window. */
async function drop(page: Page, files: string[]): Promise<void> {
  // A script in the page can't give a drop real file paths; the browser's debugging protocol can.
  // The three events come in the order of a real drag.
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files, dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, x: 600, y: 400, data });
}

test('a window starts with a blank drawing, and its title follows the drawing', async ({ editor }) => {
  const { page } = editor;
  await expect.poll(() => page.title()).toBe('Drawing1 - Orvandel');
  await page.getByTestId('canvas').waitFor();
  await page.waitForFunction(() => globalThis.__qv);
  expect(await page.evaluate(() => [__qv.store.backstage, __qv.store.doc.units])).toEqual([null, 'metric']);

  // Reloading would throw the drawing away.
  await page.keyboard.press('Control+r');
  await page.keyboard.press('Shift+F11');
  await expect.poll(() => page.title()).toBe('Drawing1* - Orvandel');
  await page.keyboard.press('F5');
  await page.getByTestId('presentation').waitFor();
  // The second F5 ends the presentation instead of reloading, and the star in the title is still
  // there.
  await page.keyboard.press('F5');
  await page.getByTestId('presentation').waitFor({ state: 'detached' });
  expect(await page.title()).toBe('Drawing1* - Orvandel');
});

test('the first of the dropped files is opened', async ({ editor }) => {
  const { page, folder } = editor;
  await page.waitForFunction(() => globalThis.__qv);
  const files = ['one.orvandel', 'two.orvandel'].map(name => join(folder, name));
  await page.evaluate(async files => {
    const { store, saveOrvandel } = __qv;
    // Both files hold the same drawing, so only the title tells which was opened.
    for (const file of files) await globalThis.orvandel!.writeFile(file, saveOrvandel(store.doc));
  }, files);
  await drop(page, files);
  await expect.poll(() => page.title()).toBe('one.orvandel - Orvandel');
});

test('what is drawn before a slow disk has given the file is kept, too', async ({ skip }) => {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-slow-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Whoever reads it waits for somebody who writes.
  const file = join(folder, 'late.orvandel');
  if (spawnSync('mkfifo', [file]).status !== 0) return skip('no pipes with names');
  // Nothing here writes to the pipe, so the window is still waiting for the file while the page is
  // added.
  const editor = await startEditor({ settings: { app: { startScreen: false } }, files: [file] });
  // Hooks of a finished test run in reverse order: the editor stops before the folder with the
  // pipe is deleted.
  onTestFinished(async () => {
    await editor.stop();
    await removeFolder(editor.folder);
  });
  const { page } = editor;
  await page.waitForFunction(() => globalThis.__qv);
  await page.evaluate(() => __qv.run('newPage'));
  await expect.poll(() => page.evaluate(() => globalThis.orvandel!.recoverList([]))).toHaveLength(1);
});
