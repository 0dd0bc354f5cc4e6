/*
 * Checks that the two icon tables share no names and that a lookup takes names exactly as written.
 */
import { expect, test } from 'vitest';
import { hasIcon } from './icon.tsx';
import * as LIBRARY_ICONS from './icons/library.ts';
import { OWN_ICONS } from './icons/own.ts';

test('every icon has one drawing', () => {
  expect(Object.keys(OWN_ICONS).filter(name => Object.hasOwn(LIBRARY_ICONS, name))).toEqual([]);
  // An inherited name such as 'constructor' must not pass for an icon.
  expect(['connector', 'bold', 'droplet', '', 'Bold', 'constructor'].map(hasIcon)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
});
