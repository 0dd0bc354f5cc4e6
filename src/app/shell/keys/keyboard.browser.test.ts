/*
 * Feeds keyboard events to the key handler in a browser and checks what they do to the store, the
 * focus and a few stub commands. Before each test the page gets a fresh canvas, field and button,
 * the canvas takes the focus and the shortcuts are built again. The first tables cover how keys
 * are named. The later tests depend on what holds the keys at that moment: the canvas, a text, a
 * control, the File view, a dialog or the key tips.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { beginDrag, isDragging } from '../../canvas/gesture/drag.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { lastViewport } from '../../core/view/viewport.ts';
import { system } from '../../lib/system.ts';
import '../../library/stencils/index.ts';
import { def } from '../../ui/commands.ts';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { lastSaid } from '../../ui/say.ts';
import '../edit/index.ts';
import { isBrowserKey } from './browser-keys.ts';
import { eventKey, shortcutKey } from './key-names.ts';
import { setTippedTabs } from './key-tips.ts';
import { forgetAlt, onKeyDown, onKeyUp, onPointer } from './keyboard.ts';
import { cycleRegion } from './regions.ts';
import { buildShortcuts } from './shortcuts.ts';

/**
 * The stubs report their id here instead of doing real work; the mock is cleared before each test.
 */
const ran = vi.fn();
for (const id of ['spelling', 'find', 'clash']) def(id, { label: id, run: () => ran(id) });
// Asks for Ctrl+G after the edit commands were loaded, so that a test can show that a later claim
// to a key loses.
def('late', { label: 'Late', keys: 'Ctrl+G, Ctrl+Shift+>', run: () => ran('late') });

/**
 * Only letters get a code. For other keys it stays empty, and the handler has to go by `key`.
 */
const codeOf = (key: string) => (/^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : '');

/** A key as people write it: "Ctrl+b", "Shift+Tab". */
function event(text: string, init: KeyboardEventInit = {}): KeyboardEvent {
  // The last part is the key and the parts before it are held. Plus itself cannot be written this
  // way, since it is what separates the parts.
  const held = text.split('+');
  const key = held.pop()!;
  const [ctrlKey, altKey, shiftKey] = ['Ctrl', 'Alt', 'Shift'].map(name => held.includes(name));
  // Without `cancelable` the handler's `preventDefault` would have no effect, and `press` would
  // report each key as not taken. What `init` gives comes last and wins.
  return new KeyboardEvent('keydown', { key, code: codeOf(key), ctrlKey, altKey, shiftKey, cancelable: true, ...init });
}

/** Presses keys one after the other; gives whether the last was taken. */
function press(...texts: string[]): boolean {
  let taken = false;
  // No key is released here, so tests that depend on letting go of Alt send the keyup themselves.
  for (const text of texts) {
    const pressed = event(text);
    onKeyDown(pressed);
    taken = pressed.defaultPrevented;
  }
  return taken;
}

beforeEach(() => {
  // Replacing the whole body also removes the elements that an earlier test added.
  document.body.innerHTML = '<div class="canvas" tabindex="0"></div><input id="field"><button id="button">B</button>';
  document.querySelector<HTMLElement>('.canvas')!.focus();
  // The shape `locked` is there to be passed over by Tab and Ctrl+A.
  store.setDoc(drawing({ a: box(2, 2), b: box(5, 2), locked: box(8, 2, 1, 1, { prot: { select: true } }) }));
  store.setTool('pointer');
  store.keyTips = null;
  store.backstage = null;
  slots.textEditor = undefined;
  ran.mockClear();
  // Has to come after the commands are defined. A test that defines another one calls it again.
  buildShortcuts();
});

// In "Ctrl++" the split leaves only "Ctrl", and the double plus at the end stands for the key "=".
// The sign ">" becomes "." because shortcuts name the key without Shift.
test.each([
  ['Ctrl+Shift+>', 'Ctrl+Shift+.'],
  ['shift + ctrl + f', 'Ctrl+Shift+F'],
  ['Ctrl++', 'Ctrl+='],
  ['Alt+F9', 'Alt+F9'],
])('the shortcut "%s" is %s', (text, key) => expect(shortcutKey(text)).toBe(key));

