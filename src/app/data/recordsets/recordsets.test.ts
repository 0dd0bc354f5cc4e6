/*
 * Checks how tables are imported, how their rows are linked to shapes, and what a later refresh
 * does to both. Small tests call the pure steps on a table written as text; the larger ones go
 * through the shared store, with files that exist only in memory behind a replaced bridge. Such a
 * test usually puts text under a path, imports or links it, overwrites the text, refreshes, and
 * then reads the fields of the shapes. The store outlives each test, so a test sets its own
 * document first, and dialogs that a refresh opens are closed before going on. Row ids such as
 * "r2" count the data rows from 1, without the header.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { pasteShapes } from '../../canvas/clipboard/paste-shapes.ts';
import { parsePayload, selectionPayload } from '../../canvas/clipboard/payload.ts';
import { shownData } from '../../core/cells/stored.ts';
import { rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { pageBreakSteps } from '../../core/model/paper.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { DataField, Recordset } from '../../core/types/index.ts';
import { readFile, wroteFile } from '../../files/disk-file.ts';
import { readDrawing } from '../../files/readers.ts';
import { bridge, setBridge } from '../../lib/bridge.ts';
import { atOnce } from '../../lib/pieces.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { bytesOfText } from '../../lib/zip.ts';
import '../../library/stencils/index.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { run } from '../../ui/commands.ts';
import { dataValue } from '../fields.ts';
import '../graphics/data-graphic.tsx';
import '../pivot/commands.ts';
import { autoLinkShapes, bestMatch } from './auto-link.ts';
import { isDue, mayBeRedone } from './auto-refresh.ts';
import './commands.ts';
import './copied-links.ts';
import './rows-to-shapes.ts';
import { asInWorkbook } from './column-kinds.ts';
import { setColumns } from './column-settings.ts';
import { importTable } from './import-table.ts';
import { isChosenSource, isReadSource, noteSource } from './known-sources.ts';
import { linkRow } from './link-row.ts';
import { columnNames, columnsOf, newRecordset, readType } from './recordset.ts';
import { forgetFiles, refreshData } from './refresh.ts';
import { renewed } from './renewed.ts';

/**
 * Splits at line ends and semicolons and knows no quotes, so a cell can hold neither. The first
 * line becomes the header; the one after it becomes row r1.
 */
const table = (text: string, name = 'T') => ({ name, rows: text.split('\n').map(row => row.split(';')) });

// A repeated name skips endings that are taken: in "Name;Name_2;Name" the third would be Name_2,
// which stands there already, so it becomes Name_3. The longest row sets the width, which is why a
// header of one cell over "1;2" still yields Column2.
test('columns have names of their own', () => {
  const names = (text: string) => columnNames(table(text));
  expect(names('Name;;Name;Name')).toEqual(['Name', 'Column2', 'Name_2', 'Name_3']);
  expect(names('Name;Name_2;Name')).toEqual(['Name', 'Name_2', 'Name_3']);
  expect(names('A\n1;2')).toEqual(['A', 'Column2']);
});

// With two rows, a column needs two different values. "Rome" twice counts as one, which is also
// below the 1.5 that would do for a near match, so Id wins. If no column gets there, the first is
// taken. An empty cell isn't counted as a value, so City has just one in the last case.
test.each([
  ['City;Id\nRome;1\nRome;2', 'Id'],
  ['City;Id\nRome;1\nRome;1', 'City'],
  ['City;Id\n;1\nRome;2', 'Id'],
])('the key of %j is %s: the first column whose values all differ', (text, key) => {
  expect(newRecordset(table(text), '').key).toBe(key);
});

/**
 * Leaves out the format, so that expectations compare key, label, type and value alone. A shape
 * without data gives undefined rather than an empty list.
 */
const fieldsOf = (data: DataField[] | undefined) =>
  data?.map(({ key, label, type, value }) => [key, label, type, value]);

// Both price columns would get the key Unit_price. Keys are given in sorted order, and a space
// sorts before a hyphen, so "Unit-price" is the one that gets "_2". The second row is nearly empty
// to show that empty cells don't change the type of a column.
test('a row fills the fields of its columns; names of every script keep apart, and codes stay texts', () => {
  const rs = newRecordset(table('Unit price;Unit-price;名前;部署;Code\n$1,200;5 %;花子;営業;007\n;;;;12'), '');
  const doc = drawing({
    a: box(1, 1, 1, 1, { data: [{ key: 'x', label: 'Unit price', type: 'string', value: 'old' }] }),
  });
  // The shape has a field labelled "Unit price" already. It is filled in place and keeps its key
  // x; the other columns are added behind it.
  const page = edit(doc, (_, draft) => void linkRow(draft.shapes.a!, rs, 'r1'));
  expect(fieldsOf(page.shapes.a!.data)).toEqual([
    ['x', 'Unit price', 'string', '$1,200'],
    ['Unit_price_2', 'Unit-price', 'number', '5 %'],
    ['名前', '名前', 'string', '花子'],
    ['部署', '部署', 'string', '営業'],
    ['Code', 'Code', 'string', '007'],
  ]);
  expect(page.shapes.a!.dlink).toEqual({ rs: rs.id, row: 'r1' });
});

// The key of a field comes from the column's own name, not from the label. So it stays Unit_price
// while the label goes from Price to Cost and back, and the fields never become more than two.
test('a column shown under another name is found again, and data graphics go on showing it', () => {
  const rs = newRecordset(table('Id;Unit price\n1;2'), '');
  const doc = drawing({ a: box(1, 1) });
  doc.recordsets.push(rs);
  doc.dataGraphics.g = { id: 'g', name: '', items: [{ id: 'i', kind: 'text', field: 'Price' }] };
  linkRow(doc.pages[0]!.shapes.a!, rs, 'r1');
  // Gives the column a label, or takes it away when called without one. The recordset is taken
  // from the stored document and not from the draft, because the plans of columns are kept by
  // record.
  const named = (label?: string) => {
    const before = store.doc;
    const [old] = before.recordsets;
    store.execDoc('', draft => setColumns(draft, before, old!, old!.columns, { 'Unit price': { label } }));
  };
  store.setDoc(doc);
  named('Price');
  const [now] = store.doc.recordsets;
  // The record has to be read anew after the change: the one made at the start still has the old
  // label, and linking with it would not write "Price".
  store.exec('', (_, page) => void linkRow(page.shapes.a!, now!, 'r1'));
  expect(fieldsOf(store.docPage.shapes.a!.data)![1]).toEqual(['Unit_price', 'Price', 'number', '2']);
  named('Cost');
  expect(dataValue(store.docPage.shapes.a!, store.doc.dataGraphics.g!.items[0]!.field)).toBe('2');
  // Without a label nothing is left to note about the column, so the whole of cols goes, not just
  // its entry.
  named();
  expect(store.doc.recordsets[0]!.cols).toBeUndefined();
  expect(store.docPage.shapes.a!.data).toHaveLength(2);
});

