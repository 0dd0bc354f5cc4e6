import { cancelDrag, isDragging } from '../../canvas/gesture/drag.ts';
import { startTypingInto } from '../../canvas/text/start-typing.ts';
import { writeInFreePlace } from '../../canvas/tools/create.ts';
import { joinSelected } from '../../canvas/tools/join-shapes.ts';
import { shapeToWriteOn } from '../../canvas/tools/press.ts';
import { shapesInReadingOrder } from '../../core/pages/reading-order.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import { keyHooks } from '../../core/registries/canvas.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { lastViewport, ppi, scrollIntoView } from '../../core/view/viewport.ts';
import { system } from '../../lib/system.ts';
import { editing, run } from '../../ui/commands.ts';
import { DIALOGS } from '../../ui/dialog-registry.ts';
import { closeMenu } from '../../ui/menu-state.ts';
import type { PaneId } from '../../ui/pane-registry.ts';
import { say } from '../../ui/say.ts';
import { shownKeys } from '../../ui/shown-keys.ts';
import { connectorByKeys } from '../edit/tools.ts';
import { nudge } from '../edit/typing.ts';
import { isBrowserKey } from './browser-keys.ts';
import { altLetter, eventKey, isCommandKey, writes } from './key-names.ts';
import { keyTipKey, showTabByKey } from './key-tips.ts';
import { cycleRegion } from './regions.ts';
import { shortcut } from './shortcuts.ts';
import { runTarget } from './special-keys.ts';
import { typeAhead } from './type-ahead.ts';

/** What keys do while a text is edited in place; the editor has all others. */
const WHILE_EDITING = new Set(
  (
    'bold italic underline strike superscript subscript growFont shrinkFont alignLeft alignCenter alignRight justify ' +
    'allCaps smallCaps textDialog undo redo hyperlink insertSymbol insertField find spelling thesaurus #save #saveas #print'
  ).split(' '),
);
const IN_FIELDS = new Set(['Ctrl+S', 'F12', 'Ctrl+P']);
const IN_FILE_VIEW = new Set(['#new', '#open', '#save', '#saveas', '#print', '#close']);

const ARROWS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Pixels that an arrow key scrolls while nothing is selected. */
const LINE = 40;

const NO_TEXT = 'input:is([type="checkbox"], [type="radio"], [type="range"])';
const FIELD = `input:not(${NO_TEXT}), textarea, select, [contenteditable]:not([contenteditable="false"])`;

/** Set from Alt going down until any other key: Alt alone shows the key tips. */
let altAlone = false;

export const forgetAlt = (): void => {
  altAlone = false;
};

/** Many fields keep their keys to themselves. */
function notAlone({ key }: KeyboardEvent): void {
  if (key === 'Alt') return;
  forgetAlt();
  removeEventListener('keydown', notAlone, true);
}

/** Whether a button of the pointer is held: Alt then changes what the pointer does. */
let isPointing = false;

/** Whether keys have gone from control to control since the last press: letters are no longer for the selected shape. */
let goesByKeys = false;

const GOES = /^(Tab|F6|Arrow.*)$/;

/** A press takes the key tips away. */
export function onPointer({ type, buttons }: PointerEvent): void {
  isPointing = buttons !== 0;
  if (type === 'pointerdown') goesByKeys = false;
  forgetAlt();
  if (type === 'pointerdown' && store.keyTips) store.set('keyTips', null);
}

/** A dialog has all keys; one that nobody can draw has none. */
const dialogShows = () => store.dialog !== null && Object.hasOwn(DIALOGS, store.dialog.id);

/** Offers a key to everything that may want it, one after the other; the first that acts has it. */
export function onKeyDown(event: KeyboardEvent): void {
  if (store.presentation || event.isComposing || (event.defaultPrevented && !isBrowserKey(event))) return;
  if (event.key === 'Alt') {
    altAlone = !isPointing && (!event.repeat || altAlone);
    addEventListener('keydown', notAlone, true);
    return;
  }
  altAlone = false;
  if (GOES.test(event.key)) goesByKeys = true;
  if (dialogShows()) return;
  if (handle(event)) event.preventDefault();
}

