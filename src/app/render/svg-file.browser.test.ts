import { beforeAll, expect, test } from 'vitest';
import { loadFonts } from '../core/text/fonts.ts';
import { textWidth } from '../core/text/measure.ts';
import { parseXml } from '../lib/xml.ts';
import { sampleDrawing } from './sample-drawing.ts';
import { svgFile } from './svg-file.ts';

beforeAll(loadFonts);

test('files for other programs bring their letters and keep texts as wide as they are', async () => {
  const { doc } = sampleDrawing();
  const file = parseXml(await svgFile(doc, doc.pages[0]!));
  const fonts = file.querySelector('style')!.textContent!;
  expect(fonts.match(/font-weight:\d+;font-style:\w+/g)).toEqual(
    expect.arrayContaining(['font-weight:400;font-style:normal', 'font-weight:700;font-style:italic']),
  );
  const word = [...file.querySelectorAll('text')].find(text => text.textContent === 'Readable')!;
  expect(Number(word.getAttribute('textLength'))).toBeCloseTo(textWidth('Readable', { size: 9 }), 3);
  // Where the width isn't kept, it stays centred.
  expect(word.getAttribute('text-anchor')).toBe('middle');
  // Programs that know only older words paint what is "transparent" black, and show no picture without a prefix.
  expect(file.querySelector('[fill="transparent"], [stroke="transparent"]')).toBeNull();
  expect(file.querySelector('image')!.getAttribute('xlink:href')).toMatch(/^data:/);
});
