import { expect, test } from 'vitest';
import { SHIPPED_FACES } from './fonts.ts';
import { textWidth } from './measure.ts';

const width = (text: string, bold = false, font = 'Calibri') => Math.round(textWidth(text, { font, size: 100, bold }));

test('texts measure the same on every machine', () => {
  expect(['Widths', 'Жук', 'Ωmega', '✓→∑'].map(text => width(text))).toEqual([290, 169, 289, 268]);
  expect(width('Widths', true)).toBe(297);
});

test('what was measured before its font was there is measured again', async () => {
  const late = () => width('Widths', false, 'Late');
  expect(late()).not.toBe(290);
  const { url } = SHIPPED_FACES.find(face => /carlito-latin-400-normal/.test(face.url))!;
  const face = new FontFace('Late', `url("${url}")`);
  document.fonts.add(face);
  await face.load();
  await expect.poll(late).toBe(290);
});