/** The letters that follow are for the ribbon, not for a field. */
function leaveField(): void {
  const focus = document.activeElement;
  if (focus instanceof HTMLElement && focus.matches('input, textarea, select')) focus.blur();
}

function showKeyTips(): void {
  leaveField();
  store.set('keyTips', 'tabs');
}

export function onKeyUp(event: KeyboardEvent): void {
  if (event.key !== 'Alt') return;
  // The File view covers the ribbon with its letters.
  if (altAlone && store.settings.keyTips && !dialogShows() && !store.presentation && !store.backstage) {
    event.preventDefault();
    if (store.keyTips) store.set('keyTips', null);
    else showKeyTips();
  }
  altAlone = false;
}

/** Whether letters go into a text. */
const isTyping = () => editing() || Boolean(document.activeElement?.matches(FIELD));

/** Gives whether something was done with the key. */
function handle(event: KeyboardEvent): boolean {
  const { key } = event;
  const command = isCommandKey(event);
  if (key === 'F6' && !command) {
    cycleRegion(event.shiftKey);
    return true;
  }
  // On macOS Alt writes letters, too.
  const letter = system.isMac && isTyping() ? undefined : altLetter(event);
  if (letter === 'Q' && !event.shiftKey) {
    const box = document.querySelector<HTMLInputElement>('.tellme input');
    box?.focus();
    box?.select();
    return Boolean(box);
  }
  if (store.keyTips && keyTipKey(event)) return true;

  const name = eventKey(event);
  const target = shortcut(name);
  const runIf = (allowed: boolean) => {
    if (allowed) runTarget(target!);
    if (allowed && Object.hasOwn(OPENS, target!)) toPane(OPENS[target!]!);
    return allowed;
  };
  // What isn't done yet can't be undone: only the drag ends.
  if (isDragging() && target === 'undo') {
    cancelDrag();
    return true;
  }
  if (letter && !target && !store.menu && !store.backstage && showTabByKey(letter)) {
    leaveField();
    return true;
  }
  if (store.editing && !slots.textEditor?.() && typeAhead(event)) return true;
  if (editing()) {
    // The text itself answers the key; it is pressed in a control beside it.
    if (key === 'Escape' && !store.menu) return toDrawing();
    return runIf(target !== undefined && WHILE_EDITING.has(target));
  }
  if (document.activeElement?.matches(FIELD)) {
    if (key === 'Escape' && !store.menu && !store.backstage) return toDrawing();
    // A list has no typed text of its own to take back.
    const takesBack = (target === 'undo' || target === 'redo') && document.activeElement.matches('select');
    return runIf(target !== undefined && (takesBack || IN_FIELDS.has(name)));
  }
  if (store.menu) {
    if (key === 'Escape') closeMenu();
    return key === 'Escape';
  }
  if (store.backstage) return runIf(target !== undefined && IN_FILE_VIEW.has(target));
  if (key === 'F10' && !event.shiftKey && !event.ctrlKey) {
    showKeyTips();
    return true;
  }
  if (key === 'Escape') return stepBack();
  if (target) return runIf(true);
  return onCanvas(event);
}

/** Gives the keys back to the drawing, or to its text that is edited. */
function toDrawing(): true {
  if (slots.textEditor?.()) slots.returnToEditor?.();
  else document.querySelector<HTMLElement>('.canvas')?.focus({ preventScroll: true });
  return true;
}

/** What keys open beside the drawing. */
const OPENS: Readonly<Record<string, PaneId>> = { help: 'help', formatShape: 'format', '#lineFormat': 'format' };

/** Gives the keys to a pane once it is drawn: who types then asks for help, and doesn't write on a shape. */
function toPane(id: PaneId): void {
  goesByKeys = true;
  requestAnimationFrame(() => {
    const body = document.querySelector(`[data-pane="${id}"] .pane-body`);
    body?.querySelector<HTMLElement>(':is(input, select, button):not(:disabled)')?.focus();
  });
}