// Case and outer spaces don't count: "ann " finds Ann and "Bob" finds " bob". Name links two
// shapes and No only the one that says 3, so Name is the better column. Ann stands in r1 and r3;
// the first of them is taken.
test('rows go to the shapes that say the same, by the column that links most', () => {
  const rs = newRecordset(table('No;Name\n3;Ann\n4; bob\n5;Ann\n6;'), '');
  const doc = drawing({ a: box(1, 1, 1, 1, 'ann '), b: box(3, 1, 1, 1, 'Bob'), c: box(5, 1, 1, 1, '3'), d: box(7, 1) });
  const [page] = doc.pages;
  expect(atOnce(bestMatch(page!, rs))).toEqual({ column: 'Name', field: '#text' });
  expect(autoLinkShapes(page!, rs, { column: 'Name', field: '#text' })).toEqual(['a', 'b']);
  expect(page!.shapes.a!.dlink!.row).toBe('r1');
  // Shape b has no field called Name, so there is nothing to compare with, and the answer is an
  // empty list rather than an error.
  expect(autoLinkShapes(page!, rs, { column: 'No', field: 'Name' }, ['b'])).toEqual([]);
});

// Shape b says 1.02 in its first line and 12 in its last, and both are numbers of rows; it still
// goes to r2. Two shapes begin with 1.03, so neither of them gets r3.
test('one line of a text is enough, when it is clear which', () => {
  const rs = newRecordset(
    table('Nr;Art;Boden\n1.01;Klasse;Linoleum\n1.02;Klasse;Parkett\n1.03;WC;Fliesen\n12;WC;?'),
    '',
  );
  const doc = drawing({
    a: box(1, 1, 1, 1, '1.01\nKlasse 1A\n67,69 m²'),
    b: box(3, 1, 1, 1, '1.02\nKlasse 1B\n12'),
    unclear: box(5, 1, 1, 1, '1.03\nWC'),
    other: box(7, 1, 1, 1, '1.03\nVorraum'),
  });
  const [page] = doc.pages;
  const match = atOnce(bestMatch(page!, rs))!;
  expect(match).toEqual({ column: 'Nr', field: '#text' });
  expect(autoLinkShapes(page!, rs, match)).toEqual(['a', 'b']);
  // The link notes the line in which the value was found, here the first as "#text 1", while the
  // match for the whole page says just "#text".
  expect(page!.shapes.b!.dlink).toEqual({ rs: rs.id, row: 'r2', match: { column: 'Nr', field: '#text 1' } });
});

// Numbers need more than equal values: 7 and 8 are found in the field ID by a column id, but not
// by one called Row. A State that all three shapes have as "On" can't tell them apart, even though
// its name and a value agree.
test.each([
  ['names in a field', 'Who;Room\nann;1\nBob;2', { column: 'Who', field: 'Name' }],
  ['numbers of the same name', 'id;Level\n7;1\n8;2', { column: 'id', field: 'ID' }],
  ['numbers that mean something else', 'Row;Level\n7;1\n8;2', undefined],
  ['a status that shapes share', 'Key;State\nx;On\ny;Off', undefined],
])('rows find shapes by what most tells them apart: %s', (_, text, match) => {
  // The three fields use their label as key too, so a match that names a field can be read either
  // way.
  const person = (name: string, id: string, state: string) => ({
    data: Object.entries({ Name: name, ID: id, State: state }).map(
      ([key, value]): DataField => ({ key, label: key, type: 'string', value }),
    ),
  });
  const doc = drawing({
    a: box(1, 1, 1, 1, person('Ann', '7', 'On')),
    b: box(3, 1, 1, 1, person('Bob', '8', 'On')),
    c: box(5, 1, 1, 1, person('Cid', '9', 'On')),
  });
  expect(atOnce(bestMatch(doc.pages[0]!, newRecordset(table(text), '')))).toEqual(match);
});

// The shapes say 1, 2 and 3, as any running number does. A column that merely counts guests would
// therefore fit by chance, and linking by it would put guest 1 on table 1, though Ann sits at
// table 2. In the last case Table fits three shapes and Seats only the one that says 3.
test.each([
  ['guests at tables, which are called by numbers', 'No.;Guest;Table\n1;Ann;2\n2;Bob;1\n3;Cid;1\n4;Dan;2', undefined],
  [
    'more guests than tables',
    'Guest no;Guest;Table\n1;Ann;2\n2;Bob;1\n3;Cid;3\n4;Dan;2\n5;E;3\n6;F;3\n7;G;1',
    undefined,
  ],
  ['rows that are only counted', 'No;Guest\n1;Ann\n2;Bob\n3;Cid', undefined],
  ['the tables themselves, though one has as many seats as another its number', 'Table;Seats\n1;3\n2;8\n3;6', 'Table'],
])('what counts the rows of a table names none: %s', (_, text, column) => {
  const doc = drawing({ a: box(1, 1, 1, 1, '1'), b: box(3, 1, 1, 1, '2'), c: box(5, 1, 1, 1, '3') });
  const match = atOnce(bestMatch(doc.pages[0]!, newRecordset(table(text), '')));
  // An undefined column stays undefined here, so the same line expects either no match or one by
  // the text.
  expect(match).toEqual(column && { column, field: '#text' });
});

/**
 * Stands for the disk: text by path. A path that isn't in it is a file that doesn't exist, for
 * which stat gives null.
 */
let files: Record<string, string>;
/** The button that the user presses. */
let answer: number;
/**
 * The paths in the order in which their contents were read, so that a test can tell a look at the
 * file's state from a real read.
 */
let reads: string[];
let restore: () => void;

// Everything here is made anew, since files, remembered sources and the bridge would otherwise
// carry over from one test to the next.
beforeEach(() => {
  files = {};
  reads = [];
  forgetFiles();
  restore = setBridge({
    // The time of change is the code of the text's first character. A file therefore looks changed
    // only when its length or its first character differs: "Ann;1" and "Ann;2" look the same,
    // "4;Load" and "5;Load" don't. Tests of quiet refreshes depend on this.
    stat: async path => (path in files ? { size: files[path]!.length, mtime: files[path]!.charCodeAt(0) } : null),
    readFile: async path => {
      reads.push(path);
      return bytesOfText(files[path]!) as never;
    },
    message: async () => answer,
  });
  // Answers null for a key that was never set, as the browser's own storage does.
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
});
// A refresh with conflicts leaves its dialog open in the shared store, also when an expectation
// failed before the test could close it.
afterEach(() => {
  store.closeDialog();
  restore();
  vi.unstubAllGlobals();
});

const people = 'Name;Load\nAnn;1\nBob;2\nCleo;3';

/** A drawing whose boxes are linked to the rows of a file. */
async function linked(text = people, more: Partial<Recordset> = {}) {
  // The file is written too, but the import gets its table directly, so nothing has been read
  // through the bridge yet. What is passed as "more" goes onto the recordset only after linking,
  // and so doesn't influence which rows the boxes got.
  files['/p.csv'] = text;
  store.setDoc(drawing({ a: box(1, 1, 1, 1, 'Ann'), b: box(3, 1, 1, 1, 'Bob'), c: box(5, 1, 1, 1, 'Cleo') }));
  await importTable(table(text, 'p'), { source: '/p.csv', link: true });
  if (Object.keys(more).length > 0) store.execDoc('', doc => Object.assign(doc.recordsets[0]!, more));
}

/**
 * The values of boxes a, b and c in this order, as texts. Those are Ann, Bob and Cleo wherever the
 * drawing was made by linked().
 */
const loads = () => ['a', 'b', 'c'].map(id => dataValue(store.docPage.shapes[id]!, 'Load'));
/**
 * Id and name run together in the order of the table, such as "r4Dora", so that one comparison
 * covers both.
 */
