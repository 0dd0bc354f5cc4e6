/*
 * Checks where panes are shown as they are opened, docked, floated, hidden and dragged. Four pane
 * ids get plain views with a text field, a checkbox and a tall body, and one render of the four
 * areas serves all tests. Tests change the store and the layout, by direct calls or through menus
 * and pointer events, and compare what is then visible with what the layout holds. Both are
 * shared, so they are put back before each test.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { initialState } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import '../../ui/base.css';
import { EntryField } from '../../ui/entry-field.tsx';
import { MenuHost } from '../../ui/menu.tsx';
import { type PaneId, registerPane } from '../../ui/pane-registry.ts';
import '../../ui/theme.css';
import { drawn } from '../../core/testing/drawn.ts';
import { PaneArea } from '../pane-area.tsx';
import {
  currentPaneLayout,
  panePlace,
  resetPaneLayout,
  setActivePane,
  setDockSize,
  setPanePlace,
  setPaneTabs,
} from './pane-layout.ts';
import { TaskPane } from './task-pane.tsx';

/**
 * What the fields handed over; tests read it with splice(0), which also empties it for the next
 * test.
 */
const entered: string[] = [];

for (const id of ['sizePos', 'layers', 'comments', 'shapeSheet'] as PaneId[]) {
  registerPane({
    id,
    title: id,
    view: () => (
      <TaskPane id={id} title={`The ${id}`}>
        <EntryField label={`Width in ${id}`} text="1 in" onEnter={typed => entered.push(typed)} />
        <input type="checkbox" />
        <div style="height: 2000px" />
      </TaskPane>
    ),
  });
}

/**
 * Panes behind a tab stay in the document, so being there is not enough. The slice takes off the
 * five characters of "pane-".
 */
const shown = () =>
  [...document.querySelectorAll('.task-pane')]
    .filter(pane => pane.checkVisibility())
    .map(pane => pane.getAttribute('data-testid')!.slice(5));
const tabs = () => [...document.querySelectorAll('.pane-dock [role=tab]')].map(tab => tab.textContent);
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;

async function open(...ids: PaneId[]): Promise<void> {
  for (const id of ids) {
    store.setPane(id, true);
    await drawn();
  }
}

/** Presses an element and drags it by pixels. */
async function drag(element: HTMLElement, dx: number, dy: number): Promise<void> {
  const { x, y } = element.getBoundingClientRect();
  const at = (toX: number, toY: number) => ({ bubbles: true, pointerId: 1, clientX: x + toX, clientY: y + toY });
  element.dispatchEvent(new PointerEvent('pointerdown', at(2, 2)));
  element.dispatchEvent(new PointerEvent('pointermove', at(2 + dx, 2 + dy)));
  element.dispatchEvent(new PointerEvent('pointerup', at(2 + dx, 2 + dy)));
  // A move after the release, back to the corner: a drag that had not ended would undo its result
  // here.
  element.dispatchEvent(new PointerEvent('pointermove', at(0, 0)));
  await drawn();
}

async function choose(id: PaneId, entry: string): Promise<void> {
  find(`[data-testid=pane-${id}] [title="Task Pane Options"]`).click();
  await drawn();
  [...document.querySelectorAll<HTMLElement>('.menu-item')].find(item => item.textContent === entry)!.click();
  await drawn();
}

beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:600px"></div>';
  const area = (
    <>
      <PaneArea side="left" />
      <PaneArea side="right" />
      <PaneArea side="bottom" />
      <PaneArea side="floating" />
      <MenuHost />
    </>
  );
  render(area, find('#root'));
});

beforeEach(async () => {
  store.panes = { ...initialState().panes, shapes: false };
  resetPaneLayout();
  await drawn();
});

test('opened panes dock at the right, the newest in front, or one below the other', async () => {
  await open('layers', 'sizePos');
  expect([shown(), tabs()]).toEqual([['sizePos'], ['sizePos', 'layers']]);
  find('[data-testid=tab-layers]').click();
  await drawn();
  expect(shown()).toEqual(['layers']);
  setPaneTabs(false);
  await drawn();
  expect([shown(), tabs()]).toEqual([['sizePos', 'layers'], []]);
  expect(find('.pane-dock').offsetWidth).toBe(300);
  // Too many for the height: they scroll, to the one that was asked for.
  await open('comments', 'shapeSheet');
  const bottom = () => find('[data-testid=pane-shapeSheet]').getBoundingClientRect().bottom;
  // Scrolling may take several frames, so the place is polled; the extra pixel allows for
  // rounding.
  await expect.poll(bottom).toBeLessThanOrEqual(find('.pane-stack').getBoundingClientRect().bottom + 1);
  expect(find('[data-testid=pane-shapeSheet]').offsetHeight).toBe(150);
});

