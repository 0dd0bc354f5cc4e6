/*
 * Works the Page Setup and Ruler & Grid dialogs in a browser and checks what reaches the store.
 * Each test has a drawing in the shared store, opens a dialog, finds its fields by their labels
 * and then reads the stored page, the undo labels or the toast. Pages are stored in inches
 * whatever unit the fields show, so a typed centimetre value comes back divided by 2.54. Apply
 * leaves the dialog open, while an accepted OK ends it, so a test goes on after Apply but opens
 * the dialog again after OK.
 */
import { beforeEach, expect, test } from 'vitest';
import { addPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import '../../shell/families/index.ts';
import { check, choose, dialog, field, list, open, press, select, showDrawing, type } from '../testing/dialogs.tsx';
import './index.ts';

/**
 * Has to be awaited before a field is touched, because the dialog renders the view of one tab at a
 * time.
 */
const tab = (name: string) => dialog().getByRole('tab', { name }).click();

/**
 * Puts a drawing of two boxes joined by connector `l` in the store, with `page` laid over its
 * first page. `more` names further foreground pages and `backs` names background pages.
 */
function show(page: Partial<Page> = {}, more: string[] = [], backs: string[] = []): void {
  const doc = drawing({ a: box(2, 2), b: box(5, 4), l: line('a', 'b') }, page);
  showDrawing(
    update(doc, draft => {
      // The last foreground page is looked up anew for each name, so every page follows the one
      // just added and the names keep their order.
      for (const name of more) addPage(draft, draft.pages.findLast(({ bg }) => !bg)!.id, { name });
      for (const name of backs) addPage(draft, null, { name, bg: true });
    }),
  );
}

// Gives tests that never call `show` themselves a plain drawing, and keeps the pages and settings
// of one test out of the next.
beforeEach(() => show());

test('nothing is written that the user left alone', async () => {
  const print = { paper: 'Roll', w: 24, h: 90, landscape: false, fit: 'scale', scale: 50 };
  show({ print, layout: { separate: 'all', moveAway: true } });
  const before = store.doc;
  await open('pageSetup');
  await press('Apply');
  await press('OK');
  // `toBe` compares identity: even an equal copy of the document would mean that Apply or OK had
  // written something.
  expect(store.doc).toBe(before);
  await open('pageSetup');
  await check('Center the drawing on the sheet');
  await press('OK');
  expect(store.docPage.print).toEqual({ ...print, center: true });
  // One label for three runs of the dialog's apply: the two that changed nothing left no undo
  // step.
  expect(store.undoLabels()).toEqual(['Page Setup']);
});

test('paper and page are sized in the unit of the page, the paper without the drawing scale', async () => {
  // One inch of paper stands for 254 cm, so the page width of 8.5 inches reads 8.5 x 254 = 2159
  // cm, while margins and paper stay in plain centimetres.
  show({ units: 'cm', scale: { page: 1, drawing: 254, unit: 'cm' }, w: 8.5, h: 11 });
  await open('pageSetup');
  await type('Margins', '1');
  await select('Printer paper', 'Ledger (43.2 x 27.9 cm)');
  await tab('Page Size');
  await expect.element(field('Width')).toHaveValue('2159 cm');
  await select('Pre-defined size', 'Ledger (43.2 x 27.9 cm)');
  await expect.element(field('Let Orvandel expand the page as needed')).not.toBeChecked();
  await press('Apply');
  // Ledger is listed as 17 x 11 inches but is stored as 11 x 17, since the page and its paper were
  // upright. Picking a size also switches off the growing of the page.
  expect(store.docPage).toMatchObject({ w: 11, h: 17, autoSize: false, print: { paper: 'Ledger', w: 11, h: 17 } });
  expect(store.docPage.print.margins).toBeCloseTo(1 / 2.54);
  // At 254 cm to the inch, 2540 cm is a height of 10 inches. The page of 11 x 10 is then already
  // wider than tall, so Landscape leaves its sides as they are.
  await type('Height', '2540');
  await choose('Landscape');
  await press('OK');
  expect(store.docPage).toMatchObject({ w: 11, h: 10 });
});

test('the sheets of a page that grows are those of its printer, whichever tab turns or changes them', async () => {
  const print = { paper: 'Letter', w: 8.5, h: 11, landscape: false, fit: 'actual', margins: 0.25 } as const;
  // Two upright Letter sheets, one above the other: 2 x 11 = 22 inches. Box `b` near 20 keeps the
  // second sheet in use.
  const grown = { w: 8.5, h: 22, autoBase: { x: 0, y: 0, w: 8.5, h: 11 }, autoSize: true, print };
  showDrawing(drawing({ a: box(2, 2), b: box(4, 20) }, grown));
  await open('pageSetup');
  await choose('Landscape');
  await press('Apply');
  // Turned sheets are 8.5 inches high. Two of them reach only 17, short of the box near 20, so
  // three are needed: 3 x 8.5 = 25.5.
  expect(store.docPage).toMatchObject({ w: 11, h: 25.5, print: { landscape: true } });
  await select('Printer paper', 'Tabloid (11" x 17")');
  await press('OK');
  // Tabloid on its side is 17 x 11 inches, and two rows make 22. The landscape setting applied
  // before outlives the change of paper.
  expect(store.docPage).toMatchObject({ w: 17, h: 22, print: { landscape: true } });

  showDrawing(drawing({ a: box(2, 2) }, { w: 8.5, h: 11, autoSize: true, print }));
  await open('pageSetup');
  await tab('Page Size');
  await choose('Landscape');
  await press('OK');
  // Turning the page on the Page Size tab turns the printer paper with it, because the sheets of a
  // growing page follow the printer.
  expect(store.docPage).toMatchObject({ w: 11, h: 8.5, print: { landscape: true } });
});

test('an A4 page has its size in millimetres, and a plan the scale in which it was begun', async () => {
  // A4 in inches, rounded to three places: 8.268 x 25.4 = 210.007, which the field has to show as
  // 210 mm and the list still has to recognise as A4.
  show({ units: 'mm', w: 8.268, h: 11.693 });
  await open('pageSetup');
  await tab('Page Size');
  await expect.element(field('Width')).toHaveValue('210 mm');
  await expect.element(field('Height')).toHaveValue('297 mm');
  const size = list('Pre-defined size');
  await expect.element(size).toHaveDisplayValue('A4 (210 x 297 mm)');
  await choose('Landscape');
  await expect.element(size).toHaveDisplayValue('A4 (210 x 297 mm)');
  await type('Width', '300');
  await expect.element(size).toHaveDisplayValue('(choose)');
  // 2 / 2.54 inches is 2 cm of paper for 1 m, which is 1:50. The 1:100 chosen below halves that to
  // 1 cm and keeps the metre as its unit.
  show({ units: 'm', scale: { page: 2 / 2.54, drawing: 1, unit: 'm' } });
  await open('pageSetup');
  await tab('Drawing Scale');
  await expect.element(list('Pre-defined scale')).toHaveDisplayValue('1:50 (Metric)');
  await select('Pre-defined scale', '1:100 (Metric)');
  await press('OK');
  expect(store.docPage).toMatchObject({ scale: { page: 1 / 2.54, drawing: 1, unit: 'm' }, units: 'm' });
});

test('a scale brings its unit and shows how large the drawing is', async () => {
  show({ w: 11, h: 8.5 });
  await open('pageSetup');
  await tab('Drawing Scale');
  await choose('Scale');
  await select('Pre-defined scale', '1" = 10\' (Civil)');
  // The page of 11 x 8.5 inches at 10 feet to the inch measures 110 x 85 ft.
  await expect.element(dialog().getByText('Page size in measurement units: 110 x 85 ft')).toBeVisible();
  await press('OK');
  expect(store.docPage).toMatchObject({ scale: { page: 1, drawing: 10, unit: 'ft' }, units: 'ft' });
  await open('pageSetup');
  await tab('Drawing Scale');
  await choose('No scale (1:1)');
  await press('Apply');
  // Without a scale the page leaves feet, the unit the scale had brought, and is measured in
  // inches again.
  expect(store.docPage.units).toBe('in');
  await tab('Page Properties');
  await select('Measurement units', 'Centimeters');
  await press('OK');
  expect(store.docPage.units).toBe('cm');
  expect(store.docPage).not.toHaveProperty('scale');
  show({ units: 'mm' });
  await open('pageSetup');
  await tab('Drawing Scale');
  await choose('Scale');
  await select('Pre-defined scale', '1:20 (Metric)');
  await press('OK');
  // In a page of millimetres, 1:20 is held as 1 cm of paper for 200 mm.
  expect(store.docPage.scale).toEqual({ page: 1 / 2.54, drawing: 200, unit: 'mm' });
  await open('pageSetup');
  await tab('Drawing Scale');
  await select('Unit of the drawing length', 'Meters');
  await press('OK');
  // A new unit converts the length and leaves the scale itself alone: 200 mm becomes 0.2 m.
  expect(store.docPage.scale).toEqual({ page: 1 / 2.54, drawing: 0.2, unit: 'm' });
});

test('a name that is taken, and a drawing without a page in front, are refused aloud', async () => {
  show({}, [], ['Border']);
  await open('pageSetup');
  await tab('Page Properties');
  // Differs from the existing "Border" only in case, and still counts as taken.
  await type('Name', 'BORDER');
  await press('OK');
  expect(store.toast?.text).toBe('There\'s already a page named "BORDER".');
  await type('Name', 'Front');
  await choose('Background');
  await press('OK');
  expect(store.toast?.text).toBe('A drawing needs at least one foreground page.');
  // Neither refusal wrote anything, and the dialog stayed open with what was typed, so the last OK
  // can still store the name Front.
  expect(store.undoLabels()).toEqual([]);
  await choose('Foreground');
  await press('OK');
  expect(store.docPage.name).toBe('Front');
});

test('pages change their kind without standing behind themselves', async () => {
  show({}, ['Two', 'Three'], ['Back']);
  const id = (name: string) => store.doc.pages.find(page => page.name === name)!.id;
  await open('pageSetup');
  await tab('Page Properties');
  await select('Background', 'Back');
  await press('OK');
  await open('pageSetup');
  await tab('Page Properties');
  await choose('Background');
  await press('OK');
  // A page that becomes a background moves behind the last foreground page, and it keeps the
  // background it had itself.
  expect(store.doc.pages.map(page => page.name)).toEqual(['Two', 'Three', 'Page-1', 'Back']);
  expect(store.docPage).toMatchObject({ name: 'Page-1', bg: true, backPage: id('Back') });
  store.setPage(id('Back'));
  await open('pageSetup');
  await tab('Page Properties');
  await choose('Foreground');
  // Page-1 has Back behind it, so offering Page-1 as the background of Back would close a circle.
  await expect.element(list('Background').getByRole('option', { name: 'Page-1' })).not.toBeInTheDocument();
  await press('OK');
  // Back is now a foreground page, so Page-1 can no longer have it as a background and loses the
  // reference.
  expect(store.doc.pages.filter(page => page.backPage)).toEqual([]);
});

test('connectors take the new style and direction', async () => {
  await open('pageSetup');
  await tab('Layout and Routing');
  await select('Style', 'Straight');
  await press('Apply');
  expect(store.docPage.shapes.l!.conn!.route).toBe('straight');
  // A straight route consists of its two end points alone.
  expect(store.docPage.shapes.l!.route).toHaveLength(2);
  await select('Style', 'Flowchart');
  await select('Direction', 'Left to Right');
  await press('Apply');
  const across = store.docPage.shapes.l!.route;
  await select('Direction', 'Top to Bottom');
  await press('OK');
  // The boxes lie diagonally to each other, so a route running across and one running down cannot
  // have the same points.
  expect(store.docPage.shapes.l!.route).not.toEqual(across);
  expect(store.docPage.layout).toMatchObject({ routeStyle: 'flowchart', routeDir: 'tb' });
});

test('an alternative text goes when it is emptied', async () => {
  await open('pageSetup');
  await tab('Alt Text');
  await type('Title', 'Plan');
  await press('Apply');
  expect(store.docPage.alt).toEqual({ title: 'Plan' });
  expect(pageSvg(store.doc, store.docPage, { printing: true }).svg).toContain('role="img" aria-label="Plan"');
  await type('Title', '{Delete}');
  await press('OK');
  // Emptying the only text removes `alt` as a whole, so no empty title stays behind.
  expect(store.docPage).not.toHaveProperty('alt');
});

test('rulers and grid keep only what differs from the usual', async () => {
  show({ units: 'cm' });
  await open('rulerGrid');
  await select('Horizontal grid spacing', 'Fixed');
  await type('Horizontal fixed spacing', '2.54');
  await type('Vertical ruler zero', '5.08');
  await press('Apply');
  // 2.54 cm and 5.08 cm are stored as 1 and 2 inches.
  expect(store.docPage.rg).toEqual({ gridH: 'fixed', fixedH: 1, zeroY: 2 });
  await select('Horizontal grid spacing', 'Normal');
  await type('Vertical ruler zero', '0');
  await press('OK');
  // Normal spacing and a zero of 0 are the usual values and go. The fixed spacing of 1 inch stays,
  // ready for when Fixed is chosen again.
  expect(store.docPage.rg).toEqual({ fixedH: 1 });
  show({ rg: { gridV: 'coarse' } });
  await open('rulerGrid');
  await select('Vertical grid spacing', 'Normal');
  await press('OK');
  // With its last unusual value gone, the page loses `rg` itself.
  expect(store.docPage).not.toHaveProperty('rg');
});
