/*
 * Tries out how the rows of a class are found, typed, stored and measured. A test opens a row with
 * setUmlEdit or one of the ways that lead to it, puts text into umlEdit, and leaves the row again;
 * only then does the text reach the document in the store. Both the store and umlEdit are shared
 * by the tests, so each starts with a fresh document and no open row. The later tests follow what
 * growing rows do to the size of the class and to the shapes around it.
 */
import { beforeEach, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { def, run } from '../../ui/commands.ts';
import {
  addUmlRow,
  closeUmlRow,
  enterAndGoOn,
  enterUmlLines,
  goOnBehind,
  goOnFromName,
  goToUmlRow,
  setUmlEdit,
  umlEdit,
} from './row-edit.ts';
import '../../generators/index.ts';
import '../rows-grow.ts';
import { umlRowAt } from './rows.ts';

const uml = { name: 'Order', attrs: ['- id', '- total'], ops: [] };
/**
 * Looked up on each call, so that a test sees the class as it is after the last edit.
 */
const shape = () => store.docPage.shapes.c!;
/**
 * Name, attributes and operations as three strings; a section without rows gives an empty one.
 */
const rows = () => {
  const { name, attrs, ops } = shape().sol!.uml!;
  return [name, attrs.join(), ops.join()];
};
/**
 * The open row and its unsaved text, or null if no row is open.
 */
const at = () => umlEdit.row && [umlEdit.row.section, umlEdit.row.index, umlEdit.text];
/**
 * Replaces the whole text of the open row; it doesn't append to it.
 */
const type = (text: string) => {
  umlEdit.text = text;
};

beforeEach(() => {
  // Its top edge lies at 2, its attributes begin at 2.3 and its operations at 2.7.
  store.setDoc(drawing({ c: box(3, 2.5, 2, 1, { sol: { uml } }) }));
  // Null drops a row that a former test left open, without storing its text.
  setUmlEdit(null);
});

// 2.69 is still just above the operations. At 2.9 there is no operation yet, and index 0 is the
// place of the first one.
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
  // The centre stays, so the top edge goes up from 2 to 1.5.
  expect(shape()).toMatchObject({ x: 3, y: 2.5, w: 2, h: 2 });
  // Its attributes begin at 2.1 now, and each takes 0.34.
  const found = [2, 2.3, 2.6].map(y => umlRowAt(store.docPage, shape(), { x: 3, y }));
  // The first attribute now reaches from 2.1 to 2.44 and the second to 2.78, so 2.3 and 2.6 lie in
  // different rows.
  expect(found.map(({ section, index }) => `${section} ${index}`)).toEqual(['name 0', 'attrs 0', 'attrs 1']);
});

test('rows are typed one after the other, each one step', () => {
  setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
  type(' - number ');
  addUmlRow();
  // The text is stored without the blanks around it. The new row at index 1 isn't in the document
  // yet: "- total" keeps that place until the row closes with a text.
  expect([rows(), at()]).toEqual([
    ['Order', '- number,- total', ''],
    ['attrs', 1, ''],
  ]);
  type('- date');
  closeUmlRow();
  expect([rows()[1], at()]).toEqual(['- number,- date,- total', null]);
  expect(store.undoLabels()).toEqual(['Edit Class', 'Edit Class']);
});

// The first line replaces the open row, or is inserted if that is new, and the others follow it.
// From the name, "a" becomes the name while "b" and "c" go before the attributes, so the last one
// is attribute 1.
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
    // The last line is in the document already, though its row is still open: leaving it unchanged
    // needs no second step.
    expect(store.undoLabels()).toEqual(['Edit Class']);
  },
);

test('a new row that stays empty was never there', () => {
  const { doc } = store;
  setUmlEdit({ id: 'c', section: 'name', index: 0 });
  // From the name, a new row goes to the top of the attributes, before "- id".
  addUmlRow();
  expect(at()).toEqual(['attrs', 0, '']);
  type('half a word');
  setUmlEdit(null);
  // The operations are empty, so this opens a row that doesn't exist yet, and closing it without a
  // text must not add one.
  setUmlEdit(umlRowAt(store.docPage, shape(), { x: 3, y: 2.9 }));
  closeUmlRow();
  // The very same object is expected: an equal copy would mean that something had been stored.
  expect(store.doc).toBe(doc);
});