test('panes at the bottom show one at a time, or side by side', async () => {
  for (const id of ['layers', 'sizePos'] as const) setPanePlace(id, { dock: 'bottom' });
  await open('layers', 'sizePos');
  expect(shown()).toEqual(['sizePos']);
  setPaneTabs(false);
  await drawn();
  const tops = [...document.querySelectorAll('.task-pane')].map(pane => pane.getBoundingClientRect().top);
  expect([shown(), tops[0]]).toEqual([['sizePos', 'layers'], tops[1]]);
});

test('a pane is moved by its menu and comes back where it was', async () => {
  await open('layers');
  find('[data-testid=pane-layers] [title="Task Pane Options"]').focus();
  await choose('layers', 'Dock Left');
  // Docking elsewhere moves the pane to another area, and the focus must end up inside it there.
  expect(document.activeElement?.closest('.pane-area.left [data-testid=pane-layers]')).toBeTruthy();
  find('[data-testid=pane-layers] [title=Close]').click();
  await drawn();
  // Without an open pane the area itself is gone, yet the place is kept for the next opening.
  expect(document.querySelector('.pane-area')).toBeNull();
  await open('layers');
  expect(find('.pane-area.left [data-testid=pane-layers]')).toBeTruthy();
  await choose('layers', 'Reset Pane Positions');
  expect(find('.pane-area.right [data-testid=pane-layers]')).toBeTruthy();
});

test('the edge of a dock stops at its limits', async () => {
  await open('layers');
  // In the right dock a pull to the right makes it narrower: 900 pixels end at the lower limit of
  // 180, and 3000 the other way at half the window's width.
  await drag(find('.pane-grip'), 900, 0);
  expect(currentPaneLayout().size.right).toBe(180);
  await drag(find('.pane-grip'), -3000, 0);
  expect(currentPaneLayout().size.right).toBe(innerWidth / 2);
});

test('the ShapeSheet has room, and the dock keeps its own size', async () => {
  setDockSize('right', 200);
  await open('shapeSheet');
  // 380 is what is shown, 200 what is stored: the wider view must not overwrite the size that was
  // set.
  expect(find('.pane-dock').offsetWidth).toBe(380);
  expect(currentPaneLayout().size.right).toBe(200);
});

test('docks give way where the window is too narrow for them', async () => {
  const root = find('#root');
  root.style.width = '400px';
  // Runs even when the test fails, as the root is shared by the tests after it.
  onTestFinished(() => {
    root.style.width = '';
  });
  setPanePlace('layers', { dock: 'left' });
  await open('layers', 'comments');
  // The right edge of the right dock falls on that of the root, so the two docks together take no
  // more than the 400 pixels.
  expect(find('.pane-area.right').getBoundingClientRect().right).toBe(400 + root.getBoundingClientRect().left);
});

test('a hidden pane shows beside its tab until the pointer or the focus leaves it', async () => {
  await open('layers');
  find('[title=AutoHide]').click();
  await drawn();
  expect(shown()).toEqual([]);
  find('[data-testid=peek-layers]').click();
  await drawn();
  expect(shown()).toEqual(['layers']);
  find('.pane-peek').dispatchEvent(new MouseEvent('mouseleave'));
  await drawn();
  expect(shown()).toEqual([]);
  find('[data-testid=peek-layers]').click();
  await open('comments');
  // Opening another pane leaves the peek open; it is closed by the focus going from inside it to
  // comments.
  find('[data-testid=pane-layers] [title=Close]').focus();
  expect(shown()).toEqual(['comments', 'layers']);
  find('[data-testid=pane-comments] [title=Close]').focus();
  await drawn();
  expect(shown()).toEqual(['comments']);
  find('[data-testid=pane-comments] [title=Close]').click();

  // It floats in full, and is hidden again when it is docked.
  setPanePlace('layers', { dock: 'float' });
  await drawn();
  expect(shown()).toEqual(['layers']);
  // Hidden stays set while the pane floats and just has no effect there, so docking it again
  // leaves nothing in sight.
  await choose('layers', 'Dock Right');
  expect(shown()).toEqual([]);
});

