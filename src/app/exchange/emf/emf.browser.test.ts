/*
 * Writes small drawings with pageEmf and checks them from two sides. The types of the records are
 * read straight from the bytes, which shows what was written and in what order. Otherwise
 * metafileToSvg turns the file back into an SVG, whose numbers are compared as text or which the
 * browser paints so that single pixels can be read. Such pixels are compared with some tolerance
 * where colours are blended or graded.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { metafileToSvg } from '../../lib/metafile/metafile.ts';
import { pageEmf } from './page-emf.ts';

const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"><rect width="20" height="10" fill="#f00"/></svg>',
)}`;

/**
 * Walks from record to record by the size that each has in its second value, and collects their
 * types. Each call also checks the header: the length at byte 48 and the count at 52, in which the
 * header itself is included.
 */
async function records(...args: Parameters<typeof pageEmf>): Promise<number[]> {
  const file = await pageEmf(...args);
  const view = new DataView(file.buffer);
  const types: number[] = [];
  for (let at = 0; at < file.length; at += view.getUint32(at + 4, true)) types.push(view.getUint32(at, true));
  expect([view.getUint32(48, true), view.getUint32(52, true)]).toEqual([file.length, types.length]);
  return types;
}

/**
 * Draws just the pixel in the middle of an image onto a canvas of one pixel, and returns its red,
 * green, blue and opacity. Decoding has to finish first, as width and height are needed for the
 * place.
 */
async function middleOf(address: string): Promise<number[]> {
  const image = new Image();
  image.src = address;
  await image.decode();
  const surface = new OffscreenCanvas(1, 1).getContext('2d')!;
  surface.drawImage(image, image.width / 2, image.height / 2, 1, 1, 0, 0, 1, 1);
  return [...surface.getImageData(0, 0, 1, 1).data];
}

test('an empty page is its background', async () => {
  const doc = drawing({}, { w: 4, h: 2 });
  // The outline of the page: a start, four corners and a closed end.
  const path = [59, 27, 54, 54, 54, 61, 60];
  // The header comes first, then the three settings of pageEmf; 14 is the end that file() adds.
  expect(await records(doc, doc.pages[0]!, {})).toEqual([1, 17, 18, 22, 37, 39, 37, 19, ...path, 62, 37, 37, 40, 14]);
});

test('shapes, texts and pictures come back where they were', async () => {
  const style = { fill: { type: 'solid' as const, color: '#336699' }, line: { color: '#112233', weight: 7.2 } };
  const doc = drawing(
    {
      a: box(2, 1, 2, 1, { style, text: { paras: [{ runs: [{ t: 'Größe 𝄞' }] }] } }),
      b: line([1, 3], [3, 3], { style: { line: { color: '#ff0000', weight: 3.6, pattern: 2 } } }),
      c: box(5, 3, 1, 0.5, {
        kind: 'image',
        geom: { t: 'none' },
        image: { asset: 'p', crop: { l: 0.5, t: 0, r: 0, b: 0 } },
      }),
    },
    { w: 8, h: 4 },
  );
  doc.assets.p = { mime: 'image/svg+xml', data: PICTURE };
  const svg = metafileToSvg(await pageEmf(doc, doc.pages[0]!, {}))!;
  expect(svg).toMatch(/^<svg [^>]*viewBox="0 0 7680 3840" width="8in" height="4in"/);
  // At 960 units an inch, a box 2 wide around x = 2 reaches from 960 to 2880, and a line of 7.2
  // points is 7.2 / 72 × 960 = 96 wide.
  expect(svg).toMatch(
    /<path d="M960 480L2880 480L2880 1440L960 1440Z" fill="#336699"[^>]* stroke="#112233" stroke-width="96"/,
  );
  expect(svg).toMatch(
    /<path d="M960 2880L2880 2880" fill="none" stroke="#ff0000" stroke-width="48" stroke-dasharray="288 144"/,
  );
  // The letters may be spread over several tspans, so these are taken out before comparing.
  expect(svg.replace(/<\/?tspan[^>]*>/g, '')).toMatch(/<text[^>]*>Größe 𝄞</);
  const [, picture] = /<image [^>]*x="4320" y="2640" width="960" height="480"[^>]* href="([^"]*)"/.exec(svg)!;
  expect(await middleOf(picture!)).toEqual([255, 0, 0, 255]);
  // A selection of the line alone must not bring the text along.
  expect(await records(doc, doc.pages[0]!, { area: 'selection', ids: ['b'] })).not.toContain(84);
});

