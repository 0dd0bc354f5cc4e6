/*
 * Checks how key names in a text become macOS signs. Each case sets the shared `system.isMac`
 * itself, so it is put back afterwards to keep one case from colouring the next.
 */
import { afterEach, expect, test } from 'vitest';
import { system } from '../lib/system.ts';
import { shownKeys } from './shown-keys.ts';

const before = system.isMac;
afterEach(() => {
  system.isMac = before;
});

test.each([
  ['Ctrl+C', '⌘C'],
  ['Undo Move (Ctrl+Z)', 'Undo Move (⌘Z)'],
  ['Ctrl+Shift+>, Ctrl+=', '⌘⇧>, ⌘='],
  ['Ctrl+Alt+Shift+F5', '⌘⌥⇧F5'],
  ['Ctrl+H', '⌃H'],
  ['Ctrl+Shift+M', '⌘⇧M'],
  ['F12', 'F12'],
  ['8.5 x 11 in', '8.5 x 11 in'],
])('%s is %s on macOS, and itself elsewhere', (text, shown) => {
  system.isMac = true;
  expect(shownKeys(text)).toBe(shown);
  system.isMac = false;
  expect(shownKeys(text)).toBe(text);
});