// Latin letters go by what is written, so "z" on `KeyY` is Z; a digit or a Greek letter goes by
// its place, so "$" on `Digit4` is 4. The key with "<" and ">" always counts as shifted, which
// makes it match shortcuts written with those signs. With AltGr the held Ctrl and Alt only serve
// to write "@" and drop out of the name.
test.each([
  ['a shifted sign', { key: '>', code: 'Period', ctrlKey: true, shiftKey: true }, 'Ctrl+Shift+.'],
  ['a shifted digit', { key: '$', code: 'Digit4', ctrlKey: true, shiftKey: true }, 'Ctrl+Shift+4'],
  ['Z where a German keyboard has it', { key: 'z', code: 'KeyY', ctrlKey: true }, 'Ctrl+Z'],
  ['a Greek letter', { key: 'ζ', code: 'KeyZ', ctrlKey: true }, 'Ctrl+Z'],
  ['the command key', { key: 's', code: 'KeyS', metaKey: true }, 'Ctrl+S'],
  ['> on a key of its own', { key: '>', code: 'IntlBackslash', ctrlKey: true, shiftKey: true }, 'Ctrl+Shift+.'],
  ['< on that key', { key: '<', code: 'IntlBackslash', ctrlKey: true }, 'Ctrl+Shift+,'],
  ['a sign written with AltGr', { key: '@', code: '', ctrlKey: true, altKey: true, modifierAltGraph: true }, '@'],
])('%s', (_, init, key) => expect(eventKey(new KeyboardEvent('keydown', init))).toBe(key));

// The key code alone decides, whatever sign the key writes. The last row has Alt held as well, and
// that is no zoom.
test.each([
  ['=', 187, {}, true],
  ['+', 187, {}, true],
  ['*', 187, { shiftKey: true }, true],
  ['+', 107, {}, true],
  ['_', 189, { shiftKey: true }, true],
  ['~', 187, { altKey: true, modifierAltGraph: true }, false],
])('Ctrl and the key that writes %s would enlarge or shrink the window', (key, keyCode, held, isBrowsers) => {
  expect(isBrowserKey(new KeyboardEvent('keydown', { key, keyCode, ctrlKey: true, ...held }))).toBe(isBrowsers);
});

test('the first command that asks for a key has it, fixed keys come before all', () => {
  // Another command has claimed Ctrl+G first, so `late` must stay silent.
  press('Ctrl+g');
  expect(ran).not.toHaveBeenCalled();
  press('F7');
  expect(ran).toHaveBeenCalledWith('spelling');
});

