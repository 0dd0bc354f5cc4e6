/*
 * Tests searching, replacing and selecting by type, partly through the functions alone and partly
 * through the dialogs in a browser. The function tests put a drawing in the store, or pass it
 * straight to the search, and compare ids, counts and the resulting data. The dialog tests show a
 * drawing, type and press as a user would, and then read the status line and the selection. All
 * share the one store, so what an earlier test leaves there, such as the last search, can matter
 * to a later one.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { newLayer } from '../../core/model/create.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { addPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { DataField, RichText, Shape, TextRun } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import '../../generators/business/chart/index.ts';
import type { ChartRecord } from '../../generators/business/chart/record.ts';
import '../../generators/business/db-table.ts';
import '../../generators/software/wireframe/index.ts';
import '../../shell/families/index.ts';
import { check, choose, dialog, field, open, press, showDrawing, type } from '../testing/dialogs.tsx';
import './index.ts';
import { replaceMatches } from './replace.ts';
import { fieldMatches, pattern } from './search.ts';

/**
 * Waits until the status line holds the text. A part of the line is enough, so "1 of 3" also
 * passes with a place name behind it.
 */
const says = (text: string) => expect.element(dialog().getByRole('status')).toHaveTextContent(text);
const textOf = (id: string) => plainTextOf(store.docPage.shapes[id]);
/**
 * Text given as separate runs lets a test split a word across formats or put in a field.
 */
const runs = (...list: TextRun[]): Partial<Shape> => ({ text: { paras: [{ runs: list }] } satisfies RichText });

test.each([
  ['a.b(+', {}, ['A.B(+)']],
  ['cat', { whole: true }, ['Concat cat.']],
  ['CAT', { matchCase: true }, []],
  ['é', { whole: true }, []],
])('%s with %j', (text, options, found) => {
  // Each text is also the id of its shape, so the expected ids read as the texts that were found.
  const texts = ['A.B(+)', 'concat', 'Concat cat.', 'née'];
  const doc = drawing(Object.fromEntries(texts.map(text => [text, box(1, 1, 1, 1, text)])));
  // The search text is taken literally, so "a.b(+" is no broken expression. As a whole word "cat"
  // is found in "Concat cat." but not in "concat", and "é" is not found inside "née", where it has
  // letters on both sides.
  const matches = fieldMatches(doc, doc.pages[0]!.id, text, { inText: true, ...options });
  expect(matches.map(({ shape }) => shape)).toEqual(found);
});

test('finds and replaces in the rows of a table', () => {
  const table = { name: 'pump', cols: [{ name: 'owner_id', nullable: false }] };
  const doc = drawing({ a: box(1, 1, 2, 1, { geom: { t: 'gen', g: 'dbTable' }, sol: { table } }) });
  store.setDoc(doc);
  const matches = (text: string) => fieldMatches(store.doc, store.docPage.id, text, { inText: true });
  // The name of the table and the names of its columns both count as shape text.
  expect(['pump', 'OWNER'].flatMap(matches).map(({ places }) => places[0]!.where)).toEqual(['text', 'text']);
  expect(replaceMatches(matches('owner'), /owner/g, 'client').count).toBe(1);
  expect(store.docPage.shapes.a!.sol!.table!.cols).toEqual([{ name: 'client_id', nullable: false }]);
});

test('replaces what was typed into a chart, and leaves how it looks', () => {
  const chart: ChartRecord = {
    type: 'line',
    title: 'A line of 2026',
    categories: ['May 2026'],
    series: [{ name: 'Line', values: [2026] }],
  };
  store.setDoc(drawing({ a: box(1, 1, 4, 3, { geom: { t: 'gen', g: 'chart' }, sol: { chart } }) }));
  // The text becomes an expression unescaped, which works only because the texts used here hold no
  // special characters.
  const replace = (text: string, by: string) =>
    replaceMatches(fieldMatches(store.doc, store.docPage.id, text, { inText: true }), RegExp(text, 'gi'), by).count;
  // The count is of shapes, not of hits: "2026" stands in the title and in a category, yet gives
  // 1.
  expect([replace('2026', '2027'), replace('line', 'row')]).toEqual([1, 1]);
  // The chart type "line" and the number 2026 among the values stay, though both look like the
  // searched texts.
  expect(store.docPage.shapes.a!.sol!.chart).toEqual({
    type: 'line',
    title: 'A row of 2027',
    categories: ['May 2027'],
    series: [{ name: 'Row', values: [2026] }],
  });
});

