/*
 * Drives the panes in a browser: a drawing is put into the store, one pane is opened on it, and
 * the effect of clicks, keys or drag events is checked in the page's elements and in the store.
 * The pane area is rendered once and stays for all tests, so the store is what carries each test's
 * starting point. Drawing follows a change later, so it has to be awaited before the elements are
 * read.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { slots } from '../core/slots.ts';
import { initialState } from '../core/store/state.ts';
import { store } from '../core/store/store.ts';
import { box, drawing, group, line } from '../core/testing/drawing.ts';
import type { Comment, Doc } from '../core/types/index.ts';
import { update } from '../core/update.ts';
import '../shell/families/index.ts';
import '../ui/base.css';
import { def, run } from '../ui/commands.ts';
import { MenuHost } from '../ui/menu.tsx';
import type { PaneId } from '../ui/pane-registry.ts';
import '../ui/theme.css';
import './index.ts';
import { drawn } from '../core/testing/drawn.ts';
import { PaneArea } from './pane-area.tsx';

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const texts = (selector: string) => [...document.querySelectorAll(selector)].map(element => element.textContent);
/**
 * Matches the whole text or the title and takes the first in document order, so with two layers
 * Hide means the one in the upper row.
 */
const button = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('button, .menu-item')].find(
    element => element.textContent === text || element.title === text,
  )!;

async function press(element: HTMLElement): Promise<void> {
  element.click();
  await drawn();
}

const comment = (id: string, more: Partial<Comment> = {}): Comment => ({
  id,
  author: 'Ann',
  initials: 'A',
  date: '2026-03-01T10:00:00Z',
  text: id,
  replies: [],
  ...more,
});

/** Opens one pane on a drawing. */
async function open(pane: PaneId, doc: Doc): Promise<void> {
  store.panes = { ...initialState().panes, shapes: false };
  store.setDoc(doc);
  store.setPane(pane, true);
  await drawn();
}

beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:700px"></div>';
  render([<PaneArea key="panes" side="right" />, <MenuHost key="menu" />], find('#root'));
});

beforeEach(() => localStorage.clear());

test('what is typed into a comment is undone as one step, until the field is left', async () => {
  const doc = drawing({ a: box(2, 2, 1, 1, 'Start') }, { comments: [comment('c1', { shape: 'a' }), comment('c2')] });
  await open('comments', doc);
  expect(texts('.comment-place')).toEqual(['On: a, “Start”', 'On the page']);
  const field = find('.comment textarea');
  field.focus();
  await userEvent.keyboard(' and more');
  // Leaving the field ends the run of typing. Without this the exclamation mark would join the
  // nine characters before it, and the stack would hold one step instead of two.
  find('.comment input').focus();
  field.focus();
  await userEvent.keyboard('!');
  const text = () => store.docPage.comments[0]!.text;
  expect([text(), store.undoStack.length]).toEqual(['c1 and more!', 2]);
  store.undo();
  expect(text()).toBe('c1 and more');
  store.undo();
  expect(text()).toBe('c1');
});

test('comments are answered, resolved and filtered', async () => {
  await open('comments', drawing({}, { comments: [comment('c1'), comment('c2', { done: true })] }));
  find('.comment input').focus();
  // The first Enter meets an empty field and must add nothing: the expected list has exactly one
  // reply.
  await userEvent.keyboard('{Enter}Fine{Enter}');
  await drawn();
  expect(store.docPage.comments[0]!.replies).toMatchObject([{ author: 'Author', text: 'Fine' }]);
  await userEvent.selectOptions(find('.comments-shown select'), 'Open');
  await drawn();
  expect(texts('.comment')).toHaveLength(1);
  await press(button('Resolve'));
  expect(texts('.pane-hint')).toEqual(['No comments. Select a shape and click New Comment to add one.']);
});

