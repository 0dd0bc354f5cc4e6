/*
 * Measures real texts in a browser, where widths come from font files and not from an estimate.
 * Sizes are 100 and widths are rounded, so the expected numbers show which font drew a text. The
 * later tests load faces themselves and then expect the widths kept so far to be measured anew.
 */
import { expect, test } from 'vitest';
import { loadFontsFor, SHIPPED_FACES } from './fonts.ts';
import { hasFont, isInstalled } from './installed.ts';
import { fontSpec, textWidth } from './measure.ts';

const width = (text: string, bold = false, font = 'Calibri') => Math.round(textWidth(text, { font, size: 100, bold }));

test('texts measure the same on every machine', () => {
  expect(['Widths', 'Жук', 'Ωmega', '✓→∑'].map(text => width(text))).toEqual([290, 169, 289, 268]);
  expect(width('Widths', true)).toBe(297);
});

test('labels that differ in a number are as wide as the browser writes them', () => {
  const surface = document.createElement('canvas').getContext('2d')!;
  surface.textRendering = 'geometricPrecision';
  for (const font of ['Calibri', 'Arial', 'Times New Roman']) {
    const style = { font, size: 100 };
    surface.font = fontSpec(style);
    for (const text of ['Step 1117', 'AV7401', '11', '117', 'T-1.741', '1'.repeat(20_000)])
      expect(textWidth(text, style)).toBeCloseTo(surface.measureText(text).width, 2);
  }
});

test('what was measured before its font was there is measured again', async () => {
  const late = () => width('Widths', false, 'Late');
  // This call also stores the width in the fallback font, which must be forgotten once the face is
  // there.
  expect(late()).not.toBe(290);
  const { url } = SHIPPED_FACES.find(face => /carlito-latin-400-normal/.test(face.url))!;
  const face = new FontFace('Late', `url("${url}")`);
  document.fonts.add(face);
  await face.load();
  // Widths are dropped on an event of the document's fonts, which may come after `load` resolves,
  // hence the polling.
  await expect.poll(late).toBe(290);
});

test('widely used fonts have stand-ins of their widths, and others are known to be missing', async () => {
  const fonts = ['Arial', 'Times New Roman', 'Courier New'];
  await loadFontsFor(() => fonts);
  const widths = fonts.map(font => width('Widths', false, font));
  expect(widths).toEqual([306, 285, 360]);
  // What the themes name has none of its own widths, but no text runs over for want of it.
  await loadFontsFor(() => ['Segoe UI', 'Corbel']);
  // Arimo draws Segoe UI and Carlito draws Corbel, so their widths equal those of Arial and
  // Calibri above.
  expect([width('Widths', false, 'Segoe UI'), width('Widths', false, 'Corbel')]).toEqual([306, 290]);
  expect(hasFont('Corbel')).toBe(false);
  expect([hasFont('Arial'), hasFont('No Such Font'), isInstalled('Carlito')]).toEqual([true, false, true]);
});
