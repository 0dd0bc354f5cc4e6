/*
 * Exports drawings from a running editor and searches the written files with plain patterns,
 * without a PDF or SVG library. Answers for the save dialogs are queued before the step that opens
 * them, as nobody is there to click. The first test goes through the File view; the others change
 * the drawing and export it through the page's `__qv` object.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { test } from './fixture.ts';
import { listenTo } from './told.ts';

test('a drawing goes out as a PDF and a picture, and comes back in from SVG as shapes', async ({ editor }) => {
  const { page, folder, answer } = editor;
  const told = await listenTo(page);
  const ok = page.getByTestId('dlg-ok');
  await page.getByText('Basic Flowchart').first().click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByText('File', { exact: true }).click();
  await page.getByText('Export', { exact: true }).click();

  await answer(join(folder, 'Flow.pdf'));
  await page.getByText('For sharing and printing. Every page').click();
  await page.getByText('Black and white').click();
  await ok.click();
  await told('Exported Flow.pdf.');
  // Latin-1 turns each byte into one character, so patterns can search a binary file.
  const pdf = readFileSync(join(folder, 'Flow.pdf'), 'latin1');
  expect(pdf).toMatch(/^%PDF/);
  // Letters, and no picture in their place.
  expect(pdf).toContain('Carlito');
  expect(pdf).not.toContain('/Subtype /Image');

  await answer(join(folder, 'Flow.png'));
  await page.getByText('PNG Picture').click();
  await page.getByText('Screen (96 ppi)').click();
  await ok.click();
  await told('Exported Flow.png.');
  // A PNG keeps its width as a big-endian number at byte 16, after 8 bytes of signature and 4 each
  // for the length and type of the header chunk. 816 pixels at 96 to the inch are 8.5 inches.
  expect(readFileSync(join(folder, 'Flow.png')).readUInt32BE(16)).toBe(816);

  await answer(join(folder, 'Flow.svg'));
  await page.getByText('Scalable Vector Graphics (SVG)').click();
  await told('Exported Flow.svg.');
  const svg = join(folder, 'Flow.svg');
  // Slips in a picture that points to another server; the import has to leave it out, as the end
  // of the test checks.
  writeFileSync(
    svg,
    readFileSync(svg, 'utf8').replace('</svg>', '<image href="http://a.example/x.png" width="1" height="1"/></svg>'),
  );
  await page.evaluate(path => __qv.openPath(path), svg);
  // A shape without text gives its kind, so an imported picture would show up as 'image'.
  const texts = () =>
    page.evaluate(() =>
      Object.values(__qv.store.docPage.shapes).map(shape => shape.text?.paras[0]?.runs[0]?.t ?? shape.kind),
    );
  await expect.poll(texts).toEqual(expect.arrayContaining(['Approved?', 'shape']));
  expect(await texts()).not.toContain('image');
});

test('links and bookmarks of a PDF lead to its pages', async ({ editor }) => {
  const { page, folder, answer } = editor;
  await page.getByText('Basic Flowchart').first().click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  // The template's shapes can arrive some time after the click, and the code below needs the first
  // of them.
  await expect.poll(() => page.evaluate(() => __qv.store.docPage.root.length)).toBeGreaterThan(2);
  await answer(join(folder, 'Flow.pdf'));
  const width = await page.evaluate(async () => {
    __qv.store.execDoc('Add', ({ pages }) => {
      const [first] = pages;
      // Copied through JSON, the two pages share no shape objects, so the link set below is on the
      // first page alone.
      pages.push({ ...JSON.parse(JSON.stringify(first)), id: 'second', name: 'Second' });
      const shape = first!.shapes[first!.root[0]!]!;
      shape.links = [{ id: 'l', address: '', sub: 'Second' }];
    });
    await __qv.exportAs('pdf', { pdf: {} });
    const { shapes, root } = __qv.store.docPage;
    return shapes[root[0]!]!.w;
  });
  const pdf = readFileSync(join(folder, 'Flow.pdf'), 'latin1');
  const pages = [...pdf.matchAll(/(\d+ 0) obj\s<<\/Type \/Page\s/g)].map(([, reference]) => reference);
  // PDF rectangles are in points, 72 to the inch, and shapes in inches: the link must be as wide
  // as its shape, give or take 4 points.
  const [, left, right] = /\/Rect \[(\S+) \S+ (\S+) \S+\]\s*\/Dest \/pg-2\b/.exec(pdf) ?? [];
  expect(Math.abs(Number(right) - Number(left) - width * 72)).toBeLessThan(4);
  // The named target has to lead to the second page object, and the outline to both in their
  // order.
  expect(/\/pg-2 \[(\d+ 0) R/.exec(pdf)?.[1]).toBe(pages[1]);
  const outline = [...pdf.matchAll(/\/Dest \[(\d+ 0) R/g)].map(([, reference]) => reference);
  expect(outline).toEqual(pages);
});

test('what was cropped away from a drawn picture is not in the files for others', async ({ editor }) => {
  const { page, folder, answer } = editor;
  await page.getByText('Basic Flowchart').first().click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await expect.poll(() => page.evaluate(() => __qv.store.docPage.root.length)).toBeGreaterThan(2);
  await answer(join(folder, 'Crop.svg'));
  await page.evaluate(async () => {
    const picture =
      '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><text y="9" font-size="4">Salary</text><path d="M30 0v9"/></svg>';
    __qv.store.execDoc('Add', doc => {
      doc.assets.p = { mime: 'image/svg+xml', data: `data:image/svg+xml;base64,${btoa(picture)}` };
      const { shapes, root } = doc.pages[0]!;
      // Half of the 40 units is cut off on the left: the text begins at 0 and goes, the line at 30
      // stays.
      Object.assign(shapes[root[0]!]!, { kind: 'image', image: { asset: 'p', crop: { l: 0.5, t: 0, r: 0, b: 0 } } });
    });
    await __qv.exportAs('svg');
  });
  const [, picture] = /data:image\/svg\+xml;base64,([^"]+)/.exec(readFileSync(join(folder, 'Crop.svg'), 'utf8'))!;
  const sent = Buffer.from(picture!, 'base64').toString();
  expect(sent).toContain('M30 0v9');
  expect(sent).not.toContain('Salary');
});