describe('on the canvas', () => {
  test('arrows move the selection, by a pixel with Shift', () => {
    store.select(['a']);
    press('ArrowRight', 'Shift+ArrowUp');
    const { x, y } = store.docPage.shapes.a!;
    // One arrow adds 0.25 to x, from 2 to 2.25. With Shift the step is 1/96, and up makes y
    // smaller.
    expect([x, 2 - y]).toEqual([expect.closeTo(2.25), expect.closeTo(1 / 96)]);
  });

  test('the view follows what they move out of it', () => {
    store.zoom = 1;
    store.scroll = { x: 1.6, y: 0 };
    store.select(['a']);
    // Three steps take x from 2 to 1.25, left of where the view began at 1.6.
    press('ArrowLeft', 'ArrowLeft', 'ArrowLeft');
    expect(store.scroll.x).toBeLessThan(0.75);
  });

  test('without a selection they scroll, and so do the keys for pages', () => {
    store.zoom = 1;
    store.scroll = { x: 0, y: 0 };
    press('ArrowRight', 'PageDown', 'PageDown', 'PageUp');
    // At zoom 1 there are 96 pixels to a unit. The arrow scrolls 40 pixels, and two pages down and
    // one up leave one page, which is 40 pixels less than the height of the view.
    expect(store.scroll).toEqual({ x: 40 / 96, y: expect.closeTo((lastViewport.h - 40) / 96) });
    // Scrolling must leave nothing to undo.
    expect(store.canUndo).toBe(false);
  });

  test('Tab goes through the shapes that can be selected', () => {
    const order = ['Tab', 'Tab', 'Tab', 'Shift+Tab'].map(key => {
      press(key);
      return store.sel[0];
    });
    // The third Tab wraps round to `a` because `locked` is left out, and Shift+Tab wraps the other
    // way.
    expect(order).toEqual(['a', 'b', 'a', 'b']);
  });

  test('in an open group Tab goes through its shapes, and Escape leads out', () => {
    store.setDoc(drawing({ a: box(1, 1), b: box(3, 1), both: group(2, 1, 3, 1, ['a', 'b']), c: box(7, 1) }));
    store.openGroupId = 'both';
    store.select(['a', 'b']);
    // Tab stays among the members of the open group, and `c` is not reached until Escape has
    // closed it. Escape selects the group itself, and the next Tab goes on from there.
    const order = ['Tab', 'Tab', 'Tab', 'Escape', 'Tab'].map(key => {
      press(key);
      return store.sel.join();
    });
    expect(order).toEqual(['a', 'b', 'a', 'both', 'c']);
  });

  test('Shift+Enter keeps what is selected while Tab goes on', () => {
    press('Tab', 'Shift+Enter', 'Tab');
    expect(store.sel).toEqual(['a', 'b']);
    // A selection made in another way ends the keeping, so this Tab replaces `a` instead of adding
    // to it.
    store.select(['a']);
    press('Tab');
    expect(store.sel).toEqual(['b']);
  });

  test('typing goes into the selected shape, from its first letter on', () => {
    store.select(['a']);
    // No text editor is mounted here, so the keys gather in `initial`, and Backspace takes the "x"
    // out again.
    press('H', 'e', 'x', 'Backspace', 'y');
    expect(store.editing).toEqual({ id: 'a', initial: 'Hey' });
  });

  test('Ctrl+Z ends a drag and undoes nothing', () => {
    store.exec('Name', (_, page) => void Object.assign(page.shapes.a!, { name: 'New' }));
    beginDrag({ kind: 'move', move: () => undefined, drop: () => undefined }, { x: 0, y: 0 });
    press('Ctrl+z');
    // The first Ctrl+Z is used up by the drag and the new name stays; only the second one reaches
    // the undo history.
    expect([isDragging(), store.docPage.shapes.a!.name]).toEqual([false, 'New']);
    press('Ctrl+z');
    expect(store.docPage.shapes.a!.name).toBe('a');
  });

  test('an Enter that is still held after it closed a dialog edits no text', () => {
    store.select(['a']);
    // A key that repeats was pressed earlier, for something else.
    onKeyDown(event('Enter', { repeat: true }));
    expect(store.editing).toBeNull();
    press('Enter');
    expect(store.editing).toMatchObject({ id: 'a' });
  });

  test('Escape leaves one thing after the other', () => {
    store.select(['a']);
    store.setTool('text');
    store.openGroupId = 'b';
    press('Escape');
    // The tool goes first, then the open group, which becomes the selection, and the selection
    // last.
    expect([store.tool, store.openGroupId]).toEqual(['pointer', 'b']);
    press('Escape');
    expect([store.openGroupId, store.sel]).toEqual([null, ['b']]);
    press('Escape');
    expect(store.sel).toEqual([]);
  });
});

test('while a text is edited only its own shortcuts act', () => {
  store.select(['a']);
  store.editing = { id: 'a' };
  slots.textEditor = () => document.body;
  const format = vi.fn(() => true);
  slots.formatEditorText = format;
  // Ctrl+G and Delete are left to the editor, while Ctrl+B is taken and handed on as "bold".
  expect([press('Ctrl+g'), press('Delete'), press('Ctrl+b')]).toEqual([false, false, true]);
  expect([ran.mock.calls, format.mock.calls]).toEqual([[], [['bold']]]);
  // `beforeEach` resets only `textEditor`, so this slot has to be emptied here.
  slots.formatEditorText = undefined;
});

test('Enter writes with the Text tool where there is room', () => {
  store.select(['a']);
  press('Ctrl+2', 'Enter');
  const [text] = store.selShapes;
  expect([text?.beh?.isTextBox, store.editing?.id, store.tool]).toEqual([true, text?.id, 'pointer']);
  // `beforeEach` does not clear `editing` by itself.
  store.set('editing', null);
});

test('Enter connects the selected shapes with the Connector tool, which says so', () => {
  store.select(['a']);
  press('Ctrl+3');
  expect(lastSaid().text).toContain('select the shapes');
  // One shape is not enough for a connector: the tool and the selection stay as they are. With
  // two, the line runs from the first selected to the second.
  press('Enter');
  expect([store.tool, store.sel]).toEqual(['connector', ['a']]);
  store.select(['a', 'b']);
  press('Enter');
  const [line] = store.selShapes;
  expect([line?.conn?.begin?.shape, line?.conn?.end?.shape, store.tool]).toEqual(['a', 'b', 'pointer']);
});

