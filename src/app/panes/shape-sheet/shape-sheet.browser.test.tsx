/*
 * Drives the ShapeSheet pane in a real browser and checks what reaches the store and what the pane
 * then shows. The pane area and the menu host are rendered once; before each test the store gets a
 * fresh two-shape drawing with s1 selected. Some tests type and click in the page, others call the
 * cell, row and record functions directly. Since drawing follows a change of the store later,
 * tests that look at the page await drawn() first.
 */
import { options, render } from 'preact';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { initialState } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { setRegion } from '../../lib/region.ts';
import '../../ui/base.css';
import { runHooks } from '../../ui/commands.ts';
import { MenuHost } from '../../ui/menu.tsx';
import '../../ui/theme.css';
import { PaneArea } from '../pane-area.tsx';
import { readShape } from './json-editor.tsx';
import './shape-sheet-pane.tsx';
import { drawn } from '../../core/testing/drawn.ts';
import { editSheetAction, editSheetEvent, insertSheetRow } from './row-edits.ts';
import { shownCell, writeSheetCell } from './sheet-state.ts';

const cell = (name: string) => document.querySelector<HTMLInputElement>(`.sheet-table [aria-label="${name}"]`)!;
const bar = () => document.querySelector<HTMLInputElement>('.formula-bar input')!;
const titled = (tip: string) => document.querySelector<HTMLElement>(`[title="${tip}"]`)!;
const message = () => document.querySelector('.sheet-message')?.textContent;

/**
 * Selecting first makes the typed text replace the old value. Parts in braces, such as {Enter},
 * are keys to userEvent and not text.
 */
async function typed(field: HTMLInputElement, text: string): Promise<void> {
  field.focus();
  field.select();
  await userEvent.keyboard(text);
  await drawn();
}

beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:700px"></div>';
  render([<PaneArea key="panes" side="right" />, <MenuHost key="menu" />], document.getElementById('root')!);
});

beforeEach(async () => {
  // Storage is emptied before the store is filled, so nothing kept by one test reaches the next.
  localStorage.clear();
  store.panes = { ...initialState().panes, shapes: false };
  // s1 is 2 wide and 1 high, with a user cell Wide of 3. The numbers expected below follow from
  // these sizes.
  store.setDoc(drawing({ s1: box(2, 2, 2, 1, { user: { Wide: '3' } }), s2: box(5, 2) }));
  store.select(['s1']);
  store.setPane('shapeSheet', true);
  await drawn();
});

test('formulas are typed into cells and into the bar, with names that are pressed', async () => {
  // No Enter here: the formula stays open, so that pressing a name puts that name into it.
  await typed(cell('Width'), '=Height*');
  titled('User.Wide').dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  await userEvent.keyboard('{Enter}');
  await drawn();
  // Height 1 times User.Wide 3 gives a width of 3. The record keeps the formula without its equals
  // sign, while the bar shows it with one.
  expect([store.primary!.fx, store.primary!.w]).toEqual([{ Width: 'Height*User.Wide' }, 3]);
  expect([cell('Width').value, bar().value, store.undoLabels()]).toEqual([
    '3 in',
    '=Height*User.Wide',
    ['Edit ShapeSheet'],
  ]);

  // A plain value takes the formula away: fx is gone altogether, not left as an empty record.
  await typed(bar(), '2 in{Enter}');
  expect([store.primary!.fx, store.primary!.w, bar().value]).toEqual([undefined, 2, '=2 in']);
  await drawn();
  // With no formula being typed, the same kind of press moves to the cell instead.
  await userEvent.click(titled('Height'));
  expect([document.activeElement, bar().value]).toEqual([cell('Height'), '=1 in']);
  await userEvent.click(titled('Width'));
  await typed(bar(), '={Enter}');
  await typed(bar(), '=Height*{Enter}');
  expect([message(), bar().value]).toEqual(['The formula ends too soon.', '=Height*']);
  // Escape drops the refused text. The two undo steps are the formula and the 2 in; neither the
  // lone equals sign nor the unfinished product added one.
  await userEvent.keyboard('{Escape}');
  await drawn();
  expect([bar().value, store.undoStack.length]).toEqual(['=2 in', 2]);
});

test('the bar forgets the cell of another page, whose formula would be written into this one', async () => {
  // The setup before each test doesn't set sheetOf, so it is put back here, even when an assertion
  // fails.
  onTestFinished(() => store.set('sheetOf', 'shape'));
  store.set('sheetOf', 'page');
  await drawn();
  await userEvent.click(cell('PageWidth'));
  expect(bar().disabled).toBe(false);
  const doc = drawing({});
  // The new page has another id, so the selection in the bar must end, though PageWidth exists
  // there too and shows 20 in.
  store.setDoc({ ...doc, pages: [{ ...doc.pages[0]!, id: 'other', w: 20 }] });
  await drawn();
  expect([bar().disabled, bar().value, cell('PageWidth').value]).toEqual([true, '', '20 in']);
});

