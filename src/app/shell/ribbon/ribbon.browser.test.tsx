/*
 * Drives the whole ribbon in a real browser page, against the real store and with real pointer and
 * keyboard input. Four commands are defined here so that they only record their calls in `ran`;
 * the tests then compare what is drawn with the store and with those calls. The store, the page
 * and `on` are shared by all tests, so the setup before each one rebuilds the drawing and the
 * elements. After a change a test has to wait for `drawn` before it reads the page.
 */
import { render } from 'preact';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DEFAULT_SETTINGS } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { drawn } from '../../core/testing/drawn.ts';
import '../../ui/base.css';
import { def } from '../../ui/commands.ts';
import { MenuHost } from '../../ui/menu.tsx';
import { PANES, registerPane } from '../../ui/pane-registry.ts';
import '../../ui/theme.css';
import '../edit/index.ts';
import { keyTipKey } from '../keys/key-tips.ts';
import { Ribbon } from './ribbon.tsx';

/**
 * Gets the command's name first and then its argument, so a call reads like `['applyTheme', id]`.
 */
const ran = vi.fn();
/**
 * What `view.grid` answers when asked whether it is checked. It lives outside the store, so
 * changing it redraws nothing by itself, and the test that sets it has to put it back.
 */
let on = false;
def('applyTheme', { label: 'Themes', run: id => ran('applyTheme', id) });
def('view.grid', { label: 'Grid', checked: () => on, run: () => ran('view.grid') });
def('insertPicture', { label: 'Pictures...', keys: 'F4', tip: 'Insert pictures.', run: () => ran('insertPicture') });
def('hyperlink', { label: 'Link', enabled: () => store.sel.length > 0, run: () => ran('hyperlink') });

/**
 * The `!` only quiets the type checker: a missing element is null and fails at its first use.
 */
const find = <T extends HTMLElement>(id: string) => document.querySelector<T>(`[data-testid="${id}"]`)!;
/**
 * Writes the fields directly and then emits once, so several of them change in one step. An empty
 * change still emits, which makes the controls ask their commands again.
 */
const set = async (change: Partial<typeof store>) => {
  Object.assign(store, change);
  store.emit();
  await drawn();
};
/**
 * The viewport may be resized before the page knows it, so this waits for `innerWidth` to agree
 * and only then for the drawing.
 */
const widen = async (width: number) => {
  await page.viewport(width, 720);
  await expect.poll(() => innerWidth).toBe(width);
  await drawn();
};
/**
 * Undefined while the ribbon shows no controls.
 */
const shownTab = () => document.querySelector<HTMLElement>('.rb-body')?.dataset.tab;

beforeEach(async () => {
  await widen(1280);
  // Unmounts the last test's elements, so that component state such as an open group or a waiting
  // tip doesn't carry over.
  render(null, document.body);
  store.setDoc(drawing({ a: box(2, 2), b: box(4, 2), l: line([1, 1], [2, 1]) }));
  Object.assign(store, { tab: 'home', ribbonCollapsed: false, settings: { ...DEFAULT_SETTINGS }, menu: null });
  render(
    <>
      <Ribbon />
      <MenuHost />
    </>,
    document.body,
  );
  // Parks the pointer below the ribbon, since one left on a gallery item would go on showing its
  // choice.
  await userEvent.hover(document.body, { position: { x: 600, y: 600 } }).catch(() => undefined);
  await drawn();
  // Comes last, so that nothing the setup sets off counts as a call of the test.
  ran.mockClear();
});

