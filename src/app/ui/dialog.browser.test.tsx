/*
 * Tests dialogs in a real browser through the store, the registry and `DialogHost`, as the program
 * opens them. Most tests register a small view of their own, open it by id, wait with `drawn` and
 * then press real keys or buttons. The common "test" dialog answers OK with the next entry of
 * `answers`, so a test can choose between closing, refusing, waiting and failing. `windowKeys`
 * gathers the keys that get out of a dialog. Registered views and these lists outlive a single
 * test, so tests clear what they count.
 */
import { render } from 'preact';
import { useState } from 'preact/hooks';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import type { Rect } from '../core/types/index.ts';
import { toPage, toScreen } from '../core/view/viewport.ts';
import { Dialog } from './dialog.tsx';
import { DialogHost } from './dialog-host.tsx';
import { registerDialog } from './dialog-registry.ts';
import { openDialogOver } from './dialog-stack.ts';
import { NumberField, TextField } from './fields.tsx';
import { FontSizeBox } from './font-box.tsx';
import { TabStrip } from './form-controls.tsx';
import { LengthInput } from './length-input.tsx';
import './dialogs/index.ts';
import { drawn } from '../core/testing/drawn.ts';

/**
 * Listens at the very end of bubbling, so it sees only keys that nothing further in has stopped.
 */
const windowKeys: string[] = [];
window.addEventListener('keydown', event => windowKeys.push(event.key));

/**
 * The test id, or else the text: an icon button without a test id gives "".
 */
const focused = () => (document.activeElement as HTMLElement).dataset.testid ?? document.activeElement?.textContent;
const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

beforeEach(async () => {
  // Takes the previous views away before the store is reset, so that each test starts with a fresh
  // host.
  render(null, document.body);
  store.closeDialog();
  store.setDoc(drawing({ a: box(2, 2) }));
  render(
    <>
      <button type="button" data-testid="before">
        Canvas
      </button>
      <DialogHost />
    </>,
    document.body,
  );
  // Gives the dialogs something to return the focus to when they close.
  find('before').focus();
  windowKeys.length = 0;
});

const answers: unknown[] = [];
/**
 * With `answers` empty this returns undefined, which lets the dialog close; false keeps it open.
 */
const pressed = vi.fn(() => answers.shift());
// The checkbox comes before the text field, yet the focus is expected in the field. The hidden
// button can't be focused, so the round of Tab has to pass it over.
registerDialog('test', () => (
  <Dialog title="Test" onOk={pressed} extra={<button type="button" style="display:none" />}>
    <input type="checkbox" />
    <TextField value="one" onChange={() => undefined} testid="field" />
    <TextField value="two" onChange={() => undefined} testid="enters" onEnter={() => windowKeys.push('entered')} />
    <TextField value="many" onChange={() => undefined} testid="area" multiline />
  </Dialog>
));

test('the focus goes in, round and back, and keys stay inside', async () => {
  store.openDialog('test');
  await drawn();
  expect(focused()).toBe('field');
  // Cancel is the last stop and Close the first, so one Tab forward and one back cross the seam in
  // both directions.
  find('dlg-cancel').focus();
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.ariaLabel).toBe('Close');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toBe('dlg-cancel');
  await userEvent.keyboard('{Escape}');
  await drawn();
  expect([store.dialog, focused(), windowKeys]).toEqual([null, 'before', []]);
});

// After a click the focus is expected on the dialog's frame, after a key on its body.
test.each([
  ['the mouse', 'dialog', () => userEvent.click(find('once'))],
  ['a key', 'dialog-body', () => userEvent.keyboard('{Tab}{Tab}{Enter}')],
])('a button that %s switches off leaves the keys to the dialog at once', async (_, place, press) => {
  registerDialog('once', () => {
    const [isDone, setDone] = useState(false);
    return (
      <Dialog title="Once" noOk>
        <button type="button" data-testid="once" disabled={isDone} onClick={() => setDone(true)} />
      </Dialog>
    );
  });
  store.openDialog('once');
  await drawn();
  const focus: unknown[] = [];
  // An observer's callback runs right after the change that disables the button, before any later
  // task, so it records where the focus is at that moment. One entry in `focus` also proves that
  // the button was switched off just once.
  const changes = new MutationObserver(() => focus.push(document.activeElement?.className));
  changes.observe(find('once'), { attributeFilter: ['disabled'] });
  await press();
  await drawn();
  expect(focus).toEqual([place]);
  await userEvent.keyboard('{Escape}');
  expect(store.dialog).toBeNull();
});