test('fields and buttons reached with the keyboard keep their keys', () => {
  store.select(['a']);
  document.getElementById('field')!.focus();
  expect([press('Delete'), press('ArrowLeft'), press('Ctrl+f')]).toEqual([false, false, false]);
  document.getElementById('button')!.focus();
  expect([press('Enter'), press('Tab')]).toEqual([false, false]);
  // The shape is still selected, so an ArrowLeft that got through would have moved it.
  expect(store.docPage.shapes.a!.x).toBe(2);
});

test('a check box or slider with the focus leaves shortcuts to the drawing', () => {
  store.select(['a']);
  for (const type of ['checkbox', 'range']) {
    document.body.insertAdjacentHTML('beforeend', `<input type="${type}">`);
    document.querySelector<HTMLElement>(`[type=${type}]`)!.focus();
    // The arrow stays with the control, which uses it, but Ctrl+A selects the shapes.
    expect([press('ArrowLeft'), press('Ctrl+a'), store.sel]).toEqual([false, true, ['a', 'b']]);
    // Back to one shape, or the second round could not show that Ctrl+A did anything.
    store.select(['a']);
  }
});

test('what was chosen from a list is undone at once', () => {
  document.body.insertAdjacentHTML('beforeend', '<select><option>A</option></select>');
  store.exec('Move', (_, page) => {
    page.shapes.a!.x = 4;
  });
  document.querySelector('select')!.focus();
  // A list keeps Ctrl+A but gives up Ctrl+Z, which takes x from 4 back to 2.
  expect([press('Ctrl+a'), press('Ctrl+z'), store.docPage.shapes.a!.x]).toEqual([false, true, 2]);
});

test('Escape leads from a control back to the drawing, and only then leaves the selection', () => {
  store.select(['a']);
  for (const id of ['button', 'field']) {
    document.getElementById(id)!.focus();
    press('Escape');
    // The first Escape only moves the focus; `a` is still selected.
    expect([document.activeElement?.className, store.sel]).toEqual(['canvas', ['a']]);
  }
  press('Escape');
  expect(store.sel).toEqual([]);
});

test('with the File view open only file keys act', () => {
  store.backstage = 'home';
  press('Ctrl+f');
  expect(ran).not.toHaveBeenCalled();
  press('Ctrl+p');
  expect(store.backstage).toBe('print');
});

test('a dialog has all keys, and Alt+Q goes to the search', () => {
  document.body.insertAdjacentHTML('beforeend', '<div class="tellme"><input value="old"></div>');
  registerDialog('asks', () => null);
  store.openDialog('asks');
  // Even F7, which otherwise comes before the commands' own keys, is not taken while the dialog is
  // open.
  expect([press('Alt+q'), press('F7')]).toEqual([false, false]);
  store.closeDialog();
  press('Alt+q');
  const box = document.activeElement as HTMLInputElement;
  // The old text stays and is selected up to its end, so typing replaces it.
  expect([box.value, box.selectionEnd]).toEqual(['old', 3]);
});

