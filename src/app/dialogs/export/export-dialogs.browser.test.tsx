/*
 * Drives the export dialogs in a real page, from clicks and typed text to the options an exporter
 * receives or the document the store holds. Small helpers open a dialog, pick a choice, fill a
 * field and confirm, each waiting for the redraw before the next step. The store and the mocked
 * exporter are shared by the tests, so both are reset before each one.
 */
import { render } from 'preact';
import { beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { type ExportJob, registerExport } from '../../exchange/export/export-types.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';
import './index.ts';
import { drawn } from '../../core/testing/drawn.ts';

/**
 * Stands in for the real writers, so that a test sees the job without a file being made.
 */
const write = vi.fn(async (_: ExportJob) => null);
for (const type of ['png', 'jpg', 'pdf']) registerExport(type, { write });

const dialog = () => document.querySelector<HTMLElement>('.dialog')!;

beforeEach(() => {
  write.mockClear();
  // Unmounts the previous test's tree first, so that no dialog state carries over into the new
  // host.
  render(null, document.body);
  store.closeDialog();
  store.setDoc(drawing({ a: box(3, 3, 1, 0.45, { style: { line: { pattern: 0 } } }) }, { w: 11, h: 8.5 }));
  render(<DialogHost />, document.body);
});

async function open(id: string, props?: object) {
  store.openDialog(id, props as never);
  await drawn();
}

/**
 * Captions can repeat within a dialog; the index says which one is meant, counted in document
 * order.
 */
async function choose(caption: string, at = 0) {
  const found = [...dialog().querySelectorAll<HTMLElement>('label, [role=tab]')].filter(
    ({ textContent }) => textContent === caption,
  );
  found[at]!.click();
  await drawn();
}

async function type(label: string, text: string, at = 0) {
  const row = [...dialog().querySelectorAll('.form-row')].filter(
    row => row.querySelector('.form-label')?.textContent === label,
  );
  // Some fields sit in a labelled form row, while others, such as Width and Height, are found by
  // their aria-label. Setting a value from script fires no event, so the input event is sent by
  // hand.
  const field = row[at]?.querySelector('input') ?? dialog().querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!;
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  await drawn();
}

async function ok() {
  dialog().querySelector<HTMLElement>('[data-testid=dlg-ok]')!.click();
  await drawn();
}

/** The options of the one export that was begun since this was asked last. */
async function exported() {
  // The export starts asynchronously, hence the wait. Clearing the mock afterwards lets the next
  // call expect exactly one export again.
  await vi.waitFor(() => expect(write).toHaveBeenCalledOnce());
  const [{ options }] = write.mock.lastCall!;
  write.mockClear();
  return options;
}

test('a custom size keeps the proportions of what is exported', async () => {
  await open('pictureOptions', { kind: 'png' });
  await type('Width', '1000');
  await ok();
  // The page is 11 by 8.5 inches: 1000 / 11 is 90.9 pixels per inch, and 8.5 times that rounds to
  // 773. The resolution is still passed as chosen.
  expect((await exported()).pic).toMatchObject({ dpi: 192, w: 1000, h: 773 });

  // Neither side is larger than 16,000 pixels, and none is less than one.
  await open('pictureOptions', { kind: 'png' });
  // With the width at its limit of 16000, the height may be at most 16000 / 11 × 8.5, or 12364, so
  // 14000 is refused as well as -5. The dialog stays open after each refusal.
  for (const [side, pixels] of [
    ['Height', '14000'],
    ['Width', '-5'],
  ] as const) {
    await type(side, pixels);
    await ok();
  }
  expect(store.toast?.text).toBe('Enter a number from 1 to 16000.');
  await type('Height', '12364');
  await ok();
  expect((await exported()).pic).toMatchObject({ w: 16000, h: 12364 });

  store.select(['a']);
  await open('pictureOptions', { kind: 'jpg', selection: true });
  expect(dialog().textContent).not.toContain('Transparent');
  // The resolution has to come first, because choosing a custom size takes its pixels from the
  // resolution of that moment. The second Custom is the one for the size; the first belongs to the
  // resolution.
  await choose('Screen (96 ppi)');
  await choose('Custom', 1);
  await ok();
  // The shape with the margin around it.
  expect(await exported()).toMatchObject({ selection: true, pic: { dpi: 96, w: 115, h: 62, quality: 0.9 } });
});

test('a PDF of the selection is offered while there is one', async () => {
  // Asking for the selection while nothing is selected falls back to all pages, and the choice
  // isn't shown.
  await open('pdfOptions', { selection: true });
  expect(dialog().textContent).not.toContain('Selection');
  await choose('Background pages');
  await ok();
  expect((await exported()).pdf).toMatchObject({ pages: 'all', noBackground: true, links: true, gray: false });
  store.select(['a']);
  await open('pdfOptions', { selection: true });
  await ok();
  expect((await exported()).pdf).toMatchObject({ pages: 'current', ids: ['a'] });
});

test('header and footer are kept while they say something', async () => {
  await open('headerFooter');
  // Index 1 is the footer's Center field, since the header has one of the same name before it.
  await type('Center', '&n: &p of &P', 1);
  expect(dialog().textContent).toContain('Sample footer: Page-1: 1 of 3');
  await ok();
  // Only the typed entry is stored; the margins, font and size that the dialog merely shows are
  // not.
  expect(store.doc.headerFooter).toEqual({ fc: '&n: &p of &P' });
  await open('headerFooter');
  await type('Center', '', 1);
  await ok();
  expect(store.doc).not.toHaveProperty('headerFooter');
});

test('properties are trimmed, blank ones removed, and nothing changed is no step', async () => {
  store.execDoc('Title', doc => {
    doc.props.title = 'Old';
  });
  const before = store.doc;
  await open('docProperties');
  await choose('Contents');
  expect(dialog().textContent).toContain('Page-1 (1 shape)');
  await choose('General');
  expect(dialog().textContent).toContain('Not saved yet');
  await ok();
  // Compares identity, not content: confirming without an edit must leave the very same document
  // object.
  expect(store.doc).toBe(before);
  await open('docProperties');
  await type('Title', '  ');
  await type('Tags', ' a; b ');
  await ok();
  expect(store.doc.props).toMatchObject({ keywords: 'a; b' });
  expect(store.doc.props).not.toHaveProperty('title');
});
