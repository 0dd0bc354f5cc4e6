/*
 * Pins down which dictionary a language tag leads to: "german" has too many letters for a language
 * code, so it falls back to "en-US".
 */
import { expect, test } from 'vitest';
import { dictionaryFor, languageName } from './languages.ts';

test.each([
  ['', 'en-US'],
  ['en', 'en-US'],
  ['en-NZ', 'en-AU'],
  ['en_ie', 'en-GB'],
  ['en-ZA', 'en-ZA'],
  ['es-mx', 'es-MX'],
  ['es-ES', 'es'],
  ['pt-BR', 'pt'],
  ['de-AT', 'de'],
  ['zh-Hant', 'zh'],
  ['no', 'nb'],
  ['german', 'en-US'],
])('the dictionary for %j is %s', (tag, code) => {
  expect(dictionaryFor(tag)).toBe(code);
});

test('languages have the names that people know', () => {
  // "xx!" is no valid tag: Intl.DisplayNames throws, and the code itself comes back.
  expect(['en-GB', 'de', 'xx!'].map(languageName)).toEqual(['English (United Kingdom)', 'German', 'xx!']);
});
