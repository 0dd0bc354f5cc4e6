/*
 * Checks, in a visible window on a virtual screen, that the page has a title bar of its own and
 * that a second window can focus the first. Xvfb is started before the tests, and its display
 * number reaches the editor through the `options` fixture; without Xvfb the test is skipped.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { afterAll, beforeAll, expect } from 'vitest';
import { test as base } from './fixture.ts';

/** A screen in memory, for windows as people see them. */
let screen: ChildProcess;
let display = '';
/**
 * A missing program is reported in `error`; spawnSync doesn't throw for it.
 */
const hasScreen = spawnSync('Xvfb', ['-help']).error === undefined;

beforeAll(async () => {
  if (!hasScreen) return;
  screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  // Xvfb writes the number of the display it took to descriptor 3 once it is ready: `99` and a
  // newline become `:99`.
  display = await new Promise(done => screen.stdio[3]!.once('data', text => done(`:${String(text).trim()}`)));
});
afterAll(() => void screen?.kill());

const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: the runner wants the pattern
  options: async ({}, use) => {
    const env = { ORVANDEL_TEST: 'visible', DISPLAY: display, WAYLAND_DISPLAY: '' };
    await use({ html: '<!doctype html><title>Page</title>', env, settings: { window: { maximized: true } } });
  },
});

test.skipIf(!hasScreen)('a visible window has a title bar of its own', async ({ editor }) => {
  const { page } = editor;
  const bar = () =>
    page.evaluate(() => {
      const { windowControlsOverlay: bar } = navigator as Navigator & {
        windowControlsOverlay: { visible: boolean; getTitlebarAreaRect(): DOMRect };
      };
      return { visible: bar.visible, height: bar.getTitlebarAreaRect().height };
    });
  await expect.poll(bar).toMatchObject({ visible: true, height: expect.any(Number) });
  const second = await editor.opened(() => page.evaluate(() => globalThis.orvandel!.newWindow()));
  const windows = await page.evaluate(() => globalThis.orvandel!.listWindows());
  expect(windows).toHaveLength(2);
  await second.evaluate(([first]) => globalThis.orvandel!.focusWindow(first!.id), windows);
});
