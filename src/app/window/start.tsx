import { render } from 'preact';
import { isTableCell } from '../canvas/text/table-cells.ts';
import { watchPresses } from '../canvas/view/at-rest.ts';
import { followSettings } from '../core/store/keep-settings.ts';
import { settingsFrom, withSnapGlue } from '../core/store/settings.ts';
import { store } from '../core/store/store.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { loadFonts, loadRareFonts } from '../core/text/fonts.ts';
import { watchTextZoom } from '../core/view/text-zoom.ts';
import { afterFrame } from '../dialogs/file-view/frame-queue.ts';
import { closeWindow, leaveWindow } from '../files/commands/close.ts';
import { openPath } from '../files/commands/open.ts';
import { initMirror } from '../files/mirror/mirror.ts';
import { offerLost } from '../files/recovery/after-crash.ts';
import { copySoon, copyUnsaved, startAutoRecover } from '../files/recovery/auto-recover.ts';
import { bridge } from '../lib/bridge.ts';
import { setRegion } from '../lib/region.ts';
import { templateById } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { followStencils, loadUserStencils } from '../library/user-stencils/my-shapes.ts';
import { forgetAlt, onKeyDown, onKeyUp, onPointer } from '../shell/keys/keyboard.ts';
import { buildShortcuts } from '../shell/keys/shortcuts.ts';
import { info } from '../ui/message.ts';
import { fillScreenTips } from '../ui/screen-tips.ts';
import { dropBrowserHabits } from './browser-habits.ts';
import { acceptDroppedFiles } from './dropped-files.ts';
import { DESK_STEPS, Frame } from './frame.tsx';
import { leaveKeysToHost } from './host-keys.ts';
import { followFocus } from './keep-focus.ts';
import { followDays } from './new-day.ts';
import { followFile } from './window-address.ts';
import { followTheme } from './window-theme.ts';
import { followTitle } from './window-title.ts';

/** Milliseconds that a window waits for the drawing that it opens, before it shows a blank one. */
const PATIENCE = 300;

/** Milliseconds after which a window says that a drawing with large photos is on its way from another one. */
const SHARED_PATIENCE = 1000;

const ignore = () => undefined;

/** The settings and recent files that the host keeps; without it, or when it fails, the defaults stay. */
async function readSettings(): Promise<void> {
  if (!bridge) return;
  const [stored, recent] = await Promise.all([bridge.getSettings().catch(ignore), bridge.getRecent().catch(ignore)]);
  store.settings = settingsFrom(stored);
  store.view = withSnapGlue(store.view, store.settings.snapGlue);
  store.recent = recent ?? [];
  followStencils();
  loadUserStencils().catch(ignore);
}

/** Says once that the settings begin anew, since their file could not be read. */
async function tellSetAside(): Promise<void> {
  const { setAside } = ((await bridge?.getSettings()) ?? {}) as { setAside?: unknown };
  if (typeof setAside !== 'string') return;
  await bridge!.setSettings({ setAside: null });
  await info("Your settings couldn't be read.", `They begin anew, and the old ones are kept in ${setAside}.`);
}

/** Until its letters are there the window would show others, and move everything when they come. */
const loadInterfaceFont = () => document.fonts.load(getComputedStyle(document.body).font).catch(ignore);

/** The size of a shape's text in points. */
function textSize(id: string): number | undefined {
  const shape = store.docPage.shapes[id];
  if (!shape) return undefined;
  const sizes = shape.text?.paras.flatMap(para => para.runs.flatMap(run => run.s?.size ?? [])) ?? [];
  return sizes.length ? Math.max(...sizes) : (effectiveStyle(store.doc, shape, store.theme).char.size ?? 12);
}

/** Whether the keys have led from a cell of a table to another one, to be typed as well. */
const isNextCell = (from: string): boolean => store.primary?.id !== from && isTableCell(store.primary);

function blankDrawing(): void {
  store.setDoc(makeFromTemplate(templateById('blank'), store.settings.units), { name: 'Drawing1' });
}

function listenToHost(): void {
  if (!bridge) return;
  bridge.onRequestClose(() => void closeWindow());
  bridge.onEnding(() => void leaveWindow());
  bridge.onUpdate(update => store.set('update', update));
  bridge
    .info()
    .then(async info => {
      if (info.store) store.set('storeCopy', true);
      if (info.test) (await import('./automation.ts')).offerAutomation();
    })
    .catch(ignore);
}

/** Starts the editor in this window, once every module has registered what it adds. */
export async function start(): Promise<void> {
  const address = new URLSearchParams(location.search);
  setRegion(address.get('region') ?? '');
  const file = address.get('file');
  // A drawing can't be shown without its fonts; the File view would only wait for them.
  if (file || address.has('shared')) loadFonts();
  followSettings();
  await Promise.all([readSettings().then(followTheme), loadInterfaceFont()]);
  buildShortcuts();
  watchTextZoom(textSize, watchPresses(), isNextCell);
  fillScreenTips();
  const root = document.getElementById('root')!;
  const tell = () => render(<p class="opening-drawing">Opening the drawing...</p>, root);
  const late = address.has('shared') ? setTimeout(tell, SHARED_PATIENCE) : undefined;
  const isShared = await initMirror();
  clearTimeout(late);
  if (!isShared) blankDrawing();
  dropBrowserHabits();
  leaveKeysToHost();
  const beginsWithFileView = !isShared && !file && store.settings.startScreen !== false;
  const opening = file && !isShared ? openPath(file).catch(console.error) : undefined;
  // What is typed or pasted is measured at once.
  if (!beginsWithFileView) await loadFonts();
  addEventListener('keydown', onKeyDown);
  addEventListener('keyup', onKeyUp);
  addEventListener('blur', forgetAlt);
  for (const type of ['pointerdown', 'pointerup', 'pointercancel'] as const) addEventListener(type, onPointer, true);

  if (beginsWithFileView) {
    // Most of the window lies under the File view, and is drawn once that can be seen.
    store.backstage = 'home';
    for (let desk = 0; desk < DESK_STEPS; desk++) {
      render(<Frame desk={desk} />, root);
      await new Promise<void>(afterFrame);
    }
  }
  await loadFonts();
  await Promise.race([opening, new Promise(done => setTimeout(done, PATIENCE))]);
  render(<Frame />, root);
  followFocus();
  followTitle();
  followDays();
  listenToHost();
  // Somebody may draw while a slow disk is still to give the file.
  startAutoRecover();
  // Windows ends its programs without a word when the user logs off, who has left the window before.
  addEventListener('blur', copyUnsaved);
  // What is typed into a shape's text is no change to the drawing yet.
  addEventListener('input', copySoon);
  document.addEventListener('visibilitychange', copyUnsaved);
  await opening;
  loadRareFonts();
  followFile();
  offerLost().catch(console.error);
  tellSetAside().catch(console.error);
  acceptDroppedFiles();
}
