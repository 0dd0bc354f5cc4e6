/*
 * Tries the host through the page's bridge, with a bare page in place of the editor's. Most tests
 * share one host: the `editor` fixture opens a window in it for the test, and afterwards closes
 * all but the first, which keeps the host alive. Tests that end the host or depend on which
 * windows it has use `aloneTest`. A call goes from `ask` into the page and over the bridge to the
 * host, and its answer comes back the same way; dialogs are answered by `editor.answer` or by real
 * clicks and keys.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
import type { Page } from 'playwright-core';
import { test as base, describe, expect } from 'vitest';
import type { Bridge, MirrorInit } from '../../host/bridge.ts';
import type { FileDialog } from '../../host/shell/file-dialogs.ts';
import { ownFileDialog } from '../../host/shell/folder-dialog.ts';
import type { FolderView } from '../../host/shell/page-folder.ts';
import type { ShellWindow } from '../../host/shell/window.ts';
import { disk } from '../../host/testing-disk.ts';
import { type Editor, startEditor } from './editor.ts';
import { test as ownTest } from './fixture.ts';
import { removeFolder } from './remove-folder.ts';

const html = '<!doctype html><title>Page</title><input><p>Text</p>';

/** A host of its own with a page that does nothing by itself. */
const aloneTest = ownTest.extend({ options: { html } });

/** One host for all of these tests; each gets a window of its own. */
const test = base.extend<{ shared: Editor; editor: Editor }>({
  shared: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner wants the pattern
    async ({}, use) => {
      const editor = await startEditor({ html });
      await use(editor);
      await editor.stop();
      await removeFolder(editor.folder);
    },
    { scope: 'file' },
  ],
  editor: async ({ shared }, use) => {
    // Emptied in place, as the listener that `startEditor` set up keeps pushing to this same
    // array.
    shared.reports.length = 0;
    const page = await shared.opened(() => ask(shared.page, 'newWindow'));
    await use({ ...shared, page });
    const windows = shared.context.pages().filter(one => one !== shared.page);
    // Windows that the test itself opened go too. One may vanish before its answer arrives, and
    // that rejection means nothing here.
    await Promise.all(windows.map(one => ask(one, 'closeConfirmed').catch(() => {})));
  },
});

/** Calls one method of the page's bridge. */
function ask<Name extends keyof Bridge>(page: Page, name: Name, ...values: unknown[]): Promise<unknown> {
  // The bridge lives in the page, so the method goes there by name and is looked up on the spot.
  return page.evaluate(([method, all]) => (globalThis.orvandel![method] as (...values: unknown[]) => unknown)(...all), [
    name as keyof Bridge,
    values,
  ] as const);
}

test('bytes and texts go both ways whole, small and large', async ({ editor: { page, folder } }) => {
  // The folder doesn't exist yet, so the write has to make it.
  const path = join(folder, 'new folder', 'bytes');
  const results = await page.evaluate(async path => {
    const host = globalThis.orvandel!;
    const same = async (size: number) => {
      // The values wrap at 256: item 37 would be 259 and becomes 3. The length is compared as
      // well, since `every` is true for an empty array.
      const bytes = Uint8Array.from({ length: size }, (_, i) => i * 7);
      await host.writeFile(path, bytes);
      const read = await host.readFile(path);
      return read.length === size && read.every((byte, i) => byte === bytes[i]);
    };
    return [await same(0), await same(1000), await same(3_000_000), (await host.stat(path))?.size];
  }, path);
  expect(results).toEqual([true, true, true, 3_000_000]);
  // These characters take two, three and four bytes in UTF-8, so a text cut at the wrong byte
  // would show, and the row of x makes it longer than a million characters.
  const text = `Grüße 你好 🎈 \u2028 ${'x'.repeat(1_200_000)}`;
  await ask(page, 'writeFile', path, text);
  expect(await ask(page, 'readText', path)).toBe(text);
  expect(readFileSync(path, 'utf8')).toBe(text);
  await expect(ask(page, 'readFile', join(folder, 'missing'))).rejects.toThrow('ENOENT');
});

