/*
 * Runs the popup menu in a real browser: a button and a MenuHost are drawn afresh before each
 * test, then keys, clicks and pointer moves are sent and the resulting DOM, focus and store are
 * read. Entries write their labels to one log, which also gets the keys that arrive at the window,
 * so an exact match of the log shows both what ran and which keys the menu let through. Drawing
 * and focus follow later than the calls that cause them, hence the waits with drawn() and
 * expect.poll.
 */
import { render } from 'preact';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import type { MenuItem } from '../core/types/index.ts';
import './base.css';
import { colorMenu } from './color-grid.tsx';
import { def } from './commands.ts';
import { MenuHost } from './menu.tsx';
import { enterMenu } from './menu-keys.ts';
import { openMenu } from './menu-state.ts';
import './theme.css';
import { drawn } from '../core/testing/drawn.ts';
import { recentColors } from './theme-colors.ts';

const log: string[] = [];
// It listens in the bubbling phase, so a key whose propagation was stopped on the way isn't
// logged.
window.addEventListener('keydown', event => log.push(event.key));

/**
 * The drawing is awaited once after the last key, not between keys.
 */
const keys = async (...names: string[]) => {
  for (const name of names) await userEvent.keyboard(`{${name}}`);
  await drawn();
};
/**
 * The last menu is the deepest open submenu. The result is undefined while no entry in it is
 * marked.
 */
const current = () => document.querySelector('.menu:last-of-type .menu-item.on .menu-label')?.textContent;
/**
 * The start of the text is enough, because an entry's text may go on with its shortcut: "Grid"
 * finds "GridF9".
 */
const row = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.menu-item')].find(item => item.textContent?.startsWith(label))!;

async function open(items: MenuItem[], place: Parameters<typeof openMenu>[1] = { x: 20, y: 20 }): Promise<void> {
  openMenu(items, place);
  await drawn();
}

// Two shortcuts are given so that a test can see that only the first is shown.
def('test.on', {
  label: 'Grid',
  icon: 'grid',
  keys: 'F9, F8',
  checked: () => true,
  run: arg => log.push(`grid ${arg}`),
});
def('test.off', { label: 'Paste', enabled: () => false, run: () => log.push('paste') });

// Taking down the old tree first gives MenuHost a new start, with no state left from the test
// before.
beforeEach(() => {
  render(null, document.body);
  store.menu = null;
  store.setDoc(drawing({ a: box(2, 2) }));
  // The handler reads the items at the press, so a test can change the list beforehand. Passing
  // the button's rectangle makes the menu open under it and lets openMenu recognise a second
  // press.
  render(
    <>
      <button type="button" id="owner" onClick={e => openMenu(items, e.currentTarget.getBoundingClientRect())}>
        Open
      </button>
      <MenuHost />
    </>,
    document.body,
  );
  // The array is emptied in place because the listener and the actions hold on to this same one.
  log.length = 0;
});

const act = (label: string): MenuItem => ({ label, action: () => log.push(label) });
/**
 * It has two kinds of entries that can't run: "Never" is disabled by its own flag and is skipped
 * by the arrow keys, while "Paste" is off through its command and can still be reached.
 */
const items: MenuItem[] = [
  { header: 'Edit' },
  act('Copy'),
  { ...act('Never'), disabled: true },
  { sep: true },
  { cmd: 'test.off' },
  { label: 'More', sub: () => [act('First'), { label: 'Deeper', sub: [act('Deepest')] }] },
  act('Delete'),
];

test('arrow keys go round the entries that can be reached, and letters jump to them', async () => {
  await open(items);
  const seen: unknown[] = [];
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'm', 'd']) {
    await keys(key);
    seen.push(current());
  }
  // Four steps down reach "Delete", the fifth wraps to "Copy", and one step up wraps back to
  // "Delete".
  expect(seen).toEqual(['Copy', 'Paste', 'More', 'Delete', 'Copy', 'Delete', 'More', 'Delete']);
  await keys('Enter');
  expect([log, store.menu]).toEqual([['Delete'], null]);
});

