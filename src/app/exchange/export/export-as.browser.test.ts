/*
 * Runs `exportAs` with the real writers, which the bare imports register, against a bridge whose
 * dialog, disk and PDF printer are mocks. Written files land in `written` by their path, and the
 * HTML meant for a PDF is read from the calls of `printToPDF`. The store is shared by the tests,
 * so `beforeEach` sets up a fresh drawing and clears toast and dialog.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SaveDialogOptions } from '../../../../host/bridge.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { setBridge } from '../../lib/bridge.ts';
import { gunzip, textOfBytes } from '../../lib/zip.ts';
import '../emf/index.ts';
import '../pdf/index.ts';
import '../pictures/index.ts';
import '../svg/index.ts';
import '../web/index.ts';
import { exportAs } from './export-as.ts';
import { canExport, EXPORT_TYPES, registerExport } from './export-types.ts';

const written = new Map<string, string | Uint8Array>();
/**
 * Accepts the proposed name, so the path that comes back shows which name `exportAs` chose.
 */
const saveDialog = vi.fn(async ({ name }: SaveDialogOptions = {}): Promise<string | null> => `/d/${name}`);
const writeFile = vi.fn(async (path: string, data: string | Uint8Array): Promise<true> => {
  written.set(path, data);
  return true;
});
/**
 * The bytes hardly matter, since the tests look at the HTML that is handed in.
 */
const printToPDF = vi.fn(async (_html: string) => new Uint8Array([37, 80]));

// Three foreground pages and one background page: enough for the names of files to need the page,
// and for ranges to have something to leave out.
beforeEach(() => {
  vi.clearAllMocks();
  written.clear();
  setBridge({ saveDialog, writeFile, printToPDF });
  store.toast = null;
  store.closeDialog();
  const doc = drawing({ a: box(1, 1, 1, 1, 'Hello'), b: box(3, 1) }, { name: 'In/Out' });
  const other = (id: string, bg: boolean) => ({ ...doc.pages[0]!, id, name: id, bg, root: [], shapes: {} });
  doc.pages.push(other('Two', false), other('Three', false), other('Back', true));
  store.setDoc(doc);
  // The dot within the name shows that just the last ending is taken off, which leaves "Plan.v1".
  store.fileName = 'Plan.v1.orvandel';
});

test('the file has the name of its page and the type that was asked for', async () => {
  for (const type of ['png', 'jpg', 'gif', 'bmp', 'tiff', 'svg', 'svgz', 'emf', 'pdf', 'html']) {
    const about = EXPORT_TYPES.find(({ id }) => id === type)!;
    // PDF, web page and EMF go without the page's name. The slash in "In/Out" can't stand in a
    // file name and becomes an underscore.
    const page = /pdf|html|emf/.test(type) ? '' : ' - In_Out';
    const path = `/d/Plan.v1${page}.${about.ext}`;
    expect(await exportAs(type, { ask: false, dpi: 20 })).toBe(path);
    expect(written.get(path)!.length).toBeGreaterThan(0);
    // Cuts off "/d/", as the toast names the file without its folder.
    expect(store.toast?.text).toBe(`Exported ${path.slice(3)}.`);
    expect(saveDialog.mock.lastCall![0]!.filters).toEqual([{ name: about.name, extensions: [about.ext] }]);
  }
  expect(store.status).toBe('');
  expect(textOfBytes(gunzip(written.get('/d/Plan.v1 - In_Out.svgz') as Uint8Array))).toContain('Hello');
});

test('options are asked for where there are some', async () => {
  for (const [type, dialog] of [
    ['png', 'pictureOptions'],
    ['pdf', 'pdfOptions'],
    ['html', 'webOptions'],
  ]) {
    // Null here means that a dialog was opened instead of a file being written.
    expect(await exportAs(type!, { selection: true })).toBeNull();
    expect(store.dialog?.id).toBe(dialog);
  }
  expect(saveDialog).not.toHaveBeenCalled();
  expect(await exportAs('nothing')).toBeNull();
  expect(canExport('vstx')).toBe(false);
});

