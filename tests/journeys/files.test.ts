/*
 * Takes drawings through saving, opening, recovery and closing in a running editor. Commands go in
 * through the page's `__qv` and `orvandel` objects, dialogs are answered from a queue filled
 * beforehand, and the outcome is read from the page's store as well as from the files on disk.
 * Some tests end the host themselves by closing its last window, and wait for its exit before they
 * look at the folder.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { loadOrvandel, saveOrvandel } from '../../src/app/files/package/native-package.ts';
import type { Editor } from './editor.ts';
import { test as base } from './fixture.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

/**
 * A window can be reached before its scripts have set `__qv`, and the helpers below fail without
 * it.
 */
const ready = ({ page }: Editor) => page.waitForFunction(() => globalThis.__qv);
const rename = ({ page }: Editor, title: string) =>
  page.evaluate(title => {
    __qv.store.execDoc('Rename', doc => {
      doc.props.title = title;
    });
  }, title);
/**
 * Reads the file itself, so a title counts as saved only when it is on the disk.
 */
const titleIn = (path: string) => loadOrvandel(readFileSync(path)).doc.props.title;
const run = ({ page }: Editor, command: string) => page.evaluate(command => __qv.run(command), command);
const messages = ({ reports }: Editor) =>
  reports.flatMap(([what, detail]) => (what === 'message' ? [(detail as { message: string }).message] : []));

test('a window whose drawing is not saved after all stays open', async ({ editor }) => {
  const { page, host, folder } = editor;
  await ready(editor);
  await rename(editor, 'Mine');
  // "Save", and then no file is chosen.
  await editor.answer(0, null);
  // With `runBeforeUnload` this returns without waiting for the window to close, so the reports
  // are polled: the question and the save dialog make two.
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => editor.reports.length).toBe(2);
  expect(await page.evaluate(() => [__qv.store.doc.props.title, __qv.store.dirty])).toEqual(['Mine', true]);
  expect(await page.evaluate(() => globalThis.orvandel!.listWindows())).toHaveLength(1);

  const path = join(folder, 'mine.orvandel');
  await editor.answer(0, path);
  // The exit is listened for before the window closes; afterwards the event could already have
  // passed.
  const ended = new Promise(done => host.once('exit', done));
  await page.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
  expect(titleIn(path)).toBe('Mine');
});

test('a drawing is saved without an extension, opened, and replaced only when the user says so', async ({ editor }) => {
  const { page, folder } = editor;
  await ready(editor);
  await rename(editor, 'First');
  await editor.answer(join(folder, 'plan'));
  await run(editor, 'save');
  expect(titleIn(join(folder, 'plan.orvandel'))).toBe('First');
  // A picture that takes long is left out.
  const thumbnail = async () => {
    // Each try saves anew, since a thumbnail that was late for one save can only get into a later
    // one.
    await run(editor, 'save');
    return loadOrvandel(readFileSync(join(folder, 'plan.orvandel'))).thumbnail;
  };
  await expect.poll(thumbnail).toBeDefined();
  await expect.poll(() => page.title()).toBe('plan.orvandel - Orvandel');

  await run(editor, 'new');
  await rename(editor, 'Second');
  // Button 1 declines to replace the file, so it still holds 'First' after the save.
  await editor.answer(join(folder, 'plan'), 1);
  await run(editor, 'save');
  expect(messages(editor)).toEqual(['"plan.orvandel" already exists. Do you want to replace it?']);
  expect(titleIn(join(folder, 'plan.orvandel'))).toBe('First');

  await editor.answer(join(folder, 'plan.orvandel'), 1);
  await run(editor, 'open');
  expect(await page.evaluate(() => [__qv.store.doc.props.title, __qv.store.dirty])).toEqual(['First', false]);
});

test('a damaged drawing is recovered as a new one', async ({ editor }) => {
  const { page, folder } = editor;
  const path = join(folder, 'plan.orvandel');
  const bytes = saveOrvandel(drawing({ a: box(1, 1) }));
  // Its directory is lost.
  writeFileSync(path, bytes.subarray(0, bytes.length - 60));
  await ready(editor);
  await editor.answer(path, 0);
  await run(editor, 'open');
  expect(messages(editor)).toEqual(['plan.orvandel is damaged.']);
  // The shape `a` is still read although the last 60 bytes are missing, and the drawing gets a
  // name other than its file's.
  expect(await page.evaluate(() => [__qv.store.fileName, __qv.store.docPage.root])).toEqual([
    'plan (Recovered)',
    ['a'],
  ]);
});

