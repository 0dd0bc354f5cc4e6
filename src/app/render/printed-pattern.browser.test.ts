/*
 * Draws one page twice, as shown on the screen and as printed, and compares the pixels of its
 * boxes, so printed lines must look like the pattern elements they replace.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../core/testing/drawing.ts';
import { pageSvg } from './page-svg.tsx';
import { svgImage } from './svg-image.ts';

/** Three pixels for each unit of a tile. */
const PPI = 250;

test('patterns are printed as lines that look the same', async () => {
  const look = (pattern: number) => ({
    fill: { type: 'pattern' as const, pattern, color: '#000000', color2: '#ffffff' },
    line: { pattern: 0 },
  });
  // Patterns 2 to 24 stand six to a row, which leaves the sixth place of the fourth row free at x
  // = 3.4, y = 2.2; the pencil box goes there.
  const shapes = Array.from({ length: 23 }, (_, i) => [
    `p${i + 2}`,
    box(0.4 + (i % 6) * 0.6, 0.4 + Math.floor(i / 6) * 0.6, 0.48, 0.48, { style: look(i + 2) }),
  ]);
  const pencil = { fill: { type: 'solid' as const, color: '#000000' }, effects: { sketch: { amount: 1, fill: true } } };
  shapes.push(['pencil', box(3.4, 2.2, 0.48, 0.48, { style: pencil })]);
  const doc = drawing(Object.fromEntries(shapes), { w: 4, h: 3 });
  const page = doc.pages[0]!;
  const pixels = async (printing: boolean) => {
    const { svg } = pageSvg(doc, page, { printing });
    // Makes sure that the two drawings really differ in kind; otherwise equal pixels would prove
    // nothing.
    expect(svg.includes('<pattern')).toBe(!printing);
    const surface = new OffscreenCanvas(4 * PPI, 3 * PPI).getContext('2d')!;
    surface.drawImage(await svgImage(svg), 0, 0, 4 * PPI, 3 * PPI);
    return surface;
  };
  const [shown, printed] = [await pixels(false), await pixels(true)];
  const differences = Object.values(page.shapes).map(({ x, y }) => {
    const [a, b] = [shown, printed].map(
      surface => surface.getImageData((x - 0.24) * PPI, (y - 0.24) * PPI, 0.48 * PPI, 0.48 * PPI).data,
    );
    // The mean difference of a colour byte, out of 255.
    return a!.reduce((sum, value, i) => sum + Math.abs(value - b![i]!), 0) / a!.length;
  });
  expect(Math.max(...differences)).toBeLessThan(4);
});