test('what is only to be read is read aloud, and Enter closes it', async () => {
  registerDialog('done', () => (
    <Dialog title="Done" noOk cancelLabel="Close">
      All is done.
    </Dialog>
  ));
  store.openDialog('done');
  await drawn();
  const about = find('dialog').getAttribute('aria-describedby')!;
  expect(document.getElementById(about)?.textContent).toBe('All is done.');
  await userEvent.keyboard('{Enter}');
  expect(store.dialog).toBeNull();
});

test('Enter presses OK only where it has nothing else to do', async () => {
  pressed.mockClear();
  store.openDialog('test');
  await drawn();
  // The first field handles Enter with its own `onEnter`, the second needs it for a new line.
  // `windowKeys` holding nothing but "entered" shows that the key itself didn't get out.
  for (const id of ['enters', 'area']) {
    find(id).focus();
    await userEvent.keyboard('{Enter}');
  }
  expect([pressed.mock.calls.length, windowKeys]).toEqual([0, ['entered']]);
  // OK is pressed this time, but its false answer keeps the dialog open.
  answers.push(false);
  find('field').focus();
  await userEvent.keyboard('{Enter}');
  await drawn();
  expect([pressed.mock.calls.length, store.dialog?.id]).toEqual([1, 'test']);
});

test('Enter and Escape press OK and Cancel from boxes that read a finished value too', async () => {
  const given: number[] = [];
  registerDialog('lengths', () => {
    const [inches, setInches] = useState(1);
    return (
      <Dialog title="Lengths" onOk={() => void given.push(inches)}>
        <LengthInput value={inches} onChange={setInches} />
      </Dialog>
    );
  });
  // The length is still unfinished text when the key comes. Enter has to hand it over before OK
  // reads `inches`, so 3 ft arrives as 36, not the initial 1; Escape gives nothing to OK.
  for (const keys of ['2 ft{Escape}', '3 ft{Enter}']) {
    store.openDialog('lengths');
    await drawn();
    await userEvent.keyboard(keys);
    await expect.poll(() => store.dialog).toBeNull();
  }
  expect(given).toEqual([36]);
});

// Each row has the kind of field, a text that it refuses, the reason shown and a text that it
// takes. A comma is fine in a font size, "12,5", but "2,5" is no whole number.
test.each([
  ['length', '20 cn', `"20 cn" can't be read as a length.`, '20 cm'],
  ['length', '0', 'Enter a length of at least 1 in.', '3 in'],
  ['number', 'two', `"two" can't be read as a number.`, '2'],
  ['number', '300', 'Enter a number from 1 to 50.', '30'],
  ['number', '{Delete}', 'Enter a number.', '1'],
  ['count', '2,5', `"2,5" can't be read as a whole number.`, '3'],
  ['size', '12 px', `"12 px" can't be read as a font size.`, '12,5'],
])('OK asks for a %s in place of "%s"', async (kind, typed, reason, mended) => {
  // Serves OK, Apply and the change of tab alike, so a count of 0 shows that all three were held
  // back.
  const onOk = vi.fn();
  registerDialog('asks', () => {
    const [value, setValue] = useState(5);
    return (
      <Dialog title="Asks" onOk={onOk} apply={onOk}>
        {kind === 'length' && <LengthInput value={value} min={1} onChange={setValue} />}
        {kind === 'number' && <NumberField value={value} min={1} max={50} onChange={setValue} />}
        {kind === 'count' && <NumberField whole value={value} onChange={setValue} />}
        {kind === 'size' && <FontSizeBox value={value} onPick={setValue} />}
        <TabStrip tabs={[['next', 'Next']]} value="" onChange={onOk} />
      </Dialog>
    );
  });
  store.openDialog('asks');
  await drawn();
  const field = document.querySelector<HTMLInputElement>('.dialog-body input')!;
  // Typing replaces the 5 that the field shows, as the reasons quote the typed text alone;
  // `{Delete}` therefore empties it.
  await userEvent.keyboard(typed);
  for (const press of ['dlg-ok', 'dlg-apply', 'tab-next']) {
    await userEvent.click(find(press));
    expect([document.activeElement, field.ariaInvalid, store.toast?.text]).toEqual([field, 'true', reason]);
  }
  // Enter in the field is refused just like the click on OK, and the focus doesn't move.
  await userEvent.keyboard('{Enter}');
  await drawn();
  expect([onOk.mock.calls.length, store.dialog?.id, document.activeElement]).toEqual([0, 'asks', field]);
  await userEvent.keyboard(`${mended}{Enter}`);
  await expect.poll(() => store.dialog).toBeNull();
  expect(onOk).toHaveBeenCalledOnce();
});