const rowIds = () => store.doc.recordsets[0]!.rows.map(({ id, cells }) => id + cells.Name);

// Name is what the boxes say already, and the data graphic shows only Load.
test('an import links, shows the data on the shapes and can be undone at once', async () => {
  await linked();
  expect(loads()).toEqual(['1', '2', '3']);
  const [graphic] = Object.values(store.doc.dataGraphics);
  expect(graphic!.items.map(({ field }) => field)).toEqual(['Load']);
  expect(store.docPage.shapes.b!.dg).toBe(graphic!.id);
  expect(store.toast?.text).toBe('Imported 3 rows from p. Linked 3 shapes by "Name".');
  // One undo has to take back table, graphic and fields together; if the import were several
  // steps, something would be left in the drawing.
  store.undo();
  expect([store.doc.recordsets, store.doc.dataGraphics, store.docPage.shapes.a!.data]).toEqual([[], {}, undefined]);
});

// The source is changed after the import, so the user never chose this path. Button 1 declines and
// the old value 1 stays; button 0 agrees and 9 comes in. Declining has to come first, as the value
// would be 9 already otherwise.
test('a table on another computer is read only once the user agrees', async () => {
  const source = '//server/p.csv';
  files[source] = 'Name;Load\nAnn;9\nBob;2\nCleo;3';
  await linked(people, { source });
  for (const [button, load] of [
    [1, '1'],
    [0, '9'],
  ] as const) {
    answer = button;
    await refreshData();
    expect(loads()[0]).toBe(load);
  }
});

// Cleo is r3 and box c still points there while she is missing. Dora therefore gets r4: with r3
// she would show up on Cleo's box. When Cleo returns she gets r3 again, and the box takes her new
// 7 without a new link.
test('a row that was missing is linked again when it returns, and nothing takes its id', async () => {
  await linked();
  files['/p.csv'] = 'Name;Load\nDora;9\nBob;5\nAnn;1';
  const { conflicts } = await refreshData();
  expect(conflicts).toMatchObject([{ kind: 'missing', key: 'Cleo', shape: 'c' }]);
  expect(store.dialog?.id).toBe('refreshConflicts');
  store.closeDialog();
  // The rows follow the order of the file, while their ids follow who they are.
  expect(rowIds()).toEqual(['r4Dora', 'r2Bob', 'r1Ann']);
  expect(loads()).toEqual(['1', '5', '3']);
  files['/p.csv'] = 'Name;Load\nCleo;7\nAnn;1';
  await refreshData();
  store.closeDialog();
  expect([rowIds(), loads()]).toEqual([
    ['r3Cleo', 'r1Ann'],
    ['1', '5', '7'],
  ]);
});

// An exact value comes before a similar one. "7" finds "007" when that is gone, but where the file
// has both, "007" keeps r1 and "7" is a new row, r5. Case and doubled spaces are passed over as
// well, so "a  1" is still r4.
test('rows are known again when a spreadsheet has taken the zeros from their numbers', () => {
  // Hides the outer function of this name within the test: each argument is one row of a single
  // column.
  const table = (...numbers: string[]) => newRecordset({ name: 't', rows: [['No'], ...numbers.map(no => [no])] }, '/t');
  const old = table('007', '008', '9', 'A 1');
  const ids = (...numbers: string[]) =>
    atOnce(renewed(old, table(...numbers), new Set())).recordset.rows.map(({ id }) => id);
  expect(ids('7', '8', '9', 'a  1', '10')).toEqual(['r1', 'r2', 'r3', 'r4', 'r5']);
  expect(ids('007', '7')).toEqual(['r1', 'r5']);
  // A row that is known again also keeps the longer way of writing, so "7" doesn't replace "007".
  // The new "9" has no older form and stays as read.
  const { rows } = atOnce(renewed(table('007', '0008'), table('7', '8', '9'), new Set())).recordset;
  expect(rows.map(({ cells }) => cells.No)).toEqual(['007', '0008', '9']);
  // A column is on shapes that are linked from then on what it was.
  const { recordset } = atOnce(renewed(table('2024-03-01'), table('unknown'), new Set()));
  expect(columnsOf(recordset)[0]!.type).toBe('date');
});

// Room stands first and identifies the rows, and it has decimals, so its numbers count as names.
// The format 0.00 then pads 1.1 to 1.10 and 2.3 to 2.30; 2.04 has its two places. Version passes
// as names by its values, which keeps 2.10 apart from 2.1. Area is neither and stays a number.
test('rooms and versions keep the zeros at the end of their numbers, and amounts are amounts', () => {
  const sheet = { ...table('Room;Area;Version\n1.1;12.5;2.9\n2.04;7.50;2.10\n2.3;20;3.1'), formats: ['0.00'] };
  const rooms = newRecordset(sheet, '/t');
  expect(rooms.rows.map(({ cells }) => cells.Room)).toEqual(['1.10', '2.04', '2.30']);
  // By its cells each column would be numeric. The type set on the column overrides that when a
  // field is made, so both have to be looked at.
  expect(columnsOf(rooms).map(({ name }) => readType(rooms, name))).toEqual(['number', 'number', 'number']);
  expect(columnsOf(rooms).map(({ type }) => type)).toEqual(['string', undefined, 'string']);
  const people = table('Name;Room\nAnn;1.10\nBob;2.30');
  // Here Room isn't the first column and its two values don't look like names by themselves. Only
  // the note that the workbook holds column 1 as texts makes it a string.
  expect([people, { ...people, texts: [1] }].map(sheet => newRecordset(sheet, '').cols)).toEqual([
    undefined,
    { Room: { type: 'string' } },
  ]);

  // A spreadsheet has taken the zeros away since; in older drawings they were missing.
  const shorter = newRecordset(table('Room;Area;Version\n1.1;12.5;2.9\n2.04;7.50;2.1\n2.3;20;3.1'), '/t');
  // The very same object comes back when nothing differs but zeros, so that a refresh can see that
  // there is nothing to do.
  expect(atOnce(renewed(rooms, { ...shorter, sheet: rooms.sheet! }, new Set())).recordset).toBe(rooms);
  expect(atOnce(renewed(shorter, rooms, new Set())).recordset.rows.map(({ id }) => id)).toEqual(['r1', 'r2', 'r3']);
});

// The text has each value as it was displayed: 2024-03-01 as 3/1/2024, 0.5 as 50.0%, 007 as 7. All
// of these have to be recognised as unchanged. Port only looks like a date; it is the same text on
// both sides and must remain one. The blank row checks that empty cells upset none of this.
test('dates, shares and codes stay what they are in tables that were copied or saved as text', () => {
  const workbook = {
    ...table('No;Bought;Load;Port\n007;2024-03-01;0.5;1/1/24\n;;;\n018;2024-12-31;0.125;1/2/24', 'w'),
    formats: [undefined, undefined, '0.0%'],
  };
  const asText = table('No;Bought;Load;Port\n7;3/1/2024;50.0%;1/1/24\n;;;\n18;12/31/2024;12.5%;1/2/24');
  const old = newRecordset(workbook, '/t');
  const { recordset } = atOnce(renewed(old, { ...newRecordset(asText, '/t'), sheet: old.sheet! }, new Set()));
  expect(recordset).toBe(old);

  // Others among them stay as they are.
  const mixed = table('No;Bought;Load;Port\n7;n/a;?;x\n1200;12/31/2024;12.5%;y');
  const { rows } = atOnce(renewed(old, newRecordset(mixed, '/t'), new Set())).recordset;
  expect(rows.map(({ cells }) => Object.values(cells).join())).toEqual(['007,n/a,?,x', '1200,2024-12-31,0.125,y']);

  // With no earlier table to compare with, nothing says that 18 was once 018, so it stays 18. Date
  // and share are turned into stored values, and their formats let the shape show them as they
  // were in the text.
  const copied = newRecordset(asInWorkbook(asText), '');
  expect(copied.rows[2]!.cells).toEqual({ No: '18', Bought: '2024-12-31', Load: '0.125', Port: '1/2/24' });
  const doc = drawing({ a: box(1, 1) });
  // The blank row counts as r2, which is why the second filled one is r3.
  const page = edit(doc, (_, draft) => void linkRow(draft.shapes.a!, copied, 'r3'));
  expect(page.shapes.a!.data!.map(shownData)).toEqual(['18', '12/31/2024', '12.5%', '1/2/24']);
  // A share in a field that had its values from the workbook.
  expect(shownData({ key: 'x', label: '', type: 'number', value: '50 %', format: '0%' })).toBe('50%');
});

