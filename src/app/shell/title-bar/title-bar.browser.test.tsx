/*
 * Tries the title bar in a real browser: the search and its history, the keys and focus of the
 * search box, the undo list and the toolbar's menu. Before each test the title bar is drawn afresh
 * with a menu host over a drawing of one selected box. Commands defined here report to the shared
 * spy `ran` instead of doing their work, so a test can tell which one ran. Commands and panes are
 * registered for the whole file, so what one test defines is still there in the next.
 */
import { render } from 'preact';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { setBridge } from '../../lib/bridge.ts';
import { def } from '../../ui/commands.ts';
import { MenuHost } from '../../ui/menu.tsx';
import { PANES, registerPane } from '../../ui/pane-registry.ts';
import '../edit/index.ts';
import { drawn } from '../../core/testing/drawn.ts';
import { qatMenu } from './quick-access-menu.ts';
import { noteTellMe, recentTellMe } from './tell-me-history.ts';
import { tellMeSearch } from './tell-me-search.ts';
import { TitleBar } from './title-bar.tsx';

const ran = vi.fn();
def('exportPdf', { label: 'Export as PDF', run: () => ran('exportPdf') });
def('insertPicture', { label: 'Pictures', run: () => ran('insertPicture') });
def('textBox', { label: 'Text Box', run: () => ran('textBox') });
def('save', { label: 'Save', icon: 'save', keys: 'Ctrl+S', run: () => ran('save') });
// Has the same words as the PDF export but can't run, so a search for "pdf" must leave it out.
def('never', { label: 'Export as PDF never', enabled: () => false, run: () => ran('never') });

const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

beforeEach(async () => {
  // The search history is kept here and would otherwise carry over from one test to the next.
  localStorage.clear();
  ran.mockClear();
  document.body.innerHTML = '<div id="root"></div>';
  store.setDoc(drawing({ a: box(2, 2) }));
  store.select(['a']);
  // No command is called 'gone': the toolbar must skip it, yet it must survive when the settings
  // are saved.
  store.settings.qat = ['save', 'gone', 'undo'];
  render(
    <>
      <TitleBar />
      <MenuHost />
    </>,
    document.getElementById('root')!,
  );
  await drawn();
});

// These go by the word itself, by a synonym ("photo" is looked for as "picture" and meets
// "Pictures"), or by text with spaces and capitals.
test.each([
  ['pdf', 'exportPdf'],
  ['photo', 'insertPicture'],
  ['colour', 'fill'],
  ['  BOLD ', 'bold'],
  ['text box', 'textBox'],
])('"%s" finds %s', (text, id) => expect(tellMeSearch(text)).toContain(id));

// "Color" also stands for "fill", but the words are tried as typed as well, and here the first
// place counts.
test.each([
  ['font color', 'fontColor'],
  ['text colour', 'fontColor'],
  ['line thickness', 'lineWeight'],
])('"%s" finds %s first', (text, id) => expect(tellMeSearch(text)[0]).toBe(id));

test('commands that cannot run are not found, and eight are enough', () => {
  expect(tellMeSearch('pdf')).toEqual(['exportPdf']);
  expect(tellMeSearch('a')).toHaveLength(8);
  // The weakest word decides: "nothing" fits no command, so "bold" can't save the pair.
  expect(tellMeSearch('bold nothing')).toEqual([]);
  def('hintsOff', { label: 'Hints Off', run: ran });
  for (const id of ['pane.hints', 'hints']) def(id, { label: 'Hints', run: () => ran(id) });
  // The exact label comes before the one that only begins with the word. 'pane.hints' is missing
  // because 'hints' has the same label, which makes the pane's command a double.
  expect(tellMeSearch('hints')).toEqual(['hints', 'hintsOff']);
});

test('the history is short, has no doubles, and survives a broken store', () => {
  for (const id of 'abcdefghijca') noteTellMe(id);
  // After "j" the eight newest are j to c. Noting "c" again moves it to the front, and "a", which
  // had dropped out, comes back and pushes out "d".
  expect(recentTellMe().join('')).toBe('acjihgfe');
  localStorage.setItem('orvandel.tellMeRecent', '{"no": "list"}');
  // Stored text that is no list reads as an empty history.
  expect(recentTellMe()).toEqual([]);
});

