import { icons } from 'lucide';
import { expect, test } from 'vitest';
import { hasIcon } from './icon.tsx';
import { LIBRARY_ICONS } from './icons/library.ts';
import { OWN_ICONS } from './icons/own.ts';

test('every name of the icon table has a drawing', () => {
  expect(Object.entries(LIBRARY_ICONS).filter(([, drawing]) => !Object.hasOwn(icons, drawing))).toEqual([]);
  expect(Object.keys(OWN_ICONS).filter(name => Object.hasOwn(LIBRARY_ICONS, name))).toEqual([]);
  expect(['connector', 'bold', 'droplet', '', 'Bold', 'constructor'].map(hasIcon)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
});