test('what is typed after Tab or an arrow key takes the place of the value', async () => {
  await userEvent.click(cell('Width'));
  // Width is left as it was. Tab goes on to Height, which takes 3 in, and the down arrow to Angle,
  // which takes 30 deg.
  await userEvent.keyboard('{Tab}3 in{ArrowDown}30 deg{Enter}');
  await drawn();
  expect([store.primary, message()]).toMatchObject([{ w: 2, h: 3, angle: 30 }, undefined]);
});

test('a number without a unit is in the unit that the cell shows', async () => {
  // 30 becomes degrees, =14 points and 25 percent, stored as 0.25. User cells have no unit of
  // their own, so 5 stays as typed.
  for (const [name, text] of [
    ['Angle', '30'],
    ['Char.Size', '=14'],
    ['FillForegndTrans', '25'],
    ['User.Wide', '5'],
  ] as const) {
    await typed(cell(name), `${text}{Enter}`);
  }
  expect(store.primary).toMatchObject({
    angle: 30,
    style: { char: { size: 14 }, fill: { transparency: 0.25 } },
    user: { Wide: '5' },
  });
});

test.each([
  ['Angle', '12,5', '12.5 deg'],
  ['Angle', '14 1/2', '14.5 deg'],
  ['Angle', '1/2', '0.5 deg'],
  ['Char.Size', '10,5', '10.5 pt'],
  ['LineWeight', '1,5', '1.5 pt'],
  ['FillForegndTrans', '12,5', '12.5 %'],
])('%s takes "%s" as %s', (cell, typed, shown) => {
  const target = { t: 'shape', s: store.primary! } as const;
  expect(writeSheetCell(target, cell, typed)).toBeNull();
  // The target above holds the record from before the write, so the shape is taken from the store
  // again.
  expect(shownCell({ t: 'shape', s: store.primary! }, cell, false).text).toBe(shown);
});

// A semicolon shows that commas belong to numbers: 2,5 in is 2.5 in. Without one, MAX(2,5) has two
// arguments and gives 5. GUARD takes a single argument, so its 1,5 is a number: (1 + 1) * 1.5 is
// 3. Runs such as 3,0,0 are left alone, and RED gives 3.
test.each([
  ['=Height*1,5', '1.5 in'],
  ['=MAX(2,5 in;1 in)', '2.5 in'],
  ['=MAX(2,5)*1 in', '5 in'],
  ['=GUARD((Height+1 in)*1,5)', '3 in'],
  ['=IF(TRUE;RED(RGB(3,0,0))*1 in;0)', '3 in'],
])('where numbers have commas, "%s" gives %s', (typed, shown) => {
  setRegion('de-DE');
  // The region outlasts a test, so it is put back however the test ends.
  onTestFinished(() => setRegion('en-US'));
  expect(writeSheetCell({ t: 'shape', s: store.primary! }, 'Width', typed)).toBeNull();
  expect(shownCell({ t: 'shape', s: store.primary! }, 'Width', false).text).toBe(shown);
});

test('and so have those of events and actions', () => {
  setRegion('de-DE');
  onTestFinished(() => setRegion('en-US'));
  editSheetEvent('xfmod', '=SETF(GetRef(Width);Height*1,5)');
  expect(store.primary!.events).toEqual({ xfmod: 'SETF(GetRef(Width);Height*1.5)' });
  insertSheetRow('Actions');
  // The menu caption is text and keeps its comma; only the formula of the action gets a point.
  editSheetAction('Row_1', { menu: '2,5 times; wider', action: 'SETF(GetRef(Width);Width*2,5)' });
  expect(store.primary!.actions).toMatchObject([{ menu: '2,5 times; wider', action: 'SETF(GetRef(Width);Width*2.5)' }]);
});

test('macros hear what was written into a cell, in the unit that the cell shows', () => {
  const hook = vi.fn();
  runHooks.push(hook);
  const target = { t: 'shape', s: store.primary! } as const;
  // "30" is told with the unit added, and "steep" is refused in the trial on a draft, so the hook
  // hears of one edit only.
  for (const typed of ['30', 'steep']) writeSheetCell(target, 'Angle', typed);
  runHooks.pop();
  expect(hook.mock.calls).toEqual([['setCellFormula', { cell: 'Angle', formula: '30 deg' }]]);
});