test('fields of shape data get no value that they do not take', () => {
  const data: DataField[] = [
    { key: 'type', label: 'Type', type: 'list', format: 'Manager;Main;Staff', value: 'Manager' },
    { key: 'since', label: 'Since', type: 'date', value: '2027-01-05' },
    { key: 'note', label: 'Note', type: 'string', value: 'Manager since 2027' },
  ];
  store.setDoc(drawing({ a: box(1, 1, 2, 1, { data }) }));
  const replace = (text: string, by: string) =>
    replaceMatches(fieldMatches(store.doc, store.docPage.id, text, { inData: true }), RegExp(text, 'g'), by).count;
  // "Lead" is not in the list and "long" is no date, so the first two replacements change only the
  // note. The third turns "Manager" into "Main", which the list does hold.
  expect([replace('Manager', 'Lead'), replace('2027', 'long'), replace('nager', 'in')]).toEqual([1, 1, 1]);
  expect(store.docPage.shapes.a!.data!.map(({ value }) => value)).toEqual(['Main', '2027-01-05', 'Lead since long']);
});

test('goes from one find to the next, on every page and round again', async () => {
  // With user cells searched too, the second shape matches in two places, its data and its cell.
  const data = [{ key: 'owner', label: 'Owner', type: 'string' as const, value: 'Ann Pump' }];
  const doc = drawing({ a: box(2, 2, 1, 1, 'Pump'), b: box(4, 2, 1, 1, { data, user: { Note: 'pump' } }) });
  showDrawing(
    update(doc, draft => {
      const page = addPage(draft, draft.pages[0]!.id, { name: 'Second' });
      // What box returns is called by hand with an id and a page, as this page is added later. The
      // shape must also go into the page's root list.
      page.shapes.c = { ...box(1, 1, 1, 1, 'pumps')('c', page), name: 'Pump' };
      page.root.push('c');
    }),
  );
  await open('find');
  await type('Find what', 'pump');
  await says('3 matches');
  // A shape is found once, wherever it says that.
  await check('User-defined cell');
  await says('3 matches');
  await press('Find Next');
  await says('1 of 3');
  expect(store.sel).toEqual(['a']);
  await press('Find Next');
  // The message names only the first place of the match, here the shape data.
  await says('2 of 3 (in shape data "owner")');
  await press('Find Next');
  expect([store.docPage.name, store.sel]).toEqual(['Second', ['c']]);
  await press('Find Next');
  await says('1 of 3');
  // Enter in the field does the same as Find Next.
  await type('Find what', 'valve{Enter}');
  await says('Orvandel couldn\'t find "valve".');
  await userEvent.keyboard('{Escape}');
  await open('find');
  // A text that was not found isn't kept, so the field opens with the last one that was.
  await expect.element(field('Find what')).toHaveValue('pump');
});

