import type { ComponentType } from 'preact';

// biome-ignore lint/suspicious/noExplicitAny: each dialog knows its own properties
export type DialogView = ComponentType<any>;

/** Dialog views by dialog id. A view gets the properties that `store.openDialog` was called with. */
export const DIALOGS: Record<string, DialogView> = {};

/** A later view of the same id replaces the earlier one. */
export function registerDialog(id: string, view: DialogView): void {
  DIALOGS[id] = view;
}