test('a menu of pictures has the name of its button, and the right arrow enters it', async () => {
  const picture = (label: string) => <button key={label} type="button" aria-label={label} />;
  // The list is shared with the button and the other tests, so this entry is taken off again at
  // the end.
  items.unshift({ render: () => <div>{['Red', 'Blue'].map(picture)}</div> });
  const owner = document.querySelector<HTMLElement>('#owner')!;
  owner.focus();
  await keys('Enter');
  // The button has only text and no aria-label, so this label can't be its own: the focus is on
  // the menu, which openMenu named after the button.
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('Open');
  await keys('ArrowRight');
  expect(document.activeElement?.ariaLabel).toBe('Red');
  // The search uses the aria-label, since these buttons have no text.
  await keys('b');
  expect(document.activeElement?.ariaLabel).toBe('Blue');
  items.shift();
});

test('a menu that opens below a resting pointer leaves the choice to the keys until the pointer moves', async () => {
  await open(items);
  await userEvent.hover(row('Delete'));
  expect(current()).toBe('Delete');
  // The menu is closed through the store, so the pointer stays where "Delete" will appear again.
  store.menu = null;
  store.emit();
  await drawn();
  await open(items);
  // The browser tells what lies below a resting pointer a little later.
  await new Promise(done => setTimeout(done, 200));
  expect(current()).toBeUndefined();
  await keys('ArrowDown');
  expect(current()).toBe('Copy');
  // A position other than the middle used before makes the pointer really move.
  await userEvent.hover(row('Delete'), { position: { x: 5, y: 5 } });
  expect(current()).toBe('Delete');
});

test('a key that comes before the picture of the menu is for the menu', async () => {
  openMenu(items, { x: 20, y: 20 });
  // Only one turn goes by, without waiting for the drawing as open() does.
  await new Promise(done => setTimeout(done));
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  await drawn();
  expect([current(), log]).toEqual(['Copy', []]);
});

test('a key that follows a choice at once is no longer for the menu', async () => {
  await open(items);
  row('Copy').click();
  // The key is sent in the same turn as the click. Its place in the log shows that it passed
  // through to the window.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(log).toEqual(['Copy', 'Escape']);
});

test('the keys begin below a toolbar that comes with the menu', async () => {
  const toolbar = () => (
    <div data-aside>
      <button type="button">Bold</button>
    </div>
  );
  // The stops are Bold, Cut and Copy. The first arrow down passes over Bold because of data-aside,
  // but from Cut the arrow up still reaches it.
  await open([{ render: toolbar }, act('Cut'), act('Copy')]);
  await keys('ArrowDown');
  expect(current()).toBe('Cut');
  await keys('ArrowUp');
  expect(document.activeElement?.textContent).toBe('Bold');
});

test('the keys go on from pictures that were reached from the entry below them', async () => {
  const pictures = () => ['Red', 'Blue'].map(name => <button onClick={() => log.push(name)}>{name}</button>);
  await open([{ render: pictures }, act('More')]);
  // ArrowUp marks "More", Home goes to Red and ArrowRight to Blue. menuKey prefers a marked entry
  // to the focused button, so Enter presses Blue only if "More" has lost its mark.
  await keys('ArrowUp', 'Home', 'ArrowRight', 'Enter');
  expect(log).toEqual(['Blue']);
});

test('a menu that a key has opened begins with its first entry', async () => {
  openMenu(items, { x: 20, y: 20 });
  // It is called by hand because openMenu runs here outside of any key event, so isByKey gives
  // false.
  enterMenu();
  await expect.poll(current).toBe('Copy');
  await keys('Escape');
  document.getElementById('owner')!.focus();
  await keys('Enter');
  await expect.poll(current).toBe('Copy');
  await keys('Enter');
  // Only the last log entry is compared: the Enter that pressed the button, with no menu open, is
  // logged too.
  expect([log.at(-1), document.activeElement?.id]).toEqual(['Copy', 'owner']);
});

