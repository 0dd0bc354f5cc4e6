/*
 * Kills the browser, the host or a page and checks what is left on disk and among the running
 * processes. The tests use a bare page and call the host's functions directly. The first and last
 * get their editor from the fixture, while the second starts two by itself on one folder, one
 * after the other.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { crash, windowsNow } from './crashes.ts';
import { startEditor } from './editor.ts';
import { test as base } from './fixture.ts';
import { browserOf, running } from './processes.ts';
import { removeFolder } from './remove-folder.ts';

const html = '<!doctype html><title>Page</title>';
const test = base.extend({ options: { html } });

test.skipIf(process.platform !== 'linux')('a killed browser takes no file with it', async ({ editor }) => {
  const path = join(editor.folder, 'plan');
  writeFileSync(path, 'old');
  await editor.page.evaluate(() => globalThis.orvandel!.setSettings({ theme: 'dark' }));
  // The write isn't returned from the function, so `evaluate` doesn't wait for it and the kill can
  // come in the middle.
  await editor.page.evaluate(path => {
    globalThis.orvandel!.writeFile(path, 'new'.repeat(1_000_000));
  }, path);
  // One that had run for a while is started again.
  const kill = () => {
    const browser = browserOf(editor);
    if (browser) process.kill(browser, 'SIGKILL');
    // The exit code is null while the host runs, so polling kills one browser after another until
    // the host gives up with 1.
    return editor.host.exitCode;
  };
  await expect.poll(kill).toBe(1);
  // Either text is right as long as it is whole; a mixture or a shortened one fails.
  expect(['old', 'new'.repeat(1_000_000)]).toContain(readFileSync(path, 'utf8'));
  expect(readdirSync(editor.folder).filter(name => name.endsWith('-tmp'))).toEqual([]);
  const settings = JSON.parse(readFileSync(join(editor.folder, 'settings', 'settings.json'), 'utf8'));
  expect(settings.app).toEqual({ theme: 'dark' });
  await expect.poll(() => running(editor)).toEqual([]);
});

test.skipIf(process.platform !== 'linux')('a killed host leaves nothing running, and the next one starts', async () => {
  const first = await startEditor({ html });
  // The folder outlives the first editor, because the next one starts on it, and goes only when
  // the test ends.
  onTestFinished(() => removeFolder(first.folder));
  await first.page.evaluate(async () => {
    localStorage.setItem('kept', 'yes');
    await globalThis.orvandel!.printToPDF('<p>x');
    await globalThis.orvandel!.recoverSave('doc1', 'Plan', Uint8Array.of(1));
  });
  const before = running(first);
  // An empty list would let the later check for leftovers pass without proving anything.
  expect(before.length).toBeGreaterThan(2);
  first.host.kill('SIGKILL');

  // At once, while the browser of the first is still on its way out.
  const next = await startEditor({ html, folder: first.folder });
  const found = await next.page.evaluate(async () => [
    localStorage.getItem('kept'),
    (await globalThis.orvandel!.recoverList([])).map(({ name }) => name),
  ]);
  expect(found).toEqual(['yes', ['Plan']]);
  // Only processes of the first editor count here, since the second has its own running.
  await expect.poll(() => running(next).filter(id => before.includes(id))).toEqual([]);
  await next.stop();
  await expect.poll(() => running(next)).toEqual([]);
});

test('a page that crashes comes back with its host', async ({ editor }) => {
  await crash(editor.page);
  const [page] = await windowsNow(editor);
  expect(await page!.evaluate(() => globalThis.orvandel!.listWindows())).toHaveLength(1);
});