// The title line was taken as the header at import, so the columns are Staff and Column2 and
// "Name;Load" is an ordinary row. A refresh that looked for a better header would lose both
// columns and the links with them.
test('a table that was imported with its title keeps its columns', async () => {
  await linked('Staff;\nName;Load\nAnn;1\nBob;2');
  files['/p.csv'] = 'Staff;\nName;Load\nAnn;1\nBob;5';
  await refreshData();
  expect(store.doc.recordsets[0]!.columns).toEqual(['Staff', 'Column2']);
  expect(dataValue(store.docPage.shapes.b!, 'Column2')).toBe('5');
});

/** What rooms 101 to 103 show of people who sit there. */
const sitting = () => ['a', 'b', 'c'].map(id => dataValue(store.docPage.shapes[id]!, 'Name') || undefined);

/**
 * Like linked(), but the boxes are called by room numbers instead of people, so that linking goes
 * by the place and not by who sits there.
 */
async function rooms(text: string) {
  files['/p.csv'] = text;
  store.setDoc(drawing({ a: box(1, 1, 1, 1, '101'), b: box(3, 1, 1, 1, '102'), c: box(5, 1, 1, 1, '103') }));
  await importTable(table(text, 'p'), { source: '/p.csv', link: true });
}

// The text "Vacant" fits three rows, so only Team can decide: box a with C gets the row with load
// 3, b with A gets 1, and c with B gets 2. When the first vacancy goes to Bob, the two that remain
// must not be reported as duplicates or move to other boxes.
test('of vacancies, each shape has its own row, also when others are filled', async () => {
  files['/p.csv'] = 'Name;Load;Team\nVacant;1;A\nVacant;2;B\nVacant;3;C\nAnn;4;A';
  const card = (x: number, value: string) =>
    box(x, 1, 1, 1, { text: textOf('Vacant'), data: [{ key: 'Team', label: 'Team', type: 'string', value }] });
  store.setDoc(drawing({ a: card(1, 'C'), b: card(3, 'A'), c: card(5, 'B'), d: box(7, 1, 1, 1, 'Ann') }));
  await importTable(table(files['/p.csv'], 'p'), { source: '/p.csv', link: true });
  expect(loads()).toEqual(['3', '1', '2']);
  files['/p.csv'] = 'Name;Load;Team\nBob;1;A\nVacant;2;B\nVacant;3;C\nAnn;4;A';
  expect((await refreshData()).conflicts.map(({ kind }) => kind)).not.toContain('duplicate');
  store.closeDialog();
  expect(loads()).toEqual(['3', '1', '2']);
});

// Printer would fit room 101 but that box shows Ann, so it is passed over. Desk goes to 103, which
// has no row yet.
test('a second table leaves alone what shows the rows of the first', async () => {
  await rooms('Name;Room\nAnn;101\nBob;102');
  await importTable(table('Asset;Room\nPrinter;101\nDesk;103'), { source: '', link: true });
  const { shapes } = store.docPage;
  expect(sitting()).toEqual(['Ann', 'Bob', undefined]);
  expect(['a', 'c'].map(id => dataValue(shapes[id]!, 'Asset'))).toEqual([undefined, 'Desk']);
});

// The link follows the room and not the person. Ann's row goes to 103, Bob's to 101, and 102 is
// left without link or name.
test('who moves to another room is shown there after a refresh, and no longer in the old one', async () => {
  await rooms('Name;Room\nAnn;101\nBob;102');
  files['/p.csv'] = 'Name;Room\nAnn;103\nBob;101';
  expect((await refreshData()).conflicts).toEqual([]);
  expect(sitting()).toEqual(['Bob', undefined, 'Ann']);
  expect(store.docPage.shapes.b!.dlink).toBeUndefined();
  // No box is called 900, so Bob has nowhere to go: he stays on his old box and is reported. Cleo
  // can take 102, since that became free in the refresh before.
  files['/p.csv'] = 'Name;Room\nAnn;103\nBob;900\nCleo;102';
  expect((await refreshData()).conflicts).toMatchObject([{ kind: 'differs', key: 'Bob', shape: 'a' }]);
  store.closeDialog();
  expect(sitting()).toEqual(['Bob', 'Cleo', 'Ann']);
});

// After Bob has left, Cleo is number 2 and Dan number 3. Going by "No." would turn Bob's box into
// Cleo's, so the rows have to be told apart by Room. The conflict names 102 for the same reason,
// and Eve takes the box over once a row for 102 is there again.
test('what leaves a numbered table keeps its last values and is named, whatever has its number now', async () => {
  await rooms('No.;Room;Name\n1;101;Ann\n2;102;Bob\n3;103;Cleo\n4;104;Dan');
  files['/p.csv'] = 'No.;Room;Name\n1;101;Ann\n2;103;Cleo\n3;104;Dan';
  expect((await refreshData()).conflicts).toMatchObject([{ kind: 'missing', key: '102', shape: 'b' }]);
  store.closeDialog();
  expect(sitting()).toEqual(['Ann', 'Bob', 'Cleo']);
  files['/p.csv'] = 'No.;Room;Name\n1;101;Ann\n2;102;Eve\n3;103;Cleo\n4;104;Dan';
  expect((await refreshData()).conflicts).toEqual([]);
  expect(sitting()).toEqual(['Ann', 'Eve', 'Cleo']);
});

// The box is linked by its text. If linking wrote the new row's room into it, room 101 would be
// renamed to 102.
test('a room keeps its number whoever is dragged there', async () => {
  await rooms('Name;Room\nAnn;101\nBob;102');
  run('linkRow', { rs: store.doc.recordsets[0]!.id, row: 'r2', shape: 'a' });
  expect([sitting()[0], plainTextOf(store.docPage.shapes.a!)]).toEqual(['Bob', '101']);
});

// Unlike a room, the box here is called like the row itself, so dragging the row onto it again
// brings the new name along.
test('a device that got another name in the table has it when its row is dragged there again', async () => {
  files['/p.csv'] = 'Asset;Name\nA1;old\nA2;other';
  store.setDoc(drawing({ a: box(1, 1, 1, 1, 'old'), b: box(3, 1, 1, 1, 'other') }));
  await importTable(table(files['/p.csv'], 'p'), { source: '/p.csv', link: true });
  files['/p.csv'] = 'Asset;Name\nA1;new\nA2;other';
  await refreshData();
  store.closeDialog();
  run('linkRow', { rs: store.doc.recordsets[0]!.id, row: 'r1', shape: 'a' });
  expect(plainTextOf(store.docPage.shapes.a!)).toBe('new');
});

