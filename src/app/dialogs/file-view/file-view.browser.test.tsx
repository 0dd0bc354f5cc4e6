/*
 * Drives the File view in a browser, with a faked host behind the bridge and the application's one
 * global store. Each test starts from a fresh drawing on the Home page, acts through clicks and
 * keys, and then reads the DOM, the store or the calls that the host received. Rendering and host
 * answers come later than the action that causes them, so tests wait with `drawn` or poll. A few
 * tests at the end check plain functions for page ranges, paper sizes, recent files and the
 * gallery.
 */
import { render } from 'preact';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AppInfo, PrinterInfo, RecoverEntry } from '../../../../host/bridge.ts';
import { newPage } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import '../../files/commands/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import '../../library/stencils/index.ts';
import { drawn } from '../../core/testing/drawn.ts';
import { TEMPLATES } from '../../library/templates/catalogue.ts';
import { cycleRegion } from '../../shell/keys/regions.ts';
import { FileView } from './file-view.tsx';
import { greeting } from './home-page.tsx';
import { galleryOf } from './new-page.tsx';
import { pagesInRange, paperSize } from './print-settings.ts';
import { recentGroups } from './recent-files.tsx';

/**
 * Gives undefined, not null, once the view is gone.
 */
const shown = () => document.querySelector('.file-view h1')?.textContent;
/**
 * Takes the first match in document order, by title or by trimmed text. Template tiles and icon
 * buttons are found by their title.
 */
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button, [role=radio]')].find(
    ({ title, textContent }) => title === name || textContent?.trim() === name,
  )!;
/**
 * Waits for the drawing after the click, because the new state isn't in the DOM before that. A
 * scripted click doesn't move the focus by itself.
 */
const press = async (name: string) => {
  button(name).click();
  await drawn();
};

/**
 * Does nothing until `setBridge` has given the function that puts the former bridge back.
 */
let restore = () => {};
/**
 * The defaults stand for refusal: `message` answers 2, which keeps the user's work, and `print`
 * fails. Tests that need another outcome queue one answer, which is used up by the next call.
 */
const host = {
  info: async () => ({ version: '1.0.0' }) as AppInfo,
  message: vi.fn(async () => 2),
  setRecent: vi.fn(async () => true as const),
  print: vi.fn(async () => ({ ok: false, err: 'The printer is out of paper.' })),
  printers: vi.fn(async (): Promise<PrinterInfo[] | null> => [{ name: 'lp0', displayName: 'Office', isDefault: true }]),
  recoverList: vi.fn(async (): Promise<RecoverEntry[]> => []),
  recoverClear: vi.fn(async () => true as const),
};

beforeEach(async () => {
  // Forgets the calls but keeps lasting answers, so a test that sets one with `mockResolvedValue`
  // must undo it itself.
  vi.clearAllMocks();
  restore = setBridge(host);
  // The name matters: a new drawing counts on from it and becomes Drawing4.
  store.setDoc(drawing({ a: box(2, 2, 1, 1, 'Old') }), { name: 'Drawing3' });
  store.recent = [];
  store.toast = null;
  store.backstage = 'home';
  render(<FileView />, document.body);
  await drawn();
});
afterEach(() => {
  // Unmounting also takes the view's key listener off the window, so that it can't act on the keys
  // of the next test.
  render(null, document.body);
  store.closeDialog();
  restore();
});

test('entries lead to their pages, and Escape back to the drawing', async () => {
  for (const name of ['New', 'Open', 'Info', 'Save As', 'Print', 'Share', 'Export', 'Account']) {
    await press(name);
    expect(shown()).toBe(name);
    expect(document.querySelector('[aria-current]')?.textContent).toBe(name);
  }
  // With a dialog open, Escape belongs to the dialog, and the view has to stay on the last page
  // visited, Account. After the dialog is closed, the same key closes the view.
  store.openDialog('options');
  await userEvent.keyboard('{Escape}');
  expect(store.backstage).toBe('account');
  store.closeDialog();
  await userEvent.keyboard('{Escape}');
  await drawn();
  expect([store.backstage, shown()]).toEqual([null, undefined]);
});