test('the focus goes to the field that asks for it, and undoing there leaves what was typed elsewhere', async () => {
  // Stands outside the dialog and holds an edit that the browser could undo.
  const search = document.body.appendChild(document.createElement('input'));
  search.focus();
  await userEvent.keyboard('shapes');
  registerDialog('second', () => (
    <Dialog title="Second">
      <TextField value="" onChange={() => undefined} />
      <TextField value="" onChange={() => undefined} autofocus testid="second" />
    </Dialog>
  ));
  store.openDialog('second');
  await drawn();
  expect(focused()).toBe('second');
  // The dialog's field has no edit of its own, so the shortcut must not reach back to the one in
  // `search`.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([focused(), search.value]).toEqual(['second', 'shapes']);
  await userEvent.keyboard('{Escape}');
  expect(store.dialog).toBeNull();
  search.remove();
});

test('Tab leads on from a box whose value changes the dialog', async () => {
  registerDialog('sides', () => {
    const [width, setWidth] = useState(1);
    return (
      <Dialog title="Sides">
        <LengthInput value={width} onChange={setWidth} />
        <LengthInput value={width * 2} onChange={() => undefined} testid="next" />
      </Dialog>
    );
  });
  store.openDialog('sides');
  await drawn();
  // Leaving the first box sets the width to 2, which redraws the second with 2 * 2 = 4 while it
  // receives the focus.
  await userEvent.keyboard('2 in{Tab}');
  await drawn();
  expect([focused(), (find('next') as HTMLInputElement).value]).toEqual(['next', '4 in.']);
});

test('OK waits for what it started, and a failure keeps the dialog open', async () => {
  store.openDialog('test');
  await drawn();
  let finish: (() => void) | undefined;
  // Stays pending until `finish` is called, so the dialog can be checked between the click and the
  // end of the work.
  answers.push(new Promise<void>(done => (finish = done)));
  find('dlg-ok').click();
  await drawn();
  expect(store.dialog).not.toBeNull();
  finish!();
  await drawn();
  expect(store.dialog).toBeNull();

  vi.spyOn(console, 'error').mockReturnValue();
  store.openDialog('test');
  await drawn();
  // The error's message reaches the user as a toast, and the dialog stays for another attempt.
  answers.push(Promise.reject(new Error('The disk is full.')));
  find('dlg-ok').click();
  await drawn();
  expect([store.dialog?.id, store.toast?.text]).toEqual(['test', 'The disk is full.']);
});

test('a dialog that OK opens stays, and one in front of another gives way to it', async () => {
  // Opens the same id again from within OK: closing the first must not take the second along, and
  // the view must start afresh, or the input would still show "old".
  const onOk = () => store.openDialog('prompt', { title: 'Second', value: 'new' });
  store.openDialog('prompt', { title: 'First', value: 'old', onOk });
  await drawn();
  find('dlg-ok').click();
  await drawn();
  expect((find('prompt-input') as HTMLInputElement).value).toBe('new');

  openDialogOver('choose', { options: [] });
  await drawn();
  expect(document.querySelectorAll('.dialog')).toHaveLength(2);
  // Closes the front dialog only; the one below gets the focus back in its input.
  await userEvent.keyboard('{Escape}');
  await drawn();
  expect([store.dialog?.id, focused()]).toEqual(['prompt', 'prompt-input']);
});

test('an unknown dialog draws nothing and says so', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  store.openDialog('nowhere');
  await drawn();
  expect(document.querySelector('.dialog')).toBeNull();
  // Exactly once: the unknown dialog is closed after the warning, so further drawings don't repeat
  // it.
  expect(warn).toHaveBeenCalledExactlyOnceWith('no dialog', 'nowhere');
});