describe('tabs', () => {
  test('of a tool show while there is something for it', async () => {
    // Only contextual tabs are given a `title`, so the attribute is enough to find them.
    const contextual = () =>
      [...document.querySelectorAll('.rb-tab[title]')].map(tab => (tab as HTMLElement).dataset.testid);
    expect(contextual()).toEqual([]);
    store.select(['a']);
    await set({ tab: 'shapeFormat' });
    expect([contextual(), shownTab()]).toEqual([['tab-shapeFormat'], 'shapeFormat']);
    await set({ editing: { id: 'a' } });
    // `store.tab` is still `shapeFormat` here. The ribbon falls back to `home` while that tab is
    // hidden, which is why it returns below without being chosen again.
    expect([contextual(), shownTab()]).toEqual([[], 'home']);
    await set({ editing: null });
    expect(shownTab()).toBe('shapeFormat');
    // A mark in `sol` is what makes a shape part of a diagram type, and the map tab appears for
    // it.
    store.exec('Road', (_, { shapes }) => {
      shapes.a!.sol = { road: {} };
    });
    await drawn();
    expect(contextual()).toEqual(['tab-shapeFormat', 'tab-map']);
  });

  test('fold the ribbon away and bring it back', async () => {
    await userEvent.dblClick(find('tab-home'));
    expect(store.ribbonCollapsed).toBe(true);
    await userEvent.click(find('tab-insert'));
    // Choosing another tab of a collapsed ribbon lays its controls over the drawing but leaves the
    // setting alone.
    expect([store.tab, store.ribbonCollapsed]).toEqual(['insert', true]);
    // Its controls show until something is chosen.
    const isShown = () => document.querySelector('.rb-body') !== null;
    expect(isShown()).toBe(true);
    await userEvent.keyboard('{Escape}');
    expect(isShown()).toBe(false);
    await userEvent.click(find('tab-draw'));
    await userEvent.click(document.querySelector('.rb-body .rb-button:not(:disabled, [aria-expanded])')!);
    expect(isShown()).toBe(false);
    // The first click goes from `draw` to `insert`; the second meets the current tab of a
    // collapsed ribbon and pins it open.
    await userEvent.click(find('tab-insert'));
    await userEvent.click(find('tab-insert'));
    expect(store.ribbonCollapsed).toBe(false);
    await set({ ribbonCollapsed: true });
    // The first click of the two already opens the ribbon. `wasCollapsed` still holds true from
    // before it, so the double click sets `!true` and the ribbon stays open instead of folding
    // again.
    await userEvent.dblClick(find('tab-insert'));
    expect(store.ribbonCollapsed).toBe(false);
  });
});

describe('controls', () => {
  test('follow their commands', async () => {
    await set({ tab: 'insert' });
    const picture = find<HTMLButtonElement>('rb-insertPicture');
    expect([picture.disabled, picture.ariaLabel, picture.dataset.tip]).toEqual([
      false,
      'Pictures (F4)',
      'Pictures (F4)\nInsert pictures.',
    ]);
    const link = find<HTMLButtonElement>('rb-hyperlink');
    expect(link.disabled).toBe(true);
    store.select(['a']);
    await drawn();
    expect(link.disabled).toBe(false);
  });

  test('a check box shows what its command says', async () => {
    await set({ tab: 'view' });
    const grid = find<HTMLInputElement>('chk-view.grid');
    // The browser ticks the box by itself. The handler sets it back to what `view.grid` says,
    // still false, and runs the command once.
    await userEvent.click(grid);
    expect([grid.checked, ran.mock.calls]).toEqual([false, [['view.grid']]]);
    on = true;
    await set({});
    expect(grid.checked).toBe(true);
    on = false;
  });

  test('a box that goes away with the cursor in it takes nothing else along', async () => {
    expect(find<HTMLInputElement>('font-name').disabled).toBe(true);
    store.select(['a']);
    await drawn();
    // The text is typed but not confirmed, and the change of tab then removes the box that has the
    // focus. Neither the new tab nor the undo list may be touched by that.
    await userEvent.fill(find('font-name'), 'Ari');
    await set({ tab: 'insert' });
    expect([shownTab(), store.undoLabels()]).toEqual(['insert', []]);
  });

  test('a typed height changes the selected shapes but no line', async () => {
    // The line runs level from (1, 1) to (2, 1), so its height is 0 and has to stay 0. Both boxes
    // change in a single undo step and keep their width.
    store.select(['a', 'l', 'b']);
    await set({ tab: 'shapeFormat' });
    const height = find<HTMLInputElement>('size-height');
    expect(height.value).toBe('0.75 in.');
    await userEvent.fill(height, '2');
    await userEvent.keyboard('{Enter}');
    const { a, b, l } = store.docPage.shapes;
    expect([a!.h, a!.w, b!.h, l!.h]).toEqual([2, 1, 2, 0]);
    expect(store.undoLabels()).toEqual(['Height']);
  });
});

