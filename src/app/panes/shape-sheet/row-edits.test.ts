/*
 * Runs the row edits on small in-memory drawings and checks the tables, formulas and glue they
 * leave behind. The edits go through `edit`, which hands the callback a draft and its page and
 * gives back the page to look at; `onShape` narrows that to shape s1 as both target and result.
 * The formula tests place near misses beside the real references, such as a longer name, a quoted
 * text or the same row name in another section. The last test covers which sections a line, a box,
 * a page and a document show.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { addRow, dropRow, renameRow } from './row-edits.ts';
import { type RowSection, scratchRows, sheetSections } from './sections.ts';

/**
 * The second shape has no fields of its own; it is there so that the edited shape is not alone on
 * the page.
 */
const sheet = (fields: Partial<Shape>) => drawing({ s1: box(2, 2, 2, 1, fields), s2: box(5, 2) });

/** Edits the sheet of the first shape and gives that shape. */
const onShape = (doc: Doc, change: (doc: Doc, page: Page, target: { t: 'shape'; s: Shape }) => void): Shape =>
  edit(doc, (draft, page) => change(draft, page, { t: 'shape', s: page.shapes.s1! })).shapes.s1!;

// In the first case `row_1` already blocks `Row_1`, since letter case does not count, and the new
// row becomes `Row_2`. The link id comes from the clock, so just its first letter is checked.
test.each<[section: RowSection, before: Partial<Shape>, after: Partial<Shape>]>([
  ['User-defined Cells', { user: { row_1: '5' } }, { user: { row_1: '5', Row_2: '0' } }],
  ['Shape Data', {}, { data: [{ key: 'Row_1', label: '', type: 'string', value: '' }] }],
  ['Actions', {}, { actions: [{ name: 'Row_1', menu: 'Action 1', action: '' }] }],
  ['Hyperlinks', {}, { links: [{ id: expect.stringMatching(/^h/), address: '', desc: '' }] }],
])('a row of %s is added under a free name', (section, before, after) => {
  expect(onShape(sheet(before), (...draft) => addRow(...draft, section))).toMatchObject(after);
});

test('scratch rows go on after the last, and are gone with their formulas', () => {
  const cells = { 'Scratch.X1': '1', 'Scratch.A3': '2' };
  // The last row in use is 3, so the new one is 4 and the gap at 2 stays. It writes six cells
  // beside the two that were there, which makes eight.
  const added = onShape(sheet({ cells }), (...draft) => addRow(...draft, 'Scratch'));
  expect(scratchRows(added.cells)).toEqual([1, 3, 4]);
  expect(Object.keys(added.cells!)).toHaveLength(8);
  const fx = { 'Scratch.A3': 'Width*1', 'Scratch.X1': 'Width*2' };
  const left = onShape(sheet({ cells, fx }), (...draft) => dropRow(...draft, 'Scratch', '3'));
  expect([scratchRows(left.cells), left.fx]).toEqual([[1], { 'Scratch.X1': 'Width*2' }]);
});

test('a deleted row takes its formulas along, and no others', () => {
  // The second key belongs to the row despite its small letters. `User.Row_10` starts with the
  // same text but is another row, and the last key has the row name in another section.
  const fx = {
    'User.Row_1': 'Width',
    'user.row_1.prompt': '"a"&"b"',
    'User.Row_10': 'Height',
    'Actions.Row_1.Checked': '1=1',
  };
  const fields: Partial<Shape> = {
    fx,
    user: { Row_1: '1', Row_10: '2' },
    cells: { 'User.Row_1.Prompt': 'x' },
    actions: [{ name: 'Row_1', menu: 'Go', action: '' }],
  };
  const shape = onShape(sheet(fields), (...draft) => dropRow(...draft, 'User-defined Cells', 'Row_1'));
  expect(Object.keys(shape.fx!)).toEqual(['User.Row_10', 'Actions.Row_1.Checked']);
  // The prompt was the single entry of `cells`, so the table itself goes instead of staying behind
  // empty.
  expect([Object.keys(shape.user!), shape.cells]).toEqual([['Row_10'], undefined]);
  // Starts again from a fresh sheet: the action of the same name takes the fourth formula, and the
  // three `User` formulas stay.
  const other = onShape(sheet(fields), (...draft) => dropRow(...draft, 'Actions', 'Row_1'));
  expect([other.actions, Object.keys(other.fx!)]).toEqual([undefined, Object.keys(fx).slice(0, 3)]);
});

