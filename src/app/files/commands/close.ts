import { clipboardReady } from '../../canvas/clipboard/system-clipboard.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { allLent } from '../mirror/lent-pictures.ts';
import { isLeftToOthers, mirrorPeerCount, sendChanges } from '../mirror/mirror.ts';
import { endAutoRecover, keepUnsaved } from '../recovery/auto-recover.ts';
import { clearCopy } from '../recovery/copies.ts';
import { confirmDiscard } from './confirm-discard.ts';
import { nextDrawingName } from './drawing-name.ts';
import { enterTyped } from './enter-typed.ts';
import { replaceDrawing } from './replace-drawing.ts';
import { saved, savedSoon } from './save.ts';

let closing: Promise<void> | undefined;

/**
 * Answers the host's wish to close this window: closes it unless the user wants to keep unsaved changes. While another
 * window shows the drawing nothing is lost, so it closes unasked.
 */
export function closeWindow(): Promise<void> {
  closing ??= close().finally(() => {
    closing = undefined;
  });
  return closing;
}

/** Milliseconds that the clipboard may take for what was cut: some systems never answer. */
const CLIPBOARD_PATIENCE = 10_000;

async function close(): Promise<void> {
  const late = new Promise(done => setTimeout(done, CLIPBOARD_PATIENCE));
  await Promise.all([saved(), allLent(), Promise.race([clipboardReady(), late])]);
  enterTyped();
  if (!(await isLeftToOthers())) {
    if (!(await confirmDiscard())) return;
    const given = store.committedDoc;
    await clearCopy(given.id);
    // The window stays open meanwhile, and may be drawn in.
    if (store.committedDoc !== given) return close();
  }
  endAutoRecover();
  await bridge?.closeConfirmed();
}

/** Keeps a copy of unsaved work and closes this window without a question: the whole program has to end. */
export async function leaveWindow(): Promise<void> {
  enterTyped();
  // All windows of a drawing write to one copy: none should write what another has just changed.
  await sendChanges();
  await mirrorPeerCount();
  await keepUnsaved().catch(console.error);
  // What is being saved right now needs no copy.
  if (store.dirty) {
    await savedSoon();
    if (!store.dirty) await clearCopy(store.doc.id);
  }
  await bridge?.closeConfirmed();
}

/** Puts a new blank drawing in place of the window's drawing and shows the File view. */
export async function closeDocument(): Promise<void> {
  if (!(await confirmDiscard())) return;
  replaceDrawing(makeFromTemplate(templateById('basic'), store.settings.units), { name: nextDrawingName() });
  store.set('backstage', 'home');
}