// Pasted shapes arrive with the links of their originals, and renaming decides what they show. 201
// has a row, so Eve appears; 202 has none, and the field is emptied instead of still showing Bob.
// "Office 101" still contains the room's number, so Ann stays.
test('a copied room shows who sits in the one that it is named for, and nobody of the old one', async () => {
  await rooms('Name;Room\nAnn;101\nBob;102\nEve;201');
  store.select(['a', 'b']);
  await pasteShapes(parsePayload(JSON.stringify(selectionPayload()))!);
  // Copied at once, because the selection is what tells which shapes the paste has made.
  const copies = [...store.sel];
  const name = (id: string, text: string) =>
    store.exec('', (_, page) => {
      page.shapes[id]!.text = textOf(text);
    });
  name(copies[0]!, '201');
  name(copies[1]!, '202');
  expect(copies.map(id => dataValue(store.docPage.shapes[id]!, 'Name'))).toEqual(['Eve', '']);
  name('a', 'Office 101');
  expect(sitting()).toEqual(['Ann', 'Bob', undefined]);
});

test('a copied device has the data of the row that it is named for, however the row came onto the first one', () => {
  const rs = newRecordset(table('Device;Serial;Load\nsrv-101;SN1;5\nsrv-201;SN2;7'), '');
  const [r1] = rs.rows;
  // Once without a note of how the row was found, and once with a column that this table doesn't
  // have. Neither may hinder finding the row by name.
  for (const match of [undefined, { column: 'Host', field: '#text' }]) {
    const row = { text: textOf('srv-101'), dlink: { rs: rs.id, row: r1!.id, ...(match && { match }) } };
    store.setDoc(drawing({ a: box(1, 1), b: box(3, 1), c: box(5, 1) }));
    store.execDoc('', doc => {
      doc.recordsets.push(rs);
      for (const id of ['a', 'b', 'c']) {
        linkRow(doc.pages[0]!.shapes[id]!, rs, r1!.id);
        // Each shape needs a clone of its own; with one shared object, a change to the text or
        // link of one would reach the others.
        Object.assign(doc.pages[0]!.shapes[id]!, structuredClone(row));
      }
    });
    const name = (id: string, text: string) =>
      store.exec('', (_, page) => {
        page.shapes[id]!.text = textOf(text);
      });
    const serials = () => ['a', 'b', 'c'].map(id => dataValue(store.docPage.shapes[id]!, 'Serial'));
    name('b', 'srv-201');
    name('c', 'srv-999');
    expect(serials()).toEqual(['SN1', 'SN2', '']);
    name('c', 'srv-101');
    // By now c is called exactly srv-101 again. So a, which has more behind the name, ends up
    // empty.
    name('a', 'srv-101 (old)');
    expect(serials()).toEqual(['', 'SN2', 'SN1']);
  }
});

// The order matters: the copy gets a name that no row has, then the heading changes from Device to
// Host, and only then does the row arrive. What the copy remembers of its column has to survive
// the refresh in between.
test('a copy that is called like a row to come finds it when the table has it, also under another heading', async () => {
  files['/p.csv'] = 'Device;Serial\nsrv-101;SN1';
  store.setDoc(drawing({}));
  const rs = newRecordset(table(files['/p.csv'], 'p'), '/p.csv');
  store.execDoc('', doc => void doc.recordsets.push(rs));
  // The table was put into the drawing without an import, so its source is noted by hand before
  // the refresh.
  noteSource('/p.csv');
  // The same row twice gives two shapes; the second one serves as the copy.
  run('rowsToShapes', { rs: rs.id, rows: ['r1', 'r1'], at: { x: 5, y: 4 } });
  const copy = store.sel[1]!;
  store.exec('', (_, page) => {
    page.shapes[copy]!.text = textOf('srv-201');
  });
  const serial = () => dataValue(store.docPage.shapes[copy]!, 'Serial');
  expect(serial()).toBe('');
  files['/p.csv'] = 'Host;Serial\nsrv-101;SN1';
  await refreshData();
  files['/p.csv'] = 'Host;Serial\nsrv-101;SN1\nsrv-201;SN2';
  await refreshData();
  expect(serial()).toBe('SN2');
});

// Boxes a, b and c all hold r1, as copies made without renaming of links would. Two of them are
// really called srv-101, so b, called srv-201, can move to r2. Box d is called srv-301 but keeps
// r2.
test('a refresh gives copies of older drawings the rows that they are named for', async () => {
  files['/p.csv'] = 'Device;Serial\nsrv-101;SN1\nsrv-201;SN2\nsrv-301;SN3';
  const names = { a: 'srv-101', b: 'srv-201', c: 'srv-101', d: 'srv-301' };
  store.setDoc(
    drawing(Object.fromEntries(Object.entries(names).map(([id, name], i) => [id, box(1 + i, 1, 1, 1, name)]))),
  );
  const rs = newRecordset(table(files['/p.csv'], 'p'), '/p.csv');
  store.execDoc('', doc => {
    doc.recordsets.push(rs);
    const rows = { a: 'r1', b: 'r1', c: 'r1', d: 'r2' };
    for (const [id, row] of Object.entries(rows)) linkRow(doc.pages[0]!.shapes[id]!, rs, row);
  });
  noteSource('/p.csv');
  await refreshData();
  // Nothing else stood for the row that was put on the last one.
  const serials = Object.keys(names).map(id => dataValue(store.docPage.shapes[id]!, 'Serial'));
  expect(serials).toEqual(['SN1', 'SN2', 'SN1', 'SN2']);
});

test('a device that is shown on two pages keeps its data when it gets another name on one of them', () => {
  const rs = newRecordset(table('Device;Serial\nsrv-101;SN1\nsrv-201;SN2'), '');
  store.setDoc(drawing({}));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  run('rowsToShapes', { rs: rs.id, rows: ['r1'], at: { x: 5, y: 4 } });
  const [id] = store.sel;
  store.execDoc('', doc => {
    doc.pages.push({ ...structuredClone(store.docPage), id: 'p2', name: 'Network' });
  });
  // The names are tried one after the other on the same shape, so each starts from what the one
  // before has left.
  const named = (text: string) => {
    store.exec('', (_, page) => {
      page.shapes[id!]!.text = textOf(text);
    });
    return dataValue(store.docPage.shapes[id!]!, 'Serial');
  };
  // An addition or one wrong letter still leaves the row in place. Another number, srv-102,
  // empties the field even though no such row exists, and the old name brings SN1 back. The twin
  // on the other page keeps its text throughout.
  expect(['srv-101 (Backup)', 'srb-101', 'srv-102', 'srv-101'].map(named)).toEqual(['SN1', 'SN1', '', 'SN1']);
});