test('all formulas follow a renamed row', () => {
  // A text field with a formula in it, to show that references inside text are followed too.
  const formula = (arg: string) => ({ paras: [{ runs: [{ t: '2', f: { type: 'formula', arg } }] }] });
  const doc = drawing({
    s1: box(2, 2, 2, 1, {
      user: { Row_1: '1', Row_2: '2' },
      cells: { 'User.Row_1.Prompt': 'Size' },
      data: [{ key: 'Row_1', label: '', type: 'string', value: '' }],
      fx: { 'User.Row_1': '1+1', Width: 'user.row_1*2 in + LEN("User.Row_1") + Prop.Row_1*0 in' },
      actions: [{ name: 'Go', menu: 'Go', action: 'SETF("Width",User.Row_1)' }],
      text: formula('User.Row_1'),
    }),
    s2: box(5, 2, 1, 1, {
      fx: { Height: 'Sheet.1!User.Row_1*1 in', Width: "'s1'!User.Row_1*1 in" },
      user: { Row_1: '7' },
    }),
    s3: box(7, 2, 1, 1, { fx: { Height: 'User.Row_1*1 in' }, user: { Row_1: '3' } }),
  });
  const page = edit(doc, (draft, now) =>
    renameRow(draft, now, { t: 'shape', s: now.shapes.s1! }, 'User-defined Cells', 'Row_1', 'Size'),
  );
  const { s1, s2, s3 } = page.shapes;
  // The width proves that the new name resolves: Size is 1+1 = 2, so 2*2 in gives 4, the quoted
  // text has 10 characters and Prop.Row_1 adds 0, which makes 14. The quoted text must keep the
  // old name.
  expect(s1).toMatchObject({
    w: 14,
    user: { Size: '2', Row_2: '2' },
    cells: { 'User.Size.Prompt': 'Size' },
    fx: { 'User.Size': '1+1', Width: 'User.Size*2 in + LEN("User.Row_1") + Prop.Row_1*0 in' },
    actions: [{ action: 'SETF("Width",User.Size)' }],
    text: formula('User.Size'),
  });
  // `toMatchObject` does not look at the order of keys, so this checks that the renamed row keeps
  // its place.
  expect(Object.keys(s1!.user!)).toEqual(['Size', 'Row_2']);
  // s2 reads the row through both ways of naming the sheet and follows. s3 has a row of the same
  // name itself, and its unqualified reference stays.
  expect([s2!.fx, s3!.fx]).toEqual([
    { Height: 'Sheet.1!User.Size*1 in', Width: "'s1'!User.Size*1 in" },
    { Height: 'User.Row_1*1 in' },
  ]);

  // The name of another row is taken, in any letter case.
  const same = onShape(doc, (...draft) => renameRow(...draft, 'User-defined Cells', 'Row_1', 'ROW_2'));
  expect(same.user).toEqual(doc.pages[0]!.shapes.s1!.user);
});

// Glue counts points from 0 and cells count them from 1, so row 2 is point 1.
test('glue and formulas follow the connection points behind a deleted one', () => {
  const conns = [0, 0.25, 0.5, 0.75].map(x => ({ x, y: 0 }));
  const doc = drawing({
    s1: box(2, 2, 4, 1, { conns, fx: { 'Connections.X2': 'Width*0.3', 'Connections.X4': 'Width*0.8' } }),
    s2: box(5, 5, 1, 1, { fx: { Width: 'Sheet.1!Connections.X3+0 in', Height: 'Sheet.1!Connections.X2+1 in' } }),
    l1: line({ shape: 's1', point: 3 }, [6, 6]),
    l2: line({ shape: 's1', point: 1 }, [7, 6]),
  });
  const page = edit(doc, (draft, now) =>
    dropRow(draft, now, { t: 'shape', s: now.shapes.s1! }, 'Connection Points', '2'),
  );
  const { s1, s2, l1, l2 } = page.shapes;
  // The formula of X2 goes with its row, and that of X4 moves up to X3.
  expect([s1!.conns!.length, s1!.fx]).toEqual([3, { 'Connections.X3': 'Width*0.8' }]);
  // X3 is now X2, while a reference to the deleted row turns into X0.
  expect(s2!.fx).toEqual({ Width: 'Sheet.1!Connections.X2+0 in', Height: 'Sheet.1!Connections.X0+1 in' });
  // Point 3 becomes 2. The line that held the deleted point stays glued to the shape, without a
  // point.
  expect([l1!.conn!.begin, l2!.conn!.begin]).toEqual([{ shape: 's1', point: 2 }, { shape: 's1' }]);
});

test('each kind of sheet has its sections', () => {
  const doc = drawing({ s1: box(2, 2, 1, 1, { user: { A: '1' } }), l1: line([1, 1], [2, 2]) });
  const page = doc.pages[0]!;
  const titles = (target: Parameters<typeof sheetSections>[2]) =>
    sheetSections(doc, page, target).map(({ title }) => title);
  const general = ['Protection', 'Miscellaneous', 'Line Format'];
  const text = ['Character', 'Paragraph', 'Text Block Format'];
  // A line has endpoints but no fill, text transform, connection points or geometry.
  expect(titles({ t: 'shape', s: page.shapes.l1! })).toEqual([
    'Shape Transform',
    '1-D Endpoints',
    ...general,
    ...text,
    'Events',
  ]);
  // User-defined Cells shows because the box has a row there; Shape Data, Scratch, Hyperlinks and
  // Actions are empty and left out.
  expect(titles({ t: 'shape', s: page.shapes.s1! })).toEqual([
    'Shape Transform',
    ...general,
    'Fill Format',
    ...text,
    'Text Transform',
    'User-defined Cells',
    'Connection Points',
    'Geometry 1',
    'Events',
  ]);
  expect([titles({ t: 'page' }), titles({ t: 'doc' })]).toEqual([
    ['Page Properties', 'Ruler & Grid'],
    ['Document Properties'],
  ]);
});
