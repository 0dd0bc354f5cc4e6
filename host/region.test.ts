/*
 * Checks that LC_ALL goes before LC_TIME, and that LANG has no say in dates.
 */
import { expect, test } from 'vitest';
import { dateLocale } from './region.ts';

test('dates are written as the system says, whatever language its windows speak', () => {
  expect(dateLocale({ LANG: 'en_US.UTF-8', LC_TIME: 'de_DE.UTF-8' })).toBe('de-DE');
  expect(dateLocale({ LC_TIME: 'de_DE.UTF-8', LC_ALL: 'fr_FR' })).toBe('fr-FR');
});