describe('key tips', () => {
  const button = (kt: string, cmd: string) => ({ t: 'btn', kt, cmd });
  const fill = { t: 'split', kt: 'I', cmd: 'fillColor', arg: '@accent1' };
  // Runs after the outer `beforeEach`, so what it adds to the body stays. "F" begins "FS" and "J"
  // begins "JD", which gives the tests tips that have to wait. Only "FS" has a control in the
  // page; "F" has nothing but its command.
  beforeEach(() => {
    setTippedTabs(() => [
      {
        id: 'home',
        kt: 'H',
        groups: [{ id: 'font', items: [{ t: 'col', items: [button('F', 'find'), button('FS', 'late')] }, fill] }],
      },
      { id: 'draw', kt: 'JD', groups: [] },
    ]);
    document.body.insertAdjacentHTML(
      'beforeend',
      '<div class="ribbon"><span data-kt="FS"><button></button></span></div>',
    );
    document.querySelector('.ribbon button')!.addEventListener('click', () => ran('clicked'));
  });
  // Alt shows or hides the tips when it is let go, provided that nothing came in between.
  const alt = (...between: string[]) => {
    press('Alt', ...between);
    onKeyUp(new KeyboardEvent('keyup', { key: 'Alt' }));
  };

  test('Alt alone shows them, Alt with another key or another window does not', () => {
    alt('Alt+x');
    expect(store.keyTips).toBeNull();
    // Some fields keep their keys to themselves.
    press('Alt');
    // Goes to the window and not through `press`, as a key does that never reaches the handler.
    dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', altKey: true }));
    onKeyUp(new KeyboardEvent('keyup', { key: 'Alt' }));
    expect(store.keyTips).toBeNull();
    press('Alt');
    forgetAlt();
    onKeyUp(new KeyboardEvent('keyup', { key: 'Alt' }));
    expect(store.keyTips).toBeNull();
    alt();
    expect(store.keyTips).toBe('tabs');
    alt();
    expect(store.keyTips).toBeNull();
  });

  test('they go with a press, and Alt held for the pointer shows none', () => {
    const pointer = (type: string, buttons: number) => onPointer(new PointerEvent(type, { buttons }));
    alt();
    pointer('pointerdown', 1);
    expect(store.keyTips).toBeNull();
    // The button of the pointer is still down from the press above, so Alt does not bring the tips
    // up.
    alt();
    expect(store.keyTips).toBeNull();
    press('Alt');
    // Here the pointer is let go while Alt is held, and that alone is enough to cancel it.
    pointer('pointerup', 0);
    onKeyUp(new KeyboardEvent('keyup', { key: 'Alt' }));
    expect(store.keyTips).toBeNull();
  });

  test('they take the focus out of a field, and Alt+F opens the File view', () => {
    document.getElementById('field')!.focus();
    alt();
    // With the focus still in the field, the letters would be written there.
    expect(document.activeElement).toBe(document.body);
    press('Escape');
    document.getElementById('field')!.focus();
    press('Alt+h');
    expect([store.keyTips, document.activeElement]).toEqual(['home', document.body]);
    press('Escape', 'Alt+f');
    expect(store.backstage).toBe('home');
    // Alt does nothing while the File view is open.
    alt();
    expect(store.keyTips).toBeNull();
  });

  test.each([
    ['opens a tab', 'ª', '.canvas', 'home'],
    ['opens it where it only begins a letter', 'Dead', '.canvas', 'home'],
    ['writes a sign that other keys lack', '@', '.canvas', null],
    ['writes into a text', 'ª', '#field', null],
  ])('with a letter Option on macOS %s', (_name, key, focus, tips) => {
    system.isMac = true;
    // Puts the system back even if the test fails, so that later tests do not run as on macOS.
    onTestFinished(() => {
      system.isMac = false;
    });
    document.querySelector<HTMLElement>(focus)!.focus();
    // The written character is not the letter, so H has to come from the key's place. Only "@"
    // counts as a sign worth writing, and then Option is no longer part of a shortcut.
    onKeyDown(event('Alt+h', { key, code: 'KeyH' }));
    expect(store.keyTips).toBe(tips);
  });

  test('letters lead to a tab and press its control', () => {
    store.ribbonCollapsed = true;
    // "x" fits no tip and is forgotten, "j" waits because "JD" begins with it, and "d" completes
    // it.
    press('F10', 'x', 'j', 'd');
    expect([store.keyTips, store.tab, store.ribbonCollapsed]).toEqual(['draw', 'draw', false]);
    press('Escape', 'h', 'f', 's');
    // The control is in the page, so it is clicked and its command is not run directly.
    expect([store.keyTips, ran.mock.calls]).toEqual([null, [['clicked']]]);
  });

  test('the letter of a colour shows the colours', () => {
    document
      .querySelector('.ribbon')!
      .insertAdjacentHTML(
        'beforeend',
        '<div data-kt="I"><button></button><button aria-haspopup="menu"></button></div>',
      );
    const colors = document.querySelector('.ribbon [aria-haspopup]')!;
    colors.addEventListener('click', () => ran('colors'));
    press('F10', 'h', 'i');
    // A split button with an argument has two halves, and the tip presses the one that opens the
    // choices. The first button would give the last colour again.
    expect(ran.mock.calls).toEqual([['colors']]);
  });

  test('an arrow key goes on in the ribbon and moves no shape', () => {
    document.body.insertAdjacentHTML(
      'beforeend',
      '<div class="rb-tabs"><button class="rb-tab active">Home</button></div><div class="rb-body"><button>Cut</button></div>',
    );
    store.select(['a']);
    for (const [keys, text] of [
      [['F10'], 'Home'],
      [['F10', 'h'], 'Cut'],
    ] as const) {
      press(...keys, 'ArrowDown');
      // Among the tabs the focus goes to the active one, and within a tab to the first control of
      // the ribbon's body. The tips close, and y stays 2.
      expect([store.keyTips, document.activeElement!.textContent, store.docPage.shapes.a!.y]).toEqual([null, text, 2]);
    }
  });

  test('where one tip begins another, Enter takes the short one', () => {
    // "F" is a whole tip, but it also begins "FS", so nothing runs yet.
    press('F10', 'h', 'f');
    expect(ran).not.toHaveBeenCalled();
    press('Enter');
    expect(ran.mock.calls).toEqual([['find']]);
  });
});

