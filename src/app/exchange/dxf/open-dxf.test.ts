/*
 * Opens CAD files through the general reader and checks the document, its scale, its view and its
 * warnings, then the message after an export. The bare import of index.ts matters: it registers
 * the reader and the writer that these tests look up.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { readDrawing } from '../../files/readers.ts';
import { exportWriter } from '../export/export-types.ts';
import { drawingOf, readCad } from './cad-picture.ts';
import './index.ts';
import { dxfFile } from './testing/dxf-file.ts';

/** A plan of 40 by 20 metres. */
const PLAN = dxfFile([['LINE', 11, 40_000, 21, 20_000], ['MULTILEADER']], { header: [['$INSUNITS', 70, 4]] });
const bytesOf = (text: string) => new TextEncoder().encode(text);

// The second case puts a 999 comment before the first section, which the reader must still
// recognise.
test.each(['', '999\r\nWritten by hand\r\n'])(
  'a CAD file opens as a new drawing in its scale (after "%s")',
  async start => {
    const { doc, asCopy, warnings } = await readDrawing(bytesOf(start + PLAN), '/plans/Site.DXF');
    const [page] = doc.pages;
    // One inch of the page stands for 3810 mm, which is 150 inches: a scale of 1:150.
    expect([doc.units, doc.props.title, page!.scale, asCopy]).toEqual([
      'metric',
      'Site',
      { page: 1, drawing: 3810, unit: 'mm' },
      true,
    ]);
    // At that scale 40 metres are about 10.5 inches wide on the page.
    expect(Object.values(page!.shapes)).toEqual([
      expect.objectContaining({ name: 'CAD Drawing', w: 40_000 / 25.4 / 150 }),
    ]);
    expect(warnings).toEqual(["Orvandel can't show 1 leader with text of this CAD drawing."]);
  },
);

test('a tiny drawing opens in the middle of the window, as large as it needs', () => {
  const tiny = dxfFile([['LINE', 11, 0.08, 21, 0.05]], { header: [['$INSUNITS', 70, 1]] });
  const [page] = drawingOf(readCad(bytesOf(tiny), 'chip.dxf')).pages;
  expect(page!.view).toEqual({ zoom: 62.5, cx: page!.w / 2, cy: page!.h / 2 });
  // A plan of ordinary size gets no view of its own.
  expect(drawingOf(readCad(bytesOf(PLAN), 'plan.dxf')).pages[0]!.view).toBeUndefined();
});

test('whoever exports a page with a CAD drawing is told that only its frame comes along', () => {
  const { saved } = exportWriter('dxf')!;
  const job = (doc: ReturnType<typeof drawing>) => ({ doc, page: doc.pages[0]!, area: {}, options: {} });
  // The page without a CAD drawing has to come first, since the toast of the second call would
  // stay in the store.
  saved!('/out/plan.dxf', job(drawing({})));
  expect(store.toast).toBeNull();
  saved!('/out/plan.dxf', job(drawingOf(readCad(bytesOf(PLAN), 'plan.dxf'))));
  expect(store.toast?.text).toBe(
    'Exported plan.dxf. It has only the frame of the CAD drawing: convert that first to bring it in.',
  );
});