test('arrow keys and letters lead through it', async () => {
  const names = [];
  // The focus starts on the view itself, so the first arrow leads to the current entry, Home.
  // Enter opens New but leaves the focus on its entry, ArrowRight enters the page, and ArrowUp
  // finds nothing above Featured and stays. The last "n" is pressed in the search field, where it
  // is text and must not jump to New.
  for (const key of ['ArrowDown', 'n', 'Enter', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'ArrowDown', 'n']) {
    await userEvent.keyboard(`{${key}}`);
    await drawn();
    // The search field has no text content, so its label is preferred.
    names.push((document.activeElement as HTMLElement).ariaLabel ?? document.activeElement!.textContent);
  }
  const search = 'Search for templates';
  expect(names).toEqual(['Home', 'New', 'New', 'Featured', 'Featured', 'Personal', search, search]);
});

test('opened for printing it waits for Enter', async () => {
  // The view takes the focus when it opens, not when it changes pages, so it has to be closed
  // before it is opened for printing.
  store.set('backstage', null);
  await drawn();
  store.set('backstage', 'print');
  await drawn();
  expect(document.activeElement?.matches('.print-button')).toBe(true);
});

test('a button that was pressed for the last time keeps its place for the keys', async () => {
  // With two pages, one press of Next page reaches the end and leaves that button without a
  // further use. The focus must then stay nearby instead of falling back to the body.
  store.execDoc('Insert Page', doc => doc.pages.push(newPage(doc, 'Page-2')));
  store.set('backstage', 'print');
  await drawn();
  button('Next page').focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.className).toBe('preview-pages');
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.ariaLabel).toBe('Previous page');
});

test('a page that there isn’t shows Home with no entry marked', async () => {
  // No entry has this id, so the view falls back to Home while no entry can be marked as current.
  store.set('backstage', 'nothing');
  await drawn();
  expect(shown()).toMatch(/^Good /);
  expect(document.querySelector('[aria-current]')).toBeNull();
});

test('a template makes the next drawing with its first sample, in the chosen units', async () => {
  await press('Process steps, decisions and connectors for top-down flowcharts.');
  // The view's own Escape handler stands aside while a template's details are open, so the view
  // remains and Create has the focus.
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement?.textContent).toBe('Create');
  // The first field in the details chooses metric units; they must reach both the new drawing and
  // the settings, from which the next one begins.
  document.querySelector<HTMLElement>('.template-detail input')!.click();
  await drawn();
  await press('Create');
  expect(store).toMatchObject({ backstage: null, fileName: 'Drawing4', dirty: false, activeStencil: 'flowBasic' });
  expect([store.doc.units, store.settings.units, store.docPage.root.length]).toEqual(['metric', 'metric', 14]);
});

test('a double-click on a template makes its drawing', async () => {
  // A browser counts clicks in `detail`. The first click opens the details, whose backdrop then
  // lies over the tile, so the second click of a double-click lands on the backdrop and has to be
  // understood there.
  const tile = button('Process steps, decisions and connectors for top-down flowcharts.');
  const click = (target: Element, detail: number) =>
    target.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail }));
  click(tile, 1);
  await drawn();
  click(document.querySelector('.detail-backdrop')!, 2);
  await expect.poll(() => [store.backstage, store.doc.template]).toEqual([null, 'flowchart']);
});

test('Tab stays inside the details of a template, whose samples are one stop', async () => {
  await press('Process steps, decisions and connectors for top-down flowcharts.');
  // A set, because Tab comes round to the same elements again within twelve presses. A stop
  // outside the details, or none at all, fails the first check; more than one in the strip of
  // samples fails the second.
  const stops = new Set<Element | null>();
  for (let i = 0; i < 12; i++) {
    await userEvent.keyboard('{Tab}');
    stops.add(document.activeElement);
  }
  expect([...stops].every(stop => stop?.closest('.template-detail'))).toBe(true);
  expect([...stops].filter(stop => stop?.closest('.starter-strip'))).toHaveLength(1);
});