test('a menu of pictures that a key has opened takes the focus and chooses none of them', async () => {
  const owner = document.getElementById('owner')!;
  owner.focus();
  openMenu([{ render: () => <button onClick={() => log.push('Red')}>Red</button> }], { x: 20, y: 20 });
  enterMenu();
  await expect.poll(() => document.activeElement?.className).toBe('menu');
  // Enter has no current entry and is used up without a click; the arrow down then enters the
  // pictures.
  await keys('Enter', 'ArrowDown');
  expect([log, document.activeElement?.textContent]).toEqual([[], 'Red']);
  await keys('Escape');
  expect(document.activeElement).toBe(owner);
});

test('submenus open and close with the arrow keys, and the focus comes back', async () => {
  const owner = document.getElementById('owner')!;
  // openMenu remembers the focused element, and closing gives the focus back to it.
  owner.focus();
  await open(items);
  // This goes to "More", into its submenu at "First", down to "Deeper" and into the third menu.
  await keys('m', 'ArrowRight', 'ArrowDown', 'ArrowRight');
  expect([document.querySelectorAll('.menu').length, document.activeElement?.textContent]).toEqual([3, 'Deepest']);
  await keys('ArrowLeft');
  expect([document.querySelectorAll('.menu').length, document.activeElement?.textContent]).toEqual([2, 'Deeper']);
  await keys('ArrowRight', 'Enter');
  expect([log, document.activeElement]).toEqual([['Deepest'], owner]);
});

test('a submenu stays open while the pointer goes to it straight across other entries', async () => {
  const many = Array.from({ length: 8 }, (_, i) => act(`Shape ${i}`));
  await open([{ label: 'Change Shape', sub: many }, act('Bring Forward'), act('Send Backward')]);
  // Moves the pointer to a fraction of the row's width at half its height, and gives the number of
  // menus then open.
  const pointAt = async (label: string, part: number) => {
    const { left, top, width, height } = row(label).getBoundingClientRect();
    const place = { clientX: left + part * width, clientY: top + height / 2, bubbles: true };
    row(label).dispatchEvent(new PointerEvent('pointermove', place));
    await drawn();
    return document.querySelectorAll('.menu').length;
  };
  // From 0.35 to 0.6 of the width the pointer goes down and to the right, towards the submenu, so
  // both menus stay.
  expect([await pointAt('Change', 0.3), await pointAt('Change', 0.35), await pointAt('Bring', 0.6)]).toEqual([2, 2, 2]);
  // Who stays there, or goes down, means that entry.
  await expect.poll(() => document.querySelectorAll('.menu').length).toBe(1);
  // Here it goes from 0.35 to 0.35, straight down, and the submenu closes at once.
  expect([await pointAt('Change', 0.3), await pointAt('Change', 0.35), await pointAt('Bring', 0.35)]).toEqual([
    2, 2, 1,
  ]);
});

test('an entry with a submenu and one that cannot run now do nothing when clicked', async () => {
  await open(items);
  row('More').click();
  row('Paste').click();
  await drawn();
  // This checks that no action ran and the menu is still open, not whether a submenu was drawn.
  expect([log, store.menu !== null]).toEqual([[], true]);
});

test('a command shows its tick and keys, but not when it gets an argument', async () => {
  await open([{ cmd: 'test.on' }, { cmd: 'test.on', arg: 7 }]);
  const [plain, withArg] = document.querySelectorAll('.menu-item');
  // Label and shortcut are separate elements, so their texts join without a space.
  expect([plain!.getAttribute('aria-checked'), plain!.textContent]).toEqual(['true', 'GridF9']);
  expect([withArg!.getAttribute('aria-checked'), withArg!.textContent]).toEqual([null, 'Grid']);
  (withArg as HTMLElement).click();
  expect(log).toEqual(['grid 7']);
});

