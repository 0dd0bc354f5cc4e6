import type { ComponentType } from 'preact';
import { slots } from '../core/slots.ts';

// biome-ignore lint/suspicious/noExplicitAny: each dialog knows its own properties
export type DialogView = ComponentType<any>;

/** Dialog views by dialog id. A view gets the properties that `store.openDialog` was called with. */
export const DIALOGS: Record<string, DialogView> = {};

/** Dialogs that a text stays open under. */
const overText = new Set<string>();

interface DialogOptions {
  /** It works on the text that is being edited, or not on the drawing; under any other the typing ends. */
  keepsTyping?: boolean;
}

/** A later view of the same id replaces the earlier one. */
export function registerDialog(id: string, view: DialogView, { keepsTyping = false }: DialogOptions = {}): void {
  DIALOGS[id] = view;
  if (keepsTyping) overText.add(id);
  else overText.delete(id);
}

slots.keepsTyping = dialog => overText.has(dialog);