test('the first page offers kept drawings; each can be removed for good', async () => {
  const kept = ['Plan', 'House'].map(name => ({ id: name, name, path: `/kept/${name}`, time: 0 }));
  // This answer outlasts the clearing of mocks, so it is set back to an empty list when the test
  // ends, even if it fails.
  host.recoverList.mockResolvedValue(kept as RecoverEntry[]);
  onTestFinished(() => void host.recoverList.mockResolvedValue([]));
  // The view from the setup was mounted when the list was still empty; a new one asks the host
  // again.
  render(null, document.body);
  render(<FileView />, document.body);
  const names = () => [...document.querySelectorAll('.kept-copies .file-name')].map(name => name.textContent);
  await expect.poll(names).toEqual(['Plan', 'House']);
  // The question gets the default answer 2, so both copies stay and the host is told nothing. The
  // second try below is answered with 0, which removes the copy.
  await press('Remove Plan from the list');
  expect([names(), host.recoverClear.mock.calls]).toEqual([['Plan', 'House'], []]);
  host.message.mockResolvedValueOnce(0);
  await press('Remove Plan from the list');
  await expect.poll(names).toEqual(['House']);
  expect(host.recoverClear).toHaveBeenCalledWith('Plan');
});

test('unsaved work stays when the question about it is cancelled', async () => {
  // An edit makes the drawing unsaved, so that creating another one asks first.
  store.exec('Move', (_, page) => {
    page.shapes.a!.x = 3;
  });
  const { doc } = store;
  await press('An empty page with Basic Shapes open.');
  await press('Create');
  expect(host.message).toHaveBeenCalledOnce();
  // The drawing must be the very same object, not an equal one. The details close although nothing
  // was made, and the view stays open.
  expect([store.doc === doc, store.backstage, document.querySelector('.template-detail')]).toEqual([
    true,
    'home',
    null,
  ]);
});

test('thumbnails come after the page shows', async () => {
  // Looks for text inside the SVG, so an empty frame doesn't pass for a picture.
  const picture = () => document.querySelector('.template-tile svg text');
  await expect.poll(picture).not.toBeNull();
});

test('recent files are pinned, unpinned and forgotten, and the host is told', async () => {
  const [a, b] = ['a', 'b'].map(name => ({ path: `/d/${name}.vsdx`, name: `${name}.vsdx`, time: 0 }));
  store.set('recent', [a!, b!]);
  await drawn();
  // Both files offer this button; the first one found belongs to a.vsdx.
  await press('Pin to list');
  expect(store.recent).toEqual([{ ...a, pinned: true }, b]);
  // The row moves to another section when it is pinned, and the focus must go with it.
  expect((document.activeElement as HTMLElement).title).toBe('Unpin from list');
  expect([...document.querySelectorAll('.section-label')].map(label => label.textContent)).toEqual([
    'Pinned',
    'Recent',
  ]);
  // A right-click on a row forgets the file, even a pinned one. The row is found by its path,
  // which is its title.
  button('/d/a.vsdx').dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  expect(store.recent).toEqual([b]);
  expect(host.setRecent).toHaveBeenLastCalledWith([b]);
});

test('properties are set when a field is left, and emptied ones go', async () => {
  await press('Info');
  // Looked up anew each time, since a render may replace the field.
  const title = () => document.querySelector<HTMLInputElement>('.property input')!;
  await userEvent.fill(title(), 'House');
  // Typing alone must not change the drawing; leaving the field makes one step that can be undone.
  expect(store.doc.props.title).toBeUndefined();
  title().blur();
  expect([store.doc.props.title, store.undoLabel]).toEqual(['House', 'Properties']);
  await drawn();
  await userEvent.clear(title());
  title().blur();
  // The key itself has to go, rather than stay with an empty text.
  expect(store.doc.props).not.toHaveProperty('title');
});