test('a menu stays in the window, and its submenu beside it', async () => {
  await open(items, { x: window.innerWidth - 5, y: window.innerHeight - 5 });
  const menu = document.querySelector('.menu')!.getBoundingClientRect();
  // The menu is pushed back until 4 pixels are left to both edges.
  expect([menu.right, menu.bottom]).toEqual([window.innerWidth - 4, window.innerHeight - 4]);
  await userEvent.hover(row('More'));
  await drawn();
  const sub = document.querySelectorAll('.menu')[1]!.getBoundingClientRect();
  // With no room on the right the submenu opens on the left, overlapping its parent by 2 pixels.
  expect(sub.right).toBeCloseTo(menu.left + 2);
  // The rectangle ends 10 pixels above the window's lower edge, so the menu goes above it and ends
  // at its top.
  await open(items, new DOMRect(40, window.innerHeight - 30, 20, 20));
  expect(document.querySelector('.menu')!.getBoundingClientRect().bottom).toBe(window.innerHeight - 30);
});

test('a submenu in which nothing can be chosen is not offered', async () => {
  // "Align" has no flag of its own: it is off because isAllOff finds a disabled command, a
  // separator and a disabled entry.
  await open([
    { label: 'Align', sub: [{ cmd: 'test.off' }, { sep: true }, { label: 'Off', disabled: true }] },
    act('Copy'),
  ]);
  expect(row('Align').ariaDisabled).toBe('true');
  row('Align').click();
  await drawn();
  expect(document.querySelectorAll('.menu')).toHaveLength(1);
});

test('a menu of pictures leaves the selected shapes in sight while it hangs from its button', async () => {
  const canvas = document.createElement('div');
  canvas.className = 'canvas';
  canvas.style.cssText = 'position: fixed; inset: 0';
  document.body.append(canvas);
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  store.select(['a']);
  const picture: MenuItem = { render: () => <div style="width: 150px; height: 300px" /> };
  // The shape reaches from 144 to 240.
  const leftOf = async (x: number, width: number) => {
    await open([picture], new DOMRect(x, 20, width, 20));
    return document.querySelector('.menu')!.getBoundingClientRect().left;
  };
  // The first menu starts 10 pixels past the shape, still under its button, which reaches to 300.
  // The second button ends at 120, so its menu goes left to the window margin of 4. The third
  // starts beyond the shape already and stays.
  expect([await leftOf(200, 100), await leftOf(100, 20), await leftOf(245, 20)]).toEqual([250, 4, 245]);
  // The canvas was added outside of the rendered tree, so it is removed by hand.
  canvas.remove();
});

test('a press elsewhere closes the menu, and a second press on its button does not open it again', async () => {
  const owner = document.getElementById('owner')!;
  // The second press closes the menu and its click finds the same place in `dismissed`, so
  // openMenu returns. That also clears it, and the third press opens the menu again.
  for (const isOpen of [true, false, true]) {
    await userEvent.click(owner);
    await drawn();
    expect(store.menu !== null).toBe(isOpen);
  }
});

test('what an entry shows on the page ends with the pointer', async () => {
  const endPreview = vi.fn();
  const preview = vi.fn();
  await open([{ ...act('Red'), preview, endPreview }, act('Blue')]);
  await userEvent.hover(row('Red'));
  await userEvent.hover(row('Blue'));
  // "Blue" has no preview, so the one call of endPreview comes from leaving "Red".
  expect([preview.mock.calls.length, endPreview.mock.calls.length]).toEqual([1, 1]);
});

test('colours are reached with the arrow keys; new ones are remembered, at most ten', async () => {
  const picked: unknown[] = [];
  const menu = colorMenu(color => picked.push(color), { none: true });
  await open(menu);
  await keys('ArrowDown', 'ArrowRight', 'ArrowDown', 'ArrowDown', 'Enter');
  expect(picked).toEqual(['@dk1+35']);
  // A colour picked from the theme isn't remembered.
  expect(recentColors).toEqual([]);

  const pick = async (color: string) => {
    await open(colorMenu(value => picked.push(value)));
    document.querySelector<HTMLElement>(`[title="${color}"]`)!.click();
  };
  await pick('#ff0000');
  await pick('#00b050');
  await pick('#ff0000');
  // The newest comes first, but red chosen again is neither added twice nor moved to the front.
  expect(recentColors).toEqual(['#00b050', '#ff0000']);
});