/** Leaves what the user is in the middle of, the innermost first. */
function stepBack(): boolean {
  if (isDragging()) cancelDrag();
  else if (inControl()) toDrawing();
  else if (store.formatPainter) run('formatPainter');
  else if (store.tool !== 'pointer') store.setTool('pointer');
  else if (store.editPoints) run('editPoints');
  else if (store.openGroupId) {
    const group = store.openGroupId;
    store.openGroupId = null;
    store.select([group]);
  } else store.select([]);
  return true;
}

/** Keys that mean the drawing when no control of the window has been reached with the keyboard. */
function onCanvas(event: KeyboardEvent): boolean {
  const { key } = event;
  const command = isCommandKey(event);
  const { sel } = store;
  const only = sel.length === 1 ? store.docPage.shapes[sel[0]!] : undefined;
  if (writes(event)) {
    // A master that was just placed hands on what is typed.
    const isElsewhere = goesByKeys && inControl() && !document.activeElement!.matches('.master');
    const shape = shapeToWriteOn();
    if (!shape && !isElsewhere && sel.length === 0) {
      store.showToast(
        shownKeys('To write on the page, choose Text (Ctrl+2) and click. To write on a shape, click that first.'),
      );
    }
    if (!shape || isElsewhere) return false;
    startTypingInto(shape.id, key);
    return true;
  }
  if (command || inControl()) return false;
  // The key that closed a dialog may still be held down.
  if (key === 'Enter' && event.repeat) return false;
  if (key === 'Enter' && store.tool === 'text') {
    writeInFreePlace();
    return true;
  }
  if (key === 'Enter' && store.tool === 'connector') {
    if (joinSelected()) store.setTool('pointer');
    else say(connectorByKeys());
    return true;
  }
  if (keyHooks.some(hook => hook(event))) return true;
  if (Object.hasOwn(ARROWS, key)) {
    const [dx, dy] = ARROWS[key]!;
    if (sel.length > 0) nudge(dx, dy, event.shiftKey, event.repeat);
    else scrollBy(dx * LINE, dy * LINE);
    return true;
  }
  if (key === 'PageDown' || key === 'PageUp') {
    scrollBy(0, (key === 'PageDown' ? 1 : -1) * (lastViewport.h - LINE));
    return true;
  }
  if (key === 'Tab') return selectNext(event.shiftKey);
  if (key === 'Enter' && event.shiftKey && sel.length > 0) {
    kept = { ids: sel, sel };
    say(sel.length === 1 ? '1 shape kept' : `${sel.length} shapes kept`);
    return true;
  }
  if (key === 'Enter' && only) {
    run('editText');
    return true;
  }
  return false;
}

/** Whether the focus is on a button, a list or the like, which has keys of its own. */
function inControl(): boolean {
  const focus = document.activeElement;
  return Boolean(focus?.matches('button, a, input, [tabindex]') && !focus.matches('.canvas, .canvas *'));
}

/** Shows what lies so many pixels further. */
function scrollBy(dx: number, dy: number): void {
  store.set('scroll', { x: store.scroll.x + dx / ppi(), y: store.scroll.y + dy / ppi() });
}

/** Shapes that stay selected while Tab goes on, until something else selects. */
let kept: { ids: readonly string[]; sel: readonly string[] } | undefined;

function selectNext(backwards: boolean): boolean {
  const page = store.docPage;
  const stay = kept?.sel === store.sel ? kept.ids : [];
  const last = store.sel.at(-1) ?? '';
  // From a part of a group, or in an open one, the others are the parts beside it.
  const group = page.shapes[store.openGroupId ?? page.shapes[last]?.parent ?? ''];
  const ids = (group?.children ?? shapesInReadingOrder(page)).filter(
    id => id === last || (!stay.includes(id) && isSelectable(page, page.shapes[id]!)),
  );
  if (ids.length === 0) return true;
  const at = ids.indexOf(last);
  const next = ids[at < 0 ? 0 : (at + (backwards ? -1 : 1) + ids.length) % ids.length]!;
  store.select([...stay.filter(id => id !== next), next]);
  if (stay.length > 0) kept = { ids: stay, sel: store.sel };
  scrollIntoView(store.selectionBounds()!);
  // Tab may have left the last control of the window behind.
  if (document.activeElement === document.body) toDrawing();
  return true;
}
