/*
 * Checks which formats `numberFormat` reduces to digits and quoted text, and for which it gives
 * nothing.
 */
import { expect, test } from 'vitest';
import { numberFormat } from './number-format.ts';

// Without a code the id is looked up among the built-in formats; with one, the id has no effect.
test.each<[id: number, code: string | undefined, format: string | undefined]>([
  [0, undefined, undefined],
  [9, undefined, '0%'],
  [44, String.raw`_-* #,##0.00\ "€"_-;\-* #,##0.00\ "€"_-;_-* "-"??\ "€"_-;_-@_-`, '#,##0.00 "€"'],
  [164, '[$CHF-807] #,##0', '"CHF" #,##0'],
  [165, '[Red]0.0', '0.0'],
  [166, 'General', undefined],
  [167, '0', undefined],
  [168, '# ?/?', undefined],
  [169, '0.00E+00', undefined],
  [170, '0.0,,"M"', undefined],
  [171, '@', undefined],
])('the format %i %j shows numbers as %j', (id, code, format) => expect(numberFormat(id, code)).toBe(format));