// The values Ann and Bob show that "Full name" is the old column under another heading. The links
// hold and the column stays first. Whoever is missing from a file keeps the last load: Cleo 3 at
// first, then Ann 1.
test('shapes stay linked when the column that identifies rows gets another name; it stays in its place', async () => {
  await linked();
  files['/p.csv'] = 'Full name;Load\nBob;5\nAnn;1';
  await refreshData();
  store.closeDialog();
  expect([store.doc.recordsets[0]!.columns, loads()]).toEqual([
    ['Full name', 'Load'],
    ['1', '5', '3'],
  ]);
  files['/p.csv'] = 'Name;Load\nCleo;7\nBob;6';
  await refreshData();
  store.closeDialog();
  expect([rowIds(), loads()]).toEqual([
    ['r3Cleo', 'r2Bob'],
    ['1', '6', '7'],
  ]);
});

// Both names give the key Cost__, and by sorting alone "Cost $" would come first and take it. The
// shape's field for "Cost €" must keep its key, so the newcomer gets Cost___2. The second round
// adds a row, which makes the table change again and shows that the keys don't swap later.
test('a new column with almost the name of another one gets a field of its own', async () => {
  await linked('Name;Cost €\nAnn;1');
  files['/p.csv'] = 'Name;Cost $;Cost €\nAnn;2;1';
  for (let i = 0; i < 2; i++) {
    await refreshData();
    expect(fieldsOf(store.docPage.shapes.a!.data)!.slice(1)).toEqual([
      ['Cost__', 'Cost €', 'number', '1'],
      ['Cost___2', 'Cost $', 'number', '2'],
    ]);
    files['/p.csv'] += '\nBob;3;4';
  }
});

// The second refresh reads the same file, but the recordset no longer has the column Load, so
// there is nothing to report again.
test('a column that is gone is told once; its last values stay on the shapes', async () => {
  await linked();
  files['/p.csv'] = 'Name;Place\nAnn;Rome\nBob;Oslo\nCleo;Bern';
  expect((await refreshData()).conflicts).toEqual([expect.objectContaining({ kind: 'column', key: 'Load' })]);
  expect(store.dialog?.id).toBe('refreshConflicts');
  store.closeDialog();
  expect(loads()).toEqual(['1', '2', '3']);
  expect((await refreshData()).conflicts).toEqual([]);
});

// The function is given a time in milliseconds. Nothing was undone at first, hence false. After
// the undo, 14 minutes past the first question the step is still kept, 16 minutes past it is not.
// Once redone there is nothing left to wait for.
test('what was undone a short while ago can be redone before a timed refresh', async () => {
  await linked();
  expect(mayBeRedone(0)).toBe(false);
  store.undo();
  const minutes = (count: number) => mayBeRedone(count * 60_000);
  expect([minutes(1), minutes(15), minutes(17)]).toEqual([true, true, false]);
  store.redo();
  expect(minutes(18)).toBe(false);
});

// All rows are called Ann and Name is the key, so the name alone can't tell them apart. Box b is
// put on r2 by hand and must get the 5 of the second Ann, not the 1 of the first.
test('refreshing what has not changed is no step; rows that share a value keep their shapes', async () => {
  await linked('Name;Load\nAnn;1\nAnn;2\nAnn;3', { key: 'Name' });
  store.exec('', (_, page) => void linkRow(page.shapes.b!, store.doc.recordsets[0]!, 'r2'));
  const before = store.doc;
  expect(await refreshData()).toEqual({ done: 1, failed: 0, conflicts: [], replaced: [] });
  // The same object, not merely an equal one: a refresh without news must not make a step that can
  // be undone.
  expect(store.doc).toBe(before);
  files['/p.csv'] = 'Name;Load\nAnn;1\nAnn;5\nAnn;3\nAnn;4';
  expect((await refreshData()).conflicts).toMatchObject([{ kind: 'duplicate', key: 'Ann' }]);
  store.closeDialog();
  expect(loads()[1]).toBe('5');
});

test('a PivotDiagram of a refreshed table changes in the same step', async () => {
  await linked();
  run('pivotInsert', store.doc.recordsets[0]!.id);
  const top = () => plainTextOf(store.selShapes[0]);
  // Taken after the pivot was inserted, so that the difference counts the refresh alone.
  const { length } = store.undoStack;
  files['/p.csv'] = `${people}\nDora;4`;
  await refreshData();
  expect([top(), store.undoStack.length]).toEqual(['p\nCount: 4', length + 1]);
  store.undo();
  expect(top()).toBe('p\nCount: 3');
});

// The edited 10 is refused for Ann only. The user's order of columns stays too: New goes to the
// end, although the file has it in the middle, and Load remains hidden.
test('with kept edits a changed value stays and others follow the file; columns keep their settings', async () => {
  await linked(people, { refresh: { keepEdits: true }, columns: ['Load', 'Name'], cols: { Load: { hidden: true } } });
  store.exec('', (_, page) => {
    // Fields were made at import, when Name came before Load, so index 1 is Load despite the later
    // order of columns.
    page.shapes.a!.data![1]!.value = 'mine';
  });
  files['/p.csv'] = 'Name;New;Load\nAnn;x;10\nBob;y;20\nCleo;z;3';
  await refreshData();
  expect(loads()).toEqual(['mine', '20', '3']);
  expect(store.doc.recordsets[0]).toMatchObject({ columns: ['Load', 'Name', 'New'], cols: { Load: { hidden: true } } });
});

test('a refresh fails when the file or its sheet is gone, and says how many did', async () => {
  // Kept off the console and counted, since the failed source is expected to be logged once.
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  await linked(people, { sheet: 'other' });
  expect(await refreshData()).toMatchObject({ done: 0, failed: 1 });
  expect(store.toast?.text).toBe("Refreshed 0 data sources; 1 couldn't be found.");
  expect(warned).toHaveBeenCalledOnce();
  warned.mockRestore();
  // Values out of range are corrected and not refused: 2000 minutes become 1440, and a key that
  // isn't a column leaves Name in place.
  run('configureRefresh', { id: store.doc.recordsets[0]!.id, every: 2000, source: '/q.csv', key: 'no' });
  expect(store.doc.recordsets[0]).toMatchObject({ source: '/q.csv', refresh: { every: 1440 }, key: 'Name' });
  files['/q.csv'] = 'Name;Load\nAnn;8';
  await refreshData();
  expect(loads()[0]).toBe('8');
});

test('a quiet refresh reads only changed files, waits for the user, and is one step', async () => {
  await linked();
  const { length } = store.undoStack;
  // The first quiet refresh has no earlier state of the file to compare with and must read it. The
  // second finds size and time unchanged and reads nothing.
  await refreshData(undefined, true);
  expect(reads).toHaveLength(1);
  await refreshData(undefined, true);
  expect(reads).toHaveLength(1);
  for (const load of ['4', '5']) {
    // The load stands first in the text so that the file's time of change differs each round; both
    // texts are equally long, so their size wouldn't tell.
    files['/p.csv'] = `${load};Load;Name\n;${load};Ann`;
    store.preview((_, page) => {
      page.shapes.a!.x = 9;
    });
    // Not awaited yet: the preview stands for a drag in progress, and the refresh can only finish
    // after it has ended. Awaiting here would never return.
    const refreshed = refreshData(undefined, true);
    await new Promise(done => setTimeout(done, 20));
    expect(store.previewing).toBe(true);
    store.cancelPreview();
    await refreshed;
    expect(loads()[0]).toBe(load);
  }
  // Two refreshes have changed the drawing, yet only one step was added, so timed refreshes don't
  // push the user's own steps out of reach.
  expect(store.undoStack).toHaveLength(length + 1);
});