test('the title bar moves the dialog, but never out of reach', async () => {
  store.openDialog('test');
  await drawn();
  const title = document.querySelector('.dialog-title')!;
  const from = title.getBoundingClientRect();
  const at = (type: string, x: number, y: number) =>
    title.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, pointerId: 1, bubbles: true }));
  // No real pointer has the id 1 of these made-up events, and capturing an unknown one throws.
  vi.spyOn(title, 'setPointerCapture').mockReturnValue();
  at('pointerdown', from.x + 5, from.y + 5);
  // Far beyond the right and upper edges. The dialog stops with 80 pixels still inside on the
  // right, and with its title bar at the top edge.
  at('pointermove', 5000, -400);
  await drawn();
  const { left, top } = document.querySelector('.dialog')!.getBoundingClientRect();
  expect([left, top]).toEqual([window.innerWidth - 80, 0]);
});

test('a dialog that shows a place in the drawing steps aside from it', async () => {
  registerDialog('shows', ({ at }) => <Dialog title="Shows" width={300} beside={at as Rect | null} noOk />);
  const canvas = Object.assign(document.createElement('div'), { className: 'canvas' });
  canvas.style.cssText = 'position: fixed; inset: 0';
  document.body.prepend(canvas);
  const frame = () => document.querySelector('.dialog')!.getBoundingClientRect();

  store.openDialog('shows', { at: null });
  await drawn();
  const middle = frame();
  // The page point under the middle of the dialog, which it would cover if it opened in the same
  // place again.
  const { x, y } = toPage({ x: middle.x + middle.width / 2, y: middle.y + middle.height / 2 });
  store.openDialog('shows', { at: { x, y, w: 1, h: 1 } });
  await drawn();
  const aside = frame();
  const seen = toScreen({ x, y });
  // Clear of the point means ending to the left of it or above it, without leaving the window on
  // those sides.
  expect(aside.right <= seen.x || aside.bottom <= seen.y).toBe(true);
  expect([aside.left >= 0, aside.top >= 0]).toEqual([true, true]);
  canvas.remove();
});

test('the keys reach a dialog whose focused control has gone', async () => {
  registerDialog('steps', () => {
    const [isDone, setDone] = useState(false);
    return (
      <Dialog title="Steps" noOk>
        {!isDone && <TextField value="" onChange={() => undefined} onEnter={() => setDone(true)} />}
      </Dialog>
    );
  });
  store.openDialog('steps');
  await drawn();
  // Removes the field that has the focus. The browser would leave the focus on the page's body,
  // where Escape doesn't pass through the dialog; the dialog takes it instead.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.getAttribute('role')).toBe('dialog');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => store.dialog).toBeNull();
});

test('Enter that has pressed a button for the last time does not close the dialog too', async () => {
  registerDialog('order', () => {
    const [rows, setRows] = useState(['a', 'b', 'c']);
    const drop = (row: string) => setRows(rows.filter(other => other !== row));
    return (
      <Dialog title="Order" onOk={pressed}>
        {rows.map(row => (
          <p key={row}>
            {row}
            <button type="button" data-testid={row} onClick={() => drop(row)} />
          </p>
        ))}
        <button type="button" disabled={rows.length < 2} onClick={() => drop(rows[0]!)}>
          Next
        </button>
        <button type="button">Last</button>
      </Dialog>
    );
  });
  pressed.mockClear();
  store.openDialog('order');
  await drawn();
  find('b').focus();
  await userEvent.keyboard('{Enter}');
  // Here "c" is the text of the row's paragraph, which got the focus when row "b" went, not the
  // test id of its button.
  await expect.poll(focused).toBe('c');
  // Enter on the paragraph drops nothing and doesn't press OK. The first Tab reaches the button of
  // "c", the second Next, which is enabled because two rows are left.
  await userEvent.keyboard('{Enter}{Tab}{Tab}');
  expect(focused()).toBe('Next');
  // Drops "a". With one row left Next is disabled, and the focus goes to the dialog's body.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.className).toBe('dialog-body');
  // Another Enter on the body must not press OK either, and Shift+Tab still finds its way to a
  // control, one with neither test id nor text.
  await userEvent.keyboard('{Enter}{Shift>}{Tab}{/Shift}');
  expect([focused(), pressed.mock.calls.length]).toEqual(['', 0]);
});