test('what a file on the disk has is taken from there, and everything else from the page', async ({
  editor: { page, folder },
}) => {
  const old = join(folder, 'old');
  writeFileSync(old, 'A photo');
  const path = join(folder, 'fresh');
  const checksum = crc32('photo');
  const asked = await page.evaluate(
    async ([old, path, checksum]) => {
      const whole = new TextEncoder().encode('One photo, one Photo.');
      const asked: string[] = [];
      // Both places below claim that five bytes with the checksum of 'photo' lie in the old file.
      // At 2 they do; at 0 there is 'A pho', so that claim doesn't hold.
      const place = { length: 5, checksum, places: [{ path: old, at: 2 }] };
      await globalThis.orvandel!.writeFile(path, {
        length: whole.length,
        subarray(from, to) {
          asked.push(`${from}-${to}`);
          return whole.subarray(from, to);
        },
        known: [
          { ...place, at: 4 },
          { ...place, at: 15, places: [{ path: old, at: 0 }] },
        ],
      });
      return asked;
    },
    [old, path, checksum] as const,
  );
  // Bytes 4 to 8 come from the old file, and the page isn't asked for them. It is asked for 15 to
  // 19 because the checksum didn't match, and the capital P shows that its bytes were used.
  expect([readFileSync(path, 'utf8'), asked]).toEqual(['One photo, one Photo.', ['0-4', '9-15', '15-20', '20-21']]);
});

test('a file whose window closes while it is written stays as it was, and can be written again', async ({
  editor: { page, folder },
  shared,
}) => {
  const path = join(folder, 'half');
  writeFileSync(path, 'old');
  await page.evaluate(path => {
    // Makes its pieces on demand, so the page can offer a billion bytes without holding them, and
    // the write lasts long enough to be cut off.
    const subarray = (from: number, to: number) => new Uint8Array(to - from);
    globalThis.orvandel!.writeFile(path, { length: 1e9, subarray }).catch(() => {});
  }, path);
  const files = () => readdirSync(folder).filter(name => name.startsWith('half'));
  // A second name beside `half` means that the write has begun while the old file is still in
  // place.
  await expect.poll(files).toHaveLength(2);
  await ask(page, 'closeConfirmed').catch(() => {});
  await expect.poll(files, { timeout: 20_000 }).toEqual(['half']);
  expect(readFileSync(path, 'utf8')).toBe('old');
  // The test's own window is gone, so the first one writes.
  await ask(shared.page, 'writeFile', path, 'new');
  expect(readFileSync(path, 'utf8')).toBe('new');
});

test('a call takes no time that anyone notices', async ({ editor: { page } }) => {
  const time = await page.evaluate(async () => {
    const times: number[] = [];
    for (let i = 0; i < 200; i++) {
      const started = performance.now();
      await globalThis.orvandel!.getRecent();
      times.push(performance.now() - started);
    }
    // A busy machine delays some of them, a fault in the way that calls take delays all.
    return Math.min(...times);
  });
  expect(time).toBeLessThan(50);
});