test('a drawing gets only what the user chose for it, and is known again when it was saved, renamed or moved', async () => {
  const asked = vi.spyOn(bridge!, 'message');
  const quietly = async () => (await refreshData(undefined, true)).done;
  // Size and time agree with what the bridge's stat gives for the text "drawing": seven
  // characters, and 100 as the code of "d".
  const drawingFile = (path: string) => {
    files[path] = 'drawing';
    return { path, size: 7, mtime: 100, checksum: 5 };
  };
  const save = (path: string) => {
    store.filePath = path;
    wroteFile(drawingFile(path));
    store.emitNow();
  };
  // Every opening gets another id, so that only the file can show whether the drawing is known.
  // Forgetting the files afterwards makes the next quiet refresh read the table again. It uses
  // "own", which is declared further down, so it can't be called before that.
  const open = (path: string, id: string) => {
    store.setDoc({ ...own, id }, { path });
    readFile(drawingFile(path));
    forgetFiles();
  };
  await linked();
  save('/own.orvandel');
  save('/other.orvandel');
  const own = store.doc;
  for (const [at, path] of ['/own.orvandel', '/other.orvandel'].entries()) {
    open(path, `again ${at}`);
    expect(await quietly()).toBe(1);
  }
  // Sent back by somebody, who may have written anything into it, while the user's own still stands in its place.
  answer = 1;
  open('/sent.orvandel', 'sent');
  // Declining is remembered: the second quiet refresh neither reads nor asks, and the same holds
  // after opening the file again under another id.
  expect([await quietly(), await quietly(), asked.mock.calls.length]).toEqual([0, 0, 1]);
  open('/sent.orvandel', 'sent again');
  expect([await quietly(), asked.mock.calls.length]).toEqual([0, 1]);
  answer = 0;
  // A refresh that the user starts does ask again. Agreeing allows that one read, but makes the
  // source no chosen one, so the quiet refresh after it still does nothing.
  expect([(await refreshData()).done, await quietly(), asked.mock.calls.length]).toEqual([1, 0, 2]);
  expect([await isReadSource('/p.csv'), await isChosenSource('/p.csv')]).toEqual([true, false]);
  // The old file has to be gone first. While it stands there, the one at the new path would be a
  // second drawing, as with the one that was sent, and not the moved one.
  delete files['/own.orvandel'];
  open('/moved/own.orvandel', 'moved');
  expect([await quietly(), asked.mock.calls.length]).toEqual([1, 2]);
  // Another drawing of that name was put into the place of the user's own.
  answer = 1;
  store.setDoc({ ...own, id: 'strange', props: { created: '2020-01-01T00:00:00Z' } }, { path: '/other.orvandel' });
  forgetFiles();
  expect([await quietly(), asked.mock.calls.length]).toEqual([0, 3]);
});

// The first look at the disk never ends, so the quiet refresh is started without waiting for it.
// Only that one call is replaced; the refresh by the user gets the normal answer and must not
// queue behind the other.
test('a quiet refresh that waits for its disk keeps nobody waiting', async () => {
  await linked();
  const stat = vi.spyOn(bridge!, 'stat').mockReturnValueOnce(new Promise(() => {}));
  onTestFinished(() => stat.mockRestore());
  refreshData(undefined, true);
  expect(await refreshData()).toMatchObject({ done: 1 });
});

// Exactly five minutes are enough. A table without a source is never due, however long ago it was
// read.
test('a data source is due when its minutes have passed', () => {
  const rs = { ...newRecordset(table(people), '/p.csv'), refreshed: '2024-01-01T00:00:00.000Z', refresh: { every: 5 } };
  const at = (minutes: number) => Date.parse(rs.refreshed) + minutes * 60_000;
  expect([isDue(rs, at(4)), isDue(rs, at(5)), isDue({ ...rs, source: '' }, at(9))]).toEqual([false, true, false]);
});

test('rows become shapes in a grid about a point, or go onto shapes; the first link shows the data', () => {
  const rs = newRecordset(table('Id;A\n1;a\n2;b\n3;c\n4;d\n5;e'), '');
  store.setDoc(drawing({ a: box(1, 1), l: line([1, 1], [2, 2]) }));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  // Five rows make a grid of three columns with its middle at x = 5, so the outer columns lie
  // equally far from it. The first row of shapes lies at the height of the point, and the second
  // below it.
  run('rowsToShapes', { rs: rs.id, rows: rs.rows.map(({ id }) => id), at: { x: 5, y: 4 } });
  const made = store.selShapes;
  expect(made.map(({ dlink }) => dlink?.row)).toEqual(['r1', 'r2', 'r3', 'r4', 'r5']);
  expect(made.map(({ x }) => x)).toEqual([made[0]!.x, 5, 10 - made[0]!.x, made[0]!.x, 5]);
  expect([made[0]!.y, made[3]!.y > 4, made[0]!.text!.paras[0]!.runs[0]!.t]).toEqual([4, true, '1']);
  const [graphic] = Object.keys(store.doc.dataGraphics);
  expect(made.every(({ dg }) => dg === graphic)).toBe(true);
  // The data shown beside the first shape counts too: it has to end before the left edge of the
  // second.
  const shown = extrasBounds(store.doc, store.docPage, made[0]!)!;
  expect(shown.x + shown.w).toBeLessThan(made[1]!.x - made[1]!.w / 2);
  // As a recorded macro calls the shape that is selected then.
  store.select(['a']);
  run('linkRow', { rs: rs.id, row: 'r1' });
  expect(store.docPage.shapes.a!.dlink?.row).toBe('r1');
  run('linkRow', { rs: rs.id, row: 'r2', shape: 'a' });
  // A line takes no row, so it stays without a link, and the selection remains on the box.
  run('linkRow', { rs: rs.id, row: 'r2', shape: 'l' });
  expect([store.sel, store.docPage.shapes.a!.dg, store.docPage.shapes.l!.dlink]).toEqual([['a'], graphic, undefined]);
  // Removing the table cuts the links but leaves the last values on the shapes.
  run('removeDataSource', rs.id);
  const { data, dlink } = store.docPage.shapes.a!;
  expect([store.doc.recordsets, dataValue({ data } as never, 'A'), dlink]).toEqual([[], 'b', undefined]);
});

test('a shape that is called like its row is called like the next one, too; what somebody wrote stays', () => {
  const rs = newRecordset(table('Id;A\nx1;a\nx2;b'), '');
  store.setDoc(drawing({}));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  run('rowsToShapes', { rs: rs.id, rows: ['r1', 'r1'], at: { x: 5, y: 4 } });
  const [one, other] = store.sel;
  store.exec('', (_, page) => {
    page.shapes[other!]!.text = textOf('Mine');
  });
  // The first shape still has the text that came from its row and follows to x2. The other was
  // renamed by hand, so it gets the data of r2 but keeps "Mine".
  for (const shape of [one, other]) run('linkRow', { rs: rs.id, row: 'r2', shape });
  expect([one, other].map(id => plainTextOf(store.docPage.shapes[id!]!))).toEqual(['x2', 'Mine']);
});