test('only a written file counts as exported', async () => {
  // Holds for the next call alone: the user cancels, so there is no toast either.
  saveDialog.mockResolvedValueOnce(null);
  expect([await exportAs('svg'), store.toast]).toEqual([null, null]);
  writeFile.mockRejectedValueOnce(new Error('The disk is full'));
  expect([await exportAs('svg'), store.toast?.text]).toEqual([null, 'Export failed: The disk is full']);
  store.toast = null;
  // This writer stays registered for the tests that follow. Its null stands for nothing to write,
  // which `exportAs` passes on without a toast of its own.
  registerExport('vssx', { write: () => null });
  expect([await exportAs('vssx'), store.toast, store.status]).toEqual([null, null, '']);
});

// Ranges count over the three foreground pages. From 2 without an end gives pages 2 and 3; from 9
// to 2 gives the same two, as 9 is taken as 3 and the order doesn't matter.
test.each([
  [{}, 3],
  [{ pages: 'current' }, 1],
  [{ pages: 'range', from: 2 }, 2],
  [{ pages: 'range', from: 9, to: 2 }, 2],
] as const)('a PDF of %o has %i pages', async (pdf, count) => {
  await exportAs('pdf', { pdf });
  expect(printToPDF.mock.lastCall![0].match(/class="pg /g)).toHaveLength(count);
});

test('a PDF says so when many programs cannot read it', async () => {
  await exportAs('pdf', { pdf: {} });
  expect(store.toast?.text).toBe('Exported Plan.v1.pdf.');
  store.exec('Page Setup', (_, page) => {
    // In inches this is about 5.1 m, just over the length that the toast speaks of.
    page.w = 201;
  });
  await exportAs('pdf', { pdf: {} });
  expect(store.toast?.text).toContain("Many programs can't show pages longer than 5 m.");
});

test('the user is told of shapes and links that a file lacks; links lead from the drawing', async () => {
  store.exec('Link', (_, page) => {
    page.shapes.a!.links = [{ id: 'h', address: 'plans/floor 1.pdf' }];
    // Far to the right, so that the toast counts this shape as lying beside its page.
    page.shapes.b!.x = 40;
    page.autoSize = false;
  });
  for (const type of ['png', 'html', 'svg']) {
    await exportAs(type, { ask: false });
    expect(store.toast?.text).toMatch(/^Exported \S.*\. 1 shape lies beside its page and isn't in it\.$/);
  }
  await exportAs('pdf', { pdf: {} });
  expect(store.toast?.text).toContain('1 link to files beside the drawing is missing');
  // With a folder known, the relative address can be made a full one, and the space in it is
  // encoded.
  store.filePath = '/my/House.orvandel';
  setBridge({ saveDialog, writeFile, printToPDF, exists: async () => true });
  await exportAs('pdf', { pdf: {} });
  expect(store.toast?.text).not.toContain('link');
  expect(printToPDF.mock.lastCall![0]).toContain('href="file:///my/plans/floor%201.pdf"');
  // A full address would give away the folder, so the link is left out again and the toast gives
  // that reason.
  store.execDoc('Remove Personal Information', doc => {
    doc.props.noPersonal = true;
  });
  await exportAs('pdf', { pdf: {} });
  expect(store.toast?.text).toContain('1 link to files beside the drawing is missing: they would tell the folder');
  expect(printToPDF.mock.lastCall![0]).not.toContain('/my/');
  // `beforeEach` doesn't reset the path, so it is cleared here for the next test.
  store.filePath = null;
});

test('a selection is exported alone', async () => {
  store.select(['b']);
  await exportAs('svg', { selection: true });
  await exportAs('pdf', { selection: true, pdf: {} });
  // A map keeps the order of its entries, so the first one is the SVG.
  const [svg] = written.values();
  for (const text of [svg as string, printToPDF.mock.lastCall![0]]) {
    expect(text).toContain('data-sid="b"');
    expect(text).not.toContain('data-sid="a"');
  }
});