describe('dialogs', () => {
  test('take the answers of a test, and remember the folder', async ({ editor }) => {
    const { page, folder } = editor;
    const inFolder = (name: string) => join(folder, name);
    writeFileSync(inFolder('old.orvandel'), '');
    const filters = [{ name: 'Orvandel Drawing', extensions: ['orvandel'] }];
    // Answers for the next four dialogs: a path, a list for `multi`, Cancel, and a name without an
    // extension, which gets the filter's.
    await editor.answer(inFolder('a.vsdx'), [inFolder('a.vsdx'), inFolder('b.vsdx')], null, inFolder('new'));
    expect(await ask(page, 'openDialog')).toBe(inFolder('a.vsdx'));
    expect(await ask(page, 'openDialog', { multi: true })).toEqual([inFolder('a.vsdx'), inFolder('b.vsdx')]);
    expect(await ask(page, 'folderDialog')).toBeNull();
    expect(await ask(page, 'saveDialog', { filters })).toBe(inFolder('new.orvandel'));
    // The dialog proposes `Drawing1` in the folder that the earlier answers came from.
    expect(editor.reports.at(-1)).toEqual([
      'dialog',
      { kind: 'save', title: 'Save As', path: inFolder('Drawing1'), filters },
    ]);
    // What follows the last dot isn't an extension of the filter, so it counts as part of the
    // name: `Plan 1.2` becomes `Plan 1.2.orvandel`.
    for (const name of ['Plan 1.2', 'Dr. Smith', 'Plan v2.final', 'plan.png']) {
      await editor.answer(inFolder(name));
      expect(await ask(page, 'saveDialog', { filters })).toBe(inFolder(`${name}.orvandel`));
    }
    // `.JPEG` will do for the proposed `.jpg`, so nothing is added to it.
    await editor.answer(inFolder('photo.JPEG'));
    expect(await ask(page, 'saveDialog', { name: 'Drawing1.jpg' })).toBe(inFolder('photo.JPEG'));
    // `old` becomes `old.orvandel`, which exists; button 1 declines to replace it, and the caller
    // gets null as it does for Cancel.
    await editor.answer(inFolder('old'), 1);
    expect(await ask(page, 'saveDialog', { filters })).toBeNull();
    expect(editor.reports.at(-1)).toMatchObject(['message', { message: expect.stringContaining('old.orvandel') }]);
  });

  test('a message box is drawn in the window and answers with its button', async ({ editor: { page } }) => {
    const box = { message: 'Save?', detail: 'Or lose it.', buttons: ['Save', "Don't Save", 'Cancel'], cancelId: 2 };
    // Not awaited yet: the promise settles when a button is pressed, and awaiting it here would
    // block the click that does so.
    const clicked = ask(page, 'message', box);
    await page.getByRole('button', { name: "Don't Save" }).click();
    expect(await clicked).toBe(1);
    const escaped = ask(page, 'message', box);
    await page.getByRole('alertdialog', { name: 'Save?' }).waitFor();
    // Escape gives `cancelId`, here 2, while Enter further down gives the first button, 0.
    await page.keyboard.press('Escape');
    expect(await escaped).toBe(2);
    const entered = ask(page, 'message', box);
    await page.getByRole('alertdialog').waitFor();
    await page.keyboard.press('Enter');
    expect(await entered).toBe(0);
  });

  test('one that comes up by itself takes no answer from what is being typed', async ({ editor: { page } }) => {
    const late = ask(page, 'message', { message: 'Too late.', buttons: ['Save As...', 'Keep Waiting'], name: 'late' });
    await page.getByRole('alertdialog').waitFor();
    // Spaces and Enter would press a button that has the focus. The box has to outlast them, and
    // the answer 1 shows that the click gave it.
    await page.keyboard.type('so on ');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Keep Waiting' }).click();
    expect(await late).toBe(1);
  });
});

test('the own file dialog walks through folders', async ({ editor: { page, folder } }) => {
  mkdirSync(join(folder, 'Plans', 'Old'), { recursive: true });
  for (const name of ['a.vsdx', 'b.vsdx', 'note.txt']) writeFileSync(join(folder, 'Plans', name), '');
  // `ownFileDialog` runs in the test's own process here, and all it gets of a window is a way to
  // run its view in the page.
  const window = {
    run: (task: (view: FolderView) => unknown, view: FolderView) => page.evaluate(task, view),
  } as unknown as ShellWindow;
  // Collects the paths that the dialog asks about before it saves. `push` gives the new length, so
  // the first question is refused and later ones are agreed to.
  const asked: string[] = [];
  const choose = (dialog: Partial<FileDialog>) =>
    ownFileDialog(
      window,
      { kind: 'open', title: 'Open', path: `${folder}/`, filters: [], ...dialog },
      folder,
      disk,
      async path => asked.push(path) > 1,
    );
  const filters = [
    { name: 'Visio', extensions: ['vsdx'] },
    { name: 'All', extensions: ['*'] },
  ];
  const file = (name: string) => page.getByRole('option').filter({ hasText: name });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

  const several = choose({ multi: true, filters });
  await file('Plans').dblclick();
  await file('a.vsdx').click();
  // The first filter hides `note.txt`; it comes up further down, once 'All' is chosen.
  expect(await file('note').count()).toBe(0);
  await file('b.vsdx').click({ modifiers: ['Control'] });
  await press('Open');
  expect(await several).toEqual(['a.vsdx', 'b.vsdx'].map(name => join(folder, 'Plans', name)));

  const saved = choose({ kind: 'save', path: join(folder, 'Plans', 'a.vsdx'), filters });
  await page.getByRole('combobox').selectOption('All');
  await file('note').waitFor();
  await press('Save');
  // Waits for the refusal, which leaves the dialog open, before Save is pressed again.
  await expect.poll(() => asked).toHaveLength(1);
  await press('Save');
  expect(await saved).toEqual([join(folder, 'Plans', 'a.vsdx')]);

  const cancelled = choose({ kind: 'folder' });
  await page.getByRole('dialog', { name: 'Open' }).waitFor();
  await page.keyboard.press('End');
  // The list names its current option by id, as screen readers need it; after End this must be the
  // last one.
  const spoken = await page.getByRole('listbox').getAttribute('aria-activedescendant');
  expect(await page.locator(`#${spoken}`).textContent()).toBe(await page.getByRole('option').last().textContent());
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await cancelled).toEqual([]);
  const picked = choose({ kind: 'folder' });
  // One click selects the folder without going into it, so the answer is `Plans` itself.
  await file('Plans').click();
  await press('Select Folder');
  expect(await picked).toEqual([join(folder, 'Plans')]);

  // Without the mouse: into the folder, down to its second file, and back to a new folder.
  const byKeys = choose({ multi: true, filters });
  const list = page.getByRole('listbox');
  await file('Plans').waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('p');
  await page.keyboard.press('Enter');
  await file('b.vsdx').waitFor();
  // After the step into the folder the list must still have the focus, or the keys that follow
  // would miss it.
  expect(await list.evaluate(one => one === document.activeElement)).toBe(true);
  // End goes to `b.vsdx`, Shift with the arrow adds `a.vsdx` above it, and Enter opens both.
  for (const key of ['End', 'Shift+ArrowUp', 'Enter']) await page.keyboard.press(key);
  expect(await byKeys).toEqual(['a.vsdx', 'b.vsdx'].map(name => join(folder, 'Plans', name)));

  const types = [filters[0]!, { name: 'Own', extensions: ['orvandel'] }];
  // There is no folder `gone`; the dialog shows `folder` instead, and `Letters` is made in there.
  const inNew = choose({ kind: 'save', path: join(folder, 'gone', 'Dr. Smith.vsdx'), filters: types });
  await page.getByRole('combobox').selectOption('Own');
  // Another type swaps the extension alone, and the dot in `Dr.` stays.
  await expect.poll(() => page.getByLabel('File name').inputValue()).toBe('Dr. Smith.orvandel');
  await press('New Folder');
  await page.keyboard.type('Letters');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Letters', exact: true }).waitFor();
  await page.getByLabel('File name').fill('Dr. Jones');
  await press('Save');
  expect(await inNew).toEqual([join(folder, 'Letters', 'Dr. Jones.orvandel')]);
});