test('a device that was replaced in the table gets the name of the new row, whichever column names it', async () => {
  // Key, later text of the file, and whether the old link is taken off before the new row is
  // dragged on. The earlier text is made from the later one by putting Ann and 1 for Dora and 9,
  // so both columns change at once.
  for (const [key, text, isUnlinked] of [
    ['Name', 'Name;Load\nDora;9\nBob;2', false],
    ['Name', 'Name;Load\nDora;9\nBob;2', true],
    ['Load', 'Load;Name\n9;Dora\n2;Bob', false],
  ] as const) {
    files['/p.csv'] = text.replace('Dora', 'Ann').replace('9', '1');
    store.setDoc(drawing({ a: box(1, 1, 1, 1, 'Ann') }));
    const was = newRecordset(table(files['/p.csv'], 'p'), '/p.csv', 'p', key);
    store.execDoc('', doc => void doc.recordsets.push(was));
    noteSource('/p.csv');
    run('linkRow', { rs: was.id, row: was.rows[0]!.id, shape: 'a' });
    files['/p.csv'] = text;
    await refreshData();
    store.closeDialog();
    if (isUnlinked) run('unlinkRows', { rs: was.id, rows: [was.rows[0]!.id] });
    const [{ id, rows }] = store.doc.recordsets as [Recordset];
    run('linkRow', { rs: id, row: rows.find(({ cells }) => cells.Name === 'Dora')!.id, shape: 'a' });
    expect(plainTextOf(store.docPage.shapes.a!)).toBe('Dora');
  }
});

test('tables of one name are told apart by their files', async () => {
  store.setDoc(drawing({}));
  // The sheet's name is the same each time, so the file's name is added. That doesn't help for the
  // second table from the same file, which gets a number.
  for (const source of ['/people.xlsx', '/rooms.xlsx', '/rooms.xlsx']) {
    await importTable(table('Id;A\n1;a', 'Sheet1'), { source, link: false });
  }
  expect(store.doc.recordsets.map(({ name }) => name)).toEqual([
    'Sheet1 (people)',
    'Sheet1 (rooms)',
    'Sheet1 (rooms) 2',
  ]);
});

test('a row that is dropped near the foot of a page lands there, also where it has but one sheet', () => {
  const rs = newRecordset(table('Id;A\n1;a\n2;b'), '');
  store.setDoc(drawing({ above: box(2, 2) }, { h: 11, autoSize: false }));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  // The page is 11 high and doesn't grow. One shape fits at 10.375, but two with their data around
  // 10.5 wouldn't, so the next drop is moved up instead of enlarging the page.
  run('rowsToShapes', { rs: rs.id, rows: ['r1'], at: { x: 3, y: 10.25 } });
  // Onto the grid.
  expect([store.primary!.x, store.primary!.y, store.docPage.h]).toEqual([3, 10.375, 11]);
  run('rowsToShapes', { rs: rs.id, rows: ['r1', 'r2'], at: { x: 5, y: 10.5 } });
  expect([store.selShapes.every(({ y }) => y > 9 && y < 10.5), store.docPage.h]).toEqual([true, 11]);
});

// Sixty shapes centred on x = 5 would reach beyond the left edge, so the grid is shifted to start
// near the margin.
test('a broad grid of new shapes begins at the edge of the page', () => {
  const rs = newRecordset(table(`Id;A${'\n1;a'.repeat(60)}`), '');
  store.setDoc(drawing({}, { autoSize: true }));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  run('rowsToShapes', { rs: rs.id, rows: rs.rows.map(({ id }) => id), at: { x: 5, y: 4 } });
  const left = Math.min(...store.selShapes.map(({ x, w }) => x - w / 2));
  expect([left >= 0.5, left < 2]).toEqual([true, true]);
});

test('shapes pasted into another drawing bring their data graphic along, and their link ends', async () => {
  await linked();
  store.select(['a']);
  // Goes through text as it would on a clipboard, so nothing in it is shared with the drawing.
  // That lets the same payload be pasted into two drawings.
  const payload = parsePayload(JSON.stringify(selectionPayload()))!;
  await pasteShapes(payload);
  expect(store.primary).toMatchObject({ dlink: store.docPage.shapes.a!.dlink, dg: store.docPage.shapes.a!.dg });
  store.setDoc(drawing({}));
  // The new drawing lacks the table, so a link would point nowhere and is dropped. The values and
  // the graphic that shows them come along.
  await pasteShapes(payload);
  expect([store.primary!.dlink, dataValue(store.primary!, 'Load')]).toEqual([undefined, '1']);
  expect(store.doc.dataGraphics[store.primary!.dg!]!.items[0]!.field).toBe('Load');
});

test('many rows fill the width of the page and go on over further sheets, none across two; long words have room', () => {
  const rs = newRecordset(table(`Name;IP${'\nArbeitsplatzbeschreibung;10.0.0.1'.repeat(120)}`), '');
  store.setDoc(drawing({}, { w: 8.27, h: 11.69, autoSize: false }));
  store.execDoc('', doc => void doc.recordsets.push(rs));
  const before = store.doc;
  // Without a point, the rows are laid out from the page itself.
  run('rowsToShapes', { rs: rs.id, rows: rs.rows.map(({ id }) => id) });
  const { docPage, doc } = store;
  const boxes = store.selShapes.map(shape => {
    // The right edge is taken from the bounds with the data shown beside the shape, as that is
    // what must stay on the sheet; the other edges are the shape's own.
    const box = extrasBounds(doc, docPage, shape)!;
    return {
      left: shape.x - shape.w / 2,
      right: box.x + box.w,
      top: shape.y - shape.h / 2,
      bottom: shape.y + shape.h / 2,
    };
  });
  expect([Math.min(...boxes.map(({ left }) => left)) > 0.4, Math.max(...boxes.map(({ right }) => right)) < 8]).toEqual([
    true,
    true,
  ]);
  expect(docPage.h).toBeGreaterThan(Math.max(...boxes.map(({ bottom }) => bottom)));
  expect(store.primary!.w).toBeGreaterThan(1.5);
  const step = pageBreakSteps(docPage)!.h;
  // Top and bottom divided by the height of a sheet give the same whole number when a shape lies
  // on one sheet; those where they differ would be cut in print.
  expect(boxes.filter(({ top, bottom }) => Math.floor(top / step) !== Math.floor(bottom / step))).toEqual([]);
  store.undo();
  expect(store.doc).toBe(before);
});

test('a workbook that is opened like a drawing says where its tables come in', async () => {
  await expect(readDrawing(await writeXlsx([['Name']]), 'people.xlsx')).rejects.toThrow('Quick Import');
});

// The 24 rows come in eight batches of three or four of six. Each batch has to find room beside
// what the earlier ones show, not just beside their outlines.
test.each([3, 6])('shapes for %s rows after the other hide nothing with all that they show', async size => {
  store.setDoc(drawing({}, { w: 11, h: 8.5 }));
  const lines = Array.from({ length: 24 }, (_, i) => `srv-${i};Up;SN71${i} refurbished;Building ${i}`);
  await importTable(table(['Name;State;Serial;Location', ...lines].join('\n')), { source: '', link: true });
  const { id: rs, rows } = store.doc.recordsets[0]!;
  for (let from = 0; from < rows.length; from += size)
    run('rowsToShapes', { rs, rows: rows.slice(from, from + size).map(({ id }) => id) });
  const page = store.docPage;
  const boxes = Object.values(page.shapes).map(shape =>
    unionRect(besideBounds(store.doc, page, shape), shapeBounds(page, shape)),
  );
  expect(boxes).toHaveLength(24);
  // Each pair is compared once, with the later shape only, so no shape is compared with itself.
  expect(boxes.filter((one, i) => boxes.some((other, k) => k > i && rectsIntersect(one, other)))).toEqual([]);
});