test('a reply that was written without Enter is in the drawing once that is saved', async () => {
  await open('comments', drawing({}, { comments: [comment('c1'), comment('c2')] }));
  await userEvent.fill(find('.comment input'), 'Half');
  const { doc } = store;
  // withReplies puts the reply into a copy, hence one reply there and none in the document it was
  // given.
  const copy = slots.withReplies!(doc);
  expect([copy, doc].map(({ pages }) => pages[0]!.comments[0]!.replies.length)).toEqual([1, 0]);
  slots.enterReplies!();
  // A second call finds nothing, as the first removed the draft from the map before adding the
  // reply; otherwise Half would be there twice.
  slots.enterReplies!();
  expect(store.docPage.comments.map(({ replies }) => replies.map(({ text }) => text))).toEqual([['Half'], []]);
  await drawn();
  expect((find('.comment input') as HTMLInputElement).value).toBe('');
});

test('a new comment is typed into its card, whatever comments are shown', async () => {
  await open('comments', drawing({ a: box(2, 2, 1, 1, 'Start') }, { comments: [comment('c1', { done: true })] }));
  await userEvent.selectOptions(find('.comments-shown select'), 'Resolved');
  // Pressing c1, which is resolved and passes the filter, must leave the filter alone. The new
  // comment is open, fails the filter and switches it to all, or there would be no card to type
  // into.
  await press(find('.comment'));
  expect((find('.comments-shown select') as HTMLSelectElement).selectedOptions[0]!.text).toBe('Resolved');
  run('newComment');
  await drawn();
  await userEvent.keyboard('Why?');
  expect(store.docPage.comments.map(({ text }) => text)).toEqual(['c1', 'Why?']);
});

test('the comment that the user goes to comes into sight', async () => {
  await open('comments', drawing({}, { comments: Array.from({ length: 20 }, (_, i) => comment(`c${i}`)) }));
  store.set('activeComment', 'c15');
  await drawn();
  const { top, bottom } = find('.comment.on').getBoundingClientRect();
  expect([top >= 0, bottom <= innerHeight]).toEqual([true, true]);
});

test('layers are switched, added and selected', async () => {
  await open('layers', drawing({ a: box(1, 1), b: box(2, 2), g: group(4, 4, 4, 4, ['a']) }));
  await press(button('New Layer'));
  await press(button('New Layer'));
  expect(texts('.layer-name')).toEqual(['Layer 1', 'Layer 2']);
  // Both layers offer these buttons by now; the first match belongs to Layer 1, which ends up
  // hidden and active at once.
  await press(button('Hide'));
  await press(button('Make active'));
  expect(store.docPage.layers[0]).toMatchObject({ visible: false, active: true });
  expect(texts('.layer-name')[0]).toBe('Layer 1 (active)');
  store.exec('Assign', (_, page) => {
    for (const id of ['a', 'b']) page.shapes[id]!.layers = [page.layers[0]!.id];
  });
  // The layer is still hidden here, and its name selects its two shapes all the same. Showing it
  // keeps the selection, while hiding it again takes them out.
  await press(find('.layer-name'));
  expect(store.sel).toEqual(['a', 'b']);
  await press(button('Show'));
  expect(store.sel).toEqual(['a', 'b']);
  await press(button('Hide'));
  expect(store.sel).toEqual([]);
});

test('an issue is gone to, also when its shape is gone', async () => {
  await open('issues', drawing({ a: box(1, 1, 1, 1, 'Start') }));
  const page = store.pageId;
  const issue = { page, rule: 'r', text: 'Wrong', ruleSet: 'bpmn' };
  store.set('issues', [
    { ...issue, id: 'i1', shape: 'a' },
    { ...issue, id: 'i2', shape: 'gone' },
  ]);
  await drawn();
  // The second issue names a shape that is not on the page, so its row starts with the page. Going
  // to it changes the active issue and leaves the selection at a.
  expect(texts('.pane-row small')).toEqual(['Start · Page-1 · BPMN 2.0', 'Page-1 · BPMN 2.0']);
  await press(find('.pane-row'));
  expect([store.sel, store.activeIssue]).toEqual([['a'], 'i1']);
  await press(document.querySelectorAll<HTMLElement>('.pane-row')[1]!);
  expect([store.sel, store.activeIssue]).toEqual([['a'], 'i2']);
});