describe('windows', () => {
  aloneTest('a window stays until its page confirms that it may close', async ({ editor }) => {
    const { page, host } = editor;
    await page.evaluate(() => {
      globalThis.orvandel!.onRequestClose(() => {
        document.title = 'asked';
      });
      // What a frame shows is no wish of the page to go elsewhere.
      document.body.append(Object.assign(document.createElement('iframe'), { srcdoc: 'Preview' }));
    });
    // The first frame is the page itself, the second the one just added.
    const [, frame] = page.frames();
    await frame!.getByText('Preview').waitFor();
    // The handler confirms nothing, so the window must still be there to show the new title.
    await page.close({ runBeforeUnload: true });
    await page.waitForFunction(() => document.title === 'asked');
    // Closing the only window ends the host, which is why this test can't use the shared one.
    const ended = new Promise(done => host.once('exit', done));
    await ask(page, 'closeConfirmed').catch(() => {});
    expect(await ended).toBe(0);
  });

  test('a shared drawing reaches the new window once, and changes go to the others only', async ({ editor }) => {
    const { page } = editor;
    const mirror = { session: 's', no: 2, doc: { text: 'x'.repeat(1_500_000) } } as unknown as MirrorInit;
    await ask(page, 'setSession', 's');
    const second = await editor.opened(() => ask(page, 'newWindow', { mirror }));
    const third = await editor.opened(() => ask(page, 'newWindow', { mirror }));
    expect(await ask(second, 'mirrorInit')).toMatchObject({ no: 2, doc: mirror.doc });
    // The same mirror was passed twice, yet the numbers differ: the first new window has the 2 it
    // was given, the next one 3.
    expect(await ask(third, 'mirrorInit')).toMatchObject({ no: 3 });
    // Opened without a mirror, this window isn't in the session and must hear nothing.
    const alone = await editor.opened(() => ask(page, 'newWindow'));
    for (const one of [page, second, third, alone])
      await one.evaluate(() => {
        document.title = 'heard:';
        globalThis.orvandel!.onDocSync(({ label, change }) => {
          document.title += ` ${label} ${(change as string).length}`;
        });
      });
    // `after` names the state that a change builds on, and `state` the one it leads to. A change
    // is taken only if it builds on the latest state; otherwise the answer is false and nobody
    // hears of it.
    const send = (label: string, length: number, after: string) =>
      second.evaluate(
        ([label, length, after]) => {
          const change = 'x'.repeat(length);
          return globalThis.orvandel!.docSync({ session: 's', label, change, after, state: label } as never);
        },
        [label, length, after] as const,
      );
    // Sent together, both are taken, as 'small' builds on 'large'. It must not overtake it either,
    // though it is far shorter.
    expect(await Promise.all([send('large', 2_000_000, 'start'), send('small', 10, 'large')])).toEqual([true, true]);
    // Another window's change was first.
    expect(await send('late', 10, 'large')).toBe(false);
    for (const one of [page, third])
      await one.waitForFunction(() => document.title === 'heard: large 2000000 small 10');
    // The sender doesn't hear its own changes, and the window outside the session hears none.
    expect(await Promise.all([second.title(), alone.title()])).toEqual(['heard:', 'heard:']);

    await send('last', 2_000_000, 'small');
    // Whoever has an answer has heard all that was said before it.
    const heard = () => globalThis.orvandel!.sessionPeers().then(() => document.title);
    expect(await page.evaluate(heard)).toMatch(/ last 2000000$/);
  });

  test('a window that the others left their drawing to is asked once it listens', async ({ editor }) => {
    const mirror = { session: 'left', doc: {} } as unknown as MirrorInit;
    await ask(editor.page, 'setSession', 'left');
    const heir = await editor.opened(() => ask(editor.page, 'newWindow', { mirror }));
    await ask(editor.page, 'closeConfirmed').catch(() => {});
    // Once there are no peers, the other window is gone and this one has the drawing to itself.
    await expect.poll(() => ask(heir, 'sessionPeers')).toBe(0);
    await heir.close({ runBeforeUnload: true });
    // Gives the wish to close time to reach the host while nobody listens. The listener added next
    // must still be called for it, or its promise stays open and the test times out.
    await heir.waitForTimeout(300);
    await heir.evaluate(() => new Promise<void>(done => void globalThis.orvandel!.onRequestClose(done)));
  });

  aloneTest('bounds are kept, and used by the first window only', async ({ editor }) => {
    const { page, folder } = editor;
    const second = await editor.opened(() => ask(page, 'newWindow'));
    await ask(page, 'arrangeWindows', 'vertical');
    // Side by side, the second window begins where the first one's 800 pixels end.
    await expect.poll(() => second.evaluate(() => [screenX, outerWidth])).toEqual([800, 800]);
    const settings = () => JSON.parse(readFileSync(join(folder, 'settings', 'settings.json'), 'utf8'));
    await expect.poll(settings).toMatchObject({ window: { width: 800, maximized: false } });
    expect(await ask(page, 'fullScreen', true)).toBe(true);
    expect(await ask(page, 'fullScreen', false)).toBe(false);
  });

  test('a shortcut of the browser’s own, which knows no host, opens a real window', async ({ editor }) => {
    const session = await editor.context.browser()!.newBrowserCDPSession();
    const pages = () => editor.context.pages().length;
    const before = pages();
    // Opens a page straight in the browser, without a call to the host, at the address of the
    // editor's page.
    await session.send('Target.createTarget', { url: new URL('/index.html', editor.page.url()).href });
    // The host has to list it as a window of its own, and the browser must end up with one page
    // more, not two.
    await expect.poll(() => ask(editor.page, 'listWindows')).toHaveLength(before + 1);
    await expect.poll(pages).toBe(before + 1);
  });

  test('only the editor’s own page gets the bridge', async ({ editor }) => {
    const { page, folder } = editor;
    writeFileSync(join(folder, 'build', 'page', 'other.html'), 'Other');
    const found = await page.evaluate(async () => {
      const frame = document.createElement('iframe');
      frame.src = '/other.html';
      document.body.append(frame);
      await new Promise(done => {
        frame.onload = done;
      });
      const inside = frame.contentWindow as unknown as Record<string, unknown>;
      // Neither object of the bridge exists in the frame, and the text of the other file doesn't
      // show up in it.
      return [typeof inside.orvandel, typeof inside.orvandelSend, frame.contentDocument?.body.textContent];
    });
    expect(found).toEqual(['undefined', 'undefined', '']);
    await page.evaluate(() => {
      document.body.insertAdjacentHTML('beforeend', '<a href="https://example.org/a">Away</a>');
    });
    await page.getByText('Away').click();
    // The address goes to the host to be opened outside, which a test sees as a report, and the
    // page stays where it is.
    await expect.poll(() => editor.reports).toEqual([['open', 'https://example.org/a']]);
    // A page that goes elsewhere by itself would lose its drawing.
    await page.evaluate(() => {
      location.href = 'https://example.org/b';
    });
    await expect.poll(() => editor.reports.length).toBe(2);
    // A `file:` address is not passed on: the last report is still the one from before.
    expect(await ask(page, 'openExternal', 'file:///etc/passwd')).toBeUndefined();
    expect(editor.reports.at(-1)).toEqual(['open', 'https://example.org/b']);
  });
});