// A blank counts as empty too. A class can lose an attribute this way, but not its name.
test('an emptied row goes, an emptied name stays', () => {
  setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
  type('');
  closeUmlRow();
  setUmlEdit({ id: 'c', section: 'name', index: 0 });
  type(' ');
  closeUmlRow();
  expect(rows()).toEqual(['Order', '- total', '']);
});

test('after a typed name Enter leads from row to row, then to new ones, until nothing is typed', () => {
  goOnFromName(shape());
  // Each step notes the row before it types. An empty text here means Enter without typing, which
  // keeps "- total" as it is and, in the new row at index 4, ends the editing, as there are no
  // operations to go on to.
  const seen = ['- number', '', '+ pay()', '+ ship()', ''].map(text => {
    const now = at();
    if (text) type(text);
    enterAndGoOn();
    return now;
  });
  expect(seen).toEqual([
    ['attrs', 0, '- id'],
    ['attrs', 1, '- total'],
    ['attrs', 2, ''],
    ['attrs', 3, ''],
    ['attrs', 4, ''],
  ]);
  expect([at(), rows()[1]]).toEqual([null, '- number,- total,+ pay(),+ ship()']);
});

// "a" and "b" replace the two attributes and "c" is a new one. The row left empty after it leads
// on to the operations, where "run()" replaces "+ save()".
test('who writes a class gets new attributes, then the operations, and never types over its name', () => {
  store.exec('Operation', (_, page) => {
    page.shapes.c!.sol!.uml!.ops = ['+ save()'];
  });
  goOnFromName(shape());
  for (const text of ['a', 'b', 'c', '', 'run()']) {
    type(text);
    enterAndGoOn();
  }
  type('stop()');
  goToUmlRow(false);
  expect(at()).toEqual(['ops', 2, '']);
  // Leaving the empty new row closes the editing. Going round to the name here would let the next
  // letters overwrite it.
  goToUmlRow(false);
  expect([at(), rows()]).toEqual([null, ['Order', 'a,b,c', 'run(),stop()']]);
});

test('who types on after the Enter behind a row gets a new one there, but after anything else the name', () => {
  const enterFirst = () => {
    setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
    enterAndGoOn();
  };
  store.select(['c']);
  enterFirst();
  // The first letter opens a row behind the one that was left with Enter, and the others are added
  // to its text. True says that the letter was taken.
  expect([...'- no'].map(letter => goOnBehind('c', letter))).toEqual([true, true, true, true]);
  closeUmlRow();
  expect(rows()[1]).toBe('- id,- no,- total');
  // Closing the new row ends this state, so the next letter isn't taken.
  expect(goOnBehind('c', 'A')).toBe(false);
  enterFirst();
  // Selecting something else ends it too, even if the class is selected again before the letter
  // comes.
  store.select([]);
  store.select(['c']);
  expect(goOnBehind('c', 'A')).toBe(false);
});

// True goes backwards: from the name to the last row there is, which is an attribute as the
// operations are empty. Forwards from there comes the name again.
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
  // The name takes 0.3, the two attributes 0.4 and the four operations 0.74.
  expect(shape().h).toBeCloseTo(0.3 + 0.4 + 0.74);
  const found: string[] = [];
  def('look', { run: () => void found.push(rows()[2]!) });
  setUmlEdit({ id: 'c', section: 'ops', index: 0, isNew: true });
  type('+ first()');
  // The row is still open here. The command must find its text in the document, so running it has
  // to store the text first.
  run('look');
  closeUmlRow();
  expect(found).toEqual([expect.stringMatching(/^\+ first\(\),\+ run0/)]);
  // Closing the row afterwards doesn't add it a second time.
  expect(rows()[2]).toBe(found[0]);
});

