import type { Page } from 'playwright-core';
import { expect } from 'vitest';

/** Listens from now on to what a window tells its user in passing; gives a function that waits until it has said a text. */
export async function listenTo(page: Page): Promise<(text: string) => Promise<void>> {
  await page.waitForFunction(() => '__qv' in globalThis);
  const heard = await page.evaluateHandle(() => {
    const texts = new Set<string>();
    __qv.store.subscribe(() => __qv.store.toast && texts.add(__qv.store.toast.text));
    return texts;
  });
  return text => expect.poll(() => heard.evaluate(texts => [...texts])).toContain(text);
}
