/*
 * Turns the open dialogs, the foremost last, into views from the registry and draws them again
 * when the store changes. A dialog without a view is skipped in drawing, then closed with a
 * message by an effect.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { DialogState } from '../core/store/state.ts';
import { store } from '../core/store/store.ts';
import { useStore } from '../core/store/use-store.ts';
import { DIALOGS } from './dialog-registry.ts';
import { closeDialog, openDialogs, ThisDialog } from './dialog-stack.ts';

/**
 * Looks at own properties only, so an id such as "constructor" doesn't find something inherited.
 */
const isKnown = ({ id }: DialogState) => Object.hasOwn(DIALOGS, id);

/** Draws the open dialog. Every opening starts a fresh view, also of the dialog that is open already. */
export function DialogHost() {
  useStore();
  const keys = useRef(new WeakMap<DialogState, number>());
  const last = useRef(0);
  const dialogs = openDialogs();
  const missing = dialogs.find(dialog => !isKnown(dialog));
  // Closing changes the store, which must not happen while drawing. Of several unknown dialogs one
  // is handled at a time: the next drawing finds the next.
  useLayoutEffect(() => {
    if (!missing) return;
    console.warn('no dialog', missing.id);
    closeDialog(missing);
    store.showToast("Orvandel doesn't have this dialog yet.");
  }, [missing]);

  return dialogs.filter(isKnown).map(dialog => {
    // The number belongs to the state object, not to the id: a new object for the same id gets a
    // new key, and so a view without the old one's state. The weak map doesn't keep closed dialogs
    // alive.
    const key = keys.current.get(dialog) ?? ++last.current;
    keys.current.set(dialog, key);
    const View = DIALOGS[dialog.id]!;
    return (
      <ThisDialog.Provider key={key} value={dialog}>
        <View {...dialog.props} />
      </ThisDialog.Provider>
    );
  });
}