test("nothing prints while the pages can't be read; a drawing that has only a background prints it", async () => {
  store.execDoc('Background', doc => {
    // The drawing's one page becomes a background, so there is no ordinary page left to print.
    doc.pages[0]!.bg = true;
  });
  store.set('backstage', 'print');
  await drawn();
  const print = document.querySelector<HTMLElement>('.print-button')!;
  // Several selects are on the page; this one is known by its fifth option.
  const select = [...document.querySelectorAll('select')].find(({ options }) => options[4]?.text.startsWith('Custom'))!;
  await userEvent.selectOptions(select, 'Custom Print (pages)');
  const range = document.querySelector<HTMLInputElement>('[placeholder^="e.g."]')!;
  await userEvent.type(range, 'first');
  print.click();
  await drawn();
  expect([range.ariaInvalid, document.activeElement, store.toast?.text]).toEqual([
    'true',
    range,
    '"first" names no page of this drawing.',
  ]);
  expect(host.print).not.toHaveBeenCalled();
  // While the range can't be read there are no sheets to count, so the note about them is left
  // out.
  expect(document.querySelector('.print-controls')!.textContent).not.toContain('prints on');
  // No click comes before this key: the refused print has put the focus in the field, where the
  // range can be corrected at once.
  await userEvent.keyboard('1');
  print.click();
  await expect.poll(() => host.print).toHaveBeenCalledOnce();
});

test('a failed print says why; a cancelled one says nothing', async () => {
  await press('Print');
  const print = document.querySelector<HTMLElement>('.print-button')!;
  // The printer's name appears after the host has answered, and the call below is expected to
  // carry that printer.
  await expect.poll(() => document.querySelector('.print-controls')!.textContent).toContain('Office');
  print.click();
  await expect.poll(() => store.toast?.text).toBe("The drawing couldn't be printed: The printer is out of paper.");
  expect(host.print.mock.lastCall).toMatchObject([
    /Old/,
    { printer: 'lp0', copies: 1, color: true, pageSize: 'Letter' },
  ]);
  // While it prints, the button does nothing.
  const isPrinting = () => print.ariaDisabled === 'true';
  // A click during a print is ignored, so the next one must wait until the button is free.
  await expect.poll(isPrinting).toBe(false);
  // Cleared so that the null expected below tells of the second print and not of the first.
  store.toast = null;
  host.print.mockResolvedValueOnce({ ok: false, err: '' });
  print.click();
  // Waits for the second call and for the button to be free again; by then a message about the
  // failure would have shown.
  await expect.poll(() => [host.print.mock.calls.length, isPrinting()]).toEqual([2, false]);
  expect(store.toast).toBeNull();
  host.print.mockResolvedValueOnce({ ok: true, err: '' });
  print.click();
  await expect.poll(() => store.toast?.text).toBe('Sent to the printer.');
});

test('what prints before the printers are known waits for them, and goes to the one that was chosen last', async () => {
  // Receives the promise's resolve function, which lets the test decide when the printers become
  // known.
  let tell = (_: PrinterInfo[]) => {};
  host.printers.mockReturnValueOnce(new Promise(done => (tell = done)));
  // The system's default is lp0, so a print that goes to lp1 proves that the remembered choice
  // wins.
  store.set('settings', { ...store.settings, printer: 'lp1' });
  store.set('backstage', null);
  await drawn();
  store.set('backstage', 'print');
  await drawn();
  host.print.mockClear();
  document.querySelector<HTMLElement>('.print-button')!.click();
  await drawn();
  // The click is held back, not lost: once `tell` delivers the list, the print goes out without
  // another click.
  expect(host.print).not.toHaveBeenCalled();
  tell(['lp0', 'lp1'].map(name => ({ name, displayName: name, isDefault: name === 'lp0' })));
  await expect.poll(() => host.print.mock.lastCall).toMatchObject([expect.anything(), { printer: 'lp1' }]);
});