test('begins at the current page and the selected shape, and finds nothing that is hidden', async () => {
  const layers = [{ ...newLayer('Notes'), id: 'notes', visible: false }];
  const shapes = {
    a: box(2, 2, 1, 1, 'Pump'),
    hidden: box(3, 2, 1, 1, { ...runs({ t: 'pump' }), layers: ['notes'] }),
    b: box(4, 2, 1, 1, 'pump'),
    c: box(6, 2, 1, 1, 'pump'),
  };
  showDrawing(
    update(drawing(shapes, { layers }), draft => {
      const page = addPage(draft, null, { name: 'Before' });
      // Puts the page "Before" first, so the page with the four shapes becomes the second.
      draft.pages.reverse();
      page.shapes.z = box(1, 1, 1, 1, 'pump')('z', page);
      page.root.push('z');
    }),
  );
  store.setPage(store.doc.pages[1]!.id);
  // If the last search had been for the same text, this one would begin behind the selected shape
  // and not at it.
  store.find = null;
  store.select(['b']);
  await open('find');
  await type('Find what', 'pump');
  const found: string[] = [];
  for (let i = 0; i < 4; i++) {
    await press('Find Next');
    found.push(...store.sel);
  }
  // Starts at the selected b, passes over the shape on the hidden layer, goes round to z on the
  // first page and reaches a last.
  expect(found).toEqual(['b', 'c', 'z', 'a']);
});

test('replaces across formats, what looks like a code as it stands, and counts what changed', async () => {
  const shapes = {
    bold: box(2, 2, 1, 1, runs({ t: 'a p' }, { t: 'u', s: { bold: true } }, { t: 'mp pump' })),
    field: box(4, 2, 1, 1, runs({ t: 'pump', f: { type: 'title' } })),
    fixed: box(6, 2, 1, 1, { ...runs({ t: 'pump' }), prot: { text: true } }),
    m: box(0.5, 0.5, 1, 1, 'Pump'),
    g: group(8, 2, 1, 1, ['m']),
    l: line([1, 5], [2, 5]),
  };
  showDrawing({ ...drawing(shapes), props: { title: 'pump' } });
  await open('replace');
  await type('Find what', 'pump');
  // In a plain string replacement these signs would stand for the match and a group; here they
  // must arrive as typed.
  await type('Replace with', '$& $1');
  await says('4 matches');
  await press('Replace All');
  // Two shapes changed, the one in bold and the member of the group; the first holds the word
  // twice but counts once. The field and the protected shape stay as they are, and since both say
  // "pump" the message names that once.
  await says('Replaced 2 occurrences. What "pump" says can\'t be replaced.');
  expect(['bold', 'field', 'fixed', 'm'].map(textOf)).toEqual(['a $& $1 $& $1', 'pump', 'pump', '$& $1']);
  // However many shapes change, it is a single step to undo.
  expect(store.undoLabels()).toEqual(['Replace']);
  store.undo();
  expect(textOf('m')).toBe('Pump');
});

test.each([
  ['patient', 'guest', 'Patient, inpatient, PATIENTS', 'Guest, inguest, GUESTS'],
  ['Phone', 'iPhone', 'Phone phone', 'iPhone iPhone'],
  ['DB', 'store', 'DB db', 'Store store'],
])('replaces "%s" by "%s" with a capital where one was', (text, by, before, after) => {
  store.setDoc(drawing({ a: box(1, 1, 4, 1, before) }));
  const found = fieldMatches(store.doc, store.pageId, text, { inText: true });
  // Without matching case, a hit that begins with a capital gives one to the replacement, and
  // "PATIENTS" becomes "GUESTS". "iPhone" keeps its own small first letter.
  replaceMatches(found, pattern(text, {}), by);
  expect(textOf('a')).toBe(after);
  store.undo();
  // The matches can serve again because undo has brought back the text they were found in. With
  // case matched, the replacement goes in exactly as typed.
  replaceMatches(found, pattern(text, { matchCase: true }), by);
  expect(textOf('a')).toBe(before.replaceAll(text, by));
});

