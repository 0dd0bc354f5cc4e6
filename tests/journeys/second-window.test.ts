/*
 * Takes two windows on one drawing through a rename from each of them, an undo from the other
 * window, and closing both at once. The helpers reach the page's store through `__qv`, so `ready`
 * has to come before them in each window.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from './fixture.ts';

const ready = (page: Page) => page.waitForFunction(() => globalThis.__qv);
const rename = (page: Page, name: string) =>
  page.evaluate(name => {
    __qv.store.execDoc('Rename Page', doc => {
      doc.pages[0]!.name = name;
    });
  }, name);
const pageName = (page: Page) => page.evaluate(() => __qv.store.doc.pages[0]!.name);

test('two windows on one drawing: changes, undo, and the question of the last one', async ({ editor }) => {
  const { page, host } = editor;
  await ready(page);
  await rename(page, 'Mine');
  const second = await editor.opened(() => page.evaluate(() => __qv.run('newWindow')));
  await ready(second);
  expect(await pageName(second)).toBe('Mine');
  await expect
    .poll(() => Promise.all([page.title(), second.title()]))
    .toEqual(['Drawing1:1* - Orvandel', 'Drawing1:2* - Orvandel']);
  expect(await second.evaluate(() => __qv.store.backstage)).toBeNull();

  await rename(second, 'Ours');
  await expect.poll(() => pageName(page)).toBe('Ours');
  await page.evaluate(() => __qv.store.undo());
  await expect.poll(() => pageName(second)).toBe('Mine');

  // Listens before the windows close, as an exit before that would be missed.
  const ended = new Promise(done => host.once('exit', done));
  // With `runBeforeUnload` close doesn't wait for the page to go, hence the polls. One window goes
  // at once; the other stays with the question and, now alone, loses its number in the title.
  await Promise.all([page, second].map(one => one.close({ runBeforeUnload: true })));
  await expect.poll(() => editor.context.pages().length).toBe(1);
  const last = editor.context.pages()[0]!;
  await expect.poll(() => last.title()).toBe('Drawing1* - Orvandel');
  await last.getByRole('button', { name: "Don't Save" }).click();
  expect(await ended).toBe(0);
});
