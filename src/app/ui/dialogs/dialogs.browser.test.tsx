/*
 * Drives the small dialogs in a browser: a test opens one by name through the store, types or
 * clicks in it, then compares what is shown, the document, the undo labels or the arguments that
 * commands got. Before each test the host is mounted anew over a drawing with one selected shape.
 * The helpers wait for drawing, so the next step finds the new elements.
 */
import { render } from 'preact';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { addPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { update } from '../../core/update.ts';
import { def } from '../commands.ts';
import { DialogHost } from '../dialog-host.tsx';
import './index.ts';
import { drawn } from '../../core/testing/drawn.ts';

const ran: unknown[] = [];
/**
 * The whole text must match; when no button has it, the click in `press` throws and the test fails
 * there.
 */
const button = (text: string) => [...document.querySelectorAll('button')].find(found => found.textContent === text)!;
const press = async (text: string) => {
  button(text).click();
  await drawn();
};

async function open(id: string, props = {}): Promise<void> {
  store.openDialog(id, props);
  await drawn();
}

beforeEach(() => {
  // Unmounts the host of the previous test first, so its dialog doesn't react to the new document.
  render(null, document.body);
  store.closeDialog();
  store.setDoc(drawing({ a: box(2, 2, 1, 1, { master: 'basic.rect', user: { Data1: 'x', Other: 'y' } }) }));
  store.select(['a']);
  ran.length = 0;
  // These commands just record their argument, so a test sees what a dialog asks for without the
  // real work being done.
  for (const id of ['renamePage', 'pasteSpecial']) def(id, { run: arg => void ran.push(arg) });
  render(<DialogHost />, document.body);
});

test('pages take their new order and numbers; backgrounds follow, other names stay', async () => {
  const doc = update(store.doc, draft => {
    for (const name of ['Sales', 'Page-3', 'Page-3a']) addPage(draft, draft.pages.at(-1)!.id, { name });
    addPage(draft, null, { bg: true, name: 'Back' });
  });
  store.setDoc(doc);
  // The pages are now Page-1, Sales, Page-3, Page-3a, Back, so this makes Page-3 the current one;
  // two moves bring it to the top.
  store.setPage(doc.pages[2]!.id);
  await open('reorderPages');
  await press('Move Up');
  await press('Move Up');
  expect(button('Move Up').disabled).toBe(true);
  document.querySelector<HTMLInputElement>('input[type="checkbox"]')!.click();
  await drawn();
  await press('OK');
  // Page-3 and Page-1 are renumbered by their new places. Sales and Page-3a aren't plain numbered
  // names and stay.
  expect(store.doc.pages.map(page => page.name)).toEqual(['Page-1', 'Page-2', 'Sales', 'Page-3a', 'Back']);
  expect(store.doc.pages.map(page => page.id)).toEqual([2, 0, 1, 3, 4].map(at => doc.pages[at]!.id));
  // The same object, not just an equal one: a page whose name stays isn't copied.
  expect(store.doc.pages[2]).toBe(doc.pages[1]);
  expect(store.undoLabels()).toEqual(['Reorder Pages']);
});

test('a master that is being edited is not among the pages to reorder', async () => {
  const doc = update(store.doc, draft => {
    addPage(draft, null, { bg: true, name: 'Back' });
    addPage(draft, null, { bg: true, name: 'Master' });
    // No longer a background, so it is `masterEdit` that must keep this page out of the list.
    Object.assign(draft.pages[2]!, { bg: false, masterEdit: 'basic.rect' });
  });
  store.setDoc(doc);
  await open('reorderPages');
  expect([...document.querySelectorAll('[role=option]')].map(row => row.textContent)).toEqual(['Page-1']);
  await press('OK');
  // The order didn't change, so OK leaves no undo step.
  expect(store.undoLabels()).toEqual([]);
});

test('an alternative text leaves out what is empty, and goes when nothing is left', async () => {
  await open('altText');
  await userEvent.keyboard('A box{Enter}');
  await drawn();
  expect(store.primary?.alt).toEqual({ title: 'A box' });
  await open('altText');
  // The dialog selects the text of its first field on opening, so one Delete clears the whole
  // title.
  await userEvent.keyboard('{Delete}{Enter}');
  await drawn();
  expect(store.primary).not.toHaveProperty('alt');
  await open('altText');
  await press('OK');
  // Two labels for three times OK: the last one changed nothing.
  expect(store.undoLabels()).toEqual(['Alt Text', 'Alt Text']);
});

test('a blank shape name keeps the old one; other user cells stay', async () => {
  await open('shapeName');
  expect(document.querySelector('.shape-id')?.textContent).toBe('ID: a · Master: basic.rect');
  // The space replaces the selected name, and Tab moves on to the field of Data1.
  await userEvent.keyboard(' {Tab}new{Enter}');
  await drawn();
  expect(store.primary).toMatchObject({ name: 'a', user: { Data1: 'new', Other: 'y' } });
});

test('a double click pastes in that form', async () => {
  const opts = [
    ['shapes', 'Shapes'],
    ['text', 'Text'],
  ];
  await open('pasteSpecial', { opts, at: { x: 1, y: 2 } });
  await userEvent.dblClick(document.querySelectorAll('[role="option"]')[1]!);
  await drawn();
  // One entry shows that the double click ran the command once, with the form of the second row
  // and the place passed through.
  expect([ran, store.dialog]).toEqual([[{ how: 'text', at: { x: 1, y: 2 } }], null]);
});

test('renaming a page runs its command', async () => {
  await open('renamePage');
  await userEvent.keyboard('Plan{Enter}');
  await drawn();
  expect([ran, store.dialog]).toEqual([[{ id: store.docPage.id, name: 'Plan' }], null]);
  store.execDoc('Page', doc => addPage(doc, null, { name: 'Taken' }));
  await open('renamePage');
  // Differs from the existing name in case alone, and is still refused: the dialog stays open and
  // a message tells why.
  await userEvent.keyboard('taken{Enter}');
  await drawn();
  expect([store.dialog?.id, store.toast?.text]).toEqual(['renamePage', `There's already a page named "taken".`]);
});

test('a choice gives its value; none gives nothing', async () => {
  const onOk = (value: unknown) => void ran.push(value);
  await open('choose', { options: [], onOk });
  expect(document.querySelector('.dialog-body')?.textContent).toBe("There's nothing to choose from.");
  await press('OK');
  await open('choose', { options: [1, 2].map(value => ({ value, label: `No. ${value}` })), value: 2, onOk });
  await press('OK');
  // The empty choice was confirmed as well but added nothing; the 2 comes from the second dialog,
  // where it was preset.
  expect(ran).toEqual([2]);
});

test('the zoom is typed or chosen, and each follows the other', async () => {
  store.zoom = 1.5;
  await open('zoom');
  const chosen = () => document.querySelector('input:checked')!.parentElement!.textContent;
  expect(chosen()).toBe('150%');
  await userEvent.clear(document.querySelector('[role="spinbutton"]')!);
  await userEvent.keyboard('2500');
  // 2500 matches none of the fixed choices, so the mark moves to the one for a typed percentage.
  expect(chosen()).toBe('Percent');
  await userEvent.keyboard('{Enter}');
  await drawn();
  // The store holds a factor, not a percentage: 2500 / 100 = 25.
  expect(store.zoom).toBe(25);
});
