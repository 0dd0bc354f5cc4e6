import { useRef } from 'preact/hooks';
import type { DialogState } from '../core/store/state.ts';
import { useStore } from '../core/store/use-store.ts';
import { DIALOGS } from './dialog-registry.ts';
import { openDialogs, ThisDialog } from './dialog-stack.ts';

/** Draws the open dialog. Every opening starts a fresh view, also of the dialog that is open already. */
export function DialogHost() {
  useStore();
  const keys = useRef(new WeakMap<DialogState, number>());
  const last = useRef(0);
  return openDialogs().map(dialog => {
    const known = Object.hasOwn(DIALOGS, dialog.id);
    let key = keys.current.get(dialog);
    if (!key) {
      key = ++last.current;
      keys.current.set(dialog, key);
      if (!known) console.warn('no dialog', dialog.id);
    }
    if (!known) return null;
    const View = DIALOGS[dialog.id]!;
    return (
      <ThisDialog.Provider key={key} value={dialog}>
        <View {...dialog.props} />
      </ThisDialog.Provider>
    );
  });
}
