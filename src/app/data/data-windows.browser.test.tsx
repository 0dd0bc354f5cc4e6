/*
 * Mounts the docked panes and the dialogs once in a browser page, drives them with clicks and
 * keystrokes, and checks the global store and the DOM. Each test builds a small document and hands
 * it to open, which clears what earlier tests left in the store and waits until the page is drawn.
 * The mounted tree, the store, the region and the list of run hooks outlive a test, so a test that
 * changes the region or the hooks puts them back when it ends. Where the grid follows the input
 * with a delay, it is read with expect.poll.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { initialState } from '../core/store/state.ts';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import type { DataField, Doc } from '../core/types/index.ts';
import '../library/stencils/index.ts';
import { PaneArea } from '../panes/pane-area.tsx';
import '../ui/base.css';
import { runHooks } from '../ui/commands.ts';
import { DialogHost } from '../ui/dialog-host.tsx';
import type { PaneId } from '../ui/pane-registry.ts';
import '../ui/theme.css';
import './index.ts';
import { drawn } from '../core/testing/drawn.ts';
import { setRegion } from '../lib/region.ts';
import { formatsOfRow } from '../lib/tables/table-sheet.ts';
import { linkRow } from './recordsets/link-row.ts';
import { newRecordset } from './recordsets/recordset.ts';

/**
 * The "!" only quiets the compiler: without a match this is null, and the test fails where it uses
 * the element.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const texts = (selector: string) => [...document.querySelectorAll(selector)].map(element => element.textContent);
/**
 * Compares the whole text, so "Load" no longer finds a header that reads "Load ▲". A missing
 * button is undefined in spite of the "!", which the sorting test relies on with its "??".
 */
const button = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('button, label')].find(element => element.textContent === text)!;

/**
 * A click from script doesn't move the focus, so a field that was typed in before isn't blurred by
 * it.
 */
async function press(element: HTMLElement): Promise<void> {
  element.click();
  await drawn();
}

/**
 * Selecting the old text makes the keystrokes replace it. Braces name keys, as in "{Enter}";
 * without that one the text stays in the field unconfirmed.
 */
async function type(testid: string, text: string): Promise<void> {
  const field = find(`[data-testid="${testid}"]`) as HTMLInputElement;
  field.focus();
  field.select();
  await userEvent.keyboard(text);
}

const field = (key: string, value: string, more: Partial<DataField> = {}): DataField => ({
  key,
  label: key,
  type: 'string',
  value,
  ...more,
});

/**
 * Panes, dialog and external recordset are reset before the new document goes in. Otherwise a
 * window opened by the test before could still be there, and the selectors would find its
 * elements.
 */
async function open(doc: Doc, pane?: PaneId): Promise<void> {
  Object.assign(store, { panes: { ...initialState().panes, shapes: false }, dialog: null, externalRs: null });
  store.setDoc(doc);
  if (pane) store.setPane(pane, true);
  await drawn();
}

beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:700px"></div>';
  render([<PaneArea key="panes" side="right" />, <DialogHost key="dialog" />], find('#root'));
});

beforeEach(() => localStorage.clear());

test('a value typed in the Shape Data window goes to all selected shapes, as one step; a macro can do it for one', async () => {
  const noted: unknown[] = [];
  // Id and argument go into one flat list, so a single call adds two entries.
  const note = (id: string, arg: unknown) => void noted.push(id, arg);
  runHooks.push(note);
  onTestFinished(() => void runHooks.splice(runHooks.indexOf(note), 1));
  const doc = drawing({
    a: box(1, 1, 1, 1, { data: [field('Cost', '1'), field('Owner', 'Ann')] }),
    b: box(3, 1, 1, 1, { data: [field('Cost', '2')] }),
  });
  await open(doc, 'shapeData');
  store.select(['a', 'b']);
  await drawn();
  // Owner has no input because b lacks that field: with several shapes selected, the window offers
  // what they share.
  expect(texts('.form-label')).toEqual(['Cost']);
  await type('data-Cost', '125{Enter}');
  expect(['a', 'b'].map(id => store.docPage.shapes[id]!.data![0]!.value)).toEqual(['125', '125']);
  expect(store.undoStack).toHaveLength(1);
  // With two shapes selected the hook hears nothing. With b alone, below, it gets one cell
  // formula, whose text value stands in quotes.
  expect(noted).toEqual([]);
  store.select(['b']);
  await drawn();
  await type('data-Cost', '7{Enter}');
  expect(noted).toEqual(['setCellFormula', { cell: 'Prop.Cost', formula: '"7"' }]);
});

