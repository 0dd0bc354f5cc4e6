import { expect, test } from 'vitest';
import { loadFonts } from './fonts.ts';
import { textWidth } from './measure.ts';

test('texts measure the same on every machine, also those measured before the fonts were there', async () => {
  const width = (text: string, bold = false) => Math.round(textWidth(text, { font: 'Calibri', size: 100, bold }));
  width('Widths');
  await loadFonts();
  expect(['Widths', 'Жук', 'Ωmega', '✓→∑'].map(text => width(text))).toEqual([290, 169, 289, 268]);
  expect(width('Widths', true)).toBe(297);
});
