import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { type Editor, reach } from './editor.ts';

/** The port of the browser that runs now. */
export const portOf = ({ folder }: Editor) =>
  readFileSync(join(folder, 'settings', 'Browser', 'DevToolsActivePort'), 'utf8').split('\n')[0]!;

/** Lets the page of a window crash. */
export async function crash(page: Page): Promise<void> {
  const crashed = page.waitForEvent('crash');
  const session = await page.context().newCDPSession(page);
  session.send('Page.crash').catch(() => {});
  await crashed;
}

/** The windows as they are once so many have come back: those of before are no use after a crash. */
export async function windowsNow(editor: Editor, count = 1): Promise<Page[]> {
  let browser: Browser | undefined;
  onTestFinished(() => browser?.close());
  // What hangs on a page that has crashed is tried again.
  const tryIt = async () => reach(portOf(editor), 20_000);
  for (;;) {
    browser = await tryIt().catch(() => undefined);
    const pages =
      browser
        ?.contexts()[0]
        ?.pages()
        .filter(page => page.url().includes('orvandel.localhost')) ?? [];
    if (pages.length >= count) return pages;
    await browser?.close();
    await pause(100);
  }
}
