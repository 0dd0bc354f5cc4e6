/*
 * Ends windows and the whole browser in several ways and checks that the drawing returns. Each
 * test first waits for the program, renames a page as its mark and keeps a copy, then breaks
 * something and looks for that name in the windows that come back. Pages held from before the
 * break are of no use afterwards, so the tests ask for the present windows anew.
 */
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { crash, portOf, windowsNow } from './crashes.ts';
import { test } from './fixture.ts';
import { browserOf } from './processes.ts';

const ready = (page: Page) => page.waitForFunction(() => globalThis.__qv);

/** Draws something and keeps a copy of it, as the program does every few minutes. */
const draw = (page: Page, name: string) =>
  page.evaluate(async name => {
    const { store, saveOrvandel } = __qv;
    // The name is changed as a command, and it is what `pageName` later looks for.
    store.exec('Rename Page', (_, page) => {
      page.name = name;
    });
    await globalThis.orvandel!.recoverSave(store.doc.id, 'Plan', await saveOrvandel(store.doc));
  }, name);

const pageName = (page: Page) => page.evaluate(() => __qv.store.doc.pages[0]!.name);

test('a window that crashed offers the copy of its drawing', async ({ editor }) => {
  await ready(editor.page);
  await draw(editor.page, 'Unsaved');
  await crash(editor.page);
  const [page] = await windowsNow(editor);
  await page!.getByRole('button', { name: 'Open the Copy' }).click();
  await expect.poll(() => pageName(page!)).toBe('Unsaved');
});

test("a window that the browser's own menu has closed opens again, with the copy of its drawing", async ({
  editor,
}) => {
  const { page } = editor;
  await ready(page);
  await draw(page, 'Unsaved');
  const { targetInfo } = await (await page.context().newCDPSession(page)).send('Target.getTargetInfo');
  // The closing goes through a session of the browser, not through one of the page that it ends.
  const browser = await page.context().browser()!.newBrowserCDPSession();
  // The wait begins before the command is sent, or the event could pass unnoticed.
  const closed = page.waitForEvent('close');
  await browser.send('Target.closeTarget', { targetId: targetInfo.targetId });
  await closed;
  const [next] = await windowsNow(editor);
  await next!.getByRole('button', { name: 'Open the Copy' }).click();
  await expect.poll(() => pageName(next!)).toBe('Unsaved');
});

test('a window that crashed gets its drawing from the other one', async ({ editor }) => {
  const { page } = editor;
  await ready(page);
  const second = await editor.opened(() => page.evaluate(() => __qv.run('newWindow')));
  await ready(second);
  await draw(second, 'Ours');
  // Both windows show one drawing, so the name given in the second has to reach the first before
  // that one crashes.
  await expect.poll(() => pageName(page)).toBe('Ours');
  await crash(page);
  const windows = await windowsNow(editor, 2);
  await Promise.all(windows.map(ready));
  // No button is pressed here: the drawing comes from the window that lived on.
  for (const window of windows) await expect.poll(() => pageName(window)).toBe('Ours');
  // The two must also be joined again, so that a later change still passes between them.
  await draw(windows[0]!, 'Still ours');
  await expect.poll(() => pageName(windows[1]!)).toBe('Still ours');
});

test.skipIf(process.platform !== 'linux')(
  'a browser that ended is started again, with what was kept, and else with the file',
  async ({ editor }) => {
    /** Gives the window that comes back. */
    const kill = async () => {
      // One that ends at once would end again.
      await pause(5000);
      // The port is read before the kill, because a different one is the sign that a new browser
      // runs.
      const old = portOf(editor);
      process.kill(browserOf(editor)!, 'SIGKILL');
      await expect.poll(() => portOf(editor)).not.toBe(old);
      return (await windowsNow(editor))[0]!;
    };
    await ready(editor.page);
    await draw(editor.page, 'Unsaved');
    const page = await kill();
    await page.getByRole('button', { name: 'Open the Copy' }).click();
    await expect.poll(() => pageName(page)).toBe('Unsaved');
    const saved = await page.evaluate(
      async path => {
        const { store, saveOrvandel, openPath } = __qv;
        await globalThis.orvandel!.writeFile(path, await saveOrvandel(store.doc));
        // With the copy cleared and the drawing no longer marked as changed, only the file can
        // bring it back after the next kill.
        await globalThis.orvandel!.recoverClear(store.doc.id);
        store.dirty = false;
        return openPath(path);
      },
      join(editor.folder, 'plan.orvandel'),
    );
    expect(saved).toBe(true);
    const next = await kill();
    await expect.poll(() => next.evaluate(() => __qv.store.fileName)).toBe('plan.orvandel');
  },
);