test('gradients of fills and lines lead from colour to colour, and soft edges are soft', async () => {
  const stops = [
    { pos: 0, color: '#000080' },
    { pos: 1, color: '#ffffff' },
  ];
  const fill = { type: 'gradient' as const, gradient: { kind: 'linear' as const, angle: 0, stops } };
  const doc = drawing(
    {
      a: box(1, 1, 1, 1, { style: { fill } }),
      b: box(3, 1, 1, 1, { style: { fill: { type: 'solid', color: '#000080' }, effects: { softEdges: 20 } } }),
      c: line([0, 1.8], [4, 1.8], { style: { line: { weight: 14, gradient: { angle: 0, stops } } } }),
    },
    { w: 4, h: 2 },
  );
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(metafileToSvg(await pageEmf(doc, doc.pages[0]!, {}))!)}`;
  await image.decode();
  const surface = new OffscreenCanvas(400, 200).getContext('2d')!;
  surface.drawImage(image, 0, 0, 400, 200);
  const redAt = (x: number, y: number) => surface.getImageData(x, y, 1, 1).data[0]!;
  // The line runs over all 400 pixels, so its red at 20, 200 and 380 is about 5, 50 and 95 % of
  // 255.
  expect([redAt(20, 180) < 50, Math.abs(redAt(200, 180) - 128) < 12, redAt(380, 180) > 205]).toEqual([
    true,
    true,
    true,
  ]);
  // The first three lie in the gradient box, from 50 to 150. The soft box starts at 250: at 255 it
  // has almost faded into the white page, at 300 it is full.
  const red = [60, 100, 140, 255, 300].map(x => redAt(x, 100));
  const [left, middle, right, edge, inside] = red as [number, number, number, number, number];
  expect([left < 50, Math.abs(middle - 128) < 12, right > 205, edge > 150, inside]).toEqual([
    true,
    true,
    true,
    true,
    0,
  ]);
});

test('what lies under a highlighter can still be read', async () => {
  const doc = drawing({
    a: box(1, 1, 1, 1, { style: { fill: { type: 'solid', color: '#000000' } } }),
    b: line([0, 1], [2, 1], { style: { line: { color: '#ffe600', weight: 36, transparency: 0.55 } } }),
  });
  const svg = metafileToSvg(await pageEmf(doc, doc.pages[0]!, { area: 'selection', ids: ['a', 'b'] }))!;
  const [red, green, blue] = await middleOf(`data:image/svg+xml,${encodeURIComponent(svg)}`);
  // Laid over black in the plain way, the line would leave a red of 0.45 × 255, about 115.
  expect(Math.max(red!, green!, blue!)).toBeLessThan(10);
});

test('shapes that overlap let each other through, as the colours say', async () => {
  const doc = drawing({
    a: box(1, 1, 1, 1, { style: { fill: { type: 'solid', color: '#000000' } } }),
    b: box(1, 1, 1, 1, { style: { fill: { type: 'solid', color: '#ff0000', transparency: 0.4 } } }),
  });
  const svg = metafileToSvg(await pageEmf(doc, doc.pages[0]!, { area: 'selection', ids: ['a', 'b'] }))!;
  const [red, green] = await middleOf(`data:image/svg+xml,${encodeURIComponent(svg)}`);
  // 0.6 × 255 = 153 of red over black gives 15; any green would come from a white ground shining
  // through.
  expect([Math.round(red! / 10), green]).toEqual([15, 0]);
});

test('a picture lets through what is behind its clear parts', async () => {
  const doc = drawing({
    a: box(1, 1, 1, 1, { style: { fill: { type: 'solid', color: '#000000' } } }),
    b: box(1, 1, 1, 1, { kind: 'image', image: { asset: 'p' }, style: { fill: { type: 'none' } } }),
  });
  const picture =
    '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><path fill="#f00" opacity=".5" d="M0 0h20v20H0"/></svg>';
  doc.assets.p = { mime: 'image/svg+xml', data: `data:image/svg+xml,${encodeURIComponent(picture)}` };
  const svg = metafileToSvg(await pageEmf(doc, doc.pages[0]!, { area: 'selection', ids: ['a', 'b'] }))!;
  const [red, green] = await middleOf(`data:image/svg+xml,${encodeURIComponent(svg)}`);
  // Half of 255 is about 128, which gives 13.
  expect([Math.round(red! / 10), green]).toEqual([13, 0]);
});