test('a dragged shape is read before the one that it is dropped on', async () => {
  await open('navigation', drawing({ a: box(1, 1, 1, 1, 'One\n two'), b: box(2, 2), l: line('a', 'b', { name: '' }) }));
  expect(texts('.row-text')).toEqual(['One two', 'b', 'Connector from One two to b']);
  const [first, , last] = document.querySelectorAll('.pane-row');
  last!.dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer: new DataTransfer() }));
  await drawn();
  // The drop event carries no data, so the row being moved has to be known from the dragstart
  // before it.
  first!.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true }));
  await drawn();
  expect(texts('.row-text')).toEqual(['Connector from One two to b', 'One two', 'b']);
  await press(button('Reset to Drawing Order'));
  expect(store.docPage.readingOrder).toBeUndefined();
});

test('the arrow keys go from row to row, and with Alt they move a shape in the reading order', async () => {
  await open('navigation', drawing({ a: box(1, 1), b: box(2, 2), c: box(3, 3) }));
  find('.pane-row').focus();
  // Two steps lead from a to c, and the third stays there because no row follows. The text of a
  // row begins with its number, hence 3c.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  expect(document.activeElement?.textContent).toBe('3c');
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  // Back at a, Alt+Up has nowhere to go; Alt+Down puts a behind b, and the focus goes along with
  // it to row 2.
  await userEvent.keyboard('{Alt>}{ArrowUp}{ArrowDown}{/Alt}');
  await drawn();
  expect(store.docPage.readingOrder).toEqual(['b', 'a', 'c']);
  expect(document.activeElement?.textContent).toBe('2a');
  await userEvent.keyboard('{Alt>}{ArrowUp}{/Alt}');
  await drawn();
  expect([texts('.row-text'), document.activeElement?.textContent]).toEqual([['a', 'b', 'c'], '1a']);
});

test('Alt with the arrow keys changes the level of a topic', async () => {
  const outline = slots.outlineItems;
  // The depths 0, 1, 1, 2 make a the root, with b and c under it and d under c.
  slots.outlineItems = () => [0, 1, 1, 2].map((depth, i) => ({ id: 'abcd'[i]!, text: `Topic ${i}`, depth }));
  const moves: unknown[] = [];
  def('bsMoveTopic', { run: move => moves.push(move) });
  await open('outline', drawing({ a: box(1, 1) }));
  for (const id of 'abcd') {
    find(`.outline [data-shape="${id}"]`).focus();
    // The outline is fixed and the command only records, so each topic is tried from the same
    // tree. Left asks for the grandparent as parent: null for b and c, a for d. Right asks for the
    // sibling before, which only c has, namely b. The root gives no move.
    await userEvent.keyboard('{Alt>}{ArrowLeft}{ArrowRight}{/Alt}');
  }
  // Other tests share the slot, so the former function is put back.
  slots.outlineItems = outline;
  expect(moves).toEqual([
    { id: 'b', parent: null },
    { id: 'c', parent: null },
    { id: 'c', parent: 'b' },
    { id: 'd', parent: 'a' },
  ]);
});

test('a slide gets another title in one step', async () => {
  await open('snippets', drawing({ a: box(1, 1) }, { units: 'cm' }));
  await press(button('Add Snippet'));
  expect(find('.snippet small').textContent).toMatch(/^Page-1 · [\d.]+ × [\d.]+ cm$/);
  find('.snippet b').dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  await drawn();
  await userEvent.keyboard('Overview{Enter}');
  await drawn();
  expect(texts('.snippet b')).toEqual(['Overview']);
  await expect.poll(() => document.activeElement).toBe(find('.snippet b'));
  await userEvent.keyboard('{F2}');
  await drawn();
  expect(document.activeElement).toBe(find('.snippet .field'));
  // Escape must add no step, because the undo that follows is meant for the new title.
  await userEvent.keyboard('{Escape}');
  store.undo();
  expect(store.doc.snippets![0]!.title).toBe('Page-1');
});

