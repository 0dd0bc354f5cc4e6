/*
 * Checks what happens to values and formulas already in shapes when fields are defined, renamed,
 * deleted or given by a data set, and what the export table shows. Some tests call functions on
 * plain lists; others put a small drawing into the shared store first, and must do so because the
 * store keeps what an earlier test left.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { DataField } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { run } from '../../ui/commands.ts';
import '../../shell/families/index.ts';
import { applyDataSets } from './data-sets.ts';
import { shapeDataRows } from './export-rows.ts';
import { changedField, type DefinedField, defined, defineFields, newField, redefined } from './field-list.ts';

/**
 * The label equals the key unless more, which is spread last, says otherwise.
 */
const field = (key: string, value = '', more: Partial<DataField> = {}): DataField => ({
  key,
  label: key,
  type: 'string',
  value,
  ...more,
});

test('defining fields keeps the values of the other shapes, and the fields that only they have', () => {
  const before = [field('Cost', '1'), field('Old', '2')];
  const [cost] = defined(before);
  // The new field is second in a list of one, hence Property2. Price still carries the old key
  // Cost, by which its value is looked up.
  const list = [newField([cost!]), { ...cost!, field: field('Price', '1', { type: 'number' }) }];
  const own = [field('Own', 'x'), field('Cost', ''), field('Old', '3')];
  // The shape's empty Cost wins over the '1' in the list, since only a missing value falls back to
  // it. Old began in the list and left it, so it goes with its '3'; Own was never there and stays
  // at the end.
  expect(redefined(own, list, before)).toEqual([
    field('Property2', '', { label: 'Property 2' }),
    field('Price', '', { type: 'number' }),
    field('Own', 'x'),
  ]);
  // A list of one field proposes number 2, which is taken, so an underscore is added.
  expect(newField(defined([field('Property2')])).field.key).toBe('Property2_');
  expect(changedField(field('a', '', { prompt: 'p', ask: true }), { prompt: '', ask: false })).toEqual(field('a'));
});

test('formulas follow a field that gets another name, and end with one that is deleted', () => {
  const data = [
    field('Price', '2', { type: 'number', label: '' }),
    field('Old'),
    field('Total', '4', { type: 'number' }),
  ];
  // Total depends on the field to be renamed, and Old has a formula that must go with it.
  const fx = { 'Prop.Total': 'Prop.Price*2', 'Prop.Old': '"x"' };
  store.setDoc(
    drawing({
      s1: box(1, 1, 1, 1, { data, fx, dg: 'd' }),
      s2: box(3, 3, 1, 1, { fx: { Width: 'Sheet.1!Prop.Price' } }),
    }),
  );
  store.doc.dataGraphics.d = { id: 'd', name: 'D', items: [{ id: 'i', kind: 'text', field: 'Price' }] };
  const [price, , total] = defined(store.docPage.shapes.s1!.data);
  // Price becomes Cost with the value 3, and Old is left out.
  const list = [{ ...price!, field: { ...price!.field, key: 'Cost', value: '3' } }, total!];
  store.exec('Define', (doc, page) => defineFields(doc, page, ['s1'], list, data));
  const { s1, s2 } = store.docPage.shapes;
  // Total is now second, and its formula gives 3 * 2 = 6.
  expect([s1!.fx, s1!.data![1]!.value]).toEqual([{ 'Prop.Total': 'Prop.Cost*2' }, '6']);
  // s2 is not among the defined shapes, yet its formula follows the new name and its width becomes
  // 3.
  expect(s2).toMatchObject({ fx: { Width: 'Sheet.1!Prop.Cost' }, w: 3 });
  expect(store.doc.dataGraphics.d!.items[0]!.field).toBe('Cost');
});

test('shapes keep their entries when the fields of their master are renamed, and not those of a deleted one', () => {
  const was = [field('Owner'), field('Phone'), field('Room')];
  // Gives Owner 'Ann', Phone '12' and Room 'R7' in the shape, while the master's own fields stay
  // empty.
  const entered = ['Ann', '12', 'R7'].map((value, i) => ({ ...was[i]!, value }));
  const doc = drawing({ a: box(2, 2, 1, 1, { master: 'm', geom: undefined, data: entered }) });
  doc.masters.m = { id: 'm', name: 'M', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' }, data: was };
  store.setDoc(doc);
  run('editMaster', 'm');
  // Reads the fields afresh on each call, so the second change starts from the result of the
  // first.
  const define = (change: (list: DefinedField[]) => DefinedField[]) =>
    store.exec('Define', (doc, page) => {
      const [id] = page.root;
      const { data = [] } = plain(page).shapes[id!]!;
      defineFields(doc, page, [id!], change(defined(data)), data);
    });
  // Two change names, and the third makes room for a new one.
  define(([a, b]) => [{ ...b!, field: field('Owner') }, { ...a!, field: field('Keeper') }, { field: field('Site') }]);
  // Keeper gets its second name here. Only the key changes, so its label is still Keeper.
  define(([a, b, c]) => [a!, { ...b!, field: { ...b!.field, key: 'Warden' } }, c!]);
  run('closeMaster');
  const warden = (value: string) => field('Warden', value, { label: 'Keeper' });
  // Phone took over the name Owner and brings '12'; the former Owner brings 'Ann' through both
  // renames. Site is new and empty, and Room, which the master no longer has, stays last with its
  // entry.
  expect(store.docPage.shapes.a!.data).toEqual([
    field('Owner', '12'),
    warden('Ann'),
    field('Site'),
    field('Room', 'R7'),
  ]);
  expect(store.doc.masters.m!.data).toEqual([field('Owner'), warden(''), field('Site')]);
});

test('a data set gives its definitions and leaves the values', () => {
  const doc = drawing({ a: box(1, 1, 1, 1, { data: [field('Cost', '12')] }) });
  doc.dataSets = [{ id: 'd', name: 'D', fields: [field('Cost', '0', { label: 'Price' }), field('New', '5')] }];
  store.setDoc(doc);
  applyDataSets(['a'], ['d']);
  // Cost takes the label of the set but keeps '12' over the set's '0'; New was absent and comes
  // with its '5'.
  expect(store.docPage.shapes.a!.data).toEqual([field('Cost', '12', { label: 'Price' }), field('New', '5')]);
  const { doc: after } = store;
  applyDataSets(['a'], ['d']);
  // Applying again gives equal fields, so the document must remain the very same object.
  expect(store.doc).toBe(after);
});

test('shape data as a table, with a column for every field that shows', () => {
  const doc = drawing({
    s1: box(1, 1, 1, 1, { data: [field('Cost', '1'), field('Secret', 's', { hidden: true })], name: 'A' }),
    s2: box(1, 1, 1, 1, 'two\n lines'),
    s3: box(1, 1, 1, 1, { data: [field('Owner', 'Ann')] }),
  });
  const [page] = doc.pages;
  // s2 has no data and gets no row, and the hidden Secret gets no column.
  expect(shapeDataRows(doc, [page!])).toEqual([
    ['Page', 'Shape ID', 'Name', 'Master', 'Text', 'Cost', 'Owner'],
    [page!.name, '1', 'A', '', '', '1', ''],
    [page!.name, '3', 's3', '', '', '', 'Ann'],
  ]);
  // Row 0 is the header, so index 2 is s2; its line break and spaces become one space.
  expect(shapeDataRows(doc, [page!], false)[2]).toEqual([page!.name, '2', 's2', '', 'two lines', '', '']);
});
