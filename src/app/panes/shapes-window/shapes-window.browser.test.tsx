/*
 * Drives the whole window in a real browser, with real focus, layout and pointer events. One
 * ShapesWindow and one MenuHost are rendered for all tests and the store is shared, so the set-up
 * before each test puts back the stencils, the settings and the Stencils tab. Tests act through
 * clicks, keys or the store, wait for the drawing, then check the DOM and the store. Where a
 * result comes later than the next drawing, they poll.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../canvas/clipboard/commands.ts';
import { cancelStencilDrag, stencilDragging } from '../../canvas/tools/stencil-drag.ts';
import { allStencils, stencilById } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import '../../ui/base.css';
import { run } from '../../ui/commands.ts';
import { MenuHost } from '../../ui/menu.tsx';
import '../../ui/theme.css';
import { drawn } from '../../core/testing/drawn.ts';
import { ShapesWindow } from './shapes-window.tsx';

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const tiles = () => [...document.querySelectorAll<HTMLElement>('.master')];
const rows = () => [...document.querySelectorAll('.stencil-row')].map(row => row.textContent);
const note = () => document.querySelector('.search-note')?.textContent;

/**
 * Opens the context menu of an element and clicks through the labels in path, one level at a time.
 * The wait after each click is needed because the items of a submenu are in the document only once
 * it is drawn. A label that is not there makes the click throw, which fails the test.
 */
async function openMenuOf(element: Element, ...path: string[]): Promise<void> {
  element.dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' }));
  await drawn();
  for (const label of path) {
    [...document.querySelectorAll<HTMLElement>('.menu-item')].find(item => item.textContent === label)!.click();
    await drawn();
  }
}

/**
 * Asks for a search in the way other parts of the program do, through the store. ShapesWindow
 * takes the text over in a layout effect and sets the request back to null, so a second wait
 * follows for the list that results from this.
 */
async function search(text: string): Promise<void> {
  store.set('shapeSearch', text);
  await drawn();
  await drawn();
}

// Rendered once, so component state such as the chosen tab and the search text lives on from test
// to test.
beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:700px"></div>';
  render([<ShapesWindow key="shapes" />, <MenuHost key="menu" />], find('#root'));
});

beforeEach(async () => {
  localStorage.clear();
  store.stencils = ['basic', 'arrows'];
  store.activeStencil = 'basic';
  store.settings = { ...store.settings, searchWarn: 100, searchAny: false };
  store.set('quickMaster', null);
  // An earlier test may have left the window on the search, where no stencil rows exist.
  find('[data-testid=shapes-stencils]').click();
  await drawn();
});

test('the open stencils, and the masters of the active one', async () => {
  expect(rows()).toEqual(['Quick Shapes', 'Basic Shapes', 'Arrow Shapes']);
  expect(tiles().map(tile => tile.getAttribute('aria-label'))).toEqual(
    stencilById('basic')!.masters.map(({ name }) => name),
  );
  // Basic stands at 0 and changes places with Arrow Shapes at 1.
  await openMenuOf(find('[data-testid=stencil-basic]'), 'Move Down');
  expect(store.stencils).toEqual(['arrows', 'basic']);
  // Closing the active stencil makes the first of the remaining ones active, here arrows.
  await openMenuOf(find('[data-testid=stencil-basic]'), 'Close');
  expect(store.activeStencil).toBe('arrows');
  find('[data-testid=stencil-arrows] .stencil-close').click();
  await drawn();
  // With the last stencil closed the quick shapes take over. They are empty now, though the two
  // stencils of the set-up give them 12 masters in a later test.
  expect([store.activeStencil, tiles().length]).toEqual(['quick', 0]);
});

test('the keys stay in the list when they close a stencil', async () => {
  find('[data-testid=stencil-basic] .stencil-close').focus();
  await userEvent.keyboard('{Enter}');
  // The closed row took the focused button with it. What gets the focus instead has the text of
  // the next row but comes before its name button: the second Enter closes nothing there, and one
  // Tab reaches the button with the title.
  await expect.poll(() => document.activeElement?.textContent).toBe('Arrow Shapes');
  await userEvent.keyboard('{Enter}{Tab}');
  expect([store.stencils, document.activeElement?.getAttribute('title')]).toEqual([['arrows'], 'Arrow Shapes']);
});

test('a master joins the quick shapes and leaves them', async () => {
  find('[data-testid=stencil-quick] button').click();
  await drawn();
  expect(tiles()).toHaveLength(12);
  await openMenuOf(tiles()[0]!, 'Remove from Quick Shapes');
  expect(tiles()).toHaveLength(11);
  find('[data-testid=stencil-basic] button').click();
  await drawn();
  await openMenuOf(tiles().at(-1)!, 'Add to Quick Shapes');
  const { name } = stencilById('basic')!.masters.at(-1)!;
  find('[data-testid=stencil-quick] button').click();
  await drawn();
  // An added master goes to the end of the quick shapes, whichever stencil it comes from.
  expect(tiles().at(-1)!.getAttribute('aria-label')).toBe(name);
});