test('the copy of unsaved work stays until the last window of the drawing closes', async ({ editor }) => {
  const { page, folder, host } = editor;
  const copies = join(folder, 'settings', 'AutoRecover');
  await ready(editor);
  await rename(editor, 'Mine');
  // Puts a copy there at once instead of waiting for the editor to make one; the drawing's id says
  // whose it is.
  await page.evaluate(() => globalThis.orvandel!.recoverSave(__qv.store.doc.id, 'Plan', Uint8Array.of(1)));
  const second = await editor.opened(() => run(editor, 'newWindow'));
  await second.waitForFunction(() => globalThis.__qv);
  await page.close({ runBeforeUnload: true });
  // The first window must be gone before the folder is read, or finding the copy would prove
  // nothing.
  await expect.poll(() => editor.context.pages().length).toBe(1);
  expect(readdirSync(copies)).toHaveLength(2);
  // Button 1 gives up the changes, and with them the copy.
  await editor.answer(1);
  const ended = new Promise(done => host.once('exit', done));
  await second.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
  expect(existsSync(copies) ? readdirSync(copies) : []).toEqual([]);
});

// Windows ends programs without a word.
test.skipIf(process.platform === 'win32')(
  'an unsaved drawing is kept when the system ends the program',
  async ({ editor }) => {
    await ready(editor);
    await rename(editor, 'Mine');
    // `stop` waits for the host's exit, so what the folder holds now was written by then. The
    // fixture stops the editor once more afterwards, when that exit has long been seen.
    await editor.stop();
    const copies = join(editor.folder, 'settings', 'AutoRecover');
    const [copy] = readdirSync(copies).filter(name => name.endsWith('.orvandel'));
    expect(titleIn(join(copies, copy!))).toBe('Mine');
  },
);

test('a file is open in one window, and another one that takes it leaves that drawing unsaved', async ({ editor }) => {
  const path = join(editor.folder, 'plan.orvandel');
  writeFileSync(path, saveOrvandel(drawing({ a: box(1, 1) })));
  await ready(editor);
  await editor.answer(path);
  await run(editor, 'open');
  const page = await editor.opened(() => editor.page.evaluate(() => globalThis.orvandel!.newWindow()));
  // The same host with another page: answers and reports are shared between the two.
  const other = { ...editor, page };
  await ready(other);
  // It leads to the window that has it.
  await other.page.evaluate(path => __qv.openPath(path), path);
  expect(await page.evaluate(() => __qv.store.filePath)).toBeNull();

  await rename(other, 'Theirs');
  await editor.answer(path, 1);
  await run(other, 'saveAs');
  // The other window has written its own drawing to this path, so this one counts as changed, and
  // its next save goes to a new file.
  await expect.poll(() => editor.page.title()).toBe('plan.orvandel* - Orvandel');
  await editor.answer(0, join(editor.folder, 'mine.orvandel'));
  await run(editor, 'save');
  expect([titleIn(path), titleIn(join(editor.folder, 'mine.orvandel'))]).toEqual(['Theirs', undefined]);
});

/** How many copies of unsaved drawings the File view of a window is given when it opens. */
async function keptCopies(page: Page): Promise<number> {
  // The view asks for the copies when it opens, so it is closed first in case an earlier call left
  // it open.
  await page.evaluate(() => __qv.store.set('backstage', null));
  return page.evaluate(() => {
    const host = globalThis.orvandel!;
    const { recoverList } = host;
    __qv.store.set('backstage', 'open');
    return new Promise(done => {
      // Stands in for the bridge's method for a single call: it puts the original back, passes the
      // real list on to the view, and tells how long it was.
      host.recoverList = async open => {
        host.recoverList = recoverList;
        const copies = await recoverList(open);
        done(copies.length);
        return copies;
      };
    });
  });
}

test('the kept copy of a drawing is offered once no window shows the drawing any more', async ({ editor }) => {
  const { page } = editor;
  await ready(editor);
  await rename(editor, 'Mine');
  // Kept without the user's doing, under the name in the title bar.
  const names = () => page.evaluate(async () => (await globalThis.orvandel!.recoverList([])).map(({ name }) => name));
  await expect.poll(names).toEqual(['Drawing1']);
  const other = await editor.opened(() => page.evaluate(() => globalThis.orvandel!.newWindow()));
  await other.waitForFunction(() => globalThis.__qv);
  expect(await keptCopies(other)).toBe(0);
  // Closes without a question, so the copy stays. The window may go while the call still runs,
  // which rejects it.
  await page.evaluate(() => globalThis.orvandel!.closeConfirmed()).catch(() => {});
  await expect.poll(() => keptCopies(other)).toBe(1);
  // The File view is still open from the count before.
  await other.locator('.kept-copies .file-row').click();
  await expect.poll(() => other.title()).toBe('Drawing1 (Recovered)* - Orvandel');
  expect(await other.evaluate(() => __qv.store.doc.props.title)).toBe('Mine');
  // It belongs to this window now.
  const third = await editor.opened(() => other.evaluate(() => globalThis.orvandel!.newWindow()));
  await third.waitForFunction(() => globalThis.__qv);
  expect(await keptCopies(third)).toBe(0);
});
