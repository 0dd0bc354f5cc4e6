/*
 * Checks that the window's title names the program and that the host lists exactly one window.
 */
import { expect } from 'vitest';
import { test } from './fixture.ts';

test('the editor opens in a window that reaches the host', async ({ editor }) => {
  expect(await editor.page.title()).toContain('Orvandel');
  const windows = await editor.page.evaluate(() => globalThis.orvandel?.listWindows());
  expect(windows).toHaveLength(1);
});