describe('a crowded ribbon', () => {
  // The class names beyond `rb-group`: empty for a group at full size, `collapsed` for one reduced
  // to a single button.
  const forms = () =>
    [...document.querySelectorAll('.rb-group')].map(group => group.className.replace('rb-group', '').trim());

  test('shrinks with the window and grows with it', async () => {
    await widen(1900);
    expect(new Set(forms())).toEqual(new Set(['']));
    for (const width of [1500, 1280, 1000, 700]) {
      await widen(width);
      const [body, content] = ['.rb-body', '.rb-groups'].map(part => document.querySelector<HTMLElement>(part)!);
      // Two pixels are allowed for rounding.
      expect(content!.offsetWidth, `${width}`).toBeLessThanOrEqual(body!.clientWidth + 2);
    }
    await widen(400);
    expect(new Set(forms())).toEqual(new Set(['collapsed']));
    await widen(1900);
    expect(new Set(forms())).toEqual(new Set(['']));
  });

  test('takes back what an earlier window had to shrink', async () => {
    // Far more steps than the tab could need. At 1900 pixels nothing has to shrink, so the stored
    // count must come down to 0.
    localStorage.setItem('orvandel.ribbonSteps', '{"review":99}');
    await widen(1900);
    await set({ tab: 'review' });
    expect(new Set(forms())).toEqual(new Set(['']));
    expect(JSON.parse(localStorage.getItem('orvandel.ribbonSteps')!)).toMatchObject({ review: 0 });
  });

  test('opens a group that has no room, until something is chosen', async () => {
    await widen(700);
    const group = find('group-tools');
    await userEvent.click(group);
    await userEvent.click(find('rb-tool.rect-drop'));
    await drawn();
    // Opening a menu inside the popup doesn't count as choosing; the popup goes only once a menu
    // item is taken.
    expect(document.querySelector('.rb-popup')).not.toBeNull();
    await userEvent.click(
      [...document.querySelectorAll('.menu-item')].find(item => item.textContent?.startsWith('Ellipse'))!,
    );
    await drawn();
    expect([store.tool, document.querySelector('.rb-popup')]).toEqual(['ellipse', null]);
  });

  test('has letters for its groups without room and for what is in them', async () => {
    await widen(700);
    // Starts again at the letters of the home tab and hands each key straight to the handler,
    // without passing through the browser's own key events.
    const type = async (letters: string) => {
      await set({ keyTips: 'home' });
      for (const key of letters) keyTipKey(new KeyboardEvent('keydown', { key }));
      await drawn();
    };
    // The letters of the group are read from the page, so the test doesn't depend on which ones it
    // was given.
    await type(document.querySelector('[data-group="arrange"] .rb-key-tip')?.textContent ?? 'z6');
    expect([store.keyTips, document.querySelectorAll('.rb-popup .rb-key-tip').length]).toEqual(['home', 5]);
    keyTipKey(new KeyboardEvent('keydown', { key: 'ArrowDown' }));
    expect(document.activeElement?.closest('.rb-popup')).not.toBeNull();
    await userEvent.keyboard('{Escape}');
    await type('po');
    expect([store.keyTips, document.querySelector('.menu')?.textContent]).toEqual([
      null,
      expect.stringMatching(/^Auto/),
    ]);
    await userEvent.keyboard('{Escape}{Escape}');
  });

  test('lets the arrow keys go from control to control', async () => {
    await widen(1900);
    // `font-name` is disabled without a selection and couldn't take the focus at the end of the
    // path.
    store.select(['a']);
    await drawn();
    find('rb-tool.connector').focus();
    const names = [];
    for (const key of ['ArrowRight', 'ArrowUp', 'ArrowDown', 'ArrowRight']) {
      await userEvent.keyboard(`{${key}}`);
      names.push((document.activeElement as HTMLElement).dataset.testid);
    }
    // Right goes to the neighbour, up to the caption of the current tab, down to the first control
    // of its body, and right again from there.
    expect(names).toEqual(['rb-tool.text', 'tab-home', 'rb-formatPainter', 'font-name']);
  });
});

