import { beforeEach, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { def, run } from '../../ui/commands.ts';
import { addUmlRow, closeUmlRow, enterUmlLines, goToUmlRow, setUmlEdit, umlEdit } from './row-edit.ts';
import '../rows-grow.ts';
import { umlRowAt } from './rows.ts';

const uml = { name: 'Order', attrs: ['- id', '- total'], ops: [] };
const shape = () => store.docPage.shapes.c!;
const rows = () => {
  const { name, attrs, ops } = shape().sol!.uml!;
  return [name, attrs.join(), ops.join()];
};
const at = () => umlEdit.row && [umlEdit.row.section, umlEdit.row.index, umlEdit.text];
const type = (text: string) => {
  umlEdit.text = text;
};

beforeEach(() => {
  // Its top edge lies at 2, its attributes begin at 2.3 and its operations at 2.7.
  store.setDoc(drawing({ c: box(3, 2.5, 2, 1, { sol: { uml } }) }));
  setUmlEdit(null);
});

test.each([
  [2.1, 'name', 0],
  [2.35, 'attrs', 0],
  [2.55, 'attrs', 1],
  [2.69, 'attrs', 1],
  [2.9, 'ops', 0],
])('at %d in lies row %s %d', (y, section, index) => {
  expect(umlRowAt(store.docPage, shape(), { x: 3, y })).toMatchObject({ section, index });
});

test('a class grows with its font size, and its rows are found where they are then', () => {
  store.exec('Font Size', (_, page) => {
    page.shapes.c!.style = { char: { size: 18 } };
  });
  expect(shape()).toMatchObject({ x: 3, y: 2.5, w: 2, h: 2 });
  // Its attributes begin at 2.1 now, and each takes 0.34.
  const found = [2, 2.3, 2.6].map(y => umlRowAt(store.docPage, shape(), { x: 3, y }));
  expect(found.map(({ section, index }) => `${section} ${index}`)).toEqual(['name 0', 'attrs 0', 'attrs 1']);
});

test('rows are typed one after the other, each one step', () => {
  setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
  type(' - number ');
  addUmlRow();
  expect([rows(), at()]).toEqual([
    ['Order', '- number,- total', ''],
    ['attrs', 1, ''],
  ]);
  type('- date');
  closeUmlRow();
  expect([rows()[1], at()]).toEqual(['- number,- date,- total', null]);
  expect(store.undoLabels()).toEqual(['Edit Class', 'Edit Class']);
});

test.each([
  ['attrs', 0, false, ['Order', 'a,b,c,- total', ''], 2],
  ['attrs', 2, true, ['Order', '- id,- total,a,b,c', ''], 4],
  ['name', 0, false, ['a', 'b,c,- id,- total', ''], 1],
] as const)(
  'lines entered in %s %i become rows in one step, the last of which is open',
  (section, index, isNew, all, last) => {
    setUmlEdit({ id: 'c', section, index, isNew });
    enterUmlLines(['a', 'b', 'c']);
    expect([rows(), at()]).toEqual([all, ['attrs', last, 'c']]);
    expect(store.undoLabels()).toEqual(['Edit Class']);
  },
);

test('a new row that stays empty was never there', () => {
  const { doc } = store;
  setUmlEdit({ id: 'c', section: 'name', index: 0 });
  addUmlRow();
  expect(at()).toEqual(['attrs', 0, '']);
  type('half a word');
  setUmlEdit(null);
  setUmlEdit(umlRowAt(store.docPage, shape(), { x: 3, y: 2.9 }));
  closeUmlRow();
  expect(store.doc).toBe(doc);
});

test('an emptied row goes, an emptied name stays', () => {
  setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
  type('');
  closeUmlRow();
  setUmlEdit({ id: 'c', section: 'name', index: 0 });
  type(' ');
  closeUmlRow();
  expect(rows()).toEqual(['Order', '- total', '']);
});

test('Tab goes round', () => {
  setUmlEdit({ id: 'c', section: 'name', index: 0 });
  goToUmlRow(true);
  expect(at()).toEqual(['attrs', 1, '- total']);
  goToUmlRow(false);
  expect(at()).toEqual(['name', 0, 'Order']);
});

test('a class grows with its rows, and a command finds what is typed', () => {
  for (let i = 0; i < 4; i++) {
    setUmlEdit({ id: 'c', section: 'ops', index: i, isNew: true });
    type(`+ run${i}()`);
    closeUmlRow();
  }
  expect(shape().h).toBeCloseTo(0.3 + 0.4 + 0.74);
  const found: string[] = [];
  def('look', { run: () => void found.push(rows()[2]!) });
  setUmlEdit({ id: 'c', section: 'ops', index: 0, isNew: true });
  type('+ first()');
  run('look');
  closeUmlRow();
  expect(found).toEqual([expect.stringMatching(/^\+ first\(\),\+ run0/)]);
  expect(rows()[2]).toBe(found[0]);
});