test('behind a tab a pane stays as it is, and takes what was typed', async () => {
  await open('layers', 'sizePos');
  const body = find('[data-testid=pane-sizePos] .pane-body');
  const box = body.querySelector<HTMLInputElement>('[type=checkbox]')!;
  box.checked = true;
  const field = body.querySelector<HTMLInputElement>('[type=text]')!;
  field.focus();
  // Set without key events; switching tabs has to take the value over as if the field were left.
  field.value = '2 in';
  body.scrollTop = 300;
  await drawn();
  setActivePane('right', 'layers');
  await drawn();
  expect([shown(), entered.splice(0)]).toEqual([['layers'], ['2 in']]);
  setActivePane('right', 'sizePos');
  await drawn();
  // The same element, tick and scroll position show that the pane was hidden and not built anew.
  expect([find('[data-testid=pane-sizePos] .pane-body') === body, box.checked, body.scrollTop]).toEqual([
    true,
    true,
    300,
  ]);
});

test('a pane that hides itself waits for the field in it', async () => {
  await open('layers');
  setPanePlace('layers', { hidden: true });
  await drawn();
  find('[data-testid=peek-layers]').click();
  await drawn();
  const field = find('.pane-peek [type=text]') as HTMLInputElement;
  field.focus();
  field.value = '3 in';
  // While the text field has the focus, the pointer leaving has no effect. Moving the focus to the
  // tab enters 3 in, and only the next leaving hides the pane.
  find('.pane-peek').dispatchEvent(new MouseEvent('mouseleave'));
  await drawn();
  expect(shown()).toEqual(['layers']);
  find('[data-testid=peek-layers]').focus();
  find('.pane-peek').dispatchEvent(new MouseEvent('mouseleave'));
  await drawn();
  expect([shown(), entered.splice(0)]).toEqual([[], ['3 in']]);
});

test('a floating pane can always be reached', async () => {
  await open('comments');
  setPanePlace('comments', { dock: 'float', x: 5000, y: 4000 });
  await drawn();
  const pane = find('.floating-pane');
  // The stored 5000 and 4000 lie outside the window; on the screen 120 pixels of width and 40 of
  // height stay in reach.
  expect([pane.offsetLeft, pane.offsetTop]).toEqual([innerWidth - 120, innerHeight - 40]);
  await drag(find('.floating-pane h2'), -200, -100);
  // The drag counts from the place shown and not from 5000: 120 + 200 gives 320 from the right, 40
  // + 100 gives 140 from below.
  expect(panePlace('comments')).toMatchObject({ x: innerWidth - 320, y: innerHeight - 140 });
  expect(JSON.parse(localStorage.getItem('orvandel.panes')!)).toEqual(currentPaneLayout());
});

test('panes that float do not hide each other, and one that is pressed or asked for comes to the front', async () => {
  setPaneTabs(false);
  await open('layers', 'comments');
  await choose('layers', 'Float');
  await choose('comments', 'Float');
  const layers = find('[data-testid=pane-layers] h2').getBoundingClientRect();
  const comments = find('.floating-pane:has([data-testid=pane-comments])');
  expect(comments.offsetTop).toBeGreaterThan(layers.top);
  // Laid exactly over each other, so that the element at one point tells which pane is in front.
  setPanePlace('comments', { x: layers.left, y: layers.top });
  const top = () => document.elementFromPoint(layers.left + 5, layers.top + 5)!.closest('section')!.ariaLabel;
  for (const id of ['layers', 'comments']) {
    // Even a press of the right button brings a pane forward. Comments comes last, so layers lies
    // behind when it is asked for below.
    find(`[data-testid=pane-${id}] h2`).dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 2 }));
    await drawn();
    expect(top()).toBe(`The ${id}`);
  }
  await open('layers');
  expect(top()).toBe('The layers');
});

test('a pane that is open already shows when it is asked for again', async () => {
  await open('layers', 'sizePos', 'layers');
  expect(shown()).toEqual(['layers']);
  setPanePlace('sizePos', { hidden: true });
  await open('sizePos');
  expect(shown()).toEqual(['layers', 'sizePos']);
  // Each poll presses again and reads at once, so the test does not hang on the first press being
  // noticed.
  const pressElsewhere = () => {
    find('[data-testid=pane-layers] h2').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    return shown();
  };
  await expect.poll(pressElsewhere).toEqual(['layers']);
});