test('a theme shows on the page under the pointer, and a click takes it once', async () => {
  await set({ tab: 'design' });
  const other = document.querySelectorAll<HTMLElement>('[data-testid="themes"] .gallery-item')[2]!;
  await userEvent.hover(other);
  // Hovering changes the theme that shows while the document keeps its own.
  expect(store.themeState.id).toBe(other.dataset.id);
  expect(store.doc.theme.id).not.toBe(other.dataset.id);
  await userEvent.click(other);
  expect([store.liveDoc, ran.mock.calls]).toEqual([null, [['applyTheme', other.dataset.id]]]);
});

test('what a choice shows on the page goes with what it was made from', async () => {
  const hover = async () => {
    store.select(['a']);
    await set({ tab: 'shapeFormat', ribbonCollapsed: false });
    await userEvent.hover(document.querySelectorAll('[data-testid="quick-styles"] .gallery-item')[1]!);
    expect(store.liveDoc).not.toBeNull();
  };
  // The order matters: the undo takes back the deletion made by the entry before it.
  const others: (() => unknown)[] = [
    () => store.exec('Delete', (_, { shapes }) => Reflect.deleteProperty(shapes, 'l')),
    () => store.undo(),
    () => store.select([]),
    () => store.set('ribbonCollapsed', true),
  ];
  for (const happens of others) {
    // Leaves the gallery first, so that the next hover enters the item anew.
    await userEvent.hover(document.body, { position: { x: 600, y: 600 } });
    await hover();
    happens();
    await drawn();
    // The message is the source of the function, which tells which of the entries failed.
    expect(store.liveDoc, `${happens}`).toBeNull();
  }
});

test('the letters of a gallery show all choices and take none', async () => {
  await set({ tab: 'design', keyTips: 'design' });
  for (const key of ['t', 'h']) keyTipKey(new KeyboardEvent('keydown', { key }));
  await drawn();
  expect([store.keyTips, document.querySelectorAll('.gallery-popup').length, ran.mock.calls]).toEqual([null, 1, []]);
});

describe('a ScreenTip', () => {
  const tip = () => document.querySelector('.screen-tip')?.querySelector('strong')?.textContent;
  // Bubbles because the tip listens on the window.
  const pointAt = (id: string) => find(id).dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));

  test('waits at first, then follows the pointer at once', async () => {
    // The tip offers help, and F1 finds a topic, only while a pane named `help` is registered.
    registerPane({ id: 'help', title: 'Help', view: () => null });
    pointAt('rb-pointer');
    // Lets pending microtasks run, far less than the 550 milliseconds before a first tip.
    await Promise.resolve();
    expect(tip()).toBeUndefined();
    await expect.poll(tip).toContain('Pointer Tool');
    pointAt('rb-tool.text');
    await drawn();
    expect(tip()).toContain('Text');
    await userEvent.keyboard('{F1}');
    await drawn();
    // The topic is put together from the tab `home` and the group `tools`; opening it takes the
    // tip away.
    expect([store.panes.help, tip()]).toEqual(['rb-home-tools', undefined]);
    delete PANES.help;
    pointAt('rb-pointer');
    await expect.poll(tip).toEqual(expect.any(String));
    expect(document.querySelector('.screen-tip button')).toBeNull();
  });

  test('says as much as the user wants', async () => {
    await set({ tab: 'insert', settings: { ...DEFAULT_SETTINGS, screenTipStyle: 'short' } });
    pointAt('rb-insertPicture');
    await expect.poll(tip).toBe('Pictures (F4)');
    expect(document.querySelector('.screen-tip p')).toBeNull();
  });
});