test('a dropped file has a path, a made one has none', async ({ editor: { page, folder, context } }) => {
  const path = join(folder, 'Übung 1.txt');
  writeFileSync(path, 'x');
  await page.evaluate(() => {
    // Without this the browser takes the page for no place to drop on, and `drop` never fires.
    addEventListener('dragover', event => event.preventDefault());
    addEventListener('drop', async event => {
      event.preventDefault();
      document.title = await globalThis.orvandel!.pathFor(event.dataTransfer!.files[0]!);
    });
  });
  const session = await context.newCDPSession(page);
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  // A drop has to follow the entering and the moving, as in a real drag.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, x: 50, y: 50, data });
  await page.waitForFunction(() => document.title.includes('bung'));
  expect(await page.title()).toBe(path);
  expect(await page.evaluate(() => globalThis.orvandel!.pathFor(new File(['x'], 'made.txt')))).toBe('');
});

test('shapes, text and a picture cross the clipboard to another window', async ({ editor }) => {
  const { page } = editor;
  const png =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  // The shapes travel as a string that the host hands back unread, next to the forms that other
  // programs understand.
  const clip = { text: 'A', html: '<b>A</b>', image: png, shapes: '{"shapes":[1]}' };
  expect(await ask(page, 'clipWrite', {})).toBe(false);
  expect(await ask(page, 'clipWrite', clip)).toBe(true);
  const second = await editor.opened(() => ask(page, 'newWindow'));
  const found = (await ask(second, 'clipRead')) as Record<string, string>;
  expect(found).toMatchObject({ text: 'A', shapes: clip.shapes, html: expect.stringContaining('<b>A</b>') });
  expect(found.image).toMatch(/^data:image\/png;base64,/);
  // A system that keeps only the text.
  await second.evaluate(() => navigator.clipboard.writeText('A'));
  expect(await ask(second, 'clipRead')).toMatchObject({ shapes: clip.shapes });
  // The text 'A' was the same as the one copied with the shapes, so they were still offered. 'B'
  // differs, and they are dropped together with the picture.
  await second.evaluate(() => navigator.clipboard.writeText('B'));
  expect(await ask(page, 'clipRead')).toMatchObject({ shapes: null, text: 'B', image: null });
});