test('where the system takes no files to print, the browser asks for the printer and prints from a frame', async () => {
  const { printers } = host;
  host.printers = vi.fn(async () => null);
  // Keeps the real method, bound to the body, since the spy below has to call it to put the frame
  // into the page.
  const append = document.body.append.bind(document.body);
  const printed: (string | null)[] = [];
  vi.spyOn(document.body, 'append').mockImplementation(frame => {
    append(frame);
    const { contentWindow } = frame as HTMLIFrameElement;
    // The frame's own `print` is replaced once its document has loaded, so no print dialog opens
    // and the text that would be printed is recorded.
    (frame as HTMLIFrameElement).addEventListener('load', () => {
      contentWindow!.print = () => void printed.push(contentWindow!.document.body.textContent);
    });
  });
  // Both changes outlast the clearing of mocks: the spy on the body and the exchanged `printers`.
  onTestFinished(() => {
    vi.restoreAllMocks();
    host.printers = printers;
  });
  await press('Print');
  // The browser asks for printer and copies in its own dialog, so the page must not offer them.
  await expect.poll(() => document.querySelector('.print-controls')!.textContent).not.toMatch(/Copies|Printer/);
  document.querySelector<HTMLElement>('.print-button')!.click();
  await expect.poll(() => printed).toEqual([expect.stringContaining('Old')]);
  // The frame is removed after printing, so repeated prints don't pile up in the body.
  await expect.poll(() => document.querySelector('body > iframe')).toBeNull();
  expect([host.print.mock.calls, store.toast]).toEqual([[], null]);
});

test('the sheets of all that is printed are counted, not those of whole pages', async () => {
  store.setDoc(drawing({ a: box(2, 2), b: box(28, 2) }, { w: 30 }));
  store.execDoc('Insert Page', doc => doc.pages.push(newPage(doc, 'Page-2')));
  // The selected shape is on the first page; this matters once the preview has moved to the
  // second.
  store.sel = ['a'];
  await press('Print');
  const note = () => document.querySelector('.print-controls > .muted')?.textContent;
  expect(note()).toBe('These 2 pages print on 3 sheets.');
  // The preview stands on page 2 of 2 when the choice shrinks to the selection. Its place has to
  // shrink too, to 1 of 1.
  await press('Next page');
  await userEvent.selectOptions(
    document.querySelectorAll<HTMLElement>('.print-controls select')[1]!,
    'Print Selection',
  );
  await drawn();
  expect(note()).toBe('Each page prints on one sheet.');
  expect(document.querySelector('.preview-pages')?.textContent).toBe('1 of 1');
});

test('a plan says at which scale it prints', async () => {
  store.setDoc(drawing({ a: box(2, 2) }, { scale: { page: 1, drawing: 100, unit: 'in' } }));
  await press('Print');
  const note = () => document.querySelector('.print-controls > .muted')?.textContent;
  // At the scaling first shown, the note has no scale to mention.
  expect(note()).not.toContain('1:');
  await page.getByLabelText('Scaling').selectOptions('Adjust to a Percentage');
  // Half of 1:100 is 1:200, because 100 / 0.5 = 200.
  await page.getByLabelText('Adjust to').fill('50');
  await expect.poll(note).toContain('Drawn at 1:100, the plan prints at 1:200.');
});

test('what is changed in Page Setup holds for printing; a scale outside of its limits does not', async () => {
  store.setDoc(drawing({ a: box(2, 2) }));
  await press('Print');
  const control = (name: string) => page.getByLabelText(name);
  await control('Scaling').selectOptions('Adjust to a Percentage');
  // Far above the limit of 1000, so the print is refused with a message and the host isn't called.
  await control('Adjust to').fill('100000');
  await userEvent.click(document.querySelector('.print-button')!);
  expect([host.print.mock.calls.length, store.toast?.text]).toEqual([0, 'Enter a number from 1 to 1000.']);
  // The page's print settings change while the Print page is open; its controls must follow the
  // new paper and orientation, yet keep the scaling that was chosen there.
  store.exec('Page Setup', (_, { print }) => Object.assign(print, { paper: 'A4', landscape: false }));
  await expect.element(control('Paper')).toHaveDisplayValue('A4');
  await expect.element(control('Orientation')).toHaveDisplayValue('Portrait Orientation');
  await expect.element(control('Scaling')).toHaveDisplayValue('Adjust to a Percentage');
});