test('a press selects a master; a drag hands it to the canvas', async () => {
  const tile = tiles()[3]!;
  const { x, y } = tile.getBoundingClientRect();
  const send = (type: string, by: number) =>
    tile.dispatchEvent(
      new PointerEvent(type, { bubbles: true, clientX: x + by, clientY: y + by, pointerType: 'mouse' }),
    );
  // The press is at 5 and the first move at 7 in both directions, about 2.8 pixels apart and
  // within the 4 of a click. The drag has begun by then, but no copy of the picture exists. The
  // move to 30 is about 35 pixels away and makes one.
  send('pointerdown', 5);
  send('pointermove', 7);
  expect(stencilDragging()).toBe(stencilById('basic')!.masters[3]);
  expect(document.querySelector('.master-copy')).toBeNull();
  send('pointermove', 30);
  expect(document.querySelector('.master-copy svg')).toBeTruthy();
  send('pointerup', 30);
  // Ends the drag in the canvas tools too, as its state outlives the tile and would reach the next
  // tests.
  cancelStencilDrag();
  await drawn();
  expect(document.querySelector('.master-copy')).toBeNull();
  expect(tiles().findIndex(other => other.getAttribute('aria-selected') === 'true')).toBe(3);
});

test('the arrow keys, Home and End stay within the list', async () => {
  tiles()[3]!.focus();
  await userEvent.keyboard('{End}');
  expect(document.activeElement).toBe(tiles().at(-1));
  await userEvent.keyboard('{Home}');
  // From the first master Up has nowhere to go, Down leads to index 1, and Right with Left ends
  // there again.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowRight}{ArrowLeft}');
  expect(document.activeElement).toBe(tiles()[1]);
  tiles().at(-1)!.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(document.activeElement).toBe(tiles().at(-1));
});

test('a letter leads to the next master that begins with it, until one is placed', async () => {
  const name = () => document.activeElement?.ariaLabel;
  tiles()[0]!.focus();
  // The second letter counts by itself: Triangle begins with t, not with ct.
  await userEvent.keyboard('ct');
  expect(name()).toBe('Triangle');
  // Now the letters are the text of the new shape.
  await userEvent.keyboard('{Enter}c');
  expect(name()).toBe('Triangle');
});

test('a text typed on a master that was only clicked places nothing', async () => {
  store.setDoc(drawing({}));
  tiles()[0]!.focus();
  // All at once: what is typed after a pause is another word.
  const type = (...keys: string[]) => {
    const press = (key: string) => new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // The active element is looked up for each key, since the key before may have moved the focus
    // to another master.
    for (const key of keys) document.activeElement!.dispatchEvent(press(key));
  };
  // Spreading splits a text into single keys, while Home stays one key. The spaces matter: on a
  // focused master they have to count as part of the words and must not place a shape.
  type(...'Summer party', 'Home', ...'Circle of friends');
  expect(store.docPage.shapes).toEqual({});
  // The space leads on to the second word, so the full text finds the right triangle, and Enter
  // alone places it.
  type('Home', ...'right tri', 'Enter');
  expect(store.selShapes.map(({ master }) => master)).toEqual(['basic.rightTriangle']);
});

test('a connector that is chosen with the keyboard joins the selected shapes', async () => {
  store.setDoc(drawing({ a: box(2, 2), b: box(5, 2), c: box(5, 5), l: line([1, 8], [2, 8]) }));
  // The line is selected between b and c to show that it is passed over: three shapes in the order
  // of selection give two connectors, a to b and b to c.
  store.select(['a', 'b', 'l', 'c']);
  store.stencils = ['connectors'];
  store.set('activeStencil', 'connectors');
  await drawn();
  find('[data-testid="master-conn.dynamic"]').focus();
  await userEvent.keyboard('{Enter}');
  expect(store.selShapes.map(({ conn }) => [conn?.begin?.shape, conn?.end?.shape])).toEqual([
    ['a', 'b'],
    ['b', 'c'],
  ]);
  // Both connectors are undone in one step.
  expect(store.undoLabels()).toEqual(['Connector']);
});