// The class reaches from 2 to 4, and "next" begins at 4.3. "mark" lies on "next" and has to go
// with it, while "far" is out of reach.
test('a class gets wider for a long member, up to a limit, and its neighbours make way', () => {
  const below = box(3, 3.6, 2, 0.8);
  store.setDoc(
    drawing({
      c: box(3, 2.5, 2, 1, { sol: { uml }, geom: { t: 'gen', g: 'umlClass' } }),
      next: box(5.3, 2.5, 2, 1),
      mark: box(5.3, 2.5, 0.3, 0.3),
      far: box(9, 2.5),
      below,
    }),
  );
  const add = (text: string) => {
    // Index 9 lies behind the existing operations, so a text never replaces one.
    setUmlEdit({ id: 'c', section: 'ops', index: 9, isNew: true });
    type(text);
    closeUmlRow();
  };
  // Hides the outer function of this name: here it gives the place of a shape.
  const at = (id: string) => [store.docPage.shapes[id]!.x, store.docPage.shapes[id]!.y];
  add('+ authorize(payment : PaymentMethod)');
  expect(shape().w).toBeGreaterThan(2.2);
  // The left edge stays, so the class grows to the right only, and "next" moves by just what it
  // has gained over its width of 2.
  expect(shape().x - shape().w / 2).toBeCloseTo(2);
  expect(at('next')).toEqual([expect.closeTo(5.3 + shape().w - 2), 2.5]);
  expect(at('mark')).toEqual(at('next'));
  expect([at('far')[0], at('below')]).toEqual([9, [3, 3.6]]);
  // This text is too long for the limit of 3 inches. It is broken into lines instead of being cut
  // off, which makes the class higher and pushes "below" down.
  add(`+ transfer(${'amount : Money, '.repeat(5)}to : Account)`);
  expect(shape().w).toBeCloseTo(3);
  const { paths, extra } = shapeGeometry(store.doc, shape());
  expect(paths.length).toBeGreaterThan(0);
  const texts = extra!.items!.map(({ text }) => text);
  expect(texts.join(' ')).toContain('to : Account)');
  expect(texts.join('')).not.toContain('…');
  expect(at('below')[1]).toBeGreaterThan(3.6);
  // One undo takes back the row together with the way that the neighbour went.
  store.undo();
  expect(at('below')).toEqual([3, 3.6]);
});

test('it is said when a class that grows covers a shape that stays, or pushes one off the page', () => {
  const add = (next: Parameters<typeof box>[4], x: number, page = {}) => {
    const doc = drawing({ c: box(3, 2.5, 2, 1, { sol: { uml } }), next: box(x, 2.5, 2, 1, next) });
    Object.assign(doc.pages[0]!, page);
    store.setDoc(doc);
    // A message of the call before would otherwise be taken for one of this call.
    store.set('toast', null);
    setUmlEdit({ id: 'c', section: 'ops', index: 0, isNew: true });
    type('+ authorize(payment : PaymentMethod)');
    closeUmlRow();
    return store.toast?.text;
  };
  expect(add({}, 5.2)).toBeUndefined();
  expect(add({ prot: { x: true, y: true } }, 5.2)).toContain('covers other shapes');
  // The right edge of "next" is at 6.2, so on a page 6.3 wide that may not grow it has only 0.1 to
  // give way.
  expect(add({}, 5.2, { w: 6.3, autoSize: false })).toContain('than there is on the page');
});

test('a width that the user gave stays, with the rows broken; the rows are found where they stand', () => {
  store.exec('Size', (_, page) => Object.assign(page.shapes.c!, { w: 1.2 }));
  setUmlEdit({ id: 'c', section: 'attrs', index: 0 });
  type('- reference : OrderReference');
  closeUmlRow();
  expect([shape().w, rows()[1]]).toEqual([1.2, '- reference : OrderReference,- total']);
  const top = shape().y - shape().h / 2;
  // The first attribute takes two lines now. At 0.55 below the top lies its second line, where the
  // next attribute would be if each row had one line.
  expect(umlRowAt(store.docPage, shape(), { x: 3, y: top + 0.55 })).toMatchObject({ section: 'attrs', index: 0 });
  expect(umlRowAt(store.docPage, shape(), { x: 3, y: top + 0.72 })).toMatchObject({ section: 'attrs', index: 1 });
});