test('what is typed finds commands, help and shapes; Enter runs the first', async () => {
  registerPane({ id: 'help', title: 'Help', view: () => null });
  slots.helpTopics = () => [{ id: 'pdf', title: 'Saving a file', kw: 'pdf export' }];
  await userEvent.click(find('tellme'));
  // With no text and no history there is nothing to list, even with the focus in the box.
  expect(find('tellme-results')).toBeNull();
  // ArrowDown moves to a row, and the "f" typed there must still reach the box.
  await userEvent.keyboard('pd{ArrowDown}f');
  const rows = [...find('tellme-results').querySelectorAll('.tell-me-label')].map(row => row.textContent);
  expect(rows).toEqual(['Export as PDF', 'Saving a file', 'Get Help on "pdf"', 'Find shapes named "pdf"']);
  await userEvent.keyboard('{Enter}');
  expect([ran.mock.calls, recentTellMe()]).toEqual([[['exportPdf']], ['exportPdf']]);
  await userEvent.click(find('tellme'));
  // The run by Enter was noted, so the command is now offered before anything is typed.
  await userEvent.click(find('tellme-recent-exportPdf'));
  expect(ran).toHaveBeenCalledTimes(2);
  await userEvent.click(find('tellme'));
  await userEvent.keyboard('round table');
  await userEvent.click(find('tellme-shapes'));
  expect([store.shapeSearch, store.panes.shapes]).toEqual(['round table', true]);
});

test('the Enter that runs a command presses no button of the dialog that comes', async () => {
  const button = document.createElement('button');
  button.onclick = () => ran('button');
  // The command moves the focus while Enter is still down. If the key's default weren't stopped,
  // the newly focused button would be pressed and `ran` would hold a call.
  def('askMe', { label: 'Ask me', run: () => button.focus() });
  document.body.append(button);
  await userEvent.click(find('tellme'));
  await userEvent.keyboard('ask me{Enter}');
  expect([document.activeElement === button, ran.mock.calls]).toEqual([true, []]);
});

test('commands of the same name say where the ribbon has them', async () => {
  // The rows would read alike by their label, so both must show their place.
  for (const id of ['align.left', 'alignLeft']) def(id, { label: 'Align Left', run: () => ran(id) });
  await userEvent.click(find('tellme'));
  await userEvent.keyboard('align left');
  const places = [...document.querySelectorAll('.tell-me-place')].map(place => place.textContent);
  expect(places).toEqual(['Home > Arrange', 'Home > Paragraph']);
});

test('a command that needs a choice offers it, and links to help that is not there are left out', async () => {
  // An earlier test registered the help pane, and registrations outlast a test.
  delete PANES.help;
  const before = store.doc;
  await userEvent.click(find('tellme'));
  await userEvent.keyboard('fill color');
  expect(find('tellme-results').textContent).not.toContain('Help');
  await userEvent.keyboard('{Enter}');
  await drawn();
  // The drawing is the same object as before, so nothing was filled yet; the menu of choices
  // opened instead.
  expect([store.doc === before, document.querySelector('.menu')?.textContent]).toEqual([
    true,
    expect.stringContaining('No Fill'),
  ]);
  // An open menu lives in the store and would still be there for the next test.
  store.set('menu', null);
  expect(tellMeSearch('set text')).not.toContain('setShapeText');
});

test('several steps are undone at once from the list', async () => {
  // Loading a drawing starts with nothing to undo.
  expect(find('qat-undo').hasAttribute('disabled')).toBe(true);
  for (const label of ['One', 'Two', 'Three', 'Four']) {
    store.exec(label, (_, page) => {
      page.shapes.a!.x += 1;
    });
  }
  await drawn();
  expect(find('qat-undo').title).toBe('Undo Four (Ctrl+Z)');
  await userEvent.click(find('qat-undo-drop'));
  // The third entry is Two, below Four and Three, so three steps go and One is left.
  await userEvent.click(document.querySelectorAll('.menu-item')[2]!);
  expect(store.undoLabels()).toEqual(['One']);
});

test('the toolbar keeps the commands that the user chooses', async () => {
  const setSettings = vi.fn(async () => true as const);
  const restore = setBridge({ setSettings });
  const item = (label: string) => qatMenu().find(item => item.label === label)!;
  // Two choices follow without waiting. The second must build on the first: redo is added at the
  // end, then save is taken out, and 'gone' stays in between.
  item('Redo').action!();
  item('Save').action!();
  restore();
  expect(setSettings).toHaveBeenLastCalledWith({ qat: ['gone', 'undo', 'redo'] });
  await drawn();
  expect([find('qat-save'), find('qat-redo')?.title]).toEqual([null, 'Redo (Ctrl+Y)']);
});
