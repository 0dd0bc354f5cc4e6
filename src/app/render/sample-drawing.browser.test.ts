/*
 * Draws the sample page to a PNG, reads its pixels back through a canvas and lists by name the
 * samples that left too little ink or spilled over.
 */
import { beforeAll, expect, test } from 'vitest';
import { loadFonts } from '../core/text/fonts.ts';
import { pagePng } from './picture-file.ts';
import { sampleDrawing } from './sample-drawing.ts';

const PPI = 48;

beforeAll(loadFonts);

test('everything that can be drawn shows, and stays in its cell', async () => {
  const { doc, samples } = sampleDrawing();
  const picture = await createImageBitmap(new Blob([await pagePng(doc, doc.pages[0]!, PPI)]));
  const surface = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  surface.drawImage(picture, 0, 0);
  /** How many pixels of a rectangle in inches are not white. */
  const ink = (x: number, y: number, w: number, h: number) => {
    const { data } = surface.getImageData(
      Math.round(x * PPI),
      Math.round(y * PPI),
      Math.round(w * PPI),
      Math.round(h * PPI),
    );
    let count = 0;
    // One low channel is enough, so a pale yellow counts through its blue.
    for (let i = 0; i < data.length; i += 4) if (Math.min(data[i]!, data[i + 1]!, data[i + 2]!) < 240) count++;
    return count;
  };
  const margin = 0.05;
  // The strip under a cell is kept for its name and stays empty here, as no names are asked for;
  // ink in it counts as outside.
  const found = samples.map(({ name, cell: { x, y, w, h } }) => ({
    name,
    drawn: ink(x, y, w, h) > 15,
    outside: ink(x, y, margin, h) + ink(x + w - margin, y, margin, h) + ink(x, y + h, w, 0.15),
  }));
  expect(found.filter(sample => !sample.drawn || sample.outside > 0)).toEqual([]);
});