test('the Shape Data window shows values that are none of the choices, and dates however they are written', async () => {
  const data = [
    field('State', 'Open', { type: 'list', format: 'New;Done' }),
    field('Bought', '05.03.2024', { type: 'date' }),
    field('Sold', '2024-03-05 12:00', { type: 'date' }),
  ];
  await open(drawing({ a: box(1, 1, 1, 1, { data }) }), 'shapeData');
  store.select(['a']);
  await drawn();
  // "Open" is not in the format's list, so it is added behind the choices; the select could not
  // show it otherwise.
  expect(texts('[data-testid=data-State] option')).toEqual(['', 'New', 'Done', 'Open']);
  const shown = ['Bought', 'Sold'].map(key => (find(`[data-testid=data-${key}]`) as HTMLInputElement).value);
  // The date with points stays as it was typed, while the ISO one loses its time and appears as
  // month, day, year.
  expect(shown).toEqual(['05.03.2024', '03/05/2024']);
});

test('the External Data window filters and sorts, draws only the rows in sight, and shows the shape of one', async () => {
  // 7 and 5000 have no common divisor, so the loads are the numbers 0 to 4999, once each, and
  // sorting by them has no ties.
  const rows = Array.from({ length: 5000 }, (_, i) => [`N${i}`, String((i * 7) % 5000), i % 2 ? 'odd' : '']);
  const recordset = newRecordset({ name: 'T', rows: [['Name', 'Load', 'Secret'], ...rows] }, '');
  recordset.cols = { Secret: { hidden: true } };
  const doc = drawing({ a: box(1, 1) });
  doc.recordsets.push(recordset);
  linkRow(doc.pages[0]!.shapes.a!, recordset, 'r1');
  await open(doc, 'externalData');
  // Matches rows whether aria-selected is true or false, and reads their second cell.
  const names = () => texts('.data-grid [aria-selected] > :nth-child(2)');
  expect(names().length).toBeLessThan(60);
  expect(names()[0]).toBe('N0');
  await press(button('Load'));
  // The first click puts an arrow into the header's text, so the button has to be looked up anew
  // for the second.
  await press(button('Load ▼') ?? button('Load ▲'));
  // Falling order: 7 * 2857 = 19999 leaves 4999, the largest load, and 7 * 714 = 4998 is the next.
  await expect.poll(() => names().slice(0, 2)).toEqual(['N2857', 'N714']);
  find('.data-filter input').focus();
  // "odd" is in every second row, but just in the hidden column, which the filter must leave out.
  await userEvent.keyboard('odd');
  await expect.poll(() => names()).toEqual([]);
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}n4999');
  await expect.poll(() => names()).toEqual(['N4999']);
  expect(find('.data-filter span').textContent).toContain('1 of 5000 rows');
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}{Backspace}');
  await expect.poll(() => find('.data-filter span').textContent).toMatch(/^5000 rows/);
  find('.data-grid').scrollTop = 4999 * 24;
  // Load 0 belongs to N0, so it ends the falling order. It is also the row linked to shape a,
  // which the click below selects.
  await expect.poll(() => names().at(-1)).toBe('N0');
  // Moves the view away first; otherwise the check of scroll.x could pass without the click having
  // scrolled to the shape.
  store.set('scroll', { x: 50, y: 50 });
  await press([...document.querySelectorAll<HTMLElement>('.data-grid [aria-selected]')].at(-1)!);
  expect([store.sel, store.scroll.x < 1]).toEqual([['a'], true]);
  find('.data-grid').focus();
  await userEvent.keyboard('{Control>}a{/Control}');
  // An empty grid would pass this as well, which the next check rules out.
  await expect.poll(() => document.querySelectorAll('.data-grid [aria-selected=false]').length).toBe(0);
  expect(names().length).toBeGreaterThan(5);
});