test('F6 stays in what lies over the window', () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div class="statusbar"><button>%</button></div><div aria-modal="true"></div>',
  );
  // The status bar has a button that could take the focus, but the modal element shuts it out.
  expect(cycleRegion()).toBeUndefined();
});

test('letters on a button that the keys have reached leave the text of the selected shape alone', () => {
  const button = document.querySelector<HTMLElement>('#button')!;
  store.select(['a']);
  press('Tab');
  button.focus();
  // After a key press, a focused button counts as reached by keyboard and keeps its letters.
  expect([press('x'), store.editing]).toEqual([false, null]);
  // Who clicks on one goes on with the shape.
  onPointer(new PointerEvent('pointerdown'));
  // The focus has not moved; the pointer press alone makes the letter go to the shape.
  expect([press('x'), store.editing?.initial]).toEqual([true, 'x']);
  store.editing = null;
});

test('F6 goes round the regions that are there', () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div class="statusbar"><button disabled></button><button id="zoom">%</button></div>' +
      '<div class="task-pane" style="display:none"><button></button></div>',
  );
  // The disabled button is passed over, and so is the pane that is not displayed.
  expect([cycleRegion(), document.activeElement!.id]).toEqual(['.statusbar', 'zoom']);
  expect([cycleRegion(), cycleRegion(true)]).toEqual(['.canvas', '.statusbar']);
  // With one shape selected the canvas gives the focus to the element that takes what is typed.
  const canvas = document.querySelector<HTMLElement>('.canvas')!;
  canvas.insertAdjacentHTML('beforeend', '<i tabindex="-1"></i>');
  canvas.addEventListener('focus', () => canvas.querySelector('i')!.focus());
  // The focus now lies on an element inside the canvas, which still has to count as the canvas
  // region, or the way back would start from the wrong place.
  expect([cycleRegion(), cycleRegion(true)]).toEqual(['.canvas', '.statusbar']);
  document.body.insertAdjacentHTML('beforeend', '<div class="task-pane"><button id="other">Close</button></div>');
  document.querySelector<HTMLElement>('.task-pane')!.style.display = '';
  // With both panes displayed, each is a stop of its own. Going backwards, the later one comes
  // first.
  expect([cycleRegion(true), document.activeElement!.id, cycleRegion(true)]).toEqual([
    '.task-pane',
    'other',
    '.task-pane',
  ]);
});

test('Escape ends the editing of points, and letters without a shape say where they could go', () => {
  store.select(['a']);
  store.set('editPoints', true);
  press('Escape');
  expect([store.editPoints, store.sel]).toEqual([false, ['a']]);
  press('Escape', 'x');
  // The second Escape dropped the selection, so "x" has no shape to go to and brings up a message
  // instead.
  expect([store.sel, store.editing, store.toast?.text]).toEqual([[], null, expect.stringContaining('Text')]);
});

test('a pane that a key opens gets the keys that follow, not the selected shape', async () => {
  def('help', { label: 'Help', run: () => ran('help') });
  // The shortcuts were built before this command was defined, so they are built again.
  buildShortcuts();
  document.body.insertAdjacentHTML(
    'beforeend',
    '<section data-pane="help"><div class="pane-body"><input></div></section>',
  );
  store.select(['a']);
  press('F1');
  // The focus reaches the pane some time after the key, so the test waits for it before it types.
  await expect.poll(() => document.activeElement?.closest('[data-pane]')).not.toBeNull();
  press('h');
  expect([ran.mock.calls, store.editing]).toEqual([[['help']], null]);
});