test('a ledger is printed as it lies', () => {
  // Ledger is wide already, so landscape leaves it at 17 by 11, while Letter is turned from 8.5 by
  // 11 to 11 by 8.5.
  expect(paperSize({ paper: 'Ledger', landscape: true })).toEqual({ w: 17, h: 11 });
  expect(paperSize({ paper: 'Letter', landscape: true })).toEqual({ w: 11, h: 8.5 });
});

test('the greeting follows the clock', () => {
  // The hours lie on both sides of each change: afternoon begins at 12 and evening at 18.
  expect([11, 12, 17, 18].map(greeting)).toEqual(['Good morning', 'Good afternoon', 'Good afternoon', 'Good evening']);
});

// Each case is a typed range and the pages expected from a drawing of three. A backward range is
// turned round, an end past the last page is cut, and an open end runs to the first or last page.
// Order and repeats stay as typed, unreadable parts are skipped, and a range that names no page
// gives an empty list.
test.each([
  ['3-2', [2, 3]],
  ['2, 2', [2, 2]],
  ['2-99', [2, 3]],
  ['x, 3 - 3,', [3]],
  ['1–2', [1, 2]],
  ['2 to 3', [2, 3]],
  ['2-', [2, 3]],
  ['-2', [1, 2]],
  ['3; 1', [3, 1]],
  ['98-', []],
  ['0', []],
  ['-', []],
])('the pages %s', (range, pages) => {
  expect(pagesInRange([1, 2, 3], range)).toEqual(pages);
});

test('the list of recent files ends at the number set; pinned ones and found ones count apart', () => {
  // One file of the thirty is pinned, so 29 compete for the 25 places. "file 2" matches File 2 and
  // File 20 to File 29, eleven in all; File 29 is pinned, which leaves ten.
  const files = Array.from({ length: 30 }, (_, i) => ({ path: `${i}`, name: `File ${i}`, time: 0, pinned: i === 29 }));
  expect(recentGroups(files, '', 25)).toMatchObject({ pinned: [{ path: '29' }], recent: { length: 25 } });
  expect(recentGroups(files, '', 0).recent).toEqual([]);
  expect(recentGroups(files, 'file 2', 25).recent).toHaveLength(10);
});

test('F6 goes between the entries and their page, and a search says aloud how much it has found', async () => {
  await press('New');
  // A failed move would put its falsy result into the list instead of a text, so the comparison
  // also proves that each call found a region.
  const seen = [1, 2, 3].map(() => cycleRegion() && document.activeElement!.textContent);
  expect(seen).toEqual(['New', 'Featured', 'New']);
  await userEvent.fill(page.getByPlaceholder('Search for templates'), 'xyz');
  await expect.poll(() => document.querySelector('.search-field [role=status]')!.textContent).toBe('0 templates found');
});

test('the gallery is searched as typed, or shows a category', () => {
  // Reduces the templates to their ids, in the gallery's order.
  const ids = (category: string, search = '') => galleryOf(TEMPLATES, category, search).map(({ id }) => id);
  expect(ids('Flowchart').slice(0, 3)).toEqual(['flowchart', 'cff', 'bpmn']);
  // Blanks alone count as no search, so the category still holds.
  expect(ids('Featured', '  ')).toEqual(ids('Featured'));
  // A search reaches beyond the category given with it and finds a template by other words than
  // its name.
  expect(ids('General', 'Ishikawa')).toEqual(['causeEffect']);
  expect(ids('General', ' microsoft project')).toEqual(['gantt']);
  // The search is also passed as the message of `expect`, so a failure tells which one missed its
  // template.
  for (const [search, id] of [
    ['process map', 'flowchart'],
    ['map of a process', 'cff'],
    ['matrix', 'marketing'],
    ['seating plan', 'office'],
    ['rota', 'calendar'],
    ['price list', 'basic'],
    ['staff', 'org'],
    ['marketing plan', 'timeline'],
  ])
    expect(ids('General', search), search).toContain(id);
  // What is called so comes first.
  expect(ids('General', 'map').slice(0, 4).sort()).toEqual(['map', 'map3d', 'valueStream', 'webSiteMap']);
});
