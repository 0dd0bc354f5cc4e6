import { store } from '../../core/store/store.ts';
import { loadFonts } from '../../core/text/fonts.ts';
import { bridge } from '../../lib/bridge.ts';
import { isLeftToOthers, isMirrored } from '../mirror/mirror.ts';
import { enterTyped } from './enter-typed.ts';
import { save, saved } from './save.ts';

let asking: Promise<boolean> | undefined;

/**
 * Whether the window's drawing may be dropped; asks when it has unsaved changes, and saves it if the user wants. While
 * another window shows it, nothing is lost.
 */
export function confirmDiscard(): Promise<boolean> {
  asking ??= decide().finally(() => {
    asking = undefined;
  });
  return asking;
}

/** Called once that is granted, gives what asks again after a while if the drawing, or who shows it, is no longer the same. */
export function confirmAgain(): () => Promise<boolean> {
  const { doc } = store;
  const wasMirrored = isMirrored;
  return async () => (store.doc === doc && isMirrored === wasMirrored) || confirmDiscard();
}

async function decide(): Promise<boolean> {
  // The texts of the drawing that takes its place are measured at once.
  await Promise.all([saved(), loadFonts()]);
  enterTyped();
  if (store.dirty && (await isLeftToOthers())) return true;
  // Again after saving, for what was changed meanwhile.
  while (store.dirty) {
    if (!bridge) return confirm('Discard your changes?');
    const answer = await bridge.message({
      type: 'warning',
      message: `Do you want to save the changes you made to ${store.fileName}?`,
      detail: "Your changes will be lost if you don't save them.",
      buttons: ['Save', "Don't Save", 'Cancel'],
      defaultId: 0,
      cancelId: 2,
    });
    if (answer === 1) return true;
    if (answer !== 0 || !(await save())) return false;
  }
  return true;
}
