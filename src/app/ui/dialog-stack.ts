import { createContext } from 'preact';
import type { DialogState } from '../core/store/state.ts';
import { store } from '../core/store/store.ts';

/** Dialogs over the window's dialog, and the dialog that they stand over. */
let over: DialogState[] = [];
let under: DialogState | null = null;

/** The open dialogs, the foremost last. */
export const openDialogs = (): DialogState[] =>
  store.dialog ? [store.dialog, ...(under === store.dialog ? over : [])] : [];

/** Opens a dialog in front of the open one, which keeps what was typed into it; without one, as `store.openDialog`. */
export function openDialogOver(id: string, props: DialogState['props'] = {}): void {
  if (!store.dialog) {
    store.openDialog(id, props);
    return;
  }
  over = [...openDialogs().slice(1), { id, props }];
  under = store.dialog;
  store.set('menu', null);
}

/** Closes a dialog and those in front of it; does nothing when it is no longer open. */
export function closeDialog(dialog: DialogState | null): void {
  const at = dialog ? openDialogs().indexOf(dialog) : -1;
  if (at < 0) return;
  over = over.slice(0, Math.max(0, at - 1));
  if (at === 0) store.closeDialog();
  else store.emit();
}

/** The dialog that a view is drawn for. */
export const ThisDialog = createContext<DialogState | null>(null);