test('replaces in names of pages, in links to them, and in the entries of menus and lists', async () => {
  const control = (kind: string, sol?: Shape['sol']): Partial<Shape> => ({
    geom: { t: 'gen', g: 'wfCtl', p: { kind } },
    ...(sol && { sol }),
  });
  const doc = drawing({
    list: box(2, 2, 2, 2, control('listbox', { items: ['Patient list', 'Rooms'] })),
    menu: box(5, 2, 3, 0.3, control('menubar')),
    a: box(2, 5, 2, 1, { links: [{ id: 'l', sub: 'Patients' }] }),
  });
  showDrawing(
    update(doc, draft => {
      addPage(draft, draft.pages[0]!.id, { name: 'Patients' });
    }),
  );
  await open('replace');
  await type('Find what', 'patient');
  await type('Replace with', 'guest');
  // One match is the list entry and the other the name of the page; the link is no match of its
  // own.
  await says('2 matches');
  await press('Find Next');
  await press('Find Next');
  await says('2 of 2 (the name of the page)');
  expect(store.docPage.name).toBe('Patients');
  await press('Replace All');
  await says('Replaced 2 occurrences.');
  const { list, a } = store.doc.pages[0]!.shapes;
  expect([store.docPage.name, list!.sol!.items, a!.links![0]!.sub]).toEqual([
    'Guests',
    ['Guest list', 'Rooms'],
    'Guests',
  ]);
  const tools = fieldMatches(store.doc, store.doc.pages[0]!.id, 'tools', { inText: true });
  expect(replaceMatches(tools, /tools/gi, 'extras').kept).toEqual([]);
  // The menu was made without entries of its own, so what is found are the ones it shows by
  // default. Replacing writes them to the shape, with the change.
  expect(store.doc.pages[0]!.shapes.menu!.sol!.items).toContain('Extras');
});

test('Replace goes on behind what it has replaced and what it can not', async () => {
  const shapes = {
    a: box(2, 2, 1, 1, 'cat'),
    b: box(4, 2, 1, 1, runs({ t: 'cat', f: { type: 'title' } })),
    c: box(6, 2, 1, 1, 'cat'),
  };
  showDrawing({ ...drawing(shapes), props: { title: 'cat' } });
  await open('replace');
  await type('Find what', 'cat');
  await type('Replace with', 'cats');
  // The first press only finds a. The second replaces it and goes to b, the third can't change the
  // field in b and goes on to c, and the fourth replaces c and comes round to a. Since "cats"
  // still holds "cat", staying at the same match would replace it again and again.
  for (const selected of ['a', 'b', 'c', 'a']) {
    await press('Replace');
    expect(store.sel).toEqual([selected]);
  }
  expect(['a', 'b', 'c'].map(textOf)).toEqual(['cats', 'cat', 'cats']);
});

test('a selected group is searched with all in it, also after the first find', async () => {
  const shapes = { m: box(0.5, 0.5, 1, 1, 'x'), n: box(1, 1, 1, 1, 'x'), g: group(3, 3, 2, 2, ['m', 'n']) };
  showDrawing(drawing({ ...shapes, o: box(7, 7, 1, 1, 'x') }), ['g']);
  await open('find');
  await type('Find what', 'x');
  await press('Find Next');
  await press('Find Next');
  // The first find has selected a single member by now, yet the search still covers the whole
  // group that was selected at the start.
  await says('2 of 2');
  await choose('Current page');
  await says('3 matches');
});

test('shapes are selected by what they are, and none that is out of reach', async () => {
  const shapes = {
    plain: box(2, 2),
    frame: box(4, 4, 2, 2, { cont: { kind: 'container', members: [] } }),
    note: box(7, 2, 1, 1, { callout: {} }),
    fixed: box(8, 2, 1, 1, { prot: { select: true } }),
    l: line([1, 5], [2, 5]),
  };
  showDrawing(drawing(shapes));
  await open('selectByType');
  await check('Shapes');
  await press('OK');
  // The click clears the box for Shapes, which drops the plain box and the callout and leaves the
  // container and the line.
  expect(store.sel).toEqual(['frame', 'l']);
  await open('selectByType');
  await choose('Shape role');
  await check('Connector');
  await check('No special role');
  await press('OK');
  // Without connectors and shapes of no role, the container and the callout remain.
  expect(store.sel).toEqual(['frame', 'note']);
});
