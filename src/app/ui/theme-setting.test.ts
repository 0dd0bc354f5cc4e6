/*
 * Checks that a stored theme wins and that forced colours decide only without one, with
 * `matchMedia` stubbed before each call and restored after each case.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { settingsFrom } from '../core/store/settings.ts';
import { themeSetting } from './theme-setting.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  [{}, false, 'colorful'],
  [{}, true, 'system'],
  [{ theme: 'colorful' }, true, 'colorful'],
])('with the settings %j and forced colours %s the theme is %s', (stored, matches, theme) => {
  vi.stubGlobal('matchMedia', () => ({ matches }));
  expect(themeSetting(settingsFrom(stored))).toBe(theme);
});