test('pages become PDF files of their own size, two at once', async ({ editor: { page } }) => {
  const css = '@page { size: 5in 3in } @page wide { size: 10in 4in } .wide { page: wide }';
  const print = (outline: boolean) =>
    page.evaluate(
      async ([css, outline]) => {
        // The script would replace the whole body by 'no'; the two page sizes found below show
        // that it didn't run.
        const html = '<h1>One</h1><script>document.body.textContent = "no"</script><div class="wide">Two</div>';
        const bytes = await globalThis.orvandel!.printToPDF(html, { css: css as string, outline: outline as boolean });
        return String.fromCharCode(...bytes);
      },
      [css, outline] as const,
    );
  // Printed at the same time, the two must not get each other's options: the second has tags and
  // an outline, the first neither.
  const [plain, outlined] = await Promise.all([print(false), print(true)]);
  expect(plain.slice(0, 5)).toBe('%PDF-');
  const sizes = [...plain.matchAll(/MediaBox\s*\[([^\]]*)\]/g)].map(match => match[1]!.trim());
  // In points, 72 to the inch: 5 by 3 inches are 360 by 216, and 10 by 4 are 720 by 288.
  expect(sizes).toEqual(['0 0 360 216', '0 0 720 288']);
  expect([plain, outlined].map(text => /StructTreeRoot/.test(text))).toEqual([false, true]);
  expect([plain, outlined].map(text => /Outlines/.test(text))).toEqual([false, true]);
  expect(await ask(page, 'printers')).toEqual([]);
  // With no printer the call still resolves, and says in `ok` that nothing was printed.
  expect(await ask(page, 'print', '<p>x')).toMatchObject({ ok: false });
});