test('the picture of a page follows when everything on it moves, and shows its background', async () => {
  await open('panZoom', drawing({ a: box(2, 2), b: box(4, 4) }));
  const places = () => [...document.querySelectorAll('.page-picture .shp')].map(one => one.getBoundingClientRect().x);
  const before = places();
  const move = (ids: string[]) =>
    store.exec('Move', (_, page) => {
      for (const id of ids) page.shapes[id]!.x += 1;
    });
  // Pixels of the picture for one unit of page width, so that the distances below count in page
  // units.
  const inch = find('.page-picture').clientWidth / store.page.w;
  move(['a', 'b']);
  await drawn();
  const moved = places();
  // Both shapes move by 1, although their distance to each other is unchanged; a picture fitted to
  // its shapes would show 0 here.
  expect(moved.map((x, i) => (x - before[i]!) / inch)).toEqual([expect.closeTo(1), expect.closeTo(1)]);
  move(['a']);
  await drawn();
  expect(places().map((x, i) => (x - moved[i]!) / inch)).toEqual([expect.closeTo(1), expect.closeTo(0)]);

  // The copy has the same two shapes, so the picture holds them twice: four in all once the page
  // names it as its background.
  const back = { ...store.docPage, id: 'back', bg: true };
  store.execDoc('Background', doc => {
    doc.pages.push(back);
    doc.pages[0]!.backPage = back.id;
  });
  await drawn();
  expect(places()).toHaveLength(4);
});

test('the tree of a drawing', async () => {
  const doc = drawing({ a: box(1, 1, 1, 1, 'Start'), g: group(4, 4, 4, 4, ['a'], { name: '' }) });
  await open('explorer', doc);
  const row = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('.tree-row')].find(element => element.textContent === label)!;
  const toggle = (label: string) => press(row(label).querySelector<HTMLElement>('.tree-toggle')!);
  expect(texts('.tree-row').slice(0, 4)).toEqual(['Drawing1', 'Foreground Pages', 'Page-1', 'Background Pages']);
  await toggle('Page-1');
  await toggle('Shapes (1)');
  await toggle('g');
  expect(store.sel).toEqual([]);
  await press(row('a'));
  expect(store.sel).toEqual(['a']);
  row('a').focus();
  // Left goes from a to its group, Enter selects the group, and Left again closes it, so that no
  // row a is found afterwards.
  await userEvent.keyboard('{ArrowLeft}{Enter}{ArrowLeft}');
  await drawn();
  expect([store.sel, row('a')]).toEqual([['g'], undefined]);
});

test('deleting a style leaves those based on it their look', async () => {
  const sheet = (id: string, basedOn?: string) => ({
    id,
    name: id,
    ...(basedOn && { basedOn }),
    includes: { fill: true },
    style: {},
  });
  const shapes = {
    a: box(1, 1, 1, 1, { styleRefs: { text: 'mid', line: 'mid', fill: 'top' } }),
    b: box(2, 2, 1, 1, { styleRefs: { text: 'mid' } }),
  };
  const doc = update(drawing(shapes), draft => {
    // top rests on mid and mid on base; when mid goes, top has to rest on base.
    draft.styles = [sheet('base'), sheet('mid', 'base'), sheet('top', 'mid')];
  });
  await open('explorer', doc);
  const toggle = [...document.querySelectorAll('.tree-row')].find(row => row.textContent === 'Styles (3)')!;
  await press(toggle.querySelector<HTMLElement>('.tree-toggle')!);
  // The number counts shapes: a refers to mid twice and b once, which gives 2.
  const mid = [...document.querySelectorAll('.tree-row')].find(row => row.textContent === 'mid (2)')!;
  mid.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  await drawn();
  await press(button('Delete'));
  expect(store.doc.styles).toMatchObject([{ id: 'base' }, { id: 'top', basedOn: 'base' }]);
  expect(store.docPage.shapes.a!.styleRefs).toEqual({ fill: 'top' });
  // b referred to nothing but mid, so the whole property goes instead of staying as an empty
  // object.
  expect(store.docPage.shapes.b).not.toHaveProperty('styleRefs');
});