test('the External Data window shows numbers as they are written here, and finds them so', async () => {
  setRegion('de-DE');
  onTestFinished(() => setRegion('en-US'));
  const rows = [
    ['Room', 'Area', 'No.'],
    ['Kitchen', '22.5', '0.10'],
    ['Hall', '225', '0.11'],
  ];
  // The key is the row array itself, so a copy of the row would have no format.
  formatsOfRow.set(rows[1]!, ['', '', '0.00']);
  const doc = drawing({ a: box(1, 1) });
  doc.recordsets.push(newRecordset({ name: 'T', rows }, ''));
  await open(doc, 'externalData');
  const cells = () => texts('.data-grid [aria-selected] > :not(.data-mark)');
  expect(cells()).toEqual(['Kitchen', '22,5', '0,10', 'Hall', '225', '0,11']);
  find('.data-filter input').focus();
  await userEvent.keyboard('22,5');
  // The filter takes the comma as the decimal sign: it finds 22.5 and leaves out 225.
  await expect.poll(cells).toEqual(['Kitchen', '22,5', '0,10']);
});

test('a check box of the Data Graphic Fields window changes the data graphic and takes none from other shapes', async () => {
  const data = [field('Cost', '1'), field('Phone', '2'), field('Telephone', '3')];
  const doc = drawing({
    a: box(1, 1, 1, 1, { data, dg: 'g' }),
    b: box(1, 1, 1, 1, { data, dg: 'h' }),
    c: box(1, 1, 1, 1, { data }),
  });
  for (const id of ['g', 'h']) doc.dataGraphics[id] = { id, name: id, items: [] };
  await open(doc, 'dgFields');
  await press(button('Cost'));
  expect(store.doc.dataGraphics.g!.items).toMatchObject([{ kind: 'text', field: 'Cost', label: true }]);
  // Shape b keeps h, while c, which showed no data graphic, gets g.
  expect(['a', 'b', 'c'].map(id => store.docPage.shapes[id]!.dg)).toEqual(['g', 'h', 'g']);
  await press(button('Cost'));
  expect(store.doc.dataGraphics.g!.items).toEqual([]);
  // Phone on, Telephone on, Phone off again. Both names mean the same to findField, so matching by
  // meaning alone could take away the wrong item.
  for (const name of ['Phone', 'Telephone', 'Phone']) await press(button(name));
  expect(store.doc.dataGraphics.g!.items).toMatchObject([{ field: 'Telephone' }]);
});

test('Define... in the Shape Data dialog keeps what was typed, and goes on to the fields', async () => {
  const data = [field('Cost', '1'), field('Hidden', 'x', { hidden: true })];
  await open(drawing({ a: box(1, 1, 1, 1, { data }), b: box(3, 1, 1, 1, { data: [field('Own', 'y')] }) }));
  store.openDialog('shapeData', { id: 'a' });
  await drawn();
  // There is no Enter here: the value is still unconfirmed when the button is pressed.
  await type('data-Cost', '7');
  await press(button('Define...'));
  expect(store.docPage.shapes.a!.data!.map(({ value }) => value)).toEqual(['7', 'x']);
  expect(store.dialog?.id).toBe('defineShapeData');
  await type('field-name', 'Unit price 名');
  await press(button('New'));
  await press(find('[data-testid=dlg-ok]'));
  // The spaces became underscores and 名 stayed, being a letter. The hidden field keeps its place,
  // and the new one is named as the third.
  expect(store.docPage.shapes.a!.data!.map(({ key }) => key)).toEqual(['Unit_price_名', 'Hidden', 'Property3']);
});

test('editing a data graphic only edits it, and a new one goes to the shapes that show none', async () => {
  const data = [field('Cost', '1')];
  const doc = drawing({ a: box(1, 1, 1, 1, { data, dg: 'g' }), b: box(1, 1, 1, 1, { data }) });
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [] };
  await open(doc);
  store.openDialog('dataGraphic', { id: 'g' });
  await drawn();
  await press(button('+ Bar'));
  await press(find('[data-testid=dlg-ok]'));
  expect(store.doc.dataGraphics.g!.items).toMatchObject([{ kind: 'bar', field: 'Cost', min: 0, max: 100 }]);
  // Shape b has the same field, yet saving an edited graphic must not hand it out.
  expect(store.docPage.shapes.b!.dg).toBeUndefined();
  store.openDialog('dataGraphic');
  await drawn();
  await press(find('[data-testid=dlg-ok]'));
  expect(store.docPage.shapes.a!.dg).toBe('g');
  // The new graphic's id isn't known beforehand, so it is looked up through the shape that got it.
  expect(store.doc.dataGraphics[store.docPage.shapes.b!.dg!]!.name).toBe('Data Graphic 2');
});