test('a search shows so many shapes and says when there are more, until another drawing shows its stencils', async () => {
  await search('a');
  // With a limit of 100 the list still holds 120, the least that a long result shows, and the note
  // names the limit.
  expect([tiles().length, note()]).toEqual([120, 'More than 100 shapes match. Type more words to narrow the search.']);
  // Zero turns the note off and leaves the 120.
  store.set('settings', { ...store.settings, searchWarn: 0 });
  await drawn();
  expect([tiles().length, note()]).toEqual([120, undefined]);
  store.set('settings', { ...store.settings, searchWarn: 150 });
  await drawn();
  // A limit above 120 makes the list longer, so the user sees as many as the limit allows before
  // the note.
  expect(tiles()).toHaveLength(150);
  await search('nothing like it');
  expect([tiles().length, note()]).toEqual([0, expect.stringContaining('No shapes match "nothing like it".')]);
  expect(document.activeElement).toBe(find('[data-testid=shape-search]'));
  await search('star');
  await userEvent.keyboard('{ArrowDown}');
  expect(document.activeElement).toBe(tiles()[0]);
  // Pressing the tab that is already open selects the old text again, so that typing replaces
  // "star" instead of adding to it.
  await userEvent.click(find('[data-testid=shapes-search]'));
  await userEvent.keyboard('arrow');
  expect(find('[data-testid=shape-search]')).toHaveProperty('value', 'arrow');
  // A different document id brings the stencils back, even while a search is open.
  store.setDoc({ ...drawing({}), id: 'another' });
  await expect.poll(rows).toContain('Basic Shapes');
});

test('only pictures in sight are drawn', async () => {
  // The limit also decides how many tiles there are, so it must be high for the list to be far
  // longer than the pane.
  store.set('settings', { ...store.settings, searchWarn: 1000 });
  await search('e');
  const count = () => document.querySelectorAll('.master-picture > svg').length;
  expect(tiles().length).toBeGreaterThan(500);
  // All tiles exist, but their pictures are filled in only near the visible part; scrolling to the
  // last tile has its picture drawn a little later.
  expect(count()).toBeLessThan(100);
  tiles().at(-1)!.scrollIntoView();
  await expect.poll(() => tiles().at(-1)!.querySelector('svg')).toBeTruthy();
});

test('every stencil can be opened from the menu, and is in sight then', async () => {
  const others = allStencils().slice(-20);
  // Twenty more rows make the list long enough that a newly opened stencil at its end would be out
  // of sight.
  store.set('stencils', ['basic', ...others.map(({ id }) => id)]);
  await drawn();
  find('[data-testid=more-shapes]').click();
  await drawn();
  const labels = [...document.querySelectorAll('.menu-item')].map(item => item.textContent);
  const categories = new Set(allStencils().map(({ category }) => category));
  // Leaves out My Shapes at the top and the three commands at the end, so that one entry for each
  // category remains.
  expect(labels.slice(1, -3)).toHaveLength(categories.size);
  [...document.querySelectorAll<HTMLElement>('.menu-item')].find(item => item.textContent === 'General')!.click();
  await drawn();
  [...document.querySelectorAll<HTMLElement>('.menu-item')].find(item => item.textContent === 'Connectors')!.click();
  await drawn();
  expect([store.stencils.at(-1), store.activeStencil]).toEqual(['connectors', 'connectors']);
  const bottom = (selector: string) => find(selector).getBoundingClientRect().bottom;
  // The active row must end above the lower edge of the list; polled because the row scrolls in an
  // effect after it is drawn.
  await expect.poll(() => bottom('.stencil-row.on')).toBeLessThanOrEqual(bottom('.shapes-top'));
});

test('a copied master is pasted as its shape', async () => {
  store.setDoc(drawing({}));
  await openMenuOf(find('[aria-label=Circle]'), 'Copy');
  run('paste');
  // Polled, as the shape need not be there when run returns.
  await expect.poll(() => store.selShapes).toMatchObject([{ name: 'Circle', kind: 'shape', w: 1, h: 1 }]);
});

test('the keys belong to the drawing before a master is dropped there, so that they come back from a dialog', async () => {
  const canvas = document.createElement('div');
  Object.assign(canvas, {
    className: 'canvas',
    tabIndex: 0,
    style: 'position:fixed;right:0;top:0;width:100px;height:100px',
  });
  document.body.append(canvas);
  tiles()[0]!.focus();
  const { right, top } = canvas.getBoundingClientRect();
  const at = { clientX: right - 50, clientY: top + 50, bubbles: true };
  tiles()[0]!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // Without a move there is no copy of the picture, and a release without a copy leaves the focus
  // alone.
  canvas.dispatchEvent(new PointerEvent('pointermove', at));
  let focused: Element | null = null;
  // Reads the focus during the event, not after it: pressMaster listens on the window in the
  // capture phase, so it has moved the focus before a listener on the canvas runs.
  canvas.addEventListener('pointerup', () => {
    focused = document.activeElement;
  });
  canvas.dispatchEvent(new PointerEvent('pointerup', at));
  cancelStencilDrag();
  canvas.remove();
  expect(focused).toBe(canvas);
});