test('and of rows and events, which they have to do without', () => {
  const hook = vi.fn();
  store.afterStep.push(hook);
  onTestFinished(() => void store.afterStep.pop());
  insertSheetRow('Actions');
  editSheetEvent('dblClick', 'SETF(GetRef(Width),2)');
  expect(hook.mock.calls).toEqual([['Insert Actions Row'], ['Edit Event']]);
});

test.each([
  ['', '=SUM(1,2)'],
  ['=Width*', '=Width*SUM(1,2)'],
  ['=3 in', '=SUM(1,2)'],
  // Nothing was typed.
  [undefined, '=SUM(1,2)'],
])('a function comes with the caret between its parentheses: %s', async (before, after) => {
  bar().blur();
  document.querySelector<HTMLElement>('.cell-name[title="Height"]')!.click();
  await drawn();
  // Backspace empties the selected bar first, so the case with no text still counts as an edit,
  // unlike the undefined case.
  if (before !== undefined) await typed(bar(), `{Backspace}${before}`);
  titled('Insert Function').click();
  await drawn();
  [...document.querySelectorAll<HTMLElement>('.menu-item')].find(({ textContent }) => textContent === 'SUM')!.click();
  await drawn();
  // The digits are typed wherever the caret was left, so they land between the parentheses only if
  // it stands there.
  await userEvent.keyboard('1,2');
  expect(bar().value).toBe(after);
});

test('while other shapes change, the sheet is not drawn again, unless it reads them', async () => {
  let cells = 0;
  const { diffed } = options;
  // Preact calls this hook after each node is diffed. Counting inputs shows whether cells were
  // drawn again; the former hook is still called and is put back at the end.
  options.diffed = node => {
    if (node.type === 'input') cells++;
    diffed?.(node);
  };
  const move = async () => {
    cells = 0;
    store.exec('Move', (_, page) => void page.shapes.s2!.x++);
    await drawn();
    return cells;
  };
  expect(await move()).toBe(0);
  // A formula with an exclamation mark reads another shape, which makes the sheet follow the whole
  // page.
  await typed(cell('Height'), '=Sheet.2!PinX{Enter}');
  expect(await move()).toBeGreaterThan(0);
  // s2 starts at 5 and was moved twice, so its PinX is 7.
  expect(cell('Height').value).toBe('7 in');
  options.diffed = diffed;
});

test('a record that would break the page is refused', () => {
  const doc = drawing({ s1: box(1, 1), s2: box(2, 2), s3: box(1, 1), g1: group(4, 4, 2, 2, ['s3']) });
  const page = doc.pages[0]!;
  // Gives a function, because toThrow has to make the call itself. JSON leaves out undefined
  // fields, so parent: undefined takes the parent away.
  const read = (id: string, change: object) => () =>
    readShape(doc, page, page.shapes[id]!, JSON.stringify({ ...page.shapes[id], ...change }));
  expect(read('s1', { w: 3 })()).toEqual({ ...page.shapes.s1, w: 3 });
  expect(read('s1', { id: 's9' })).toThrow('The id cannot change.');
  expect(read('s1', { kind: 'blob' })).toThrow('The kind cannot change.');
  expect(read('s1', { w: 'wide' })).toThrow('Not a valid value: w.');
  expect(read('s1', { style: { line: { weight: 'x' } } })).toThrow('Not a valid value: style.line.weight.');
  expect(read('s1', { memberOf: 's99' })).toThrow('There is no shape s99 on the page.');
  // Parent and children must agree from both sides: here one side names the other without an
  // answer, or a group holds itself.
  for (const [id, change] of [
    ['s1', { parent: 'g1' }],
    ['s3', { parent: undefined }],
    ['g1', { children: ['s3', 's1'] }],
    ['g1', { children: ['g1'] }],
  ] as const) {
    expect(read(id, change)).toThrow("don't fit");
  }
});

test('a press on the name of a cell goes to its value, or into the formula that is being typed', async () => {
  const name = (cell: string) => document.querySelector<HTMLElement>(`.cell-name[title="${cell}"]`)!;
  await userEvent.click(name('Width'));
  await userEvent.click(name('Height'));
  // Typing replaces the value of Height. The next press then adds Width to the open formula: 2 * 2
  // makes the height 4, in a single undo step.
  await userEvent.keyboard('=2*');
  await userEvent.click(name('Width'));
  await userEvent.keyboard('{Enter}');
  await drawn();
  expect([store.primary, store.undoStack.length]).toMatchObject([{ w: 2, h: 4 }, 1]);

  const captions = [...document.querySelectorAll<HTMLElement>('.cell-name')];
  await userEvent.click(captions.find(({ textContent }) => textContent === 'EventDblClick')!);
  // The event's formula is stored without its equals sign.
  await userEvent.keyboard('=SETF("Width",3){Enter}');
  expect(store.primary!.events).toEqual({ dblClick: 'SETF("Width",3)' });
});
